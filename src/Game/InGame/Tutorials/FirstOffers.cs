using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Shows the shop's first offers to new players. If an offer can't be shown, it isn't marked as seen, and can still appear later.</summary>
internal static class FirstOffers
{
    /// <summary>Interval in seconds at which to check whether the server has sent the offer.</summary>
    private const float PollInterval = 0.3f;

    /// <summary>Maximum seconds to wait for the offer.</summary>
    private const float OfferTimeout = 5;

    private static HolidayPackData FeaturedPack => Shop.featuredPackData;

    public static IEnumerator<Wait> C_TryTriggerStarterPack()
    {
        yield return Wait.For(C_WaitForPack());
        // Don't interrupt players who have already picked a tile.
        var hasPlayerStarted = Gameplay.tilesCachedQueue.Count > 0 || Gameplay.currentLevel.progressStarted;
        if (FeaturedPack.shopItemType == E_ShopItemType.dynamic_starter_pack && !hasPlayerStarted)
            Show(E_ScreenName.FeaturedOffer, TutorialSO.StarterPack, E_CurrentGameState.game);
    }

    public static IEnumerator<Wait> C_TryTriggerRemoveAds()
    {
        yield return Wait.For(C_WaitForPack());
        yield return Wait.Seconds(0.2f);
        var isAdRemovalOffered = FeaturedPack.shopItemType == E_ShopItemType.dynamic_remove_ads;
        if (isAdRemovalOffered && IAPManager.Instance.IsInitialized && FeaturedPack.remainingTime.AccurateTimeLeft > 0)
            Show(E_ScreenName.FeaturedOffer, TutorialSO.RemoveAdsOffer, E_CurrentGameState.game_result_final);
    }

    public static IEnumerator<Wait> C_TryTriggerPiggyBank()
    {
        APIManager.InternetChecker(_ => Show(E_ScreenName.PiggyBank, TutorialSO.PiggyBank, E_CurrentGameState.game_result_final), showNoInternetPopup: false);
        yield break;
    }

    private static IEnumerator<Wait> C_WaitForPack()
    {
        var waitedSeconds = 0f;
        while (FeaturedPack.shopItemType == E_ShopItemType.unknown && waitedSeconds < OfferTimeout)
        {
            yield return Wait.Seconds(PollInterval);
            waitedSeconds += PollInterval;
        }
    }

    private static void Show(E_ScreenName screen, int tutorialId, E_CurrentGameState place)
    {
        if (PopUpsManager.TryOpenAutomatically(screen, place))
            TutorialSO.MarkSeen(tutorialId);
    }
}
