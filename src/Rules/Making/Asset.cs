namespace Morvane.Rules.Making;

/// <summary>The files of assets/levels, which travel inside the program.</summary>
internal static class Asset
{
    public static StreamReader Open(string name) =>
        new(typeof(Asset).Assembly.GetManifestResourceStream("levels/" + name) ?? throw new FileNotFoundException($"There is no {name}"));

    public static string Read(string name)
    {
        using var text = Open(name);
        return text.ReadToEnd();
    }
}
