using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The game that runs now. There is one in a process; a new start begins from nothing.</summary>
public static class MorvaneGame
{
    public static App App { get; private set; } = null!;

    public static GameSettings Settings { get; private set; } = new();

    public static string Version { get; } = typeof(MorvaneGame).Assembly.GetName().Version!.ToString(3);

    internal static void Begin(App app)
    {
        (App, Settings) = (app, GameSettings.Load(app));
        LostTime.Find(app);
        app.Http.TrustedCertificate = Settings.ServerCertificate;
    }

    /// <summary>Listens for as long as this game runs, or until it is removed. Who is added twice hears it once.</summary>
    public static void Add<T>(this Signals<T> signal, T listener) where T : Delegate => signal.Add(App, listener);
}
