namespace Morvane.World;

/// <summary>Reads the files of assets/world, which are embedded in the assembly.</summary>
internal static class EmbeddedAsset
{
    public static string ReadText(string name)
    {
        using var file = typeof(EmbeddedAsset).Assembly.GetManifestResourceStream("world/" + name) ?? throw new FileNotFoundException($"There is no {name}");
        using var text = new StreamReader(file);
        return text.ReadToEnd();
    }
}
