using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Handles applications to clubs whose leader decides on new members. Each application is stored with the player and with the club.</summary>
internal static class ClubApplications
{
    /// <summary>Maximum number of pending applications per player. A further application replaces the oldest one.</summary>
    private const int MaxApplicationsPerPlayer = 10;

    /// <summary>Maximum number of pending applications from real players per club.</summary>
    private const int MaxRealApplicantsPerClub = 100;

    /// <summary>How long the leader has to answer an application. After that, a new application can replace it if the club has too many.</summary>
    private static readonly TimeSpan _answerTimeLimit = TimeSpan.FromDays(3);

    /// <summary>
    /// If players apply to the same club again within this time, the time of their first application still counts. Only old applications can be
    /// replaced, so players could otherwise keep a club's list of applications full for ever by applying again.
    /// </summary>
    private static readonly TimeSpan _firstApplicationRetentionTime = TimeSpan.FromDays(14);

    /// <summary>
    /// Whether there is room for the player's application. If the club has too many, a new one can only replace an old one that the leader hasn't
    /// answered in time.
    /// </summary>
    public static bool HasRoom(Club club, int playerId, DateTime now)
    {
        var applicationToReplace = FindApplicationToReplace(club, playerId);
        return applicationToReplace is null || now - applicationToReplace.FirstAppliedAt >= _answerTimeLimit;
    }

    /// <summary>
    /// If the club has too many applications from real players, returns the oldest one, which a new application can replace. Otherwise null.
    /// </summary>
    /// <param name="applicantId">The new applicant. If they have already applied, the result is null, as they don't need a new place.</param>
    private static ClubApplication? FindApplicationToReplace(Club club, int applicantId)
    {
        var realApplications = club.applications.FindAll(application => application.real);
        var hasApplied = realApplications.Exists(application => application.player == applicantId);
        if (hasApplied || realApplications.Count < MaxRealApplicantsPerClub)
            return null;
        return realApplications.MinBy(application => application.FirstAppliedAt);
    }

    /// <summary>Adds the player's application to a club for which <see cref="HasRoom"/> has returned true.</summary>
    public static void Apply(RequestContext context, Club club)
    {
        var world = context.World;
        var player = context.Player;
        var now = context.Now;
        player.applications.Remove(club.id);
        // If the player has too many applications, withdraw the oldest one.
        if (player.applications.Count >= MaxApplicationsPerPlayer)
            ClubMembership.WithdrawApplication(world, player, player.applications[0]);
        if (FindApplicationToReplace(club, player.id) is { } replacedApplication)
            Remove(world, club, replacedApplication);

        ClubMembership.RemoveOldEntries(player.askedFirst, now - _firstApplicationRetentionTime);
        player.askedFirst.TryAdd($"{club.id}", now);
        // Don't notify the leader again if the game only repeats its request because the response was lost.
        if (TryAddToClub(club, player, world.People, now))
            world.ClubNotifier.Notify(club, new ChatEntry("", ChatEntryKind.Application, player.id, now));
        player.applications.Add(club.id);
        ClubRepository.Save(world, club);
        // If a simulated leader decides, this schedules the decision.
        ProcessAccepted(world, player);
    }

    /// <returns>False if the player has already applied to the club.</returns>
    private static bool TryAddToClub(Club club, Player player, Population people, DateTime now)
    {
        if (club.applications.Exists(application => application.player == player.id))
            return false;
        var application = new ClubApplication { player = player.id, real = true, asked = now, askedFirst = player.askedFirst[$"{club.id}"] };
        application.accepted = GetAcceptanceTime(club, application, people, now);
        club.applications.Add(application);
        return true;
    }

    /// <summary>
    /// When a real player's application is accepted: at once in a deserted club, and after 2 to 40 minutes by a simulated leader. MaxValue if a real
    /// leader has to decide.
    /// </summary>
    private static DateTime GetAcceptanceTime(Club club, ClubApplication application, Population people, DateTime now)
    {
        var isAlreadyDecided = application.accepted < DateTime.MaxValue;
        if (isAlreadyDecided)
            return application.accepted;
        if (club.IsDeserted(now))
            return now;
        if (club.FindLeader(now) is { real: true })
            return DateTime.MaxValue;
        var random = people.Random["answer"][club.id][application.player][application.asked.Ticks];
        return application.asked.AddMinutes(2 + 38 * Math.Pow(random.Fraction, 2));
    }

