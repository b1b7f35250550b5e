using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Opens at most one window after a won level, when the player has seen its results. The first that is due opens: the thunder offer, the piggy bank, or the
/// request to rate the game. None opens if a tutorial follows the level, or at the end of a subchapter.
/// </summary>
internal sealed class AfterLevelWindows(PopUpsManager popUps)
{
    /// <summary>First level after which the player may be asked to rate the game.</summary>
    private const int FirstLevelWithRatingPrompt = 33;

    /// <summary>Seconds to wait before an offer opens.</summary>
    private const float OfferDelay = 0.5f;

    /// <summary>Whether a tutorial follows the results. If so, no other window may open.</summary>
    public bool IsTutorialPending { get; set; }

    /// <summary>
    /// Whether a window has opened automatically since the last level. If so, no other opens when the player returns to the results. Also set by
    /// <see cref="PopUpsManager.TryOpenAutomatically"/>.
    /// </summary>
    public bool HasOpenedWindow { get; set; }

    private static bool CanOpenWindow => PopUpsManager.CanOpenAutomatically(E_CurrentGameState.game_result_final);

    /// <summary>Whether to remind the player of a full piggy bank, because they have reached the second level of a subchapter.</summary>
    private static bool IsPiggyBankReminderDue =>
        LevelNumbering.GetRelativeLevel(Progress.LastAvailableLevel) == 2 && Inventory.PiggybankCoins >= Inventory.MaxPiggyBankCoins;

    private static bool IsRatingPromptDue => Progress.CurrentlyPlayingLevel >= FirstLevelWithRatingPrompt
        && MorvaneGame.Settings.StorePage.Length > 0 && AskForReviewManager.Instance.CanShowAskForReview;

    /// <summary>Also called when the player returns from another screen to the results.</summary>
    public void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current == E_CurrentGameState.game)
            HasOpenedWindow = false;
        if (current == E_CurrentGameState.game_result)
            IsTutorialPending = Tutorials.MustWaitUntilResultAnimationsFinishes;
        if (!HasOpenedWindow && CanOpenWindow)
            StartTutorialOrOpenWindow();
    }

    public void StartTutorialOrOpenWindow()
    {
        var (_, wonLevels, levelCount) = Gameplay.GetLevelProgress();
        var isEndOfSubchapter = wonLevels == levelCount;
        var tutorialStarts = Tutorials.TryTriggerTutorialOnResultFinal(Progress.CurrentlyPlayingLevel);
        // If the tutorial has opened a screen, no other window may open until the next level.
        HasOpenedWindow = !ScreensManager.Instance!.AreAllScreensClosed;
        // Don't open a window at the end of a subchapter, because an animation follows.
        if (!tutorialStarts && !isEndOfSubchapter)
            OpenDueWindow();
    }

    public void OpenDueWindow() => popUps.App.Tasks.Run(C_OpenDueWindow(), popUps.Object);

    private IEnumerator<Wait> C_OpenDueWindow()
    {
        yield return Wait.NextFrame;
        if (IsTutorialPending)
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
            TryOpen(E_ScreenName.AskForReview);
    }

    private static void ShowThunderOffer()
    {
        if (!IAPManager.Instance.IsInitialized)
        {
            // The store isn't available yet. Keep the offer pending: it can still open if the player returns to the results before the next level.
            IAPManager.Instance.InitializeIAP();
            return;
        }
        if (TryOpen(E_ScreenName.OutOfThunder))
            Gameplay.shouldTriggerOutOfThunderPopUp = false;
    }

    /// <summary>Shows the piggy bank if the server responds. If no window may open now, the piggy bank stays due.</summary>
    private static void TryToShowPiggyBank()
    {
        var wasRequestSent = TryRunIfOnline(static () => TryOpen(E_ScreenName.PiggyBank));
        // Don't wait for the response: without a connection, the offer is dropped.
        if (wasRequestSent)
            Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
    }

    private static bool TryOpen(E_ScreenName screen) => PopUpsManager.TryOpenAutomatically(screen, E_CurrentGameState.game_result_final);

    /// <summary>Sends a request to the server, and calls an action if there is a response.</summary>
    /// <returns>Whether the request was sent. False if no window may open now.</returns>
    private static bool TryRunIfOnline(Action action)
    {
        if (!CanOpenWindow)
            return false;
        APIManager.InternetChecker(_ => action(), showNoInternetPopup: false);
        return true;
    }
}
