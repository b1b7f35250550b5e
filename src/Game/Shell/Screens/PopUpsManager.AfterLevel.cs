using Morvane.Rules;

namespace Morvane.Game;

public sealed partial class PopUpsManager
{
    /// <summary>First level after which the player may be asked for a rating.</summary>
    private const int FirstLevelToRate = 33;

    /// <summary>True if a tutorial follows the results. No other window may open before it.</summary>
    public bool ATutorialWillBeShown;

    /// <summary>Called after the results of a level were shown. Starts a tutorial or opens a window, if one is due.</summary>
    public void TryTriggerPopupForGameResultFinal()
    {
        var (_, won, of) = Gameplay.GetLevelProgress();
        var tutorialStarts = Tutorials.TryTriggerTutorialOnResultFinal(Progress.CurrentlyPlayingLevel);
        _somethingHasFollowed = !ScreensManager.Instance!.AreAllScreensClosed;
        // Don't open a window at the end of a subchapter, where an animation follows.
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
            // The store isn't available yet. The offer stays pending, and is shown after the next level.
            IAPManager.Instance.InitializeIAP();
            return;
        }
        if (Follow(E_ScreenName.OutOfThunder))
            Gameplay.shouldTriggerOutOfThunderPopUp = false;
    }

    /// <returns>False if the player has left the results or opened another screen.</returns>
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
