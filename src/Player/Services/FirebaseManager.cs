using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The one door to crash reports, analytics and push messages. The static calls are safe at any time, and never fail; nothing
/// secret may be handed to them.
/// </summary>
public sealed class FirebaseManager : Behaviour
{
    private static readonly string[] _consentTypes = ["ad_storage", "analytics_storage", "ad_user_data", "ad_personalization"];

    private CrashReports _reports = null!;
    private TaskSlot _push = null!;

    /// <summary>Set by another thread.</summary>
    private volatile bool _initialized;

    public static FirebaseManager? Instance { get; private set; }

    /// <summary>The services have started.</summary>
    public bool initialized => _initialized;

    /// <summary>Whether breadcrumbs, keys and most failures are written down.</summary>
    public bool CollectsCrashes
    {
        get => _reports.Collects;
        set => _reports.Collects = value;
    }

    /// <summary>All that the game said about itself.</summary>
    internal string Keys => _reports.Keys;

    /// <inheritdoc cref="CrashReports.Written"/>
    public event Action<string, string, string> LineWritten
    {
        add => _reports.Written += value;
        remove => _reports.Written -= value;
    }

    internal EventLog Events { get; private set; } = null!;

    internal PushMessages PushMessages { get; private set; } = null!;

    /// <summary>Leaves a breadcrumb: "[Class][Method] what happened".</summary>
    public static void CrashlyticsLog(string text) => Tell(reports => reports.Log(text));

    /// <summary>Says something about the game that every later report repeats.</summary>
    public static void CrashlyticsCustomKey(string key, string value) => Tell(reports => reports.SetKey(key, value));

    /// <summary>Reports a failure that the game survived.</summary>
    public static void CrashlyticsLogException(Exception error) => Tell(reports => reports.Record(error));

    /// <summary>Reports it also where nothing is collected.</summary>
    public static void LogNoInternetConnectionException(Exception error) => LogException(error);

    /// <summary>Reports it also where nothing is collected.</summary>
    public static void LogException(Exception error) => Instance?._reports.Record(error);

    private static void Tell(Action<CrashReports> tell)
    {
        if (Instance is { CollectsCrashes: true } manager)
            tell(manager._reports);
    }

    /// <summary>For <see cref="Player.Log"/>.</summary>
    internal void WriteLine(string kind, string line) => _reports.Log(line, kind);

    protected override void OnCreated()
    {
        Instance = this;
        _reports = new CrashReports(App);
        Events = new EventLog(App);
        _push = new TaskSlot(App);
        PushMessages = new PushMessages(App, Events);
        Hear(PushMessages.TokenReceived, OnTokenReceived);
        Hear(PushMessages.MessageReceived, OnMessageReceived);
        App.Failed += Survived;
        AppDomain.CurrentDomain.UnhandledException += Crashed;
    }

    protected override void OnDestroyed()
    {
        App.Failed -= Survived;
        AppDomain.CurrentDomain.UnhandledException -= Crashed;
        _reports.Dispose();
        Events.Dispose();
        if (Instance == this)
            Instance = null;
    }

    /// <summary>Starts the services beside the game. Consent counts as given until somebody asks the player.</summary>
    public void StartFirebase()
    {
        if (_initialized)
            return;
        Log.Debug("Starting");
        UpdateConsentFlags(Settings.MayCollectData);
        App.Jobs.Run(() => _initialized = _reports.Log("[FirebaseManager][StartFirebase] Crash reports are kept here"), _ => { });
    }

    public void UpdateConsentFlags(bool granted)
    {
        Events.Allowed = granted;
        _reports.Log($"consent: {string.Join(", ", _consentTypes.Select(type => $"{type} {(granted ? "granted" : "denied")}"))}");
    }

    /// <summary>Later reports say whose they are.</summary>
    public void UpdateCrashlyticsUserId()
    {
        if (DataManager.Instance.UserId is { Length: > 0 } user)
            CrashlyticsCustomKey("user_id", user);
    }

    /// <summary>As soon as the services have started, the settings hear of a changed address for push messages.</summary>
    public void EnablePushNotifications()
    {
        Log.Debug();
        _push.Run(Register, bound: Object);
    }

    private IEnumerator<Wait> Register()
    {
        yield return Wait.Until(() => _initialized);
        PushMessages.Register();
    }

    private static void OnTokenReceived(string token)
    {
        var isNew = token != Settings.firebaseToken;
        Log.Debug($"{(isNew ? "Passed on a new token" : "The token is known")}");
        if (isNew)
            Settings.UpdateFirebaseToken(token);
    }

    private static void OnMessageReceived(string sender) =>
        Log.Debug($"[PUSHNOTIFICATIONS][FirebaseManager][OnMessageReceived] Received a new message from: {sender}");

    private void Survived(Exception error)
    {
        CrashlyticsLogException(error);
        if (App.Window is not null)
            Console.Error.WriteLine(error);
    }

    private void Crashed(object sender, UnhandledExceptionEventArgs crash) => LogException((Exception)crash.ExceptionObject);
}
