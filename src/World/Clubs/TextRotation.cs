using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>
/// Chooses the texts of a day's messages. Text numbers count down during a day, and each day starts one number higher than the day before. So a day begins
/// with the text that was used longest ago.
/// </summary>
/// <param name="random">Random numbers of the club, the same on all days.</param>
internal sealed class TextRotation(SeededRandom random, DateTime date)
{
    private readonly Dictionary<ChatTopic, int> _nextTextNumbers = [];

    /// <summary>Chooses the next text on a topic, without those that are still visible in the chat. Null if all texts on the topic are visible.</summary>
    /// <returns>Key of the text in the language files.</returns>
    public string? ChooseNextTextKey(ChatTopic topic, List<string> visibleTextKeys)
    {
        for (var attempt = 0; attempt < topic.TextCount; attempt++)
        {
            var textNumber = _nextTextNumbers.GetValueOrDefault(topic, GetFirstTextNumber(topic));
            _nextTextNumbers[topic] = textNumber - 1;
            var textKey = topic.GetTextKey(textNumber);
            if (!visibleTextKeys.Contains(textKey))
                return textKey;
        }
        return null;
    }

    private int GetFirstTextNumber(ChatTopic topic) => random[topic.Name].GetIntBelow(topic.TextCount) + DateOnly.FromDateTime(date).DayNumber;
}
