using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// Chat messages of a club's simulated members. They are computed when needed, with the same result each time. Each day, a few members write
/// something, and others who are playing at that moment answer.
/// </summary>
internal sealed class SimulatedChat(Population people, int clubId, IReadOnlyList<SimulatedMember> members)
{
    /// <summary>Number of chat messages that the game shows at once. <see cref="GetMessages"/> avoids repeating a text among them.</summary>
    public const int VisibleMessageCount = 6;

    private readonly SeededRandom _random = people.Random["talk"][clubId];
    private readonly Dictionary<DateTime, List<(DateTime At, int PersonId, ChatTopic Topic)>> _plannedMessagesByDate = [];

    /// <summary>Simulated messages in this period, except for reactions to events in the club, such as greetings and thanks.</summary>
    public IEnumerable<SimulatedMessage> GetMessages(DateTime after, DateTime until)
    {
        for (var day = after.Date; day <= until; day = day.AddDays(1))
            foreach (var message in GetMessagesOn(day))
                if (message.Time > after && message.Time <= until)
                    yield return message;
    }

    private IEnumerable<SimulatedMessage> GetMessagesOn(DateTime date)
    {
        var previousMessages = CreateMessages(date.AddDays(-1), []);
        return CreateMessages(date, previousMessages).Skip(previousMessages.Count);
    }

    /// <summary>
    /// Creates all messages of a day. Returns the previous messages, followed by the new ones. A message is left out if all texts on its topic are
    /// still visible in the chat.
    /// </summary>
    private List<SimulatedMessage> CreateMessages(DateTime date, List<SimulatedMessage> previousMessages)
    {
        var messages = previousMessages.ToList();
        var lastTextNumbers = new Dictionary<ChatTopic, int>();
        foreach (var (at, personId, topic) in GetPlannedMessages(date))
            for (var attempt = 0; attempt < topic.TextCount; attempt++)
            {
                // Text numbers count down during a day, and each day starts one number higher than the day before. So a day begins with the text that
                // was used longest ago.
                var textNumber = lastTextNumbers[topic] = lastTextNumbers.GetValueOrDefault(topic,
                    _random[topic.Name].GetIntBelow(topic.TextCount) + (int)(date.Ticks / TimeSpan.TicksPerDay) + 1) - 1;
                var textKey = topic.GetTextKey(textNumber);
                if (messages.TakeLast(VisibleMessageCount - 1).Any(message => message.TextKey == textKey))
                    continue;
                var person = people[personId];
                var numberInText = topic == ChatTopic.GoldenTiles
                    ? person.CountGoldenTiles(EventCalendar.GetTournament(at).Start, at) : person.CountWonLevels(at);
                messages.Add(new($"{at.Ticks >> 16:x}-{personId - SimulatedPlayer.FirstId:x}", at, personId, textKey, numberInText));
                break;
            }
        return messages;
    }

    private List<(DateTime At, int PersonId, ChatTopic Topic)> GetPlannedMessages(DateTime date)
    {
        if (_plannedMessagesByDate.TryGetValue(date, out var messages))
            return messages;
        _plannedMessagesByDate[date] = messages = [];
        var day = (int)(date.Ticks / TimeSpan.TicksPerDay);
        // Messages are planned by the members' local dates, which may be a day earlier or later than the UTC date.
        for (var localDay = day - 1; localDay <= day + 1; localDay++)
            foreach (var member in members)
            {
                var person = people[member.PersonId];
                var random = _random[member.PersonId][localDay];
                if (!random["speaks"].Chance(.08 + .6 * Math.Pow(person.Random["talkative"].Fraction, 2)))
                    continue;
                var at = person.GetRandomPlayTime(localDay, random);
                if (at.Date == date && member.IsMemberAt(at))
                    messages.AddRange(PlanMessageAndAnswer(at, person, random));
            }
        messages.RemoveAll(message => message.At.Date != date);
        messages.Sort();
        return messages;
    }

