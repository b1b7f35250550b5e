using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Messages with which a club's simulated members answer real ones, and greet new members.</summary>
internal sealed class SimulatedReplies(SimulatedMembers members)
{
    private readonly SeededRandom _random = members.Random;

    /// <summary>
    /// Simulated answers to a real player's message, or greetings to a new member. If members are playing at that time, up to three of them write
    /// within two minutes. Otherwise, one member writes later.
    /// </summary>
    /// <param name="messageId">Id of the message, or of the history entry about the new member.</param>
    /// <param name="firstTextNumber">Number of the text for the first answer, see <see cref="ChatTopic.GetTextKey"/>.</param>
    /// <param name="textNumberStep">Difference between the text numbers of two answers to the same message.</param>
    public IEnumerable<SimulatedMessage> GetReplies(string messageId, DateTime messageTime, ChatTopic topic, int firstTextNumber, int textNumberStep = 1)
    {
        var random = _random["answer"][messageId];
        var maxAnswerCount = 1 + random["how many"].GetIntBelow(3);
        var answers = members.GetPlaying(messageTime, random).Take(maxAnswerCount)
            .Select((personId, i) => (PersonId: personId, At: messageTime.AddSeconds(12 + 35 * i + 30 * random[i].Fraction))).ToList();
        if (answers.Count == 0)
            answers = [.. members.GetNextVisitors(messageTime, random, memberFraction: 1).Take(1)];
        return answers.Select((answer, i) => new SimulatedMessage(
            $"{messageId}-{i}", answer.At, answer.PersonId, topic.GetTextKey(firstTextNumber + textNumberStep * i), NumberInText: 0));
    }

    /// <summary>
    /// First message of a new simulated member: at once if they are playing, otherwise at the start of their next session. Null for a real member, and
    /// if the new member has left the club by then.
    /// </summary>
    /// <param name="entryId">Id of the history entry about the new member.</param>
    public SimulatedMessage? CreateGreeting(string entryId, int personId, DateTime joined, int textNumber)
    {
        if (personId < SimulatedPlayer.FirstId)
            return null;
        // Applicants may be offline when the leader accepts them.
        var person = members.People[personId];
        var firstVisit = person.IsPlaying(joined) ? joined : person.GetNextSessionStart(joined);
        var at = firstVisit.AddSeconds(15 + 20 * _random["greets"][entryId].Fraction);
        if (!members.IsMemberAt(personId, at))
            return null;
        // The other two texts don't suit a newcomer.
        ReadOnlySpan<int> suitableTextNumbers = [0, 1, 3, 4];
        var textKey = ChatTopic.Hello.GetTextKey(suitableTextNumbers[textNumber % 4]);
        return new($"{entryId}-hello", at, personId, textKey, NumberInText: 0);
    }
}
