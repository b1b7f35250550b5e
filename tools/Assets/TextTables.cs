using Morvane.Base;

namespace Morvane.Assets;

/// <summary>Edits the text tables. There is one for each language, one with notes on where the texts are used, and one with length limits.</summary>
/// <param name="folder">Folder with English.json and the other tables. All have the same keys in the same order, one per line.</param>
internal sealed class TextTables(string folder)
{
    private const string EnglishTable = "English", NotesTable = "notes", LimitsTable = "limits";

    /// <summary>Adds a text to all tables, or changes an existing text in the given tables.</summary>
    /// <param name="texts">
    /// Texts by the name of their table. For a new key, all other languages get the English text, and a test fails until it is translated. The test accepts
    /// single English words, but not in Chinese and Hindi.
    /// </param>
    public void Write(string key, IReadOnlyDictionary<string, string> texts)
    {
        var tables = Directory.GetFiles(folder, "*.json").ToDictionary(file => Path.GetFileNameWithoutExtension(file), Read);
        if (texts.Keys.Except(tables.Keys).ToList() is [var unknown, ..])
            throw new AssetException($"{unknown}.json", "this table does not exist");
        if (texts.TryGetValue(LimitsTable, out var limit) && !int.TryParse(limit, out _))
            throw new AssetException($"{LimitsTable}.json", $"\"{limit}\" is not a number of characters");
        var keys = tables[EnglishTable].ConvertAll(static line => line.Key);
        var isNew = !keys.Contains(key);
        if (isNew && new[] { EnglishTable, NotesTable, LimitsTable }.Except(texts.Keys).ToList() is [var missing, ..])
            throw new AssetException($"{missing}.json", $"\"{key}\" is new, so it needs an entry in this table");

        // Insert a new key after the most similar one, so that related texts stay together.
        var index = isNew ? keys.IndexOf(keys.MaxBy(other => GetCommonPrefixLength(other, key))!) + 1 : keys.IndexOf(key);
        foreach (var (name, lines) in tables)
        {
            if (!isNew && !texts.ContainsKey(name))
                continue;
            var text = texts.GetValueOrDefault(name) ?? texts[EnglishTable];
            if (!isNew)
                lines.RemoveAt(index);
            lines.Insert(index, (key, name == LimitsTable ? text : Json.Write(text)));
            Save(name, lines);
        }
    }

    private void Save(string tableName, List<(string Key, string Json)> lines)
    {
        var entries = string.Join(",\n", lines.Select(static line => $" \"{line.Key}\": {line.Json}"));
        File.WriteAllText(Path.Combine(folder, $"{tableName}.json"), $"{{\n{entries}\n}}");
    }

    private static int GetCommonPrefixLength(string one, string other) => one.AsSpan().CommonPrefixLength(other);

    private static List<(string Key, string Json)> Read(string file) => JsonData.TryParse(File.ReadAllText(file), out var table)
        ? [.. table.Members.Select(static member => (member.Name, $"{member.Value}"))]
        : throw new AssetException(file, "this is not valid JSON");
}