    public static void Cancel(RequestContext context) =>
        ClubMembership.WithdrawApplication(context.World, context.Player, context.GetInt("club_id"));

    public static void Accept(RequestContext context) => Decide(context, (club, application) =>
    {
        var world = context.World;
        if (club.IsFull(context.Now))
            return;
        if (!application.real)
        {
            club.applications.Remove(application);
            var entry = club.AddSimulatedMember(application.player, context.Now);
            world.ClubNotifier.Notify(club, entry);
            return;
        }
        var applicant = world.FindPlayer(application.player);
        if (applicant is not null && ClubRepository.FindPlayerClub(world, applicant) is null)
            Admit(world, applicant, club, world.Now);
        else
            Remove(world, club, application);
    });

    public static void Reject(RequestContext context) => Decide(context, (club, application) => Remove(context.World, club, application));

    /// <summary>
    /// Calls <paramref name="decide"/> with the application specified in the request, and then saves the club. Does nothing if the player doesn't lead
    /// a club.
    /// </summary>
    private static void Decide(RequestContext context, Action<Club, ClubApplication> decide)
    {
        var club = ClubRepository.FindClubLedByPlayer(context);
        if (club is null)
            return;
        var applicantId = context.GetInt("user_id");
        var application = club.GetPendingApplications(context.Now).FirstOrDefault(application => application.player == applicantId);
        if (application is null)
        {
            context.Refuse(Errors.RequestNotFound);
            return;
        }
        decide(club, application);
        ClubRepository.Save(context.World, club);
    }

    /// <summary>Removes an application without accepting it. The player can apply again.</summary>
    private static void Remove(GameWorld world, Club club, ClubApplication application)
    {
        club.applications.Remove(application);
        if (application.real)
            world.FindPlayer(application.player)?.applications.Remove(club.id);
    }

    /// <summary>
    /// Checks whether simulated leaders have accepted any of the player's applications by now. Of the clubs that aren't full, the player joins
    /// the one that accepted first.
    /// </summary>
    public static void ProcessAccepted(GameWorld world, Player player)
    {
        var now = world.Now;
        var pendingApplications = new List<(Club Club, DateTime AcceptanceTime)>();
        foreach (var clubId in player.applications)
        {
            // A deserted club may have been deleted, and its id may belong to another club. Then the club has no application from the player.
            var club = ClubRepository.Find(world, clubId);
            var application = club?.applications.Find(application => application.player == player.id);
            if (club is not null && application is not null)
                pendingApplications.Add((club, GetAcceptanceTime(club, application, world.People, now)));
        }
        player.applications = pendingApplications.ConvertAll(one => one.Club.id);
        // A deserted club accepts players at once, as nobody can answer. Don't let them end up there if they have applied to another club since.
        var validApplications = pendingApplications.Where(one => !one.Club.IsDeserted(now) || one.Club.id == player.applications[^1]);
        foreach (var (club, acceptanceTime) in validApplications.OrderBy(one => one.AcceptanceTime))
            if (acceptanceTime > now)
                world.ApplicationSchedule.Add(player.id, acceptanceTime);
            else if (!club.IsFull(now))
            {
                Admit(world, player, club, acceptanceTime);
                return;
            }
    }

    /// <summary>Makes an applicant a member, and notifies them.</summary>
    /// <param name="acceptedAt">
    /// When the leader accepted the application. The membership starts at this time, even if the player was offline then. So they can take part in a
    /// club tournament that has started in the meantime.
    /// </param>
    private static void Admit(GameWorld world, Player player, Club club, DateTime acceptedAt)
    {
        ClubMembership.Leave(world, player);
        var entry = club.AddRealMember(player.id, world.People, acceptedAt);
        // The time that the player was offline since then doesn't count as absence, otherwise the club could remove them again at once.
        club.FindMember(player.id, acceptedAt)!.seen = world.Now;
        world.ClubNotifier.Notify(club, entry, additionalPlayerId: player.id);
        ClubMembership.Enter(world, player, club);
    }
}
