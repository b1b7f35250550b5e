namespace Morvane.World;

/// <summary>Reads the files of assets/world, which are embedded in the assembly.</summary>
internal static class Asset
{
    public static string Read(string name)
    {
        using var file = typeof(Asset).Assembly.GetManifestResourceStream("world/" + name) ?? throw new FileNotFoundException($"There is no {name}");
        using var text = new StreamReader(file);
        return text.ReadToEnd();
    }
}
