namespace Morvane.World.Clubs;

/// <summary>Notifies online members of events in their club.</summary>
internal sealed class ClubNotifier(GameWorld world)
{
    /// <summary>How far ahead the chat entries of simulated members are computed. They are computed again after any change in the club.</summary>
    private static readonly TimeSpan _lookaheadPeriod = TimeSpan.FromMinutes(10);

    /// <summary>
    /// Maximum number of chat entries to send at once. If more are due, e.g. after the computer was suspended, only the latest are sent.
    /// </summary>
    private const int MaxChatEntriesAtOnce = 3;

    /// <summary>Clubs with at least one member who is online, by club id.</summary>
    private readonly Dictionary<int, ClubFeed> _feedsByClubId = [];

    /// <summary>State of the notifications from one club.</summary>
    private sealed class ClubFeed
    {
        /// <summary>Ids of the real members who are online.</summary>
        public HashSet<int> ReaderIds { get; } = [];

        /// <summary>Chat entries of simulated members that are due later.</summary>
        public List<ChatEntry> UpcomingEntries { get; } = [];

        /// <summary>Time up to which <see cref="UpcomingEntries"/> is complete.</summary>
        public required DateTime UpcomingEntriesComputedUntil { get; set; }

        /// <summary>
        /// The club's rules and the id of its leader when the players were last notified of a change. Before the first change, those at the time when
        /// the first player came online.
        /// </summary>
        public required (ClubRules Rules, int? LeaderId) LastSentDetails { get; set; }

        public bool NeedsMoreEntries(DateTime now) => UpcomingEntriesComputedUntil <= now;
        public bool HasDueEntries(DateTime now) => NeedsMoreEntries(now) || UpcomingEntries.Exists(entry => entry.Time <= now);
    }

    /// <summary>Notifies the player of events in this club from now on, until they go offline.</summary>
    public void Subscribe(int playerId, Club club)
    {
        if (!_feedsByClubId.TryGetValue(club.id, out var feed))
        {
            feed = new() { UpcomingEntriesComputedUntil = world.Now, LastSentDetails = GetRulesAndLeaderId(club) };
            _feedsByClubId.Add(club.id, feed);
        }
        feed.ReaderIds.Add(playerId);
    }

    /// <summary>The club's rules and the id of its leader. Online members are notified when the rules or the leader change.</summary>
    private (ClubRules Rules, int? LeaderId) GetRulesAndLeaderId(Club club) => (club.Rules, club.FindLeader(world.Now)?.player);

    /// <summary>
    /// Called after a real player has changed or visited a club. Notifies online members of new rules or a new leader, and computes the next chat
    /// entries of simulated members again.
    /// </summary>
    public void HandleClubChange(Club club)
    {
        if (!_feedsByClubId.TryGetValue(club.id, out var feed))
            return;
        var currentDetails = GetRulesAndLeaderId(club);
        if (feed.LastSentDetails != currentDetails)
        {
            feed.LastSentDetails = currentDetails;
            var news = PushMessage.Create("club_changed", new ClubDetails(club.id, club.name, club.color, club.icon));
            foreach (var readerId in feed.ReaderIds.Where(readerId => club.FindMember(readerId, world.Now) is not null))
                world.SendPush(readerId, news);
        }
        feed.UpcomingEntries.RemoveAll(entry => entry.Time > world.Now);
        AddUpcomingEntries(club, feed, world.Now);
    }

    private void AddUpcomingEntries(Club club, ClubFeed feed, DateTime from)
    {
        feed.UpcomingEntriesComputedUntil = world.Now + _lookaheadPeriod;
        feed.UpcomingEntries.AddRange(new ClubChatLog(club, world.People).GetUpcomingEntries(from, feed.UpcomingEntriesComputedUntil));
    }

    /// <summary>
    /// Notifies online players of what simulated members have written and done since the last call. Called once a second. Each club has a transaction of
    /// its own, otherwise a single damaged club would silence all others.
    /// </summary>
    public void SendDueMessages(DateTime now)
    {
        foreach (var (clubId, feed) in _feedsByClubId.ToList())
        {
            feed.ReaderIds.RemoveWhere(readerId => !world.IsOnline(readerId));
            if (feed.ReaderIds.Count == 0)
                _feedsByClubId.Remove(clubId);
            else if (feed.HasDueEntries(now) && !TrySendDueEntries(clubId, feed, now))
                return;
        }
    }

