using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Starts the services that the store needs. Its success is told when also the crash reports have started, or have had their time.</summary>
public sealed class OnlineServicesManager : Behaviour
{
    public const string ENVIRONMENT = "production";

    private const int Patience = 30;

    private TaskSlot _wait = null!;
    private bool _told;

    public static Signal OnInitSuccess { get; } = new();

    /// <summary>With the reason. There will be no store in this run.</summary>
    public static Signal<string> OnInitFailed { get; } = new();

    protected override void OnCreated() => _wait = new TaskSlot(App);

    protected override void OnStart()
    {
        Hear(GameManager.GameRestarting, GoOn);
        try
        {
            // They are a part of this program, and are there at once.
            Log.Debug($"Services started: {ENVIRONMENT}");
            SuccessAction();
        }
        catch (Exception error)
        {
            ErrorAction(error.Message);
        }
    }

    /// <summary>A new start of the game ends all tasks.</summary>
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
