using Morvane.Base;

namespace Morvane.Assets;

/// <summary>The tables of words: one for each language, and two that say where a text stands and how long it may be.</summary>
/// <param name="folder">Holds English.json and the others. All have the same keys in the same order, one a line.</param>
internal sealed class TextTables(string folder)
{
    private const string English = "English", Notes = "notes", Limits = "limits";

    /// <summary>Adds a text to all tables, or changes it in some.</summary>
    /// <param name="texts">By table. A language without one gets the English text, and fails a test until somebody translates it.</param>
    public void Write(string key, IReadOnlyDictionary<string, string> texts)
    {
        var tables = Directory.GetFiles(folder, "*.json").ToDictionary(file => Path.GetFileNameWithoutExtension(file), Read);
        if (texts.Keys.Except(tables.Keys).ToList() is [var unknown, ..])
            throw new AssetException($"{unknown}.json", "there is no such table");
        if (texts.TryGetValue(Limits, out var limit) && !int.TryParse(limit, out _))
            throw new AssetException($"{Limits}.json", $"\"{limit}\" is no number of signs");
        var keys = tables[English].ConvertAll(static line => line.Key);
        var isNew = !keys.Contains(key);
        if (isNew && new[] { English, Notes, Limits }.Except(texts.Keys).ToList() is [var missing, ..])
            throw new AssetException($"{missing}.json", $"\"{key}\" is new, and needs a line here");

        // Texts that belong together begin alike, and stand together.
        var place = isNew ? keys.IndexOf(keys.MaxBy(other => Alike(other, key))!) + 1 : keys.IndexOf(key);
        foreach (var (name, lines) in tables)
        {
            if (!isNew && !texts.ContainsKey(name))
                continue;
            var text = texts.GetValueOrDefault(name) ?? texts[English];
            if (!isNew)
                lines.RemoveAt(place);
            lines.Insert(place, (key, name == Limits ? text : Json.Write(text)));
            File.WriteAllText(Path.Combine(folder, $"{name}.json"),
                $"{{\n{string.Join(",\n", lines.Select(static line => $" \"{line.Key}\": {line.Json}"))}\n}}");
        }
    }

    /// <summary>How many letters two keys have in common at the start.</summary>
    private static int Alike(string one, string other) => one.AsSpan().CommonPrefixLength(other);

    private static List<(string Key, string Json)> Read(string file) => JsonData.TryParse(File.ReadAllText(file), out var table)
        ? [.. table.Members.Select(static member => (member.Name, $"{member.Value}"))]
        : throw new AssetException(file, "this is no JSON");
}
