namespace Morvane.Rules.Making;

/// <summary>The pictures from which levels are built. They are read from assets/levels/silhouettes.txt.</summary>
public static class LevelPictures
{
    private const string ThemeOfSmallPictures = "small";
    private static readonly List<LevelPicture> All = ReadAll();

    /// <summary>Large pictures. Each generated level is built from one of them.</summary>
    public static IReadOnlyList<LevelPicture> Large { get; } = All.FindAll(picture => picture.Theme != ThemeOfSmallPictures);

    /// <summary>Small pictures, which can lie on top of a large one as its decoration.</summary>
    public static IReadOnlyList<LevelPicture> Small { get; } = All.FindAll(picture => picture.Theme == ThemeOfSmallPictures);

    private static List<LevelPicture> ReadAll()
    {
        using var text = EmbeddedAssets.OpenText("silhouettes.txt");
        return [.. LevelPicture.ReadAll(text)];
    }
}
