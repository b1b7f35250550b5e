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
        if (!ButtonLock.IsOpen)
        {
            player.Wait(15);
            if (!ButtonLock.IsOpen)
                yield return "All buttons have been disabled for 24 s";
        }
        // Ignore the payment screen, as it may be in front of the window from which it was opened.
        var openScreens = ScreenBase.OpenScreens.Where(static screen => screen is not CheckoutScreen).ToList();
        var openWindows = openScreens.FindAll(static screen =>
            screen is SimpleDialog || screen.screenType is E_ScreenType.AboveUI or E_ScreenType.FullScreen);
        if (openWindows.Count > 1)
            yield return "Several windows are open";
        if (openWindows.Count > 0)
            yield break;
        if (openScreens.Count > 0 && ScreensManager.Instance is { AreAllScreensClosed: true })
            yield return "A screen is open, but ScreensManager doesn't know it";
        if (GameManager.CurrentGameState == game && !Gameplay.playerIsInGameplay)
        {
            player.Wait(6);
            if (GameManager.CurrentGameState == game && !Gameplay.playerIsInGameplay && ScreensManager.IsNothingOpen)
                yield return "A level is open, but can't be played";
        }
        if (GameManager.CurrentGameState is not (dashboard or game_result_final))
            yield break;
        var nextButton = GameManager.CurrentGameState == dashboard ? "PlayButton"
            : Gameplay.selectedLevelType == E_LevelType.DailyChallenge ? "ProceedButton" : "LevelButton";
        if (GetTapError(nextButton) is { } error)
            yield return error;
        if (player.Pilot.Screen.Find("Coins") is { } coins && Inventory.Coins < 10_000
            && !coins.GetBehavioursInTree<Label>().Exists(static label => string.Concat(label.PlainText.Where(char.IsDigit)) == $"{Inventory.Coins}"))
            yield return $"The screen doesn't show the actual {Inventory.Coins} coins";

        string? GetTapError(string buttonName)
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
    }
}
