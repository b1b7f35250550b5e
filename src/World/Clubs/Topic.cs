namespace Morvane.World.Clubs;

/// <summary>A topic of the messages that simulated members write, with the number of texts for it in the language files.</summary>
internal sealed record Topic(string Name, int Ways)
{
    public static readonly Topic
        Hello = new("hello", 6), GoodNight = new("good_night", 4), LevelWon = new("level_won", 6), GoldenTiles = new("golden_tiles", 3),
        Luck = new("luck", 3), Thanks = new("thanks", 4), Emoticon = new("face", 3), Mood = new("mood", 6), Tip = new("tip", 5),
        Welcome = new("welcome", 4), Answer = new("answer", 6), AsksHelp = new("asks_help", 3), Helped = new("helped", 3),
        Season = new("season", 3), Weekend = new("weekend", 3);

    /// <summary>Key of a text in the language files. Consecutive numbers give different texts.</summary>
    public string Key(int number) => $"talk_{Name}_{1 + number % Ways}";
}

/// <summary>A message of a simulated member. It is translated when somebody reads it.</summary>
/// <param name="Id">Unique for each line.</param>
/// <param name="Number">Number of a level, or amount of golden tiles, that the text mentions.</param>
internal readonly record struct Line(string Id, DateTime At, int Person, string Key, int Number);
