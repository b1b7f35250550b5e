namespace Morvane.World.Clubs;

/// <summary>A topic on which simulated members write messages, with the number of texts for it in the language files.</summary>
internal sealed record ChatTopic(string Name, int TextCount)
{
    public static readonly ChatTopic
        Hello = new("hello", 6), GoodNight = new("good_night", 4), LevelWon = new("level_won", 6), GoldenTiles = new("golden_tiles", 3),
        GoodLuck = new("luck", 3), Thanks = new("thanks", 4), Emoticon = new("face", 3), Mood = new("mood", 6), Tip = new("tip", 5),
        Welcome = new("welcome", 4), Answer = new("answer", 6), HelpRequest = new("asks_help", 3), HelpGiven = new("helped", 3),
        Season = new("season", 3), Weekend = new("weekend", 3);

    /// <summary>Returns the key of a text on this topic in the language files. Consecutive numbers give different texts.</summary>
    public string GetTextKey(int textNumber) => $"talk_{Name}_{1 + textNumber % TextCount}";
}

/// <summary>A chat message from a simulated member. Contains the key of its text, so that each reader gets the text in their own language.</summary>
/// <param name="Id">Unique for each message.</param>
/// <param name="NumberInText">Number of a level, or amount of golden tiles, that the text mentions.</param>
internal readonly record struct SimulatedMessage(string Id, DateTime Time, int PersonId, string TextKey, int NumberInText);
