namespace Morvane.World.Clubs;

// Applications to clubs whose leader decides on new members.
internal static partial class ClubRequests
{
    /// <summary>Maximum number of pending applications per player. A further application replaces the oldest one.</summary>
    private const int MaxApplicationsPerPlayer = 10;

    /// <summary>How long the leader has to answer an application. After that, a new application can replace it if the club has too many.</summary>
    private static readonly TimeSpan _answerTimeLimit = TimeSpan.FromDays(3);

    /// <summary>
    /// If players apply to the same club again within this time, the time of their first application still counts. Only old applications can be
    /// replaced, so players could otherwise keep a club's list of applications full for ever by applying again.
    /// </summary>
    private static readonly TimeSpan _firstApplicationRetentionTime = TimeSpan.FromDays(14);

    private static void Apply(RequestContext context, Club club)
    {
        var world = context.World;
        var player = context.Player;
        var now = context.Now;
        player.applications.Remove(club.id);
        // If the player has too many applications, withdraw the oldest one.
        if (player.applications.Count >= MaxApplicationsPerPlayer)
            WithdrawApplication(world, player, player.applications[0]);
        if (club.FindApplicationToReplace(player.id) is { } replacedApplication)
            RemoveApplication(world, club, replacedApplication);

        RemoveOldEntries(player.askedFirst, now - _firstApplicationRetentionTime);
        player.askedFirst.TryAdd($"{club.id}", now);
        club.AddRealApplicant(player.id, world.People, firstAppliedAt: player.askedFirst[$"{club.id}"], now);
        world.ClubNotifier.Notify(club, new ChatEntry("", ChatEntry.MembershipApplicationKind, player.id, now));
        player.applications.Add(club.id);
        ClubRepository.Save(world, club);
        // If a simulated leader decides, this schedules the decision.
        ProcessAcceptedApplications(world, player);
    }

    public static void CancelApplication(RequestContext context) => WithdrawApplication(context.World, context.Player, context.GetInt("club_id"));

    private static void WithdrawApplication(GameWorld world, Player player, int clubId)
    {
        if (!player.applications.Remove(clubId))
            return;
        var club = ClubRepository.Find(world, clubId);
        if (club is null)
            return;
        var removedCount = club.applications.RemoveAll(application => application.player == player.id);
        if (removedCount > 0)
            ClubRepository.Save(world, club);
    }

    public static void AcceptApplication(RequestContext context) => DecideOnApplication(context, (club, application) =>
    {
        var world = context.World;
        if (club.IsFull(context.Now))
            return;
        if (!application.real)
        {
            var entry = club.AcceptApplication(application, context.Now);
            world.ClubNotifier.Notify(club, entry);
            return;
        }
        var applicant = world.FindPlayer(application.player);
        if (applicant is not null && ClubRepository.FindPlayerClub(world, applicant) is null)
            AdmitApplicant(world, applicant, club, world.Now);
        else
            RemoveApplication(world, club, application);
    });

    public static void RejectApplication(RequestContext context) =>
        DecideOnApplication(context, (club, application) => RemoveApplication(context.World, club, application));

    /// <summary>Removes an application without accepting it. The player can apply again.</summary>
    private static void RemoveApplication(GameWorld world, Club club, Club.Application application)
    {
        club.applications.Remove(application);
        if (application.real)
            world.FindPlayer(application.player)?.applications.Remove(club.id);
    }

    /// <summary>
    /// Calls <paramref name="decide"/> with the application specified in the request, and then saves the club. Does nothing if the player doesn't lead
    /// a club.
    /// </summary>
    private static void DecideOnApplication(RequestContext context, Action<Club, Club.Application> decide)
    {
        var club = FindClubLedByPlayer(context);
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

    /// <summary>
    /// Checks whether simulated leaders have accepted any of the player's applications by now. The player joins the club that accepted first.
    /// </summary>
    public static void ProcessAcceptedApplications(GameWorld world, Player player)
    {
        var now = world.Now;
        var pendingApplications = new List<(Club Club, DateTime AcceptanceTime)>();
        foreach (var clubId in player.applications)
        {
            // A deserted club may have been deleted, and its id may belong to another club. Then the club has no application from the player.
            var club = ClubRepository.Find(world, clubId);
            var application = club?.applications.Find(application => application.player == player.id);
            if (club is not null && application is not null)
                pendingApplications.Add((club, club.GetAcceptanceTime(application, world.People, now)));
        }
        player.applications = pendingApplications.ConvertAll(one => one.Club.id);
        foreach (var (club, acceptanceTime) in pendingApplications.OrderBy(one => one.AcceptanceTime))
            if (acceptanceTime > now)
                world.ClubNotifier.ScheduleApplicationCheck(player.id, acceptanceTime);
            else if (!club.IsFull(now))
            {
                AdmitApplicant(world, player, club, acceptanceTime);
                return;
            }
    }

    /// <summary>Makes an applicant a member, and notifies them.</summary>
    /// <param name="acceptedAt">
    /// When the leader accepted the application. The membership starts at this time, even if the player was offline then. So they can take part in a
    /// club tournament that has started in the meantime.
    /// </param>
    private static void AdmitApplicant(GameWorld world, Player player, Club club, DateTime acceptedAt)
    {
        Leave(world, player);
        var entry = club.AddRealMember(player.id, world.People, acceptedAt);
        world.ClubNotifier.Notify(club, entry, additionalPlayerId: player.id);
        SetClub(world, player, club);
    }
}
