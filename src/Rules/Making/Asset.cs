namespace Morvane.Rules.Making;

/// <summary>Reads files of the folder assets/levels, which are embedded in this assembly.</summary>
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
