using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class PopUpsManager
{
    /// <summary>First level after which the player may be asked to rate the game.</summary>
    private const int FirstLevelWithRatingPrompt = 33;

    /// <summary>Whether a tutorial follows the results. If so, no other window may open.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>Starts a tutorial or opens a window, if one is due. Called when the player has seen the results of a level, or returns to them.</summary>
    public void TryTriggerPopupForGameResultFinal()
    {
        var (_, wonLevels, levelCount) = Gameplay.GetLevelProgress();
        var tutorialStarts = Tutorials.TryTriggerTutorialOnResultFinal(Progress.CurrentlyPlayingLevel);
        _hasOpenedWindowAfterLevel = !ScreensManager.Instance!.AreAllScreensClosed;
        // Don't open a window at the end of a subchapter, because an animation follows.
        if (wonLevels != levelCount && !tutorialStarts)
            TriggerPopupsForGameResultFinal();
    }

    public void TriggerPopupsForGameResultFinal() => Run(C_TriggerPopups());

    private IEnumerator<Wait> C_TriggerPopups()
    {
        yield return Wait.NextFrame;
        if (ATutorialWillBeShown)
            yield break;
        if (Gameplay.shouldTriggerOutOfThunderPopUp)
        {
            yield return Wait.Seconds(0.5f);
            TryRunIfOnline(ShowThunderOffer);
        }
        else if (Inventory.HasReachedMaxPiggyBankOnThisLevel)
        {
            yield return Wait.Seconds(0.5f);
            Inventory.HasReachedMaxPiggyBankOnThisLevel = !TryToShowPiggyBank();
        }
        else if (LevelNumbering.GetRelativeLevel(Progress.LastAvailableLevel) == 2 && Inventory.PiggybankCoins >= Inventory.MaxPiggyBankCoins)
        {
            yield return Wait.Seconds(0.5f);
            TryToShowPiggyBank();
        }
        else if (Progress.CurrentlyPlayingLevel >= FirstLevelWithRatingPrompt && MorvaneGame.Settings.StorePage.Length > 0
            && AskForReviewManager.Instance.CanShowAskForReview)
            TryOpenAfterLevel(E_ScreenName.AskForReview);
    }

    private static void ShowThunderOffer()
    {
        if (!IAPManager.Instance.IsInitialized)
        {
            // The store isn't available yet. Keep the offer pending: it can still open if the player returns to the results before the next level.
            IAPManager.Instance.InitializeIAP();
            return;
        }
        if (TryOpenAfterLevel(E_ScreenName.OutOfThunder))
            Gameplay.shouldTriggerOutOfThunderPopUp = false;
    }

    /// <returns>
    /// False if the player has left the results or opened another screen. True doesn't mean that the window opens, because the server has to respond first.
    /// </returns>
    private static bool TryToShowPiggyBank() => TryRunIfOnline(static () => TryOpenAfterLevel(E_ScreenName.PiggyBank));

    private static bool TryOpenAfterLevel(E_ScreenName screen) => TryOpenAutomatically(screen, E_CurrentGameState.game_result_final);

    /// <summary>Calls an action if the server responds. Returns false, without sending a request, if no window may open now.</summary>
    private static bool TryRunIfOnline(Action action)
    {
        if (!CanOpenAutomatically(E_CurrentGameState.game_result_final))
            return false;
        APIManager.InternetChecker(_ => action(), showNoInternetPopup: false);
        return true;
    }
}
