using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Starts the services that the store needs. Waits until crash reporting has started, too, but no longer than <see cref="CrashReportingTimeoutSeconds"/>.
/// </summary>
public sealed class OnlineServicesManager : Behaviour
{
    public const string ENVIRONMENT = "production";

    /// <summary>Maximum number of seconds to wait until crash reporting has started.</summary>
    private const int CrashReportingTimeoutSeconds = 30;

    private TaskSlot _crashReportingWaitTask = null!;
    private bool _hasRaisedInitSuccess;

    /// <summary>Raised when the services have started. The store can then be initialised.</summary>
    public static Signal OnInitSuccess { get; } = new();

    /// <summary>Raised with the reason if the services can't be started. The store then stays unavailable until the program is started again.</summary>
    public static Signal<string> OnInitFailed { get; } = new();

    private static bool HasCrashReportingStarted => FirebaseManager.Instance is { initialized: true };

    protected override void OnCreated() => _crashReportingWaitTask = new TaskSlot(App);

    protected override void OnStart()
    {
        Listen(GameManager.GameRestarting, RestartCrashReportingWait);
        try
        {
            // The services are part of this program, and available immediately.
            Log.Debug($"Services started: {ENVIRONMENT}");
            SuccessAction();
        }
        catch (Exception error)
        {
            ErrorAction(error.Message);
        }
    }

    /// <summary>Waits again until crash reporting has started. Called when the game restarts, because a restart cancels all tasks.</summary>
    private void RestartCrashReportingWait()
    {
        if (!_hasRaisedInitSuccess)
            SuccessAction();
    }

    public void SuccessAction() => _crashReportingWaitTask.Run(C_WaitForFirebase, owner: Object);

    public void ErrorAction(string message)
    {
        Log.Error($"Initialization failed. Error: {message}");
        OnInitFailed.Raise(message);
    }

    private IEnumerator<Wait> C_WaitForFirebase()
    {
        for (var second = 0; second < CrashReportingTimeoutSeconds && !HasCrashReportingStarted; second++)
            yield return Wait.Seconds(1);
        _hasRaisedInitSuccess = true;
        OnInitSuccess.Raise();
    }
}
