namespace Morvane.Game;

// Values that replace the placeholders in messages, and actions that follow a message.
public static partial class DialogTable
{
    /// <summary>Escapes text from outside the game, such as player names, so that it isn't interpreted as markup.</summary>
    private static string EscapeMarkup(string? text) => Markup.Escape(text);

    private static string ServerHost => Uri.TryCreate(MorvaneGame.Settings.ServerAddress, UriKind.Absolute, out var server) ? server.Host : "";

    /// <summary>Returns the message that explains why the server can't be reached.</summary>
    public static E_SimpleDialogType GetFaultDialog(ConnectionFault fault) => fault switch
    {
        ConnectionFault.InvalidAddress => E_SimpleDialogType.server_address,
        ConnectionFault.UnknownHost => E_SimpleDialogType.server_unknown,
        ConnectionFault.Busy => E_SimpleDialogType.server_slow,
        ConnectionFault.UntrustedCertificate => E_SimpleDialogType.server_untrusted,
        ConnectionFault.Rejected => E_SimpleDialogType.server_refuses,
        _ => E_SimpleDialogType.server_silent,
    };

    /// <summary>Creates a placeholder for a number, whose digits are grouped as in "10 000".</summary>
    private static (string, Func<string>) CreateNumberPlaceholder(Func<int> value, string name = "{num}") =>
        (name, () => Notation.SpacedNumber(value()));

    private static string GetProviderName(E_AccountConnectProvider provider) =>
        Enum.IsDefined(provider) ? Text($"{provider}".ToLowerInvariant()) : "{provider_name}";

    /// <summary>Logs that a required connection to the server is missing.</summary>
    /// <returns>Action that leaves the shop or the profile, which are empty without the server. Null if the player is elsewhere.</returns>
    internal static Action? LogOfflineAndGetExitAction()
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
    private static Action? CloseScreenOrGetShopExitAction()
    {
        var isInShop = GameManager.CurrentGameState == E_CurrentGameState.shop;
        if (!isInShop)
            ScreensManager.Instance?.CloseCurrentScreen();
        return isInShop ? SidebarTopController.CloseShopAction : null;
    }

    /// <summary>Prepares the message that confirms a purchase: closes the offer that was bought.</summary>
    /// <returns>Action that shows the purchased items after the message was closed.</returns>
    private static Action CloseOfferAndGetFollowUpAction()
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
