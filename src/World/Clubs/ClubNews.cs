namespace Morvane.World.Clubs;

/// <summary>Tells members who are online what happens in their club, while it happens.</summary>
internal sealed class ClubNews(GameWorld world)
{
    /// <summary>So far ahead it is worked out what simulated members will do, until something changes in the club.</summary>
    private static readonly TimeSpan _ahead = TimeSpan.FromMinutes(10);

    /// <summary>After a longer absence, only the last lines are news.</summary>
    private const int MostAtOnce = 3;

    private readonly Dictionary<int, Room> _rooms = [];
    private readonly Dictionary<int, DateTime> _applicants = [];

    private sealed record Room(HashSet<int> Readers, List<Entry> Coming)
    {
        /// <summary>For how long the coming lines are known.</summary>
        public DateTime Until;

        /// <summary>What its readers know of the club.</summary>
        public (ClubRules Rules, int? Leader) Known;
    }

    /// <summary>From now on the player hears of this club.</summary>
    public void Listen(int player, Club club)
    {
        if (!_rooms.TryGetValue(club.id, out var room))
            _rooms[club.id] = room = new([], []) { Until = world.Now, Known = WhatShows(club) };
        room.Readers.Add(player);
    }

    /// <summary>A simulated leader answers the player's application then.</summary>
    public void Expect(int player, DateTime answer)
    {
        if (answer < DateTime.MaxValue && answer < _applicants.GetValueOrDefault(player, DateTime.MaxValue))
            _applicants[player] = answer;
    }

    private (ClubRules, int?) WhatShows(Club club) => (club.Rules, club.Leader(world.Now)?.player);

    /// <summary>It may have another name or leader. And what simulated members were going to do may be different now.</summary>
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
                // A game that is left open for weeks never logs in again.
                foreach (var reader in room.Readers)
                    ClubChat.Visit(world, club, reader);
            }
        }
    }

    /// <param name="club">Whose members hear it.</param>
    /// <param name="note">What happened.</param>
    /// <param name="except">Whose game did it, and knows.</param>
    /// <param name="and">Who is concerned though he is no member yet, or no more.</param>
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
