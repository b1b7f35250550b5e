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
        // The end of a subchapter is a moment of its own.
        if (won != of && !tutorialStarts)
            TriggerPopupsForGameResultFinal();
    }

    public void TriggerPopupsForGameResultFinal() => Run(C_TriggerPopups());

    private IEnumerator<Wait> C_TriggerPopups()
    {
        yield return Wait.Frame;
        // The player may have opened something himself.
        if (ATutorialWillBeShown || !ScreensManager.IsFree)
            yield break;
        if (Gameplay.shouldTriggerOutOfThunderPopUp)
        {
            yield return Wait.Seconds(0.5f);
            IfOnline(OfferThunder);
        }
        else if (Inventory.HasReachedMaxPiggyBankOnThisLevel)
        {
            yield return Wait.Seconds(0.5f);
            TryToShowPiggyBank();
            Inventory.HasReachedMaxPiggyBankOnThisLevel = false;
        }
        else if (LevelNumbering.GetRelativeLevel(Progress.LastAvailableLevel) == 2 && Inventory.PiggybankCoins >= Inventory.MaxPiggyBankCoins)
        {
            yield return Wait.Seconds(0.5f);
            TryToShowPiggyBank();
        }
        else if (Progress.CurrentlyPlayingLevel >= FirstLevelToRate && AskForReviewManager.Instance.CanShowAskForReview)
            ScreensManager.Instance?.ShowScreen(E_ScreenName.AskForReview);
    }

    private static void OfferThunder()
    {
        if (!IAPManager.Instance.IsInitialized)
        {
            // The offer waits for the next result.
            IAPManager.Instance.InitializeIAP();
            return;
        }
        ScreensManager.Instance?.ShowScreen(E_ScreenName.OutOfThunder);
        Gameplay.shouldTriggerOutOfThunderPopUp = false;
    }

    public void TryToShowPiggyBank() => IfOnline(() => ScreensManager.Instance?.ShowScreen(E_ScreenName.PiggyBank));

    private static void IfOnline(Action then) => APIManager.InternetChecker(_ =>
    {
        if (ScreensManager.IsFree)
            then();
    }, showNoInternetPopup: false);
}
