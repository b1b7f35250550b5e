using Morvane.Base;

namespace Morvane.Player;

/// <summary>All texts of one language by key.</summary>
internal sealed class TextTable
{
    private readonly Dictionary<string, string> _texts;
    private readonly TextTable? _behind;

    private TextTable(Dictionary<string, string> texts, string digest, TextTable? behind) => (_texts, Digest, _behind) = (texts, digest, behind);

    /// <summary>Of its file, without what stands behind it.</summary>
    public string Digest { get; }

    /// <summary>None unless it is a JSON object with texts of the game in it: anything else must not take a good table's place.</summary>
    /// <param name="json">The table.</param>
    /// <param name="behind">Has the texts that this one lacks: a newer game may know more of them than a table that came before it.</param>
    public static TextTable? Parse(string? json, TextTable? behind = null)
    {
        if (!JsonData.TryParse(json, out var data) || !data.IsObject)
            return null;
        var texts = new Dictionary<string, string>(1024);
        foreach (var (key, text) in data.Members)
            texts[key] = text.Text;
        return texts.Keys.Any(key => behind is null || behind.Find(key) is not null) ? new TextTable(texts, Sha1.Hex(json!), behind) : null;
    }

    /// <summary>None for a key that it lacks, or that has no text yet.</summary>
    public string? Find(string key) =>
        _texts.TryGetValue(key, out var text) && text.Length > 0 ? text : _behind?.Find(key) ?? SubchapterNames.Find(this, key);
}
