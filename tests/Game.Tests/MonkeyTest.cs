using System.Numerics;
using Morvane.Base;
using Morvane.Evenings;

namespace Morvane.Game.Tests;

/// <summary>Monkey test for screens: random taps, text in every focused input field, the back key, and a server that sometimes doesn't answer.</summary>
internal static class MonkeyTest
{
    /// <param name="buttonNames">Names of the dashboard buttons to press.</param>
    /// <returns>All screens that were open.</returns>
    public static HashSet<E_ScreenName> Run(Pilot pilot, int seed, int stepCount, params string[] buttonNames)
    {
        var random = new RandomSource(seed);
        var openedScreens = new HashSet<E_ScreenName>();
        for (var i = 0; i < stepCount; i++)
        {
            // A random tap can end the game, e.g. by confirming the exit dialog.
            if (pilot.App.QuitRequested)
                pilot.Restart();
            Assert.True(pilot.WaitFor(static () => ScreensManager.Instance?.AreAllScreensClosed is not null, 20));
            openedScreens.Add(ScreensManager.Instance!.currentScreenName);
            if (IsHome && pilot.Screen.Find(buttonNames[random.Range(0, buttonNames.Length)]) is { } dashboardButton)
                Tap(pilot.App.Camera.WorldToScreen(dashboardButton.Position));
            else if (random.Range(0, 12) == 0)
                pilot.Execute("key escape");
            else if (random.Range(0, 40) == 0)
                pilot.Execute($"server {(random.Range(0, 2) == 0 ? "silent" : "on")}");
            else if (random.Range(0, 4) > 0 && GetButtons() is { Count: > 0 } buttons)
                Tap(pilot.App.Camera.WorldToScreen(buttons[random.Range(0, buttons.Count)].Rect.WorldBounds.Centre));
            else
                Tap(new(random.Range(0f, pilot.App.Camera.ScreenSize.X), random.Range(0f, pilot.App.Camera.ScreenSize.Y)));
            if (!pilot.App.QuitRequested && pilot.App.TextInput.Active)
                pilot.Execute("type Tea :) <b>", "key enter");
            for (var pause = random.Range(0.05f, 0.7f); pause > 0 && !pilot.App.QuitRequested;)
                pause -= pilot.RunFrame();
        }

        if (pilot.App.QuitRequested)
            pilot.Restart();
        // The back key must lead to the dashboard from everywhere, and no button may stay blocked.
        pilot.Execute("server on");
        for (var i = 0; i < 12 && !PersistentPlayer.IsOnHomeScreen; i++)
            pilot.Execute("wait 3", "key escape");
        pilot.Execute("wait 1");
        Assert.True(PersistentPlayer.IsOnHomeScreen);
        return openedScreens;

        static List<Button> GetButtons() =>
            (PopUpsManager.Instance?.simpleDialog is { isScreenOpen: true } dialog ? dialog : ScreensManager.Instance!.CurrentScreen)?
            .Object.GetBehavioursInTree<Button>().FindAll(static button => button.Object.ActiveInTree) ?? [];

        void Tap(Vector2 pixel)
        {
            pilot.App.Pointer.Press(pixel);
            pilot.RunFrame();
            pilot.App.Pointer.Release(pixel);
        }
    }

    private static bool IsHome => GameManager.CurrentGameState == E_CurrentGameState.dashboard && ScreensManager.Instance!.AreAllScreensClosed;
}
