namespace Morvane.World;

/// <summary>Reads the files of assets/world, which are embedded in the assembly.</summary>
internal static class EmbeddedAssets
{
    public static string ReadAllText(string name)
    {
        using var file = typeof(EmbeddedAssets).Assembly.GetManifestResourceStream("world/" + name) ?? throw new FileNotFoundException($"There is no {name}");
        using var text = new StreamReader(file);
        return text.ReadToEnd();
    }
}