    /// <summary>Plans a message, and perhaps an answer by another member.</summary>
    private IEnumerable<(DateTime At, int PersonId, ChatTopic Topic)> PlanMessageAndAnswer(DateTime at, SimulatedPlayer person, SeededRandom random)
    {
        var topic = ChooseTopic(at, person, random["topic"]);
        yield return (at, person.Id, topic);
        var (answer, chance) = topic switch
        {
            _ when topic == ChatTopic.Hello => (ChatTopic.Answer, .6),
            _ when topic == ChatTopic.GoodNight => (ChatTopic.GoodNight, .4),
            _ when topic == ChatTopic.GoodLuck => (ChatTopic.Thanks, 0),
            _ => (ChatTopic.Emoticon, .3),
        };
        if (random["answer"].Chance(chance))
            foreach (var other in GetPlayingMembers(at, random).Where(other => other != person.Id).Take(1))
                yield return (at.AddSeconds(25 + 140 * random["wait"].Fraction), other, answer);
    }

    private static ChatTopic ChooseTopic(DateTime at, SimulatedPlayer person, SeededRandom random)
    {
        var local = at.AddMinutes(person.Country.UtcOffsetMinutes);
        if (local.TimeOfDay.TotalHours > 21.5 && random["late"].Chance(.6))
            return ChatTopic.GoodNight;
        if (at - EventCalendar.GetSeason(at).Period.Start < TimeSpan.FromDays(3) && random["season"].Chance(.3))
            return ChatTopic.Season;
        if (local.DayOfWeek is DayOfWeek.Saturday or DayOfWeek.Sunday && random["weekend"].Chance(.15))
            return ChatTopic.Weekend;
        var tournament = EventCalendar.GetTournament(at);
        if (at >= tournament.Start && random["tournament"].Chance(.3) && person.CountGoldenTiles(tournament.Start, at) > 0)
            return ChatTopic.GoldenTiles;
        return random["any"].Fraction switch
        {
            < .34 => ChatTopic.Hello,
            < .62 when person.CountWonLevels(at) > person.CountWonLevels(at.AddMinutes(-20)) => ChatTopic.LevelWon,
            < .69 => ChatTopic.GoodLuck,
            < .86 => ChatTopic.Mood,
            _ => ChatTopic.Tip,
        };
    }

    /// <summary>Members who are playing at that time, in random order.</summary>
    private IEnumerable<int> GetPlayingMembers(DateTime at, SeededRandom random) => members
        .Where(member => member.IsMemberAt(at) && people[member.PersonId].IsPlaying(at))
        .Select(member => member.PersonId).OrderBy(personId => random[personId].Fraction);

    /// <summary>
    /// Simulated answers to a real player's message, or greetings to a new member. If members are playing at that time, up to three of them write
    /// within two minutes. Otherwise, one member writes later.
    /// </summary>
    /// <param name="messageId">Id of the message, or of the history entry about the new member.</param>
    /// <param name="firstTextNumber">Number of the text for the first answer, see <see cref="ChatTopic.GetTextKey"/>.</param>
    public IEnumerable<SimulatedMessage> GetReplies(string messageId, DateTime messageTime, ChatTopic topic, int firstTextNumber)
    {
        var random = _random["answer"][messageId];
        var answers = GetPlayingMembers(messageTime, random).Take(1 + random["how many"].GetIntBelow(3))
            .Select((personId, i) => (PersonId: personId, At: messageTime.AddSeconds(12 + 35 * i + 30 * random[i].Fraction))).ToList();
        if (answers.Count == 0)
            answers = [.. GetNextVisitors(messageTime, random, 1).Take(1)];
        return answers.Select((answer, i) => new SimulatedMessage($"{messageId}-{i}", answer.At, answer.PersonId, topic.GetTextKey(firstTextNumber + i), 0));
    }

