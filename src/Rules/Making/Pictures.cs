namespace Morvane.Rules.Making;

/// <summary>The pictures that levels are built from, as assets/levels/silhouettes.txt draws them.</summary>
public static class Pictures
{
    private static readonly ILookup<bool, Silhouette> All = Read();

    /// <summary>Each can carry a level.</summary>
    public static IReadOnlyList<Silhouette> Large { get; } = [.. All[false]];

    /// <summary>Emblems to lay on a large one.</summary>
    public static IReadOnlyList<Silhouette> Small { get; } = [.. All[true]];

    private static ILookup<bool, Silhouette> Read()
    {
        using var text = Asset.Open("silhouettes.txt");
        return Silhouette.ReadAll(text).ToLookup(picture => picture.Theme == "small");
    }
}
