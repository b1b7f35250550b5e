using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// Conversations among a club's simulated members. Each day, a few members write something, and others who are playing at that moment answer. For their
/// reactions to events in the club, see <see cref="SimulatedReplies"/> and <see cref="SimulatedHelp"/>.
/// </summary>
internal sealed class SimulatedChat(SimulatedMembers members)
{
    /// <summary>Number of chat messages that the game shows at once. <see cref="GetMessages"/> avoids repeating a text among them.</summary>
    public const int VisibleMessageCount = 6;

    /// <summary>How long members don't say hello again after they have joined. See <see cref="SimulatedReplies.CreateGreeting"/>.</summary>
    private static readonly TimeSpan _newMemberPeriod = TimeSpan.FromDays(3);

    private readonly Population _people = members.People;
    private readonly SeededRandom _random = members.Random;
    private readonly Dictionary<DateTime, List<PlannedMessage>> _plannedMessagesByDate = [];

    /// <summary>A message whose text isn't chosen yet.</summary>
    private readonly record struct PlannedMessage(DateTime At, int PersonId, ChatTopic Topic);

    /// <summary>The messages in this period.</summary>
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
        var texts = new TextRotation(_random, date);
        foreach (var (at, personId, topic) in GetPlannedMessages(date))
        {
            var visibleTextKeys = messages.TakeLast(VisibleMessageCount - 1).Select(static message => message.TextKey).ToList();
            var textKey = texts.ChooseNextTextKey(topic, visibleTextKeys);
            if (textKey is not null)
                messages.Add(CreateMessage(at, personId, topic, textKey));
        }
        return messages;
    }

    private SimulatedMessage CreateMessage(DateTime at, int personId, ChatTopic topic, string textKey)
    {
        var person = _people[personId];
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
        var day = DateOnly.FromDateTime(date).DayNumber;
        // Messages are planned by the members' local dates, which may be a day earlier or later than the UTC date.
        for (var localDay = day - 1; localDay <= day + 1; localDay++)
            foreach (var member in members.All)
            {
                var person = _people[member.PersonId];
                var random = _random[member.PersonId][localDay];
                var chanceToWrite = .08 + .6 * Math.Pow(person.Random["talkative"].Fraction, 2);
                if (!random["speaks"].Chance(chanceToWrite))
                    continue;
                var at = person.GetRandomPlayTime(localDay, random);
                if (at.Date == date && member.IsMemberAt(at))
                    messages.AddRange(PlanMessageAndAnswer(at, person, hasJustJoined: at - member.Joined < _newMemberPeriod, random));
            }
        // Some answers come after midnight.
        var messagesOfDay = messages.Where(message => message.At.Date == date);
        return [.. messagesOfDay.OrderBy(message => message.At).ThenBy(message => message.PersonId)];
    }

    /// <summary>Plans a message, and perhaps an answer by another member.</summary>
    private IEnumerable<PlannedMessage> PlanMessageAndAnswer(DateTime at, SimulatedPlayer person, bool hasJustJoined, SeededRandom random)
    {
        var topic = ChooseTopic(at, person, hasJustJoined, random["topic"]);
        yield return new(at, person.Id, topic);
        var (answerTopic, chanceOfAnswer) = GetAnswer(topic);
        if (!random["answer"].Chance(chanceOfAnswer))
            yield break;
        foreach (var otherId in members.GetPlaying(at, random).Where(otherId => otherId != person.Id).Take(1))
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

    private static ChatTopic ChooseTopic(DateTime at, SimulatedPlayer person, bool hasJustJoined, SeededRandom random)
    {
        var local = at.AddMinutes(person.Country.UtcOffsetMinutes);
        if (local.TimeOfDay.TotalHours > 21.5 && random["late"].Chance(.6))
            return ChatTopic.GoodNight;
        // Before the first tournament of a season, GetSeason already returns that season.
        var timeSinceSeasonStart = at - EventCalendar.GetSeason(at).Period.Start;
        if (timeSinceSeasonStart >= TimeSpan.Zero && timeSinceSeasonStart < TimeSpan.FromDays(3) && random["season"].Chance(.3))
            return ChatTopic.Season;
        if (local.DayOfWeek is DayOfWeek.Saturday or DayOfWeek.Sunday && random["weekend"].Chance(.15))
            return ChatTopic.Weekend;
        var tournament = EventCalendar.GetTournament(at);
        if (at >= tournament.Start && random["tournament"].Chance(.3) && person.CountGoldenTiles(tournament.Start, at) > 0)
            return ChatTopic.GoldenTiles;
        return random["any"].Fraction switch
        {
            < .34 when !hasJustJoined => ChatTopic.Hello,
            < .62 when person.CountWonLevels(at) > person.CountWonLevels(at.AddMinutes(-20)) => ChatTopic.LevelWon,
            < .69 => ChatTopic.GoodLuck,
            < .86 => ChatTopic.Mood,
            _ => ChatTopic.Tip,
        };
    }
}
