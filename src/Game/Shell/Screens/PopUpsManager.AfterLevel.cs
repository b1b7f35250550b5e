using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class PopUpsManager
{
    /// <summary>The first level after which the player may be asked for a rating.</summary>
    private const int FirstLevelToRate = 33;

    /// <summary>The results are still to lead to a tutorial, which must find the screen free.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>The results of a level have been shown.</summary>
    public void TryTriggerPopupForGameResultFinal()
    {
        var (_, won, of) = Gameplay.GetLevelProgress();
        var tutorialStarts = Tutorials.TryTriggerTutorialOnResultFinal(Progress.CurrentlyPlayingLevel);
        _somethingHasFollowed = !ScreensManager.Instance!.AreAllScreensClosed;
        // The end of a subchapter is a moment of its own.
        if (won != of && !tutorialStarts)
            TriggerPopupsForGameResultFinal();
    }

    public void TriggerPopupsForGameResultFinal() => Run(C_TriggerPopups());

    private IEnumerator<Wait> C_TriggerPopups()
    {
        yield return Wait.Frame;
        if (ATutorialWillBeShown)
            yield break;
        if (Gameplay.shouldTriggerOutOfThunderPopUp)
        {
            yield return Wait.Seconds(0.5f);
            IfOnline(OfferThunder);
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
        else if (Progress.CurrentlyPlayingLevel >= FirstLevelToRate && MorvaneGame.Settings.StorePage.Length > 0
            && AskForReviewManager.Instance.CanShowAskForReview)
            Follow(E_ScreenName.AskForReview);
    }

    private static void OfferThunder()
    {
        if (!IAPManager.Instance.IsInitialized)
        {
            // The offer waits for the next result.
            IAPManager.Instance.InitializeIAP();
            return;
        }
        if (Follow(E_ScreenName.OutOfThunder))
            Gameplay.shouldTriggerOutOfThunderPopUp = false;
    }

    /// <returns>Whether the player is still there to see it.</returns>
    private static bool TryToShowPiggyBank() => IfOnline(static () => Follow(E_ScreenName.PiggyBank));

    private static bool Follow(E_ScreenName screen) => OpenByItself(screen, E_CurrentGameState.game_result_final);

    private static bool IfOnline(Action then)
    {
        if (!MayOpenByItself(E_CurrentGameState.game_result_final))
            return false;
        APIManager.InternetChecker(_ => then(), showNoInternetPopup: false);
        return true;
    }
}
