using Morvane.Game;
using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Evenings;

/// <summary>Looks for states of the game that are always wrong.</summary>
internal static class Faults
{
    /// <summary>Values that a restart may increase, e.g. by a prize, but must not reduce.</summary>
    public static int[] Belongings =>
    [
        Inventory.Coins, Inventory.Wisdom, Inventory.ZenSilver, Inventory.PiggybankCoins, Progress.LastAvailableLevel,
        Profile.selfPlayerProfileData.levelsCompleted,
    ];

    public static IEnumerable<string> Find(Wanderer guest)
    {
        if (AdsMediatorManager.Instance.IsAdBeingShown)
            yield break;
        if (!Gate.IsOpen)
        {
            guest.Wait(15);
            if (!Gate.IsOpen)
                yield return "All buttons have been disabled for 24 s";
        }
        // The payment screen may lie in front of the window from which it was opened.
        var open = ScreenBase.AllOpen.Where(static screen => screen is not TillScreen).ToList();
        var windows = open.FindAll(static screen =>
            screen is SimpleDialog || screen.screenType is E_ScreenType.AboveUI or E_ScreenType.FullScreen);
        if (windows.Count > 1)
            yield return "Several windows are open";
        if (windows.Count > 0)
            yield break;
        if (open.Count > 0 && ScreensManager.Instance is { AreAllScreensClosed: true })
            yield return "A screen is open, but ScreensManager doesn't know it";
        if (GameManager.CurrentGameState == game && !Gameplay.playerIsInGameplay)
        {
            guest.Wait(6);
            if (GameManager.CurrentGameState == game && !Gameplay.playerIsInGameplay && ScreensManager.IsFree)
                yield return "A level is open, but can't be played";
        }
        if (GameManager.CurrentGameState is not (dashboard or game_result_final))
            yield break;
        var way = GameManager.CurrentGameState == dashboard ? "PlayButton"
            : Gameplay.selectedLevelType == E_LevelType.DailyChallenge ? "ProceedButton" : "LevelButton";
        if (ObstacleTo(way) is { } obstacle)
            yield return obstacle;
        if (guest.Pilot.Sight.Find("Coins") is { } coins && Inventory.Coins < 10_000
            && !coins.GetAll<Label>().Exists(static label => string.Concat(label.PlainText.Where(char.IsDigit)) == $"{Inventory.Coins}"))
            yield return $"The screen doesn't show the actual {Inventory.Coins} coins";

        string? ObstacleTo(string button)
        {
            try
            {
                guest.Pilot.Sight.Reach(button);
                return null;
            }
            catch (PilotException obstacle)
            {
                return obstacle.Message;
            }
        }
    }
}
