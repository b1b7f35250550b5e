using Morvane.Rules;

namespace Morvane.Game;

// Windows that open after a won level, on the screen with its results.
public sealed partial class PopUpsManager
{
    /// <summary>First level after which the player may be asked to rate the game.</summary>
    private const int FirstLevelWithRatingPrompt = 33;

    /// <summary>Seconds to wait before an offer opens.</summary>
    private const float OfferDelay = 0.5f;

    /// <summary>Whether a tutorial follows the results. If so, no other window may open.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>Whether to remind the player of a full piggy bank, because they have reached the second level of a subchapter.</summary>
    private static bool IsPiggyBankReminderDue =>
        LevelNumbering.GetRelativeLevel(Progress.LastAvailableLevel) == 2 && Inventory.PiggybankCoins >= Inventory.MaxPiggyBankCoins;

    private static bool IsRatingPromptDue => Progress.CurrentlyPlayingLevel >= FirstLevelWithRatingPrompt
        && MorvaneGame.Settings.StorePage.Length > 0 && AskForReviewManager.Instance.CanShowAskForReview;

    /// <summary>Starts a tutorial or opens a window, if one is due. Called when the player has seen the results of a level, or returns to them.</summary>
    public void TryTriggerPopupForGameResultFinal()
    {
        var (_, wonLevels, levelCount) = Gameplay.GetLevelProgress();
        var isEndOfSubchapter = wonLevels == levelCount;
        var tutorialStarts = Tutorials.TryTriggerTutorialOnResultFinal(Progress.CurrentlyPlayingLevel);
        // If the tutorial has opened a screen, no other window may open until the next level.
        _hasOpenedWindowAfterLevel = !ScreensManager.Instance!.AreAllScreensClosed;
        // Don't open a window at the end of a subchapter, because an animation follows.
        if (!tutorialStarts && !isEndOfSubchapter)
            TriggerPopupsForGameResultFinal();
    }

    /// <summary>Opens the first of the windows that are due.</summary>
    public void TriggerPopupsForGameResultFinal() => Run(C_TriggerPopups());

    private IEnumerator<Wait> C_TriggerPopups()
    {
        yield return Wait.NextFrame;
        if (ATutorialWillBeShown)
            yield break;
        if (Gameplay.shouldTriggerOutOfThunderPopUp)
        {
            yield return Wait.Seconds(OfferDelay);
            TryRunIfOnline(ShowThunderOffer);
        }
        else if (Inventory.HasReachedMaxPiggyBankOnThisLevel || IsPiggyBankReminderDue)
        {
            yield return Wait.Seconds(OfferDelay);
            TryToShowPiggyBank();
        }
        else if (IsRatingPromptDue)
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

    /// <summary>Shows the piggy bank if the server responds. If the player has left the results or opened another screen, it stays due.</summary>
    private static void TryToShowPiggyBank()
    {
        var wasRequestSent = TryRunIfOnline(static () => TryOpenAfterLevel(E_ScreenName.PiggyBank));
        // Don't wait for the response: without a connection, the offer is dropped.
        if (wasRequestSent)
            Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
    }

    private static bool TryOpenAfterLevel(E_ScreenName screen) => TryOpenAutomatically(screen, E_CurrentGameState.game_result_final);

    /// <summary>Sends a request to the server, and calls an action if there is a response.</summary>
    /// <returns>Whether the request was sent. False if no window may open now.</returns>
    private static bool TryRunIfOnline(Action action)
    {
        if (!CanOpenAutomatically(E_CurrentGameState.game_result_final))
            return false;
        APIManager.InternetChecker(_ => action(), showNoInternetPopup: false);
        return true;
    }
}
