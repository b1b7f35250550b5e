using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Small named values that are kept between runs of the program.</summary>
public sealed class Preferences
{
    private const string FilePath = "preferences.json";
    private readonly Journal _journal;
    private Dictionary<string, string>? _values;
    private bool _hasChanges;

    internal Preferences(Journal journal) => _journal = journal;

    private Dictionary<string, string> Values => _values ??= Load();

    public int GetInt(string key, int defaultValue = 0) =>
        int.TryParse(Values.GetValueOrDefault(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public float GetFloat(string key, float defaultValue = 0) =>
        float.TryParse(Values.GetValueOrDefault(key), CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    public string GetText(string key, string defaultValue = "") => Values.GetValueOrDefault(key, defaultValue);

    public void Set(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));
    public void Set(string key, float value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public void Set(string key, string value)
    {
        _hasChanges |= Values.GetValueOrDefault(key) != value;
        Values[key] = value;
    }

    /// <summary>Sets or removes a flag, which can be read with <see cref="HasKey"/>.</summary>
    public void SetFlag(string key, bool isSet)
    {
        if (isSet)
            Set(key, 1);
        else
            Delete(key);
    }

    public IReadOnlyCollection<string> Keys => Values.Keys;

    public bool HasKey(string key) => Values.ContainsKey(key);

    public void Delete(string key) => _hasChanges |= Values.Remove(key);

    public void DeleteAll()
    {
        _hasChanges |= Values.Count > 0;
        Values.Clear();
    }

    private Dictionary<string, string> Load()
    {
        JsonData.TryParse(Encoding.UTF8.GetString(_journal.Read(FilePath) ?? []), out var data);
        return data.Members.DistinctBy(member => member.Name).ToDictionary(member => member.Name, member => member.Value.Text);
    }

    /// <summary>Writes changed preferences to the journal. Called once per frame.</summary>
    internal void SaveChanges()
    {
        if (!_hasChanges)
            return;
        _hasChanges = false;
        _journal.Write(FilePath, Encoding.UTF8.GetBytes(Json.WriteMap(Values!)));
    }
}
