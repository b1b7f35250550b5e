using Morvane.Engine;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The zen event's ladder and rewards, and what its silver buys.</summary>
public sealed class ZenEventAPI : APIModule
{
    private const string InGamePurchase = "ingame_purchase";

    public ZenEventAPI()
    {
        Receive("user_reload", OnUserReload);
        Receive("zen_event_claim", _ => APIManager.Trace("zen_event_claim answered"));
    }

    /// <summary>The ladder is up to date, or (false) stays as it was.</summary>
    public static Signal<bool> ZenEventResponseReceived { get; } = new();

    /// <summary>A tileset is the player's, and chosen.</summary>
    public static Signal InGamePurchaseSucceded { get; } = new();

    /// <summary>The server knows of less silver than the game did. By now the wallet holds what there is.</summary>
    public static Signal InGamePurchaseRefused { get; } = new();

    private bool _wasRefused;

    /// <summary>It may end, and the server speak of the next one, while the player looks at its ladder.</summary>
    private string _shownWeek = "";

    /// <summary>Asks for the ladder of this week, or of an earlier one whose rewards still wait.</summary>
    public void ZenEvent()
    {
        _shownWeek = Stores.ZenEvent.HasPendingRewards ? Stores.ZenEvent.CompletedWeekAndYear : Stores.ZenEvent.CurrentWeekAndYear;
        Stores.ZenEvent.displayingAPastEvent = _shownWeek != Stores.ZenEvent.CurrentWeekAndYear;
        InternetRequiredRequest("zen_event", answer =>
        {
            Stores.ZenEvent.UpdateZenEventInfo(answer);
            ZenEventResponseReceived.Raise(true);
        }, new() { ["zen_event_week"] = _shownWeek }, noInternetCallback: () => ZenEventResponseReceived.Raise(false), openNoInternetConnectionPopUp: false);
    }

    /// <summary>Tells of a reward that the player has taken from the ladder that he sees.</summary>
    public void ZenEventClaim(int tier, E_ZenEventRewardType type) => APIManager.QueueRequestAndSend("zen_event_claim", new()
    {
        ["zen_event_week"] = _shownWeek,
        ["tier"] = $"{tier}",
        ["type"] = $"{type}",
    });

    /// <summary>Buys the tileset that its store holds ready. The player pays when the server says so.</summary>
    public void PurchaseTileset(E_TilesetName tileset) => InternetRequiredRequest(InGamePurchase, _ => TakeTileset(),
        Purchase("tileset", (int)tileset), waitingTime: 1, refused: () => _wasRefused = true, disableCanvasInteraction: true);

    public void PurchaseAvatar(int avatar) => APIManager.QueueRequestAndSend(InGamePurchase, Purchase("avatar", avatar));

    private static OrderedDictionary<string, string?> Purchase(string type, int item) =>
        new() { ["type"] = type, ["item"] = $"{item}", ["currency"] = "zen_silver" };

    private static void TakeTileset()
    {
        var (store, tileset) = (Tilesets, Tilesets.TilesetToPurchaseName);
        Profile.AddPurchasedTileset(tileset);
        store.MarkTilesetToPurchaseAsPurchased();
        Settings.UpdateSelectedTileset(tileset);
        Inventory.ReduceZenSilver(store.TilesetToPurchasePrice, true);
        InGamePurchaseSucceded.Raise();
    }

    private void OnUserReload(JsonData answer)
    {
        Stores.ZenEvent.SetServerEventData(answer["zen_event"]);
        // What the server doesn't speak of stays the player's.
        if (answer["tilesets"].IsList)
            Tilesets.UpdateTilesets(answer["tilesets"]);
        if (answer["avatars"].IsList)
            PremiumAvatars.UpdateAvatarCollection(answer["avatars"]);
        if (!_wasRefused)
            return;
        _wasRefused = false;
        InGamePurchaseRefused.Raise();
    }
}
