using System.Globalization;
using Morvane.Game.DevTools;

// The game keeps static state, so its tests must not run in parallel.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Morvane.Game.Tests;

/// <summary>Starts games for tests, each as a new player with a home folder of its own.</summary>
internal static class TestGame
{
    /// <summary>The game's own options, and a cache, so that each atlas is only decoded once for all tests.</summary>
    public static AppOptions Options { get; } = GameStart.Options with { ImageCache = new SharedImageCache() };

    /// <summary>Starts the game with everything that players get, including ads and news.</summary>
    public static Pilot StartWithAdsAndNews(int seed = 1) => GamePilot.Start(Options with { Seed = seed });

    /// <summary>Starts the game without ads and news, which would interrupt the test of a single screen.</summary>
    /// <param name="seed">Seed of all random numbers.</param>
    /// <param name="culture">Language and country of the player's machine.</param>
    public static Pilot Start(int seed = 1, string culture = "") =>
        GamePilot.Start(Options with { Seed = seed, Language = CultureInfo.GetCultureInfo(culture) }, disableAdsAndNews: true);

    /// <summary>Like <see cref="Start"/>, but on the dashboard. Restarts the game for this, as the first start opens the first level.</summary>
    public static Pilot StartOnDashboard()
    {
        var pilot = Start();
        pilot.Execute("wait for GameDashboard 3");
        GameManager.Instance.RestartGame();
        pilot.Execute("wait for dashboard 3");
        return pilot;
    }

    /// <summary>Reads a log that the game may still be writing to. Windows only allows that if the reader shares the file.</summary>
    public static string ReadLog(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        return new StreamReader(file).ReadToEnd();
    }

    /// <summary>Starts in the test scene that shows everything the engine can do.</summary>
    public static Pilot StartEngineDemo(int seed = 1)
    {
        var pilot = Start(seed);
        pilot.Execute("stage");
        return pilot;
    }

    /// <summary>Moves the game to any state: to a place, to the dashboard, into a level, or to its results.</summary>
    public static void GoTo(E_CurrentGameState state)
    {
        if (Places.Find(state) is { Screen: not E_ScreenName.None })
        {
            Places.Enter(state);
            return;
        }
        // Results can only follow a level.
        if (state == E_CurrentGameState.game_result_final && GameManager.CurrentGameState == E_CurrentGameState.none)
            GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        GameManager.Instance.MoveToGameState(state);
    }

    /// <summary>Starts a single part of the game on an empty page, without a server.</summary>
    public static Pilot StartPart(Action<UIRect> build, AppOptions? options = null) => new(options ?? Options, app =>
    {
        GameStart.CreateManagers(app);
        APIManager.Instance.webSocketManager.Simulation.IsDisconnected = true;
        app.Tasks.Run(LocalizationManager.LoadLanguageData());
        app.Scenes.Register("Empty", scene => build(scene.AddCanvas("Canvas", "UI").AddPage()));
        app.Scenes.Load("Empty");
    });

    /// <summary>Starts the game with an empty page, to test its data. This is much faster than starting the whole game.</summary>
    public static Pilot StartWithEmptyPage(string culture = "") =>
        StartPart(_ => { }, Options with { Language = CultureInfo.GetCultureInfo(culture) });

    /// <summary>Clicks twice on the same spot, even if the first click has opened something else there.</summary>
    /// <param name="secondsApart">Seconds from the first press to the second.</param>
    public static void ClickTwice(this Pilot pilot, string target, float secondsApart)
    {
        pilot.Execute($"tap {target}");
        pilot.Wait(secondsApart - 2 / 60f);
        pilot.App.Pointer.Press(pilot.App.Pointer.ScreenPosition);
        pilot.RunFrame();
        pilot.App.Pointer.Release(pilot.App.Pointer.ScreenPosition);
        pilot.RunFrame();
    }
}
