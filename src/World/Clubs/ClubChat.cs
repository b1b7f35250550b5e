using Morvane.Rules;

namespace Morvane.World.Clubs;

/// <summary>Handles a club's chat, and help between its members.</summary>
internal static class ClubChat
{
    /// <summary>Maximum number of chat entries in a response. If there are more, only the latest are sent.</summary>
    public const int MaxEntriesInResponse = 60;

    /// <summary>Maximum number of messages that a player can send per minute. Further ones are ignored.</summary>
    private const int MaxMessagesPerMinute = 15;

    /// <summary>Members who leave and return within this time can still read the earlier messages.</summary>
    public static readonly TimeSpan FormerMemberAccessPeriod = TimeSpan.FromDays(7);

    private static readonly TimeSpan _defaultHistoryLength = TimeSpan.FromDays(3), _helpRequestInterval = TimeSpan.FromSeconds(ClubHelp.SecondsBetweenRequests);

    /// <summary>
    /// How much earlier than <see cref="_helpRequestInterval"/> a help request is accepted. The game rounds its countdown down to whole seconds, and the
    /// last request may have taken longer to arrive than this one.
    /// </summary>
    private static readonly TimeSpan _helpRequestTolerance = TimeSpan.FromMinutes(1);

    /// <summary>
    /// How long chat entries are kept. Without simulated players, the time is longer, as real members may visit their club only once a week.
    /// </summary>
    public static TimeSpan GetHistoryLength(GameWorld world) => world.Settings.HasSimulatedPlayers ? _defaultHistoryLength : TimeSpan.FromDays(30);

    /// <summary>
    /// Time of the oldest chat entries that the player can read. New members can't read messages from more than three days before they joined, as
    /// these weren't meant for them. Members who return within a week don't count as new.
    /// </summary>
    private static DateTime GetReadableHistoryStart(GameWorld world, Club club, int playerId)
    {
        var historyStart = world.Now - GetHistoryLength(world);
        var recentMemberships = club.members.Where(member => member.player == playerId && world.Now - member.left <= FormerMemberAccessPeriod);
        var newMemberStart = recentMemberships.Min(static member => member.joined) - _defaultHistoryLength;
        return historyStart > newMemberStart ? historyStart : newMemberStart;
    }

