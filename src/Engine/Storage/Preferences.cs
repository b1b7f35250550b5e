using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Small named values that are kept between runs of the program.</summary>
public sealed class Preferences
{
    private const string Place = "preferences.json";
    private readonly Journal _journal;
    private Dictionary<string, string>? _values;
    private bool _changed;

    internal Preferences(Journal journal) => _journal = journal;

    private Dictionary<string, string> Values => _values ??= Load();

    public int GetInt(string key, int fallback = 0) =>
        int.TryParse(Values.GetValueOrDefault(key), CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public float GetFloat(string key, float fallback = 0) =>
        float.TryParse(Values.GetValueOrDefault(key), CultureInfo.InvariantCulture, out var value) ? value : fallback;

    public string GetText(string key, string fallback = "") => Values.GetValueOrDefault(key, fallback);

    public void Set(string key, int value) => Set(key, value.ToString(CultureInfo.InvariantCulture));
    public void Set(string key, float value) => Set(key, value.ToString(CultureInfo.InvariantCulture));

    public void Set(string key, string value)
    {
        _changed |= Values.GetValueOrDefault(key) != value;
        Values[key] = value;
    }

    /// <summary>Sets or removes a flag, which can be read with <see cref="Has"/>.</summary>
    public void Mark(string key, bool marked)
    {
        if (marked)
            Set(key, 1);
        else
            Delete(key);
    }

    public IReadOnlyCollection<string> Keys => Values.Keys;

    public bool Has(string key) => Values.ContainsKey(key);

    public void Delete(string key) => _changed |= Values.Remove(key);

    public void DeleteAll()
    {
        _changed |= Values.Count > 0;
        Values.Clear();
    }

    private Dictionary<string, string> Load()
    {
        JsonData.TryParse(Encoding.UTF8.GetString(_journal.Read(Place) ?? []), out var data);
        return data.Members.DistinctBy(member => member.Name).ToDictionary(member => member.Name, member => member.Value.Text);
    }

    /// <summary>Writes changed preferences to the journal. Called once per frame.</summary>
    internal void Store()
    {
        if (!_changed)
            return;
        _changed = false;
        _journal.Write(Place, Encoding.UTF8.GetBytes(Json.WriteMap(Values!)));
    }
}
