using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// Chat of the simulated members of a club. It is computed when needed, with the same result each time. A few members a day write something while
/// they play, and others who are playing at that moment answer.
/// </summary>
internal sealed class ClubTalk(Population people, int club, IReadOnlyList<Mate> mates)
{
    /// <summary>Number of chat lines that are visible at once. No two of them have the same text.</summary>
    public const int InView = 6;

    private readonly Luck _luck = people.Luck["talk"][club];
    private readonly Dictionary<DateTime, List<(DateTime At, int Person, Topic Topic)>> _said = [];

    public IEnumerable<Line> Lines(DateTime after, DateTime until)
    {
        for (var day = after.Date; day <= until; day = day.AddDays(1))
            foreach (var line in On(day))
                if (line.At > after && line.At <= until)
                    yield return line;
    }

    private IEnumerable<Line> On(DateTime date)
    {
        var before = Word(date.AddDays(-1), []);
        return Word(date, before).Skip(before.Count);
    }

    /// <summary>
    /// Chooses the texts of all messages on a day, and appends them to the given lines. If all texts for a message are still visible in the chat,
    /// the member writes nothing.
    /// </summary>
    private List<Line> Word(DateTime date, List<Line> before)
    {
        var lines = before.ToList();
        var times = new Dictionary<Topic, int>();
        foreach (var (at, number, topic) in SaidOn(date))
            for (var way = 0; way < topic.Ways; way++)
            {
                // Each further line on a topic gets the text with the next lower number. As the first number rises daily, each day begins with the
                // text that was used longest ago.
                var time = times[topic] = times.GetValueOrDefault(topic,
                    _luck[topic.Name].Below(topic.Ways) + (int)(date.Ticks / TimeSpan.TicksPerDay) + 1) - 1;
                var key = topic.Key(time);
                if (lines.TakeLast(InView - 1).Any(line => line.Key == key))
                    continue;
                var person = people[number];
                var value = topic == Topic.GoldenTiles ? person.GoldenTiles(Calendar.Tournament(at).Start, at) : person.Levels(at);
                lines.Add(new($"{at.Ticks >> 16:x}-{number - Person.FirstNumber:x}", at, number, key, value));
                break;
            }
        return lines;
    }

    private List<(DateTime At, int Person, Topic Topic)> SaidOn(DateTime date)
    {
        if (_said.TryGetValue(date, out var said))
            return said;
        _said[date] = said = [];
        var day = (int)(date.Ticks / TimeSpan.TicksPerDay);
        // The local date of some members is a day earlier or later.
        for (var localDay = day - 1; localDay <= day + 1; localDay++)
            foreach (var mate in mates)
            {
                var person = people[mate.Person];
                var luck = _luck[mate.Person][localDay];
                if (!luck["speaks"].Chance(.08 + .6 * Math.Pow(person.Luck["talkative"].Part, 2)))
                    continue;
                var at = person.MomentAtPlay(localDay, luck);
                if (at.Date == date && mate.IsThere(at))
                    said.AddRange(Exchange(at, person, luck));
            }
        said.RemoveAll(line => line.At.Date != date);
        said.Sort();
        return said;
    }

    /// <summary>A message, and perhaps an answer by another member.</summary>
    private IEnumerable<(DateTime, int, Topic)> Exchange(DateTime at, Person person, Luck luck)
    {
        var topic = Choose(at, person, luck["topic"]);
        yield return (at, person.Number, topic);
        var (answer, chance) = topic switch
        {
            _ when topic == Topic.Hello => (Topic.Answer, .6),
            _ when topic == Topic.GoodNight => (Topic.GoodNight, .4),
            _ when topic == Topic.Luck => (Topic.Thanks, 0),
            _ => (Topic.Emoticon, .3),
        };
        if (luck["answer"].Chance(chance))
            foreach (var other in AtPlay(at, luck).Where(other => other != person.Number).Take(1))
                yield return (at.AddSeconds(25 + 140 * luck["wait"].Part), other, answer);
    }

    private static Topic Choose(DateTime at, Person person, Luck luck)
    {
        var local = at.AddMinutes(person.Country.Minutes);
        if (local.TimeOfDay.TotalHours > 21.5 && luck["late"].Chance(.6))
            return Topic.GoodNight;
        if (at - Calendar.Season(at).Period.Start < TimeSpan.FromDays(3) && luck["season"].Chance(.3))
            return Topic.Season;
        if (local.DayOfWeek is DayOfWeek.Saturday or DayOfWeek.Sunday && luck["weekend"].Chance(.15))
            return Topic.Weekend;
        var tournament = Calendar.Tournament(at);
        if (at >= tournament.Start && luck["tournament"].Chance(.3) && person.GoldenTiles(tournament.Start, at) > 0)
            return Topic.GoldenTiles;
        return luck["any"].Part switch
        {
            < .34 => Topic.Hello,
            < .62 when person.Levels(at) > person.Levels(at.AddMinutes(-20)) => Topic.LevelWon,
            < .69 => Topic.Luck,
            < .86 => Topic.Mood,
            _ => Topic.Tip,
        };
    }