    /// <summary>First message of a simulated member who has just joined; null for a real member. Only uses texts that suit a newcomer.</summary>
    /// <param name="entryId">Id of the history entry about the new member.</param>
    public SimulatedMessage? CreateGreeting(string entryId, int personId, DateTime joined, int textNumber) => personId >= SimulatedPlayer.FirstId
        ? new($"{entryId}-hello", joined.AddSeconds(15 + 20 * _random["greets"][entryId].Fraction), personId,
            ChatTopic.Hello.GetTextKey(textNumber % 4 + textNumber % 4 / 2), 0)
        : null;

    /// <summary>
    /// Message in which a simulated member asks for help, shortly before their request. Null for members who only post the request.
    /// </summary>
    public SimulatedMessage? CreateHelpRequestMessage(string requestId, int personId, DateTime requestTime) => _random["plea"][requestId].Chance(.4)
        ? new($"{requestId}-plea", requestTime.AddSeconds(-9), personId, ChatTopic.HelpRequest.GetTextKey(personId), 0)
        : null;

    /// <summary>
    /// Message in which a simulated member thanks somebody for help, at once or in their next session. Null if they have left the club by then.
    /// </summary>
    /// <param name="helpNumber">Number that identifies this help in the club.</param>
    public SimulatedMessage? CreateThankYouMessage(int helpNumber, int personId, DateTime helpTime)
    {
        var random = _random["thanks"][helpNumber];
        var at = people[personId].IsPlaying(helpTime) ? helpTime.AddSeconds(8 + 15 * random.Fraction) : people[personId].GetNextClubVisit(helpTime, random);
        return IsMemberAt(personId, at) ? new($"{clubId}-{helpNumber}-thanks", at, personId, ChatTopic.Thanks.GetTextKey(helpNumber), 0) : null;
    }

    public bool IsMemberAt(int personId, DateTime at) => members.Any(member => member.PersonId == personId && member.IsMemberAt(at));

    /// <summary>The first five members who help with a request, and when.</summary>
    /// <param name="helpfulFraction">Fraction of members who are willing to help. The lower it is, the longer requests stay open.</param>
    public IEnumerable<(int PersonId, DateTime At)> GetHelpers(string requestId, int requesterId, DateTime requestTime, double helpfulFraction = 1) =>
        GetNextVisitors(requestTime, _random["help"][requestId], helpfulFraction).Where(visitor => visitor.PersonId != requesterId).Take(5);

    /// <summary>Members with the time of their next visit to the club, earliest first.</summary>
    /// <param name="memberFraction">Fraction of members to include.</param>
    private IEnumerable<(int PersonId, DateTime At)> GetNextVisitors(DateTime after, SeededRandom random, double memberFraction) =>
        from member in members
        where random["cares"][member.PersonId].Chance(memberFraction)
        let at = people[member.PersonId].GetNextClubVisit(after > member.Joined ? after : member.Joined, random[member.PersonId])
        where member.IsMemberAt(at)
        orderby at
        select (member.PersonId, at);

    /// <summary>Help requests of simulated members in this period.</summary>
    public IEnumerable<(string Id, int PersonId, DateTime At)> GetHelpRequests(DateTime after, DateTime until)
    {
        // Requests are planned by the members' local dates, which may be a day earlier or later than the UTC date.
        for (var day = (int)(after.Ticks / TimeSpan.TicksPerDay) - 1; day <= until.Ticks / TimeSpan.TicksPerDay + 1; day++)
            foreach (var member in members)
            {
                var random = _random["asks"][member.PersonId][day];
                if (random.Chance(.12) && people[member.PersonId].GetRandomPlayTime(day, random) is var at
                    && at > after && at <= until && member.IsMemberAt(at))
                    yield return ($"h{day:x}-{member.PersonId - SimulatedPlayer.FirstId:x}", member.PersonId, at);
            }
    }
}
