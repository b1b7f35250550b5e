using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Requests the tiers and rewards of the weekly zen event, and buys items with zen silver.</summary>
public sealed class ZenEventAPI : APIModule
{
    private const string InGamePurchaseRequest = "ingame_purchase", ClaimRequest = "zen_event_claim";

    /// <summary>Week of the zen event whose tiers are displayed. The current week may change while the player looks at them.</summary>
    private string _displayedWeek = "";

    /// <summary>True from the refusal of a purchase until the player's data arrives, which the game then requests to correct the balance.</summary>
    private bool _wasPurchaseRefused;

    public ZenEventAPI()
    {
        RegisterReceiver("user_reload", OnPlayerDataReceived);
        RegisterReceiver(ClaimRequest, _ => APIManager.Trace("zen_event_claim answered"));
    }

    /// <summary>Raised with true when the tiers are updated, and with false if there is no response.</summary>
    public static Signal<bool> ZenEventResponseReceived { get; } = new();

    /// <summary>Raised when a tileset has been bought and selected, and its price has been deducted.</summary>
    public static Signal InGamePurchaseSucceded { get; } = new();

    /// <summary>
    /// Raised if the server has refused a purchase because the player has too little zen silver. By then, the game has corrected the displayed
    /// balance.
    /// </summary>
    public static Signal InGamePurchaseRefused { get; } = new();

    /// <summary>Requests the tiers of the current week, or of an earlier one whose rewards weren't collected yet.</summary>
    public void ZenEvent()
    {
        var zenEvent = DataStores.ZenEvent;
        _displayedWeek = zenEvent.HasPendingRewards ? zenEvent.CompletedWeekAndYear : zenEvent.CurrentWeekAndYear;
        zenEvent.displayingAPastEvent = _displayedWeek != zenEvent.CurrentWeekAndYear;
        InternetRequiredRequest("zen_event", OnTiersReceived,
            new() { ["zen_event_week"] = _displayedWeek },
            noInternetCallback: () => ZenEventResponseReceived.Raise(false),
            openNoInternetConnectionPopUp: false);
    }

    private void OnTiersReceived(JsonData response)
    {
        DataStores.ZenEvent.UpdateZenEventInfo(response);
        MarkUnconfirmedClaims();
        ZenEventResponseReceived.Raise(true);
    }

    /// <summary>
    /// Marks all rewards as claimed whose claims the server hasn't confirmed yet. The server may have sent these rewards as unclaimed, so the player could
    /// otherwise claim them twice.
    /// </summary>
    private void MarkUnconfirmedClaims()
    {
        foreach (var claim in APIManager.GetQueued(ClaimRequest))
            if (claim["zen_event_week"].Text == _displayedWeek && Enum.TryParse(claim["type"].Text, out E_ZenEventRewardType type))
                DataStores.ZenEvent.GetTierData(claim["tier"].Int)?.MarkAsClaimed(type);
        DataStores.ZenEvent.SaveZenEventData();
    }

    /// <summary>Reports that the player has claimed a reward of the displayed week.</summary>
    public void ZenEventClaim(int tier, E_ZenEventRewardType type) => APIManager.QueueRequestAndSend(ClaimRequest, new()
    {
        ["zen_event_week"] = _displayedWeek,
        ["tier"] = $"{tier}",
        ["type"] = $"{type}",
    });

    /// <summary>Buys a tileset. Its price is deducted when the server has confirmed the purchase.</summary>
    public void PurchaseTileset(E_TilesetName tileset) => InternetRequiredRequest(InGamePurchaseRequest, _ => OnTilesetPurchased(tileset),
        CreatePurchaseParameters("tileset", (int)tileset),
        timeoutSeconds: 1,
        onRefused: () => _wasPurchaseRefused = true,
        disableCanvasInteraction: true);

    private static void OnTilesetPurchased(E_TilesetName tileset)
    {
        // If the response to an earlier attempt was lost, the player's data already includes the tileset and its price.
        var isAlreadyPaid = Tilesets.IsPurchased(tileset);
        // If the response was late, the player may have tapped another tileset since then.
        Tilesets.TilesetToPurchaseName = tileset;
        Profile.AddPurchasedTileset(tileset);
        Tilesets.MarkTilesetToPurchaseAsPurchased();
        Settings.UpdateSelectedTileset(tileset);
        if (!isAlreadyPaid)
            Inventory.ReduceZenSilver(Tilesets.GetTilesetPrice(tileset), save: true);
        InGamePurchaseSucceded.Raise();
    }

    /// <summary>Reports the purchase of an avatar. The caller grants the avatar and deducts its price without waiting for the server.</summary>
    public void PurchaseAvatar(int avatarId) => APIManager.QueueRequestAndSend(InGamePurchaseRequest, CreatePurchaseParameters("avatar", avatarId));

    private static OrderedDictionary<string, string?> CreatePurchaseParameters(string type, int itemId) => new()
    {
        ["type"] = type,
        ["item"] = $"{itemId}",
        ["currency"] = "zen_silver",
    };

    private void OnPlayerDataReceived(JsonData response)
    {
        DataStores.ZenEvent.SetServerEventData(response["zen_event"]);
        // Update only the data that the response contains.
        if (response["tilesets"].IsList)
            Tilesets.UpdateTilesets(response["tilesets"]);
        // Until the server knows the latest purchase of an avatar, its list doesn't contain that avatar.
        if (response["avatars"].IsList && !APIManager.IsQueued(InGamePurchaseRequest))
            PremiumAvatars.UpdateAvatarCollection(response["avatars"]);
        if (_wasPurchaseRefused)
        {
            _wasPurchaseRefused = false;
            InGamePurchaseRefused.Raise();
        }
    }
}
