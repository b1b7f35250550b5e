using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <param name="stackTrace">Empty unless the entry is an error.</param>
/// <param name="kind">Kind of the entry, e.g. "warning"; empty for a breadcrumb.</param>
public delegate void LogEntryListener(string text, string stackTrace, string kind);

/// <summary>
/// Local crash reports in logs/morvane.log in the home folder: breadcrumbs in chronological order, and errors with all values from
/// <see cref="SetCustomValue"/>.
/// </summary>
internal sealed class CrashReports(App app) : IDisposable
{
    private readonly LogFile _log = new(Path.Combine(app.Storage.Home, "logs", "morvane.log"));

    /// <summary>Values that describe the current state of the game, by name. Lock this for each access, as errors are recorded on any thread.</summary>
    private readonly SortedDictionary<string, string> _customValues = new(StringComparer.Ordinal);

    /// <summary>Whether breadcrumbs, values and errors should be recorded. Checked by <see cref="FirebaseManager"/>, not by this class.</summary>
    public bool IsEnabled { get; set; } = true;

    /// <summary>Raised for each entry, on any thread.</summary>
    public event LogEntryListener? LogEntryWritten;

    /// <summary>Writes an entry. Returns false if the file couldn't be written.</summary>
    /// <param name="kind">Kind of the entry, e.g. "warning"; empty for a breadcrumb.</param>
    public bool Log(string text, string kind = "")
    {
        LogEntryWritten?.Invoke(text, kind == "error" ? Environment.StackTrace : "", kind);
        return TryWriteLine(kind.Length > 0 ? $"{kind}: {text}" : text);
    }

    private bool TryWriteLine(string text) =>
        _log.Write(app.Clock.Now.ToString("yyyy-MM-dd HH:mm:ss.fff ", CultureInfo.InvariantCulture) + text);

    /// <summary>Sets a named value that is included in all later errors. Logs each change.</summary>
    public void SetCustomValue(string key, string value)
    {
        lock (_customValues)
        {
            if (_customValues.TryGetValue(key, out var known) && known == value)
                return;
            _customValues[key] = value;
        }
        Log($"{key} = {value}");
    }

    /// <summary>All values from <see cref="SetCustomValue"/> as text, such as "ad_location = revive, user_id = 7".</summary>
    public string FormattedCustomValues
    {
        get
        {
            lock (_customValues)
                return string.Join(", ", _customValues.Select(static entry => $"{entry.Key} = {entry.Value}"));
        }
    }

    public void RecordException(Exception error)
    {
        LogEntryWritten?.Invoke($"{error.GetType().Name}: {error.Message}", error.StackTrace ?? "", "exception");
        TryWriteLine($"{error}\n    with {FormattedCustomValues}");
    }

    public void Dispose() => _log.Dispose();
}
