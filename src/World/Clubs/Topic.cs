namespace Morvane.World.Clubs;

/// <summary>Something that people say in a club, with as many texts in the tables of words as there are ways to say it.</summary>
internal sealed record Topic(string Name, int Ways)
{
    public static readonly Topic
        Hello = new("hello", 6), GoodNight = new("good_night", 4), LevelWon = new("level_won", 6), GoldenTiles = new("golden_tiles", 3),
        Luck = new("luck", 3), Thanks = new("thanks", 4), Emoticon = new("face", 3), Mood = new("mood", 6), Tip = new("tip", 5),
        Welcome = new("welcome", 4), Answer = new("answer", 6), AsksHelp = new("asks_help", 3), Helped = new("helped", 3),
        Season = new("season", 3), Weekend = new("weekend", 3);

    /// <summary>The key of a text; neighbouring numbers say it in different ways.</summary>
    public string Key(int number) => $"talk_{Name}_{1 + number % Ways}";
}

/// <summary>A line of a simulated member. It becomes a text when somebody reads it, in the reader's language.</summary>
/// <param name="Id">Never the same for two lines.</param>
/// <param name="Number">The level or the amount of which the line speaks.</param>
internal readonly record struct Line(string Id, DateTime At, int Person, string Key, int Number);