    /// <returns>False if the data file can't be written now. The next call of <see cref="SendDueMessages"/> then sends the entries.</returns>
    private bool TrySendDueEntries(int clubId, ClubFeed feed, DateTime now)
    {
        var isFileWritable = world.RunIndependentTransaction(() => SendDueEntries(clubId, feed, now));
        // Don't remove the entries within the transaction. If the file can't be written, none of them were sent, and the next call needs them.
        if (isFileWritable)
            feed.UpcomingEntries.RemoveAll(entry => entry.Time <= now);
        return isFileWritable;
    }

    private void SendDueEntries(int clubId, ClubFeed feed, DateTime now)
    {
        var club = ClubRepository.Find(world, clubId);
        if (club is null)
            return;
        if (feed.NeedsMoreEntries(now))
            AddUpcomingEntries(club, feed, feed.UpcomingEntriesComputedUntil);
        var dueEntries = feed.UpcomingEntries.FindAll(entry => entry.Time <= now);
        foreach (var entry in dueEntries.TakeLast(MaxChatEntriesAtOnce))
            Notify(club, entry);
        // A game that stays open for weeks doesn't log in again, so also record visits of members who are online.
        foreach (var readerId in feed.ReaderIds)
            ClubVisits.Record(world, club, readerId);
    }

    /// <summary>Notifies the club's online members of an event. Only the leader is notified of applications.</summary>
    /// <param name="excludedPlayerId">Player who isn't notified, because their own game has caused the event.</param>
    /// <param name="additionalPlayerId">Another player to notify, even if they are no longer a member.</param>
    public void Notify(Club club, HistoryEntry entry, int excludedPlayerId = 0, int additionalPlayerId = 0) =>
        Notify(club, new ChatEntry(entry.id, entry.kind, entry.player, entry.at, entry.text), excludedPlayerId, additionalPlayerId);

    /// <inheritdoc cref="Notify(Club, HistoryEntry, int, int)"/>
    public void Notify(Club club, ChatEntry entry, int excludedPlayerId = 0, int additionalPlayerId = 0)
    {
        if (entry.Kind == ChatEntryKind.Application)
        {
            NotifyLeaderOfApplication(club, entry.PlayerId);
            return;
        }
        var realMemberIds = club.GetMembers(world.Now).Where(member => member.real).Select(member => member.player);
        var readerIds = realMemberIds.Append(additionalPlayerId).Distinct().Where(readerId => readerId != excludedPlayerId && world.IsOnline(readerId));
        // Only the member who has asked for help is notified of its progress.
        if (entry.IsHelpProgress)
            readerIds = readerIds.Where(readerId => readerId == entry.PlayerId);
        var onlineCount = ClubChat.CountOnlineMembers(world, club);
        foreach (var readerId in readerIds)
        {
            var push = CreatePush(club, entry, world.FindPlayer(readerId)!, onlineCount);
            world.SendPush(readerId, PushMessage.Create("club_activity", push));
        }
    }

    private void NotifyLeaderOfApplication(Club club, int applicantId)
    {
        var leader = club.FindLeader(world.Now);
        if (leader is not { real: true } || !world.IsOnline(leader.player))
            return;
        var applicant = Applicant.Create(world, applicantId, world.FindPlayer(leader.player)!);
        world.SendPush(leader.player, PushMessage.Create("club_application", applicant));
    }

    private ChatEntryPush CreatePush(Club club, ChatEntry entry, Player reader, int onlineCount)
    {
        var data = ChatEntryData.Create(world, entry, reader);
        var role = club.IsLedBy(entry.PlayerId, world.Now) ? "leader" : "member";
        var details = new ChatEntryPushDetails(data.data.data, data.data.received, already_helped: 0, club.id, club.name, club.color, club.icon, role);
        return new(data.chat_id, data.chat_type, data.user_id, data.username, self: data.self ? 1 : 0, data.avatar, data.avatar_url,
            data.time_ago, data.crown_level, onlineCount, details);
    }

    /// <summary>A chat entry as pushed to members who are online.</summary>
    /// <param name="online_count">Number of members who are online.</param>
    private sealed record ChatEntryPush(string chat_id, string chat_type, string user_id, string username, int self, int avatar,
        string avatar_url, int time_ago, int crown_level, int online_count, ChatEntryPushDetails data);

    private sealed record ClubDetails(int club_id, string club_name, int club_color, int club_icon);

    /// <param name="data">Text of the entry.</param>
    /// <param name="received">How many times members have helped with the request.</param>
    /// <param name="already_helped">Always 0, as requests with which the reader has already helped aren't sent.</param>
    /// <param name="club_role">Role of the member to whom the entry belongs: "leader" or "member".</param>
    private sealed record ChatEntryPushDetails(string data, int received, int already_helped, int club_id, string club_name, int club_color,
        int club_icon, string club_role);
}
