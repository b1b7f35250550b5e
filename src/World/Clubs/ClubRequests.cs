using Morvane.Rules;

namespace Morvane.World.Clubs;

/// <summary>Handles requests to found, join, lead and leave clubs.</summary>
internal static class ClubRequests
{
    /// <summary>Maximum number of pending applications per player. A further application replaces the oldest one.</summary>
    private const int MaxApplicationsPerPlayer = 10;

    /// <summary>
    /// Maximum number of clubs that a player can found, join or apply to per day. Without a limit, a script could flood clubs with chat entries.
    /// </summary>
    private const int MaxJoinsPerDay = 30;

    /// <summary>How long the leader has to answer an application. After that, a new application can replace it if the club has too many.</summary>
    private static readonly TimeSpan _answerTimeLimit = TimeSpan.FromDays(3);

    /// <summary>
    /// If players apply to the same club again within this time, the time of their first application still counts. Only old applications can be
    /// replaced, so players could otherwise keep a club's list of applications full for ever by applying again.
    /// </summary>
    private static readonly TimeSpan _firstApplicationRetentionTime = TimeSpan.FromDays(14);

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _day = TimeSpan.FromDays(1);

    /// <summary>
    /// Seconds until a club lets a kicked player return; 0 if the player can join. The time is shorter without simulated players, as the members are
    /// probably friends.
    /// </summary>
    public static int GetSecondsUntilRejoin(GameWorld world, Player player, int clubId) =>
        Period.ToSeconds(player.kickedFrom.GetValueOrDefault($"{clubId}") + (world.Settings.HasSimulatedPlayers ? _week : _day) - world.Now);

