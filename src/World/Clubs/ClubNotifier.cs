namespace Morvane.World.Clubs;

/// <summary>Notifies online members of events in their club.</summary>
internal sealed class ClubNotifier(GameWorld world)
{
    /// <summary>How far ahead the actions of simulated members are computed. They are computed again after any change in the club.</summary>
    private static readonly TimeSpan _predictionPeriod = TimeSpan.FromMinutes(10);

    /// <summary>Maximum number of chat entries to send at once. After a longer pause, older ones are skipped.</summary>
    private const int MaxEntriesAtOnce = 3;

    private readonly Dictionary<int, ClubFeed> _feeds = [];
    private readonly Dictionary<int, DateTime> _answerTimes = [];

    private sealed record ClubFeed(HashSet<int> ReaderIds, List<ChatEntry> UpcomingEntries)
    {
        /// <summary>Time up to which <see cref="UpcomingEntries"/> is complete.</summary>
        public DateTime PredictedUntil;

        /// <summary>The club's rules and leader, as the readers' games know them.</summary>
        public (ClubRules Rules, int? Leader) LastSentDetails;
    }

    /// <summary>Notifies the player of events in this club from now on, until they go offline.</summary>
    public void Subscribe(int playerId, Club club)
    {
        if (!_feeds.TryGetValue(club.id, out var feed))
            _feeds[club.id] = feed = new([], []) { PredictedUntil = world.Now, LastSentDetails = GetVisibleDetails(club) };
        feed.ReaderIds.Add(playerId);
    }

    /// <summary>Schedules a check of the player's applications for the time at which a simulated leader answers.</summary>
    public void ScheduleAnswerCheck(int playerId, DateTime answerTime)
    {
        if (answerTime < DateTime.MaxValue && answerTime < _answerTimes.GetValueOrDefault(playerId, DateTime.MaxValue))
            _answerTimes[playerId] = answerTime;
    }

    private (ClubRules, int?) GetVisibleDetails(Club club) => (club.Rules, club.FindLeader(world.Now)?.player);

    /// <summary>
    /// Called when a club has changed. Notifies members of new rules or a new leader, and computes the actions of simulated members again.
    /// </summary>
    public void HandleClubChange(Club club)
    {
        if (!_feeds.TryGetValue(club.id, out var feed))
            return;
        if (GetVisibleDetails(club) is var known && feed.LastSentDetails != known)
        {
            feed.LastSentDetails = known;
            var news = PushMessage.Create("club_changed", new ClubDetails(club.id, club.name, club.color, club.icon));
            foreach (var reader in feed.ReaderIds.Where(reader => club.FindMember(reader, world.Now) is not null))
                world.SendPush(reader, news);
        }
        feed.UpcomingEntries.RemoveAll(entry => entry.Time > world.Now);
        PredictEntries(club, feed, world.Now);
    }

    private void PredictEntries(Club club, ClubFeed feed, DateTime from)
    {
        feed.PredictedUntil = world.Now + _predictionPeriod;
        feed.UpcomingEntries.AddRange(club.PredictEntries(world.People, from, feed.PredictedUntil));
    }

    public void Notify(DateTime now)
    {
        foreach (var (player, answerTime) in _answerTimes.Where(one => one.Value <= now).ToList())
            if (_answerTimes.Remove(player) && world.IsOnline(player))
                ClubRequests.ProcessAcceptedApplications(world, world.FindPlayer(player)!);
        foreach (var (id, feed) in _feeds.ToList())
        {
            feed.ReaderIds.RemoveWhere(reader => !world.IsOnline(reader));
            if (feed.ReaderIds.Count == 0)
                _feeds.Remove(id);
            else if ((feed.PredictedUntil <= now || feed.UpcomingEntries.Exists(entry => entry.Time <= now)) && ClubRepository.Find(world, id) is { } club)
            {
                if (feed.PredictedUntil <= now)
                    PredictEntries(club, feed, feed.PredictedUntil);
                var news = feed.UpcomingEntries.FindAll(entry => entry.Time <= now);
                feed.UpcomingEntries.RemoveAll(entry => entry.Time <= now);
                foreach (var entry in news.TakeLast(MaxEntriesAtOnce))
                    Notify(club, entry);
                // Being online counts as a visit. A game that stays open for weeks doesn't log in again.
                foreach (var reader in feed.ReaderIds)
                    ClubChat.RecordVisit(world, club, reader);
            }
        }
    }

    /// <param name="club">Club whose members are notified.</param>
    /// <param name="excludedPlayerId">Player who isn't notified, because their own game has caused the event.</param>
    /// <param name="additionalPlayerId">Another player to notify, even if they are no longer a member.</param>
    public void Notify(Club club, Club.HistoryEntry note, int excludedPlayerId = 0, int additionalPlayerId = 0) =>
        Notify(club, new ChatEntry(note.id, note.kind, note.player, note.at, note.text), excludedPlayerId, additionalPlayerId);

    /// <inheritdoc cref="Notify(Club, Club.HistoryEntry, int, int)"/>
    public void Notify(Club club, ChatEntry entry, int excludedPlayerId = 0, int additionalPlayerId = 0)
    {
        if (entry.Kind == ChatEntry.ApplicationKind)
        {
            if (club.FindLeader(world.Now) is { real: true, player: var leader } && world.IsOnline(leader))
                world.SendPush(leader, PushMessage.Create("club_application", Applicant.Create(world, entry.PlayerId, world.FindPlayer(leader)!)));
            return;
        }
        var role = club.IsLedBy(entry.PlayerId, world.Now) ? "leader" : "member";
        var readers = club.GetMembers(world.Now).Where(member => member.real).Select(member => member.player).Append(additionalPlayerId);
        foreach (var reader in readers.Where(reader => reader != excludedPlayerId
            && (!entry.IsHelpProgress || reader == entry.PlayerId) && world.IsOnline(reader)).Distinct())
        {
            var line = ChatEntryData.Create(world, entry, world.FindPlayer(reader)!);
            world.SendPush(reader, PushMessage.Create("club_activity", new Activity(line.chat_id, line.chat_type, line.user_id, line.username,
                line.self ? 1 : 0, line.avatar, line.avatar_url, line.time_ago, line.crown_level,
                new(line.data.data, line.data.received, 0, club.id, club.name, club.color, club.icon, role))));
        }
    }

    private sealed record Activity(string chat_id, string chat_type, string user_id, string username, int self, int avatar,
        string avatar_url, int time_ago, int crown_level, Payload data);

    private sealed record ClubDetails(int club_id, string club_name, int club_color, int club_icon);

    private sealed record Payload(string data, int received, int already_helped, int club_id, string club_name, int club_color,
        int club_icon, string club_role);
}
