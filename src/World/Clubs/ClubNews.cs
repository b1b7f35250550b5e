namespace Morvane.World.Clubs;

/// <summary>Notifies online members of events in their club.</summary>
internal sealed class ClubNews(GameWorld world)
{
    /// <summary>How far ahead the actions of simulated members are computed. Any change in the club makes these results outdated.</summary>
    private static readonly TimeSpan _ahead = TimeSpan.FromMinutes(10);

    /// <summary>Maximum number of chat entries to send at once. After a longer pause, older ones are skipped.</summary>
    private const int MostAtOnce = 3;

    private readonly Dictionary<int, Room> _rooms = [];
    private readonly Dictionary<int, DateTime> _applicants = [];

    private sealed record Room(HashSet<int> Readers, List<Entry> Coming)
    {
        /// <summary>Time up to which <see cref="Coming"/> is complete.</summary>
        public DateTime Until;

        /// <summary>The club's rules and leader, as the readers' games know them.</summary>
        public (ClubRules Rules, int? Leader) Known;
    }

    /// <summary>Notifies the player of events in this club from now on, until they go offline.</summary>
    public void Listen(int player, Club club)
    {
        if (!_rooms.TryGetValue(club.id, out var room))
            _rooms[club.id] = room = new([], []) { Until = world.Now, Known = WhatShows(club) };
        room.Readers.Add(player);
    }

    /// <summary>Makes sure that the player's applications are checked again when a simulated leader answers.</summary>
    public void Expect(int player, DateTime answer)
    {
        if (answer < DateTime.MaxValue && answer < _applicants.GetValueOrDefault(player, DateTime.MaxValue))
            _applicants[player] = answer;
    }

    private (ClubRules, int?) WhatShows(Club club) => (club.Rules, club.Leader(world.Now)?.player);

    /// <summary>
    /// Called when a club has changed. Notifies members of new rules or a new leader, and computes the actions of simulated members again.
    /// </summary>
    public void Changed(Club club)
    {
        if (!_rooms.TryGetValue(club.id, out var room))
            return;
        if (WhatShows(club) is var known && room.Known != known)
        {
            room.Known = known;
            var news = Push.Write("club_changed", new Card(club.id, club.name, club.color, club.icon));
            foreach (var reader in room.Readers.Where(reader => club.Find(reader, world.Now) is not null))
                world.Push(reader, news);
        }
        room.Coming.RemoveAll(entry => entry.At > world.Now);
        Foresee(club, room, world.Now);
    }

    private void Foresee(Club club, Room room, DateTime from)
    {
        room.Until = world.Now + _ahead;
        room.Coming.AddRange(club.Foresee(world.People, from, room.Until));
    }

    public void Tell(DateTime now)
    {
        foreach (var (player, answer) in _applicants.Where(one => one.Value <= now).ToList())
            if (_applicants.Remove(player) && world.IsOnline(player))
                ClubRequests.HearLeaders(world, world.Player(player)!);
        foreach (var (id, room) in _rooms.ToList())
        {
            room.Readers.RemoveWhere(reader => !world.IsOnline(reader));
            if (room.Readers.Count == 0)
                _rooms.Remove(id);
            else if ((room.Until <= now || room.Coming.Exists(entry => entry.At <= now)) && ClubBook.Find(world, id) is { } club)
            {
                if (room.Until <= now)
                    Foresee(club, room, room.Until);
                var news = room.Coming.FindAll(entry => entry.At <= now);
                room.Coming.RemoveAll(entry => entry.At <= now);
                foreach (var entry in news.TakeLast(MostAtOnce))
                    Tell(club, entry);
                // Count being online as a visit, as a game that stays open for weeks doesn't log in again.
                foreach (var reader in room.Readers)
                    ClubChat.Visit(world, club, reader);
            }
        }
    }

    /// <param name="club">Club whose members are notified.</param>
    /// <param name="except">Player who isn't notified, because their own game has caused the event.</param>
    /// <param name="and">Another player to notify, who isn't a member yet, or isn't a member any more.</param>
    public void Tell(Club club, Club.Note note, int except = 0, int and = 0) =>
        Tell(club, new Entry(note.id, note.kind, note.player, note.at, note.text), except, and);

    /// <inheritdoc cref="Tell(Club, Club.Note, int, int)"/>
    public void Tell(Club club, Entry entry, int except = 0, int and = 0)
    {
        if (entry.Kind == Entry.Applies)
        {
            if (club.Leader(world.Now) is { real: true, player: var leader } && world.IsOnline(leader))
                world.Push(leader, Push.Write("club_application", Applicant.Of(world, entry.Player, world.Player(leader)!)));
            return;
        }
        var role = club.IsLedBy(entry.Player, world.Now) ? "leader" : "member";
        var readers = club.At(world.Now).Where(member => member.real).Select(member => member.player).Append(and);
        foreach (var reader in readers.Where(reader => reader != except && (!entry.IsProgress || reader == entry.Player) && world.IsOnline(reader)).Distinct())
        {
            var line = Message.Of(world, entry, world.Player(reader)!);
            world.Push(reader, Push.Write("club_activity", new Activity(line.chat_id, line.chat_type, line.user_id, line.username,
                line.self ? 1 : 0, line.avatar, line.avatar_url, line.time_ago, line.crown_level,
                new(line.data.data, line.data.received, 0, club.id, club.name, club.color, club.icon, role))));
        }
    }

    private sealed record Activity(string chat_id, string chat_type, string user_id, string username, int self, int avatar,
        string avatar_url, int time_ago, int crown_level, Payload data);

    private sealed record Card(int club_id, string club_name, int club_color, int club_icon);

    private sealed record Payload(string data, int received, int already_helped, int club_id, string club_name, int club_color,
        int club_icon, string club_role);
}
