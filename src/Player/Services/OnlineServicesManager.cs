using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Starts the services that the store needs. Reports success once crash reporting has started as well, or after a timeout.</summary>
public sealed class OnlineServicesManager : Behaviour
{
    public const string ENVIRONMENT = "production";

    private const int Patience = 30;

    private TaskSlot _wait = null!;
    private bool _told;

    public static Signal OnInitSuccess { get; } = new();

    /// <summary>Raised with the reason if the services can't be started. The store stays unavailable until the next start.</summary>
    public static Signal<string> OnInitFailed { get; } = new();

    protected override void OnCreated() => _wait = new TaskSlot(App);

    protected override void OnStart()
    {
        Hear(GameManager.GameRestarting, GoOn);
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

    /// <summary>Starts to wait again after a restart of the game, which cancels all tasks.</summary>
    private void GoOn()
    {
        if (!_told)
            SuccessAction();
    }

    public void SuccessAction() => _wait.Run(C_WaitForFirebase, bound: Object);

    public void ErrorAction(string message)
    {
        Log.Error($"Initialization failed. Error: {message}");
        OnInitFailed.Raise(message);
    }

    private IEnumerator<Wait> C_WaitForFirebase()
    {
        for (var timeOut = Patience; timeOut > 0 && FirebaseManager.Instance is not { initialized: true }; timeOut--)
            yield return Wait.Seconds(1);
        _told = true;
        OnInitSuccess.Raise();
    }
}
