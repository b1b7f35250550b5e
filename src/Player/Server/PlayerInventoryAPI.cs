using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Reports inventory changes to the server, and applies the inventory that the server sends.</summary>
public sealed class PlayerInventoryAPI : APIModule
{
    private const string HolidayGiftRequest = "holiday_season_gift";

    /// <summary>The boosters, each with the name of the response field that contains its amount.</summary>
    private static readonly (E_BoosterName Booster, string Field)[] _boosterFields =
    [
        (E_BoosterName.undo, "booster_undo"),
        (E_BoosterName.shuffle, "booster_shuffle"),
        (E_BoosterName.magic_wand, "booster_magic_wand"),
        (E_BoosterName.thunder, "booster_thunder"),
    ];

    public PlayerInventoryAPI()
    {
        RegisterReceiver("user_reload", OnPlayerDataReceived);
        RegisterReceiver("booster_use", OnBoosterUsed);
        RegisterReceiver("add_coins", _ => APIManager.Trace("[PlayerInventoryAPI][AddCoinsReceiverCallback] The server has confirmed the coins"));
        RegisterReceiver(HolidayGiftRequest, OnHolidayGiftReceived);
    }

    /// <summary>
    /// Called with the type and amount of the holiday gift after it was credited. Set while a window waits for the gift. That window then updates the
    /// displayed balances, instead of this class.
    /// </summary>
    public Action<E_RewardType, int>? HolidayGiftReceiver { get; set; }

    /// <summary>True while the request for the holiday gift is unanswered. The gift will be credited even if its window is closed.</summary>
    public static bool IsHolidayGiftRequested => APIManager.IsQueued(HolidayGiftRequest);

    public void UpdateDailyReward(E_RewardType rewardType, int amount, int multiplier)
    {
        var item = RewardNames.GetNameInRequests(rewardType);
        APIManager.QueueRequestAndSend("daily_gift", new() { ["item"] = item, ["amount"] = $"{amount}", ["multiplier"] = $"{multiplier}" });
        APIManager.Trace($"daily_gift {item} {amount} {multiplier}");
    }

    public void UseBooster(E_BoosterName booster, E_BoosterOrigin origin)
    {
        Log.Breadcrumb($"Using {booster} from {origin}. " +
            $"Total in inventory before use: {Inventory.GetBoosterAmount(booster)}");
        APIManager.QueueRequestAndSend("booster_use", new() { ["type"] = $"{booster}", ["currency"] = $"{origin}" });
    }

    public void UpdateCoins(int newCoins) => APIManager.QueueRequestAndSend("add_coins", new() { ["coins"] = $"{newCoins}" });
    public void ClaimThunder() => APIManager.QueueRequestAndSend("claim_thunder");
    public void RequestHolidayGift() => APIManager.QueueRequestAndSend(HolidayGiftRequest);

    /// <summary>
    /// Credits the gift and sets the date of the claim in the same frame, so that both are saved together. Otherwise, the game could offer the gift
    /// again after a crash.
    /// </summary>
    private void OnHolidayGiftReceived(JsonData response)
    {
        var type = RewardNames.Parse(response["gift"]["item"].Text);
        var amount = response["gift"]["amount"].Int;
        if (type == E_RewardType.none || amount <= 0)
            return;
        Inventory.AddReward(type, amount, "holiday_gift");
        GameManager.Instance.LastHolidayGiftClaimDate = MorvaneGame.App.Clock.Now;
        if (HolidayGiftReceiver is not null)
        {
            HolidayGiftReceiver(type, amount);
            return;
        }
        UpdateDisplayedBalances();
        // A remote server may have credited this gift already, if an earlier response was lost. Request the data again to correct the balance.
        APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>Credits the rewards in a response. The holiday gift has its own handler.</summary>
    internal static void CreditGifts(JsonData response)
    {
        var responseName = response["response"].Text;
        if (!response["gift"].Exists || responseName == HolidayGiftRequest)
            return;
        foreach (var (name, gift) in response.Members)
        {
            // If there are several gifts, the others are named "gift_2" and so on.
            if (name.StartsWith("gift", StringComparison.Ordinal))
                Inventory.AddReward(RewardNames.Parse(gift["item"].Text), gift["amount"].Int, responseName);
        }
        UpdateDisplayedBalances();
    }

    private static void UpdateDisplayedBalances()
    {
        PlayerInventorySO.PlayerCoinsUpdated.Raise();
        PlayerInventorySO.PlayerZenSilverUpdated.Raise();
    }

    private static void OnPlayerDataReceived(JsonData response)
    {
        // Ignore outdated data. It doesn't include everything that the player has won or spent.
        if (APIManager.HasUnconfirmedChanges || !response["coins"].Exists || !response["inventory"].IsObject)
            return;
        var adsRemoved = response["ads_removed"];
        // After an account recovery, don't wait for the delayed update below. If the game was closed before that update, players who have paid to remove
        // the ads would see them again.
        if (Inventory.NeedsServerData && adsRemoved.Exists)
            Inventory.AreAdsRemoved = adsRemoved.Int == 1;
        Inventory.UpdateInventory(response["coins"].Int, response["wisdom"].Int, response["zen_silver"].Int, ReadBoosters(response["inventory"]),
            response["piggy_bank"].Int);
        // A restart of the game, e.g. with another account, cancels this delayed update.
        if (adsRemoved.Exists)
            MorvaneGame.App.Tasks.RunDelayed(0.2f, () => Inventory.AreAdsRemoved = adsRemoved.Int == 1);
    }

    private static PlayerBoosters ReadBoosters(JsonData inventory) => new()
    {
        booster_undo = inventory["booster_undo"].Int,
        booster_magic_wand = inventory["booster_magic_wand"].Int,
        booster_shuffle = inventory["booster_shuffle"].Int,
        booster_thunder = inventory["booster_thunder"].Int,
    };

    /// <summary>
    /// Applies the server's amount of a booster if it is lower than the local one, so that no booster is used twice. Only corrects the first such
    /// booster in <see cref="_boosterFields"/>. The player's data corrects all of them when the server sends it next.
    /// </summary>
    private static void OnBoosterUsed(JsonData response)
    {
        foreach (var (booster, field) in _boosterFields)
        {
            var serverAmount = response["inventory"][field];
            if (!serverAmount.Exists || serverAmount.Int >= Inventory.Inventory.boosters.GetCount(booster))
                continue;
            Log.Breadcrumb($"[PlayerInventoryAPI][BoosterUsedResponseCallback] Booster {$"{booster}".Replace('_', ' ')} amounts differ. " +
                $"Server: {serverAmount.Int} Game: {Inventory.GetBoosterAmount(booster)}");
            Inventory.SetBoosterAmount(booster, serverAmount.Int);
            return;
        }
    }
}
