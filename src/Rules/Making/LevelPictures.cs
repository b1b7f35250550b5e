namespace Morvane.Rules.Making;

/// <summary>The pictures from which levels are built. They are read from assets/levels/silhouettes.txt.</summary>
public static class LevelPictures
{
    private static readonly ILookup<bool, LevelPicture> PicturesByIsSmall = ReadPicturesByIsSmall();

    /// <summary>Large pictures. Each generated level is built from one of them.</summary>
    public static IReadOnlyList<LevelPicture> Large { get; } = [.. PicturesByIsSmall[false]];

    /// <summary>Small pictures, which can lie on top of a large one as its decoration.</summary>
    public static IReadOnlyList<LevelPicture> Small { get; } = [.. PicturesByIsSmall[true]];

    private static ILookup<bool, LevelPicture> ReadPicturesByIsSmall()
    {
        using var text = EmbeddedAssets.OpenText("silhouettes.txt");
        return LevelPicture.ReadAll(text).ToLookup(picture => picture.Theme == "small");
    }
}
