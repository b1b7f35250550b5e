using Morvane.Base;

namespace Morvane.Player;

/// <summary>All texts of one language by key.</summary>
internal sealed class TextTable
{
    private readonly Dictionary<string, string> _texts;
    private readonly TextTable? _fallback;

    private TextTable(Dictionary<string, string> texts, string digest, TextTable? fallback)
    {
        _texts = texts;
        Digest = digest;
        _fallback = fallback;
    }

    /// <summary>Hash of the table's JSON text, without the fallback table.</summary>
    public string Digest { get; }

    /// <summary>
    /// Reads a table. Returns null unless the text is a JSON object that contains some of the game's texts. This way, an invalid response can't replace
    /// a good table.
    /// </summary>
    /// <param name="fallback">Table for missing texts. An older downloaded table may lack texts that a new version of the game needs.</param>
    public static TextTable? Parse(string? json, TextTable? fallback = null)
    {
        if (!JsonData.TryParse(json, out var data) || !data.IsObject)
            return null;
        var texts = new Dictionary<string, string>(1024);
        foreach (var (key, text) in data.Members)
            texts[key] = text.Text;
        var hasGameTexts = fallback is null ? texts.Count > 0 : texts.Keys.Any(key => fallback.Find(key) is not null);
        return hasGameTexts ? new TextTable(texts, Sha1.ComputeHex(json!), fallback) : null;
    }

    /// <summary>Returns the text for a key; null if there is none. Missing names of subchapters are generated.</summary>
    public string? Find(string key)
    {
        if (_texts.TryGetValue(key, out var text) && text.Length > 0)
            return text;
        return _fallback?.Find(key) ?? SubchapterNames.Find(this, key);
    }
}
