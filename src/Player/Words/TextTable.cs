using Morvane.Base;

namespace Morvane.Player;

/// <summary>All texts of one language by key.</summary>
internal sealed class TextTable
{
    private readonly Dictionary<string, string> _texts;

    private TextTable(Dictionary<string, string> texts) => _texts = texts;

    /// <summary>None unless it is a JSON object with texts in it: anything else must not take a good table's place.</summary>
    public static TextTable? Parse(string? json)
    {
        if (!Data.TryParse(json, out var data) || !data.IsObject)
            return null;
        var texts = new Dictionary<string, string>(1024);
        foreach (var (key, text) in data.Members)
            texts[key] = text.Text;
        return texts.Count > 0 ? new TextTable(texts) : null;
    }

    public IEnumerable<string> Keys => _texts.Keys;

    /// <summary>None for a key that it lacks, or that has no text yet.</summary>
    public string? Find(string key) =>
        _texts.TryGetValue(key, out var text) && text.Length > 0 ? text : SubchapterNames.Find(this, key);
}
