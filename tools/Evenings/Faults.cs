using Morvane.Game;
using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Evenings;

/// <summary>Detects states in which the game must never be.</summary>
internal static class Faults
{
    /// <summary>The player's possessions and progress. A restart of the game must not reduce any of these values, but a prize may increase them.</summary>
    public static int[] ValuesKeptByRestart =>
    [
        Inventory.Coins, Inventory.Wisdom, Inventory.ZenSilver, Inventory.PiggybankCoins, Progress.LastAvailableLevel,
        Profile.selfPlayerProfileData.levelsCompleted,
    ];

    /// <summary>Describes everything that is wrong with the game's current state. Reports some states only if they last for several seconds.</summary>
    public static IEnumerable<string> FindFaults(PersistentPlayer player)
    {
        if (AdsMediatorManager.Instance.IsAdBeingShown)
            yield break;
        if (AreButtonsLockedForLong(player))
            yield return "All buttons have been disabled for 24 s";

        // Ignore the payment screen, as it may be in front of the window from which it was opened.
        var openScreens = ScreenBase.OpenScreens.Where(static screen => screen is not CheckoutScreen).ToList();
        var openWindowCount = openScreens.Count(static screen =>
            screen is SimpleDialog || screen.screenType is E_ScreenType.AboveUI or E_ScreenType.FullScreen);
        if (openWindowCount > 1)
            yield return "Several windows are open";
        if (openWindowCount > 0)
            yield break;
        if (openScreens.Count > 0 && ScreensManager.Instance is { AreAllScreensClosed: true })
            yield return "A screen is open, but ScreensManager doesn't know it";
        if (IsLevelStuck(player))
            yield return "A level is open, but can't be played";

        if (GameManager.CurrentGameState is not (dashboard or game_result_final))
            yield break;
        if (FindTapError(player, GetNextButtonName()) is { } error)
            yield return error;
        if (ShowsWrongCoins(player))
            yield return $"The screen doesn't show the actual {Inventory.Coins} coins";
    }

    /// <summary>Waits for a moment if all buttons are disabled, and returns whether they still are.</summary>
    private static bool AreButtonsLockedForLong(PersistentPlayer player)
    {
        if (ButtonLock.IsOpen)
            return false;
        player.Wait(15);
        return !ButtonLock.IsOpen;
    }

    /// <summary>Waits for a moment if a level is open but can't be played, and returns whether that is still so.</summary>
    private static bool IsLevelStuck(PersistentPlayer player)
    {
        if (!IsOpenLevelUnplayable())
            return false;
        player.Wait(6);
        return IsOpenLevelUnplayable() && ScreensManager.IsNothingOpen;

        static bool IsOpenLevelUnplayable() => GameManager.CurrentGameState == game && !Gameplay.playerIsInGameplay;
    }

    /// <summary>Returns the name of the button with which the player goes on from the home screen or from the results of a level.</summary>
    private static string GetNextButtonName()
    {
        if (GameManager.CurrentGameState == dashboard)
            return "PlayButton";
        return Gameplay.selectedLevelType == E_LevelType.DailyChallenge ? "ProceedButton" : "LevelButton";
    }

    /// <summary>Returns why a button can't be tapped, or null if it can be.</summary>
    private static string? FindTapError(PersistentPlayer player, string buttonName)
    {
        try
        {
            player.Pilot.Screen.GetTapPoint(buttonName);
            return null;
        }
        catch (PilotException error)
        {
            return error.Message;
        }
    }

    private static bool ShowsWrongCoins(PersistentPlayer player)
    {
        // Larger amounts may be abbreviated.
        if (Inventory.Coins >= 10_000 || player.Pilot.Screen.Find("Coins") is not { } counter)
            return false;
        var labels = counter.GetBehavioursInTree<Label>();
        return !labels.Exists(static label => string.Concat(label.PlainText.Where(char.IsDigit)) == $"{Inventory.Coins}");
    }
}