    /// <summary>Members who are playing at that time, in random order.</summary>
    private IEnumerable<int> AtPlay(DateTime at, Luck luck) => mates.Where(mate => mate.IsThere(at) && people[mate.Person].Plays(at))
        .Select(mate => mate.Person).OrderBy(person => luck[person].Part);

    /// <summary>
    /// Answers to a real player. Up to three members who are playing answer within two minutes. If nobody is playing, one member answers later.
    /// </summary>
    /// <param name="line">Id of the player's message, or of the note about their joining.</param>
    /// <param name="way">Number of the text for the first answer, see <see cref="Topic.Key"/>.</param>
    public IEnumerable<Line> Answers(string line, DateTime said, Topic topic, int way)
    {
        var luck = _luck["answer"][line];
        var there = AtPlay(said, luck).Take(1 + luck["how many"].Below(3))
            .Select((person, i) => (Person: person, At: said.AddSeconds(12 + 35 * i + 30 * luck[i].Part))).ToList();
        if (there.Count == 0)
            there = [.. Next(said, luck, 1).Take(1)];
        return there.Select((answer, i) => new Line($"{line}-{i}", answer.At, answer.Person, topic.Key(way + i), 0));
    }

    /// <summary>First message of a simulated member who has just joined; null for a real one. Only uses texts that suit a newcomer.</summary>
    public Line? Greeting(string note, int person, DateTime joined, int way) => person >= Person.FirstNumber
        ? new($"{note}-hello", joined.AddSeconds(15 + 20 * _luck["greets"][note].Part), person, Topic.Hello.Key(way % 4 + way % 4 / 2), 0)
        : null;

    /// <summary>Message that some simulated members write when they ask for help. Null for the others.</summary>
    public Line? Plea(string request, int person, DateTime asked) => _luck["plea"][request] is var luck && luck.Chance(.4)
        ? new($"{request}-plea", asked.AddSeconds(-9), person, Topic.AsksHelp.Key(person), 0)
        : null;

    /// <summary>
    /// Message in which a simulated member thanks somebody for help, at once or in their next session. Null if they have left the club by then.
    /// </summary>
    /// <param name="help">Number that identifies this help in the club.</param>
    public Line? Thanks(int help, int person, DateTime helped)
    {
        var luck = _luck["thanks"][help];
        var at = people[person].Plays(helped) ? helped.AddSeconds(8 + 15 * luck.Part) : people[person].NextLook(helped, luck);
        return IsThere(person, at) ? new($"{club}-{help}-thanks", at, person, Topic.Thanks.Key(help), 0) : null;
    }

    public bool IsThere(int person, DateTime at) => mates.Any(mate => mate.Person == person && mate.IsThere(at));

    /// <summary>The first five members who help with a request, and when.</summary>
    /// <param name="care">Fraction of members who are willing to help. The lower it is, the longer requests stay open.</param>
    public IEnumerable<(int Person, DateTime At)> Helpers(string request, DateTime asked, double care = 1) =>
        Next(asked, _luck["help"][request], care).Take(5);

    /// <summary>Members who are willing to react, sorted by the time at which they next look at the club.</summary>
    private IEnumerable<(int Person, DateTime At)> Next(DateTime after, Luck luck, double care) =>
        from mate in mates
        where luck["cares"][mate.Person].Chance(care)
        let at = people[mate.Person].NextLook(after > mate.Joined ? after : mate.Joined, luck[mate.Person])
        where mate.IsThere(at)
        orderby at
        select (mate.Person, at);

    /// <summary>Help requests of simulated members in this period.</summary>
    public IEnumerable<(string Id, int Person, DateTime At)> Requests(DateTime after, DateTime until)
    {
        // The local date of some members is a day earlier or later.
        for (var day = (int)(after.Ticks / TimeSpan.TicksPerDay) - 1; day <= until.Ticks / TimeSpan.TicksPerDay + 1; day++)
            foreach (var mate in mates)
            {
                var luck = _luck["asks"][mate.Person][day];
                if (luck.Chance(.12) && people[mate.Person].MomentAtPlay(day, luck) is var at && at > after && at <= until && mate.IsThere(at))
                    yield return ($"h{day:x}-{mate.Person - Person.FirstNumber:x}", mate.Person, at);
            }
    }
}