    /// <summary>Responds with the chat entries that the player can read. A leader also gets the pending applications.</summary>
    public static void RespondWithChat(RequestContext context)
    {
        var world = context.World;
        var player = context.Player;
        var now = context.Now;
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null)
            return;
        player.readClub = now;
        // Skip entries of players who have deleted their accounts, as their names are unknown.
        var entries = new ClubChatLog(club, world.People)
            .GetEntries(player.id, after: GetReadableHistoryStart(world, club, player.id), until: now)
            .Where(entry => world.People.Contains(entry.PlayerId, now) || world.FindPlayerSummary(entry.PlayerId) is not null)
            .TakeLast(MaxEntriesInResponse);
        var applications = club.IsLedBy(player.id, now) ? club.GetPendingApplications(now) : [];
        context.Add("member_count", club.GetMembers(now).Count())
            .Add("online_count", CountOnlineMembers(world, club))
            .Add("chats", entries.Select(entry => ChatEntryData.Create(world, entry, player)).ToList())
            .Add("pending", applications.Select(application => Applicant.Create(world, application.player, player)).ToList())
            .Add("help_request_wait", Period.ToSeconds(player.askedForHelp + _helpRequestInterval - now));
    }

    public static int CountOnlineMembers(GameWorld world, Club club) => club.GetMembers(world.Now).Count(member => IsOnline(world, member));

    private static bool IsOnline(GameWorld world, ClubMember member) =>
        member.real ? world.IsOnline(member.player) : world.People[member.player].IsPlaying(world.Now);

    public static void PostMessage(RequestContext context)
    {
        var player = context.Player;
        var now = context.Now;
        var club = ClubRepository.FindPlayerClub(context);
        var text = TextCleaner.Clean(context["text"], maxLength: 200);
        if (club is null || text.Length == 0)
            return;
        var recentMessageCount = club.notes.Count(entry => entry.player == player.id && now - entry.at < TimeSpan.FromMinutes(1));
        if (recentMessageCount >= MaxMessagesPerMinute)
            return;
        context.World.ClubNotifier.Notify(club, club.AddHistoryEntry(ChatEntryKind.Text, player.id, now, text));
        context.Database.Clubs.AddChatAuthor(player.id, club.id);
        ClubRepository.Save(context.World, club);
        Objectives.AddProgress(context, E_ObjectiveType.lets_chat);
    }

    /// <summary>Posts the player's help request, if enough time has passed since the last one.</summary>
    public static void RequestHelp(RequestContext context)
    {
        var player = context.Player;
        var now = context.Now;
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null || now - player.askedForHelp < _helpRequestInterval - _helpRequestTolerance)
            return;
        player.askedForHelp = now;
        Objectives.AddProgress(context, E_ObjectiveType.request_help);
        context.World.ClubNotifier.Notify(club, GetHelpRequests(context, club).Post(player.id, now));
        ClubRepository.Save(context.World, club);
    }

    /// <summary>
    /// Helps another member with their request. Each time a request is posted, every other member can help once, until the request is complete.
    /// </summary>
    public static void HelpMember(RequestContext context)
    {
        var player = context.Player;
        var now = context.Now;
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null)
        {
            context.Refuse(Errors.HelpNotFound);
            return;
        }
        var helpRequests = GetHelpRequests(context, club);
        var request = helpRequests.Find(requesterId: context.GetInt("user_id"), helperId: player.id, now);
        if (request is null)
        {
            context.Refuse(Errors.HelpNotFound);
            return;
        }
        if (request.HelpCount >= ClubHelp.RequiredHelpers)
        {
            context.Refuse(Errors.HelpIsFull);
            return;
        }
        club.FindMember(player.id, now)!.RecordHelpGiven(now);
        context.World.ClubNotifier.Notify(club, helpRequests.AddHelp(request, player.id, now));
        ClubRepository.Save(context.World, club);
        player.diary.helps++;
        Objectives.AddProgress(context, E_ObjectiveType.help_club_members);
        player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.Help);
    }

    /// <summary>Credits the reward for the player's own help request, if the request is complete.</summary>
    public static void CollectHelpReward(RequestContext context)
    {
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null || !GetHelpRequests(context, club).TryRemoveCompleted(context.Player.id, context.Now))
            return;
        ClubRepository.Save(context.World, club);
        context.Player.wallet.ChangeBalance(E_RewardType.coin, CoinRewards.CompletedHelpRequest);
    }

    private static ClubHelpRequests GetHelpRequests(RequestContext context, Club club) =>
        new(club, SimulatedMembers.Create(club, context.World.People));

    /// <summary>
    /// Adds the player's club to the response, and whether anything has happened there since the player last opened the chat. Before that, makes the
    /// player a member if a club has accepted their application, and records their visit to the club.
    /// </summary>
    public static void AddToResponse(RequestContext context)
    {
        var world = context.World;
        var player = context.Player;
        ClubApplications.ProcessAccepted(world, player);
        var club = ClubRepository.FindPlayerClub(context);
        if (club is null)
        {
            context.Add("club_id", 0).Add("club_name", "").Add("club_color", 0).Add("club_icon", 0)
                .Add("club_role", "none").Add("new_club_activity", 0);
            return;
        }
        ClubVisits.Record(world, club, player.id);
        world.ClubNotifier.Subscribe(player.id, club);
        context.Add("club_id", club.id).Add("club_name", club.name).Add("club_color", club.color).Add("club_icon", club.icon)
            .Add("club_role", club.IsLedBy(player.id, context.Now) ? "leader" : "member")
            .Add("new_club_activity", HasUnreadEntries(context, club) ? 1 : 0);
    }

    private static bool HasUnreadEntries(RequestContext context, Club club)
    {
        var player = context.Player;
        var now = context.Now;
        var unreadSince = GetReadableHistoryStart(context.World, club, player.id);
        if (player.readClub > unreadSince)
            unreadSince = player.readClub;
        var newEntries = new ClubChatLog(club, context.World.People).GetEntries(player.id, after: unreadSince, until: now);
        if (newEntries.Exists(entry => entry.PlayerId != player.id))
            return true;
        // Only the leader can see applications.
        return club.IsLedBy(player.id, now) && club.GetPendingApplications(now).Any(application => application.asked > unreadSince);
    }
}
