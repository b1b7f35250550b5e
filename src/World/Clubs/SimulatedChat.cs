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
    private readonly Dictionary<DateTime, List<PlannedMessage>> _plannedMessagesByDate = [];

    /// <summary>A message whose text isn't chosen yet.</summary>
    private readonly record struct PlannedMessage(DateTime At, int PersonId, ChatTopic Topic);

    public static SimulatedChat Create(Club club, Population people)
    {
        var simulatedMembers = club.members.Where(member => !member.real)
            .Select(member => new SimulatedMember(member.player, member.joined, member.left));
        return new(people, club.id, [.. simulatedMembers]);
    }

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
        var nextTextNumbers = new Dictionary<ChatTopic, int>();
        foreach (var (at, personId, topic) in GetPlannedMessages(date))
            for (var attempt = 0; attempt < topic.TextCount; attempt++)
            {
                var textNumber = nextTextNumbers.GetValueOrDefault(topic, GetFirstTextNumber(topic, date));
                nextTextNumbers[topic] = textNumber - 1;
                var textKey = topic.GetTextKey(textNumber);
                var isStillVisible = messages.TakeLast(VisibleMessageCount - 1).Any(message => message.TextKey == textKey);
                if (isStillVisible)
                    continue;
                messages.Add(CreateMessage(at, personId, topic, textKey));
                break;
            }
        return messages;
    }

    /// <summary>
    /// Number of the day's first text on a topic. Text numbers count down during a day, and each day starts one number higher than the day before. So a
    /// day begins with the text that was used longest ago.
    /// </summary>
    private int GetFirstTextNumber(ChatTopic topic, DateTime date) => _random[topic.Name].GetIntBelow(topic.TextCount) + GetDayNumber(date);

    private SimulatedMessage CreateMessage(DateTime at, int personId, ChatTopic topic, string textKey)
    {
        var person = people[personId];
        var numberInText = topic == ChatTopic.GoldenTiles
            ? person.CountGoldenTiles(EventCalendar.GetTournament(at).Start, at)
            : person.CountWonLevels(at);
        var messageId = $"{at.Ticks >> 16:x}-{personId - SimulatedPlayer.FirstId:x}";
        return new(messageId, at, personId, textKey, numberInText);
    }

    private List<PlannedMessage> GetPlannedMessages(DateTime date)
    {
        if (!_plannedMessagesByDate.TryGetValue(date, out var messages))
        {
            messages = PlanMessages(date);
            _plannedMessagesByDate.Add(date, messages);
        }
        return messages;
    }

    private List<PlannedMessage> PlanMessages(DateTime date)
    {
        var messages = new List<PlannedMessage>();
        var day = GetDayNumber(date);
        // Messages are planned by the members' local dates, which may be a day earlier or later than the UTC date.
        for (var localDay = day - 1; localDay <= day + 1; localDay++)
            foreach (var member in members)
            {
                var person = people[member.PersonId];
                var random = _random[member.PersonId][localDay];
                var chanceToWrite = .08 + .6 * Math.Pow(person.Random["talkative"].Fraction, 2);
                if (!random["speaks"].Chance(chanceToWrite))
                    continue;
                var at = person.GetRandomPlayTime(localDay, random);
                if (at.Date == date && member.IsMemberAt(at))
                    messages.AddRange(PlanMessageAndAnswer(at, person, random));
            }
        // Some answers come after midnight.
        var messagesOfDay = messages.Where(message => message.At.Date == date);
        return [.. messagesOfDay.OrderBy(message => message.At).ThenBy(message => message.PersonId)];
    }

    /// <summary>Converts a time to a <see cref="DateOnly.DayNumber"/>.</summary>
    private static int GetDayNumber(DateTime time) => (int)(time.Ticks / TimeSpan.TicksPerDay);

    /// <summary>Plans a message, and perhaps an answer by another member.</summary>
    private IEnumerable<PlannedMessage> PlanMessageAndAnswer(DateTime at, SimulatedPlayer person, SeededRandom random)
    {
        var topic = ChooseTopic(at, person, random["topic"]);
        yield return new(at, person.Id, topic);
        var (answerTopic, chanceOfAnswer) = GetAnswer(topic);
        if (!random["answer"].Chance(chanceOfAnswer))
            yield break;
        foreach (var otherId in GetPlayingMembers(at, random).Where(otherId => otherId != person.Id).Take(1))
            yield return new(at.AddSeconds(25 + 140 * random["wait"].Fraction), otherId, answerTopic);
    }

    private static (ChatTopic Topic, double Chance) GetAnswer(ChatTopic topic)
    {
        if (topic == ChatTopic.Hello)
            return (ChatTopic.Answer, .6);
        if (topic == ChatTopic.GoodNight)
            return (ChatTopic.GoodNight, .4);
        if (topic == ChatTopic.GoodLuck)
            return (ChatTopic.Thanks, 0);
        return (ChatTopic.Emoticon, .3);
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
        var maxAnswerCount = 1 + random["how many"].GetIntBelow(3);
        var answers = GetPlayingMembers(messageTime, random).Take(maxAnswerCount)
            .Select((personId, i) => (PersonId: personId, At: messageTime.AddSeconds(12 + 35 * i + 30 * random[i].Fraction))).ToList();
        if (answers.Count == 0)
            answers = [.. GetNextVisitors(messageTime, random, memberFraction: 1).Take(1)];
        return answers.Select((answer, i) =>
            new SimulatedMessage($"{messageId}-{i}", answer.At, answer.PersonId, topic.GetTextKey(firstTextNumber + i), NumberInText: 0));
    }

    /// <summary>First message of a simulated member who has just joined; null for a real member.</summary>
    /// <param name="entryId">Id of the history entry about the new member.</param>
    public SimulatedMessage? CreateGreeting(string entryId, int personId, DateTime joined, int textNumber)
    {
        if (personId < SimulatedPlayer.FirstId)
            return null;
        // The other two texts don't suit a newcomer.
        ReadOnlySpan<int> suitableTextNumbers = [0, 1, 3, 4];
        var textKey = ChatTopic.Hello.GetTextKey(suitableTextNumbers[textNumber % 4]);
        var at = joined.AddSeconds(15 + 20 * _random["greets"][entryId].Fraction);
        return new($"{entryId}-hello", at, personId, textKey, NumberInText: 0);
    }

    /// <summary>
    /// Message in which a simulated member asks for help, shortly before their request. Null for members who only post the request.
    /// </summary>
    public SimulatedMessage? CreateHelpRequestMessage(string requestId, int personId, DateTime requestTime)
    {
        if (!_random["plea"][requestId].Chance(.4))
            return null;
        return new($"{requestId}-plea", requestTime.AddSeconds(-9), personId, ChatTopic.HelpRequest.GetTextKey(personId), NumberInText: 0);
    }

    /// <summary>
    /// Message in which a simulated member thanks somebody for help, at once or in their next session. Null if they have left the club by then.
    /// </summary>
    /// <param name="helpNumber">Number that identifies this help in the club.</param>
    public SimulatedMessage? CreateThankYouMessage(int helpNumber, int personId, DateTime helpTime)
    {
        var person = people[personId];
        var random = _random["thanks"][helpNumber];
        var at = person.IsPlaying(helpTime) ? helpTime.AddSeconds(8 + 15 * random.Fraction) : person.GetNextClubVisit(helpTime, random);
        if (!IsMemberAt(personId, at))
            return null;
        return new($"{clubId}-{helpNumber}-thanks", at, personId, ChatTopic.Thanks.GetTextKey(helpNumber), NumberInText: 0);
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
        for (var localDay = GetDayNumber(after) - 1; localDay <= GetDayNumber(until) + 1; localDay++)
            foreach (var member in members)
            {
                var random = _random["asks"][member.PersonId][localDay];
                if (!random.Chance(.12))
                    continue;
                var at = people[member.PersonId].GetRandomPlayTime(localDay, random);
                if (at > after && at <= until && member.IsMemberAt(at))
                    yield return ($"h{localDay:x}-{member.PersonId - SimulatedPlayer.FirstId:x}", member.PersonId, at);
            }
    }
}
