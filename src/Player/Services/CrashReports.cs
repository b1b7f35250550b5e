using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Keeps crash reports on this machine: what the game did, in the order in which it did it, with all that it said about itself
/// at each failure. The file is logs/morvane.log in the home folder.
/// </summary>
internal sealed class CrashReports(App app) : IDisposable
{
    private readonly LogFile _log = new(Path.Combine(app.Storage.Home, "logs", "morvane.log"));

    /// <summary>Locked while in use: another thread may be the one that fails.</summary>
    private readonly SortedDictionary<string, string> _keys = new(StringComparer.Ordinal);

    /// <summary>Whether breadcrumbs, keys and failures are wanted.</summary>
    public bool Collects { get; set; } = true;

    /// <summary>Hears what is written: the text, where it happened if something went wrong, and the kind. Any thread may write.</summary>
    public event Action<string, string, string>? Written;

    /// <summary>False if the disk would not take it.</summary>
    /// <param name="kind">Such as "warning"; empty for a breadcrumb.</param>
    public bool Log(string text, string kind = "")
    {
        Written?.Invoke(text, kind == "error" ? Environment.StackTrace : "", kind);
        return Write(kind.Length > 0 ? $"{kind}: {text}" : text);
    }

    private bool Write(string text) =>
        _log.Write(app.Clock.Now.ToString("yyyy-MM-dd HH:mm:ss.fff ", CultureInfo.InvariantCulture) + text);

    public void SetKey(string key, string value)
    {
        lock (_keys)
        {
            if (_keys.TryGetValue(key, out var known) && known == value)
                return;
            _keys[key] = value;
        }
        Log($"{key} = {value}");
    }

    /// <summary>All that the game said about itself.</summary>
    public string Keys
    {
        get
        {
            lock (_keys)
                return string.Join(", ", _keys.Select(static key => $"{key.Key} = {key.Value}"));
        }
    }

    public void Record(Exception error)
    {
        Written?.Invoke($"{error.GetType().Name}: {error.Message}", error.StackTrace ?? "", "exception");
        Write($"{error}\n    with {Keys}");
    }

    public void Dispose() => _log.Dispose();
}
