namespace Morvane.Landscapes;

/// <summary>A background picture of a board.</summary>
/// <param name="Name">Name from which <see cref="Scenery.Paint"/> generates the picture.</param>
/// <param name="Address">Address of the finished picture in the game's content.</param>
public readonly record struct Background(string Name, string Address)
{
    public static Background DailyChallenge { get; } =
        new(Scenery.DailyChallenge, $"Assets/_ROOT/Sprites/05_DailyChallengeBackground/{Scenery.DailyChallenge}.png");

    public static Background Create(int chapter, int subchapter) =>
        new($"{chapter}_{subchapter}_BG", $"Assets/_ROOT/Sprites/01_ChaptersBackgrounds/{chapter}_{subchapter}_BG.jpg");

    public static IEnumerable<Background> CreateForChapter(int chapter) =>
        Enumerable.Range(1, Scenery.GetSubchapterCount(chapter)).Select(subchapter => Create(chapter, subchapter));
}
