namespace Morvane.Rules.Making;

/// <summary>The pictures from which levels are built. They are read from assets/levels/silhouettes.txt.</summary>
public static class LevelPictures
{
    private static readonly ILookup<bool, Silhouette> All = ReadAll();

    /// <summary>Large pictures. Each generated level is built from one of them.</summary>
    public static IReadOnlyList<Silhouette> Large { get; } = [.. All[false]];

    /// <summary>Small pictures, which can lie on top of a large one as its decoration.</summary>
    public static IReadOnlyList<Silhouette> Small { get; } = [.. All[true]];

    private static ILookup<bool, Silhouette> ReadAll()
    {
        using var text = EmbeddedAssets.OpenText("silhouettes.txt");
        return Silhouette.ReadAll(text).ToLookup(picture => picture.Theme == "small");
    }
}
