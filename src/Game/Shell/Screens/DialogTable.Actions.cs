namespace Morvane.Game;

// What some messages say and do beyond their row.
public static partial class DialogTable
{
    /// <summary>For what other players wrote: it must not be read as tags.</summary>
    private static string Literal(string? text) => Markup.Escape(text);

    private static string HostOfServer => Uri.TryCreate(MorvaneGame.Settings.Server, UriKind.Absolute, out var server) ? server.Host : "";

    /// <summary>What is said when the server that the settings name can't be reached.</summary>
    public static E_SimpleDialogType Of(LinkFault fault) => fault switch
    {
        LinkFault.Address => E_SimpleDialogType.server_address,
        LinkFault.Name => E_SimpleDialogType.server_unknown,
        LinkFault.Delay => E_SimpleDialogType.server_slow,
        LinkFault.Certificate => E_SimpleDialogType.server_untrusted,
        LinkFault.Refusal => E_SimpleDialogType.server_refuses,
        _ => E_SimpleDialogType.server_silent,
    };

    /// <summary>No line ends within it.</summary>
    private static (string, Func<string>) Number(Func<int> value, string name = "{num}") =>
        (name, () => Notation.SpacedNumber(value()));

    private static string ProviderName(E_AccountConnectProvider provider) =>
        Enum.IsDefined(provider) ? Text($"{provider}".ToLowerInvariant()) : "{provider_name}";

    /// <summary>The player needs the server, and it can't be had.</summary>
    /// <returns>What leads him away from where he can't stay without it.</returns>
    internal static Action? TellOffline()
    {
        FirebaseManager.LogNoInternetConnectionException(new IOException("no_internet_connection"));
        return GameManager.CurrentGameState switch
        {
            E_CurrentGameState.shop => SidebarTopController.CloseShopAction,
            E_CurrentGameState.profile => SidebarTopController.ClosePlayerProfileScreen,
            _ => null,
        };
    }

    private static Action? LeaveWhatNeedsTheShop()
    {
        var inShop = GameManager.CurrentGameState == E_CurrentGameState.shop;
        if (!inShop)
            ScreensManager.Instance?.CloseCurrentScreen();
        return inShop ? SidebarTopController.CloseShopAction : null;
    }

    /// <summary>What was just bought is offered no more.</summary>
    private static Action LeaveOffer()
    {
        if (ScreensManager.Instance is { currentScreenName: E_ScreenName.RemoveAdsScreen or E_ScreenName.FeaturedOffer } screens)
            screens.CloseCurrentScreen();
        return TakePurchase;
    }

    private static void TakePurchase()
    {
        if (GameManager.CurrentGameState == E_CurrentGameState.zenEvent && ZenEvent.PlayerPurchasedZenPass)
        {
            // Its ladder shows what the pass brings. Who looks at that already had paid for something else, offline.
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