    public static void Create(RequestContext context)
    {
        if (ReadRules(context) is not { } rules || !TryUseJoinQuota(context))
        {
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        Leave(context);
        var world = context.World;
        var player = context.Player;
        var clubId = world.Database.GetUnusedClubId(ClubRepository.FirstRealClubId);
        var club = Club.Create(clubId, rules, ClubRepository.GetHomeCountry(player), player.id, world.People, context.Now);
        SetClub(world, player, club);
        Objectives.AddProgress(context, E_ObjectiveType.join_a_club);
        context.Add("club_id", club.id);
    }

    public static void Edit(RequestContext context)
    {
        if (FindClubLedByPlayer(context) is not { } club || ReadRules(context) is not { } rules)
        {
            // Unless the name is missing, the game's data is outdated, as the game still treats the player as the leader. This error makes it request
            // the data again.
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        club.ChangeRules(rules, context.Now);
        ClubRepository.Save(context.World, club);
    }

    /// <summary>The player's club if they lead it, otherwise null.</summary>
    private static Club? FindClubLedByPlayer(RequestContext context) =>
        ClubRepository.FindPlayerClub(context) is { } club && club.IsLedBy(context.Player.id, context.Now) ? club : null;

    /// <summary>Reads the settings of a club from the request. Null if the name is missing.</summary>
    private static ClubRules? ReadRules(RequestContext context)
    {
        var autoLeave = context.GetInt("auto_leave");
        return TextCleaner.Clean(context["club_name"], ClubChoices.MaxNameLength) is not { Length: > 0 } name ? null : new(
            name,
            TextCleaner.Clean(context["club_description"], ClubChoices.MaxDescriptionLength),
            Math.Clamp(context.GetInt("club_color"), 0, ClubChoices.EmblemColorCount - 1),
            Math.Clamp(context.GetInt("club_icon"), 0, ClubChoices.EmblemIconCount - 1),
            Math.Clamp(context.GetInt("wisdom_required"), 0, ClubChoices.WisdomRequirements[^1]),
            context["join_type"] == ClubRules.JoinTypeByRequest,
            ClubChoices.InactiveDaysBeforeRemoval.Contains(autoLeave) ? autoLeave : 7);
    }

    /// <summary>Counts an attempt to found, join or apply to a club. Returns false if the daily limit is reached.</summary>
    private static bool TryUseJoinQuota(RequestContext context) => context.Player.clubs.TryCountAction("", DateOnly.FromDateTime(context.Now), MaxJoinsPerDay);

    /// <summary>Makes the player a member of a club, or an applicant if the leader has to accept new members.</summary>
    public static void Join(RequestContext context)
    {
        var world = context.World;
        var player = context.Player;
        var now = context.Now;
        if (ClubRepository.Find(world, context.GetInt("club_id")) is not { } club
            || GetSecondsUntilRejoin(world, player, club.id) > 0 || !club.CanBeJoinedBy(player, now)
            || club.RequiresApplication(now) && now - club.FindApplicationToReplace(player.id)?.FirstAppliedAt < _answerTimeLimit || !TryUseJoinQuota(context))
        {
            // Respond with an error, as the game would treat any other response as a success.
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        Objectives.AddProgress(context, E_ObjectiveType.join_a_club);
        // The join type may have changed since the player opened the list of clubs.
        context.Add("club_id", club.id).Add("join_type", club.Rules.JoinType);
        if (club.RequiresApplication(now))
        {
            player.applications.Remove(club.id);
            // If the player has too many applications, withdraw the oldest one.
            if (player.applications.Count >= MaxApplicationsPerPlayer)
                WithdrawApplication(world, player, player.applications[0]);
            if (club.FindApplicationToReplace(player.id) is { } replacedApplication)
                RemoveApplication(world, club, replacedApplication);
            RemoveOldEntries(player.askedFirst, now - _firstApplicationRetentionTime);
            player.askedFirst.TryAdd($"{club.id}", now);
            club.AddRealApplicant(player.id, world.People, player.askedFirst[$"{club.id}"], now);
            world.ClubNotifier.Notify(club, new ChatEntry("", ChatEntry.MembershipApplicationKind, player.id, now));
            player.applications.Add(club.id);
            ClubRepository.Save(world, club);
            ProcessAcceptedApplications(world, player);
        }
        else
        {
            Leave(context);
            // If the join type is "by_request", the game only shows that the player has applied. So also notify the player that they have joined.
            world.ClubNotifier.Notify(club, club.AddRealMember(player.id, world.People, now), excludedPlayerId: club.byRequest ? 0 : player.id);
            SetClub(world, player, club);
        }
    }

    public static void CancelApplication(RequestContext context) => WithdrawApplication(context.World, context.Player, context.GetInt("club_id"));

    private static void WithdrawApplication(GameWorld world, Player player, int clubId)
    {
        if (player.applications.Remove(clubId) && ClubRepository.Find(world, clubId) is { } appliedClub
            && appliedClub.applications.RemoveAll(application => application.player == player.id) > 0)
            ClubRepository.Save(world, appliedClub);
    }

    public static void Leave(RequestContext context) => Leave(context.World, context.Player);

    private static void Leave(GameWorld world, Player player)
    {
        if (ClubRepository.FindPlayerClub(world, player) is { } club)
        {
            world.ClubNotifier.Notify(club, club.RemoveMember(club.FindMember(player.id, world.Now)!, "leave", world.Now), excludedPlayerId: player.id);
            ClubRepository.Save(world, club);
        }
        player.club = 0;
    }

    /// <summary>Removes the player's applications, messages and membership. Called when the account is deleted.</summary>
    public static void RemoveClubData(GameWorld world, Player player)
    {
        foreach (var clubId in player.applications.ToList())
            WithdrawApplication(world, player, clubId);
        // Also delete the player's messages in earlier clubs.
        foreach (var clubId in world.Database.GetClubIdsWithMessagesFrom(player.id))
            if (ClubRepository.Find(world, clubId) is { } club && club.notes.RemoveAll(entry => entry.player == player.id && entry.text.Length > 0) > 0)
                ClubRepository.SaveWithoutRecordingVisit(world, club);
        Leave(world, player);
    }

    public static void Kick(RequestContext context)
    {
        var world = context.World;
        var kickedPlayerId = context.GetInt("user_id");
        if (FindClubLedByPlayer(context) is not { } club)
            context.Refuse(Errors.ClubNotFound);
        else if (kickedPlayerId != context.Player.id && club.FindMember(kickedPlayerId, context.Now) is { } member)
            Kick(world, club, member);
    }

    private static void Kick(GameWorld world, Club club, Club.Member member)
    {
        world.ClubNotifier.Notify(club, club.RemoveMember(member, "kick", world.Now), additionalPlayerId: member.player);
        ClubRepository.Save(world, club);
        if (!member.real || world.FindPlayer(member.player) is not { } kickedPlayer)
            return;
        kickedPlayer.club = 0;
        RemoveOldEntries(kickedPlayer.kickedFrom, world.Now - _week);
        kickedPlayer.kickedFrom[$"{club.id}"] = world.Now;
    }

    /// <summary>Removes old entries from a player's data about clubs, such as <see cref="Player.kickedFrom"/>.</summary>
    /// <param name="minTime">Entries with an earlier time are removed.</param>
    private static void RemoveOldEntries(Dictionary<string, DateTime> timesByClubId, DateTime minTime)
    {
        foreach (var (clubId, _) in timesByClubId.Where(one => one.Value < minTime).ToList())
            timesByClubId.Remove(clubId);
    }

    public static void AcceptApplication(RequestContext context) => DecideOnApplication(context, (club, application) =>
    {
        var world = context.World;
        if (club.IsFull(context.Now))
            return;
        if (!application.real)
            world.ClubNotifier.Notify(club, club.AcceptApplication(application, context.Now));
        else if (world.FindPlayer(application.player) is { } player && ClubRepository.FindPlayerClub(world, player) is null)
            AdmitApplicant(world, player, club, world.Now);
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
        if (FindClubLedByPlayer(context) is not { } club)
            return;
        if (club.GetPendingApplications(context.Now).FirstOrDefault(application => application.player == context.GetInt("user_id")) is not { } application)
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
        var pendingApplications = (from clubId in player.applications
                     let club = ClubRepository.Find(world, clubId)
                     where club is not null
                     from application in club.applications
                     where application.player == player.id
                     select (club, accepted: club.GetAcceptanceTime(application, world.People, world.Now))).ToList();
        // Only keep applications that still exist in the club's data. A deserted club may have been deleted, and its id may belong to another club.
        player.applications = pendingApplications.ConvertAll(one => one.club.id);
        foreach (var (club, accepted) in pendingApplications.OrderBy(one => one.accepted))
            if (accepted > world.Now)
                world.ClubNotifier.ScheduleApplicationCheck(player.id, accepted);
            else if (!club.IsFull(world.Now))
            {
                AdmitApplicant(world, player, club, accepted);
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
        world.ClubNotifier.Notify(club, club.AddRealMember(player.id, world.People, acceptedAt), additionalPlayerId: player.id);
        SetClub(world, player, club);
    }

    /// <summary>Sets the player's club, and withdraws their other applications.</summary>
    private static void SetClub(GameWorld world, Player player, Club club)
    {
        player.club = club.id;
        world.ClubNotifier.Subscribe(player.id, club);
        ClubRepository.Save(world, club);
        foreach (var clubId in player.applications.ToList())
            WithdrawApplication(world, player, clubId);
    }
}
