using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The running game. Only one can run in a process at a time. Starting another one replaces all values here.</summary>
public static class MorvaneGame
{
    public static App App { get; private set; } = null!;

    public static GameSettings Settings { get; private set; } = new();

    public static string Version { get; } = typeof(MorvaneGame).Assembly.GetName().Version!.ToString(3);

    internal static void Initialize(App app)
    {
        App = app;
        Settings = GameSettings.Load(app);
        ClockCorrection.CorrectClock(app);
        app.Http.TrustedFingerprint = Settings.ServerCertificate;
    }

    /// <summary>Adds a listener, which is removed when the game ends. Adding the same listener again has no effect.</summary>
    public static void Add<T>(this SignalBase<T> signal, T listener) where T : Delegate => signal.Add(App, listener);
}
