namespace Morvane.Game;

/// <summary>
/// Prepares messages that are followed by an action, such as leaving the shop. Each method is called when its message appears, and returns the action to run
/// after the message was closed.
/// </summary>
internal static class DialogActions
{
    /// <summary>Logs that a required connection to the server is missing.</summary>
    /// <returns>Action that leaves the shop or the profile, which are empty without the server. Null if the player is elsewhere.</returns>
    public static Action? LogOfflineAndGetExitAction()
    {
        FirebaseManager.LogNoInternetConnectionException(new IOException("no_internet_connection"));
        return GameManager.CurrentGameState switch
        {
            E_CurrentGameState.shop => SidebarTopController.CloseShopAction,
            E_CurrentGameState.profile => SidebarTopController.ClosePlayerProfileScreen,
            _ => null,
        };
    }

    /// <summary>Prepares the message that the store isn't available: closes the current screen, unless it is the shop.</summary>
    /// <returns>Action that leaves the shop after the message was closed. Null if the player isn't in the shop.</returns>
    public static Action? CloseScreenOrGetShopExitAction()
    {
        var isInShop = GameManager.CurrentGameState == E_CurrentGameState.shop;
        if (!isInShop)
            ScreensManager.Instance?.CloseCurrentScreen();
        return isInShop ? SidebarTopController.CloseShopAction : null;
    }

    /// <summary>Prepares the message that confirms a purchase: closes the offer that was bought.</summary>
    /// <returns>Action that shows the purchased items after the message was closed.</returns>
    public static Action CloseOfferAndGetFollowUpAction()
    {
        if (ScreensManager.Instance is { currentScreenName: E_ScreenName.RemoveAdsScreen or E_ScreenName.FeaturedOffer } screens)
            screens.CloseCurrentScreen();
        return ShowPurchasedItems;
    }

    private static void ShowPurchasedItems()
    {
        if (GameManager.CurrentGameState == E_CurrentGameState.zenEvent && ZenEvent.PlayerPurchasedZenPass)
        {
            // If the player has just bought the pass in its window, the screen of the zen event shows the rewards. Otherwise, the message confirms
            // an earlier purchase that was made without a connection: show the purchased items here.
            var hasBoughtPass = ScreensManager.Instance is { currentScreenName: E_ScreenName.PurchaseZenPass };
            ZenEvent.PurchaseZenPass();
            if (hasBoughtPass)
                return;
        }
        if (GameManager.CurrentGameState == E_CurrentGameState.shop)
            SidebarTopController.CloseShopAction();
        APIManager.ShopApiModule.FlyingPurchasedItemsList();
    }
}
