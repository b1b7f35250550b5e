namespace Morvane.World;

/// <summary>The files of assets/world, which travel inside the library.</summary>
internal static class Asset
{
    public static string Read(string name)
    {
        using var file = typeof(Asset).Assembly.GetManifestResourceStream("world/" + name) ?? throw new FileNotFoundException($"There is no {name}");
        using var text = new StreamReader(file);
        return text.ReadToEnd();
    }
}
