namespace Morvane.Rules.Making;

/// <summary>Reads files of the folder assets/levels, which are embedded in this assembly.</summary>
internal static class EmbeddedAssets
{
    public static StreamReader OpenText(string name) =>
        new(typeof(EmbeddedAssets).Assembly.GetManifestResourceStream("levels/" + name) ?? throw new FileNotFoundException($"There is no {name}"));

    public static string ReadAllText(string name)
    {
        using var text = OpenText(name);
        return text.ReadToEnd();
    }
}
