using System.Globalization;
using Morvane.Game.DevTools;

// The game keeps static state, as a program that runs once may: its tests take turns.
[assembly: CollectionBehavior(DisableTestParallelization = true)]

namespace Morvane.Game.Tests;

/// <summary>Programs to play: each starts anew, in a folder of its own.</summary>
internal static class Play
{
    /// <summary>The game's own; its pictures are decoded once for all tests.</summary>
    public static AppOptions Options { get; } = GameStart.Options with { Pages = new SharedPages() };

    /// <summary>For whoever plays on and on, and meets all that players meet.</summary>
    public static Pilot Guest(int seed = 1) => GamePilot.Start(Options with { Seed = seed });

    /// <summary>For a look at one screen: no ad and no news come between.</summary>
    /// <param name="seed">Of all chance.</param>
    /// <param name="culture">The language and country of the player's machine.</param>
    public static Pilot Game(int seed = 1, string culture = "") =>
        GamePilot.Start(Options with { Seed = seed, Language = CultureInfo.GetCultureInfo(culture) }, quiet: true);

    /// <summary>The game of a player who comes back: on the dashboard.</summary>
    public static Pilot Home()
    {
        var pilot = Game();
        pilot.Do("wait for GameDashboard 3");
        GameManager.Instance.RestartGame();
        pilot.Do("wait for dashboard 3");
        return pilot;
    }

    /// <summary>All of a log to which the game may still be writing: Windows wants to hear that the reader doesn't mind.</summary>
    public static string Read(string log)
    {
        using var file = new FileStream(log, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        return new StreamReader(file).ReadToEnd();
    }

    /// <summary>The stage, with whatever a player can do on it.</summary>
    public static Pilot Stage(int seed = 1)
    {
        var pilot = Game(seed);
        pilot.Do("stage");
        return pilot;
    }

    /// <summary>To a place, or home, into a level and to its results, from wherever the player is.</summary>
    public static void GoTo(E_CurrentGameState state)
    {
        if (Places.Of(state) is { Screen: not E_ScreenName.None })
        {
            Places.Enter(state);
            return;
        }
        // Only a level has results.
        if (state == E_CurrentGameState.game_result_final && GameManager.CurrentGameState == E_CurrentGameState.none)
            GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        GameManager.Instance.MoveToGameState(state);
    }

    /// <summary>One part of the game on an otherwise empty page, without a server.</summary>
    public static Pilot Part(Action<UIRect> build, AppOptions? options = null) => new(options ?? Options, app =>
    {
        GameStart.Prepare(app);
        APIManager.Instance.webSocketManager.Trial.IsCut = true;
        app.Tasks.Run(LocalizationManager.LoadLanguageData());
        app.Scenes.Register("Empty", scene => build(scene.AddCanvas("Canvas", "UI").AddPage()));
        app.Scenes.Load("Empty");
    });

    /// <summary>The game with nothing to see, for its stores: it starts in no time.</summary>
    public static Pilot Unseen(string culture = "") =>
        Part(_ => { }, Options with { Language = CultureInfo.GetCultureInfo(culture) });

    /// <summary>As a player does, whatever the first click brings there.</summary>
    /// <param name="pause">Seconds from the first press to the second.</param>
    public static void ClickTwice(this Pilot pilot, string place, float pause)
    {
        pilot.Do($"tap {place}");
        pilot.Wait(pause - 2 / 60f);
        pilot.App.Pointer.Press(pilot.App.Pointer.Screen);
        pilot.Frame();
        pilot.App.Pointer.Release(pilot.App.Pointer.Screen);
        pilot.Frame();
    }
}
