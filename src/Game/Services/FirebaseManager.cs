using Morvane.Engine;

namespace Morvane.Game;

/// <summary>
/// The one door to crash reports, analytics and push messages. The static calls are safe at any time, and never fail; nothing
/// secret may be handed to them.
/// </summary>
public sealed class FirebaseManager : Behaviour
{
    private CrashReports _reports = null!;

    public static FirebaseManager? Instance { get; private set; }

    /// <summary>Leaves a breadcrumb: "[Class][Method] what happened".</summary>
    public static void CrashlyticsLog(string text) => Tell(reports => reports.Log(text), ifCollecting: true);

    /// <summary>Says something about the game that every later report repeats.</summary>
    public static void CrashlyticsCustomKey(string key, string value) => Tell(reports => reports.SetKey(key, value), ifCollecting: true);

    /// <summary>Reports a failure that the game survived.</summary>
    public static void CrashlyticsLogException(Exception error) => Tell(reports => reports.Record(error), ifCollecting: true);

    /// <summary>Reports it also where nothing is collected.</summary>
    public static void LogNoInternetConnectionException(Exception error) => LogException(error);

    /// <summary>Reports it also where nothing is collected.</summary>
    public static void LogException(Exception error) => Tell(reports => reports.Record(error), ifCollecting: false);

    private static void Tell(Action<CrashReports> tell, bool ifCollecting)
    {
        if (Instance is { } manager && (manager._reports.Collects || !ifCollecting))
            tell(manager._reports);
    }

    /// <summary>For <see cref="Log"/>.</summary>
    internal void WriteLine(string line) => _reports.Log(line);

    protected override void OnCreated()
    {
        Instance = this;
        _reports = new CrashReports(App);
        App.Failed += CrashlyticsLogException;
    }

    protected override void OnDestroyed()
    {
        App.Failed -= CrashlyticsLogException;
        _reports.Dispose();
        if (Instance == this)
            Instance = null;
    }
}
