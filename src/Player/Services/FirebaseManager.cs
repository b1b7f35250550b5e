using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Access to crash reports, analytics and push messages, which are logs in the home folder instead of online services. The static methods can be called
/// at any time and never throw. Don't pass secrets to them.
/// </summary>
public sealed class FirebaseManager : Behaviour
{
    private static readonly string[] _consentTypes = ["ad_storage", "analytics_storage", "ad_user_data", "ad_personalization"];

    private CrashReports _reports = null!;
    private TaskSlot _pushRegistrationTask = null!;

    /// <summary>Set on a background thread.</summary>
    private volatile bool _initialized;

    public static FirebaseManager? Instance { get; private set; }

    /// <summary>True once crash reporting has started.</summary>
    public bool initialized => _initialized;

    /// <summary>Whether breadcrumbs, custom values and non-fatal errors are recorded. Crashes always are.</summary>
    public bool IsCrashReportingEnabled
    {
        get => _reports.IsEnabled;
        set => _reports.IsEnabled = value;
    }

    /// <summary>All values from <see cref="CrashlyticsCustomKey"/> as text, for reports about hangs and crashes.</summary>
    internal string FormattedCustomValues => _reports.FormattedCustomValues;

    /// <summary>Raised for each log entry, on any thread.</summary>
    public event LogEntryListener LogEntryWritten
    {
        add => _reports.LogEntryWritten += value;
        remove => _reports.LogEntryWritten -= value;
    }

    internal EventLog Events { get; private set; } = null!;

    internal PushNotifications PushNotifications { get; private set; } = null!;

    /// <summary>Adds a breadcrumb in the form "[Class][Method] what happened".</summary>
    public static void CrashlyticsLog(string text) => ReportIfAllowed(reports => reports.Log(text));

    /// <summary>Sets a named value that is included in all later reports.</summary>
    public static void CrashlyticsCustomKey(string key, string value) => ReportIfAllowed(reports => reports.SetCustomValue(key, value));

    /// <summary>Reports an error that didn't end the game.</summary>
    public static void CrashlyticsLogException(Exception error) => ReportIfAllowed(reports => reports.RecordException(error));

    /// <summary>Reports that a required connection is missing, even if <see cref="IsCrashReportingEnabled"/> is false.</summary>
    public static void LogNoInternetConnectionException(Exception error) => LogException(error);

    /// <summary>Reports an error even if <see cref="IsCrashReportingEnabled"/> is false.</summary>
    public static void LogException(Exception error) => Instance?._reports.RecordException(error);

    private static void ReportIfAllowed(Action<CrashReports> report)
    {
        if (Instance is { IsCrashReportingEnabled: true } manager)
            report(manager._reports);
    }

    /// <summary>Writes an entry to the log file. Only called by <see cref="Player.Log"/>.</summary>
    internal void WriteLogEntry(string kind, string line) => _reports.Log(line, kind);

    protected override void OnCreated()
    {
        _reports = new CrashReports(App);
        Events = new EventLog(App);
        // From here on, other threads can report errors.
        Instance = this;
        _pushRegistrationTask = new TaskSlot(App);
        PushNotifications = new PushNotifications(App, Events);
        Listen(PushNotifications.DeviceTokenReceived, OnTokenReceived);
        Listen(PushNotifications.MessageReceived, OnMessageReceived);
        App.Failed += OnNonFatalError;
        App.Crashed += LogException;
        AppDomain.CurrentDomain.UnhandledException += OnUnhandledException;
    }

    protected override void OnDestroyed()
    {
        App.Failed -= OnNonFatalError;
        App.Crashed -= LogException;
        AppDomain.CurrentDomain.UnhandledException -= OnUnhandledException;
        _reports.Dispose();
        Events.Dispose();
        if (Instance == this)
            Instance = null;
    }

    /// <summary>
    /// Starts crash reporting in the background, and applies the player's consent to collecting data. In countries where no consent is required, it
    /// counts as given.
    /// </summary>
    public void StartFirebase()
    {
        if (_initialized)
            return;
        Log.Debug("Starting");
        UpdateConsentFlags(Settings.CanCollectData);
        App.Jobs.Run(() => _initialized = _reports.Log("[FirebaseManager][StartFirebase] Crash reports are kept here"), _ => { });
    }

    public void UpdateConsentFlags(bool granted)
    {
        Events.HasConsent = granted;
        var answer = granted ? "granted" : "denied";
        var flags = _consentTypes.Select(type => $"{type} {answer}");
        _reports.Log($"consent: {string.Join(", ", flags)}");
    }

    /// <summary>Adds the user's id to all later reports.</summary>
    public void UpdateCrashlyticsUserId()
    {
        var userId = DataManager.Instance.UserId;
        if (!string.IsNullOrEmpty(userId))
            CrashlyticsCustomKey("user_id", userId);
    }

    /// <summary>
    /// Registers for push messages once crash reporting has started. A changed token is saved in the settings and sent to the server.
    /// </summary>
    public void EnablePushNotifications()
    {
        Log.Debug();
        _pushRegistrationTask.Run(RegisterForPushNotifications, owner: Object);
    }

    private IEnumerator<Wait> RegisterForPushNotifications()
    {
        yield return Wait.Until(() => _initialized);
        PushNotifications.Register();
    }

    private static void OnTokenReceived(string token)
    {
        var isNew = token != Settings.firebaseToken;
        Log.Debug(isNew ? "Passed on a new token" : "The token is known");
        if (isNew)
            Settings.UpdateFirebaseToken(token);
    }

    private static void OnMessageReceived(string sender) =>
        Log.Debug($"[PUSHNOTIFICATIONS][FirebaseManager][OnMessageReceived] Received a new message from: {sender}");

    private void OnNonFatalError(Exception error)
    {
        CrashlyticsLogException(error);
        if (App.Window is not null)
            Console.Error.WriteLine(error);
    }

    private void OnUnhandledException(object sender, UnhandledExceptionEventArgs crash) => LogException((Exception)crash.ExceptionObject);
}
