using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Starts the services that the store needs. Reports success once crash reporting has also started, or after a timeout.</summary>
public sealed class OnlineServicesManager : Behaviour
{
    public const string ENVIRONMENT = "production";

    /// <summary>Maximum seconds to wait for crash reporting.</summary>
    private const int CrashReportsTimeoutSeconds = 30;

    private TaskSlot _crashReportsWaitTask = null!;
    private bool _isSuccessReported;

    public static Signal OnInitSuccess { get; } = new();

    /// <summary>Raised with the reason if the services can't be started. The store then stays unavailable until the program is started again.</summary>
    public static Signal<string> OnInitFailed { get; } = new();

    protected override void OnCreated() => _crashReportsWaitTask = new TaskSlot(App);

    protected override void OnStart()
    {
        Listen(GameManager.GameRestarting, RestartWaitForCrashReports);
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

    /// <summary>Waits for crash reporting again. Called after a restart of the game, which has cancelled the waiting task.</summary>
    private void RestartWaitForCrashReports()
    {
        if (!_isSuccessReported)
            SuccessAction();
    }

    public void SuccessAction() => _crashReportsWaitTask.Run(C_WaitForFirebase, owner: Object);

    public void ErrorAction(string message)
    {
        Log.Error($"Initialization failed. Error: {message}");
        OnInitFailed.Raise(message);
    }

    private IEnumerator<Wait> C_WaitForFirebase()
    {
        for (var secondsLeft = CrashReportsTimeoutSeconds; secondsLeft > 0 && FirebaseManager.Instance is not { initialized: true }; secondsLeft--)
            yield return Wait.Seconds(1);
        _isSuccessReported = true;
        OnInitSuccess.Raise();
    }
}
