using Morvane.Engine;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Reports changes of the inventory to the server, and applies the server's inventory.</summary>
public sealed class PlayerInventoryAPI : APIModule
{
    /// <summary>Boosters and their names in responses. Their amounts are compared in this order.</summary>
    private static readonly (E_BoosterName Booster, string Field)[] _boosters =
    [
        (E_BoosterName.undo, "booster_undo"), (E_BoosterName.shuffle, "booster_shuffle"),
        (E_BoosterName.magic_wand, "booster_magic_wand"), (E_BoosterName.thunder, "booster_thunder"),
    ];

    public PlayerInventoryAPI()
    {
        Receive("user_reload", OnUserReload);
        Receive("booster_use", OnBoosterUsed);
        Receive("add_coins", _ => APIManager.Trace("[PlayerInventoryAPI][AddCoinsReceiverCallback] We receive response of add_coins"));
        Receive(HolidayGift, answer => TakeHolidayGift(RewardNames.Read(answer["gift"]["item"].Text), answer["gift"]["amount"].Int));
    }

    private const string HolidayGift = "holiday_season_gift";

    /// <summary>Raised with the type and amount of the requested gift, which is already credited.</summary>
    public Signal<E_RewardType, int> HolidayGiftReceived { get; } = new();

    /// <summary>True while a window waits for the gift, and will update the displayed balances.</summary>
    public bool HolidayGiftIsAwaited { get; set; }

    /// <summary>True while the request for the gift is unanswered. The gift will be credited even if its window is closed.</summary>
    public static bool HolidayGiftIsOnItsWay => APIManager.IsQueued(HolidayGift);

    public void UpdateDailyReward(E_RewardType rewardType, int amount, int multiplier)
    {
        var item = RewardNames.Item(rewardType);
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
    public void RequestHolidayGift() => APIManager.QueueRequestAndSend(HolidayGift);

    /// <summary>
    /// Credits the gift and sets the date of the claim in the same frame, so that both are saved together. Otherwise, the game could offer the gift
    /// again after a crash.
    /// </summary>
    private void TakeHolidayGift(E_RewardType type, int amount)
    {
        if (type == E_RewardType.none || amount <= 0)
            return;
        Inventory.Credit(type, amount, "holiday_gift");
        GameManager.Instance.LastHolidayGiftClaimDate = MorvaneGame.App.Clock.Now;
        HolidayGiftReceived.Raise(type, amount);
        if (HolidayGiftIsAwaited)
            return;
        PlayerInventorySO.PlayerCoinsUpdated.Raise();
        PlayerInventorySO.PlayerZenSilverUpdated.Raise();
        // A remote server may have credited this gift already, if an earlier response was lost. Request the data again to correct the balance.
        APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>Credits the rewards in a response. The holiday gift has its own handler.</summary>
    internal static void TakeGift(JsonData answer)
    {
        if (!answer["gift"].Exists || answer["response"].Text == HolidayGift)
            return;
        foreach (var (_, gift) in answer.Members.Where(static member => member.Name.StartsWith("gift", StringComparison.Ordinal)))
            Inventory.Credit(RewardNames.Read(gift["item"].Text), gift["amount"].Int, answer["response"].Text);
        PlayerInventorySO.PlayerCoinsUpdated.Raise();
        PlayerInventorySO.PlayerZenSilverUpdated.Raise();
    }

    private static void OnUserReload(JsonData answer)
    {
        // Ignore outdated data. It doesn't include everything that the player has won or spent.
        if (APIManager.ServerIsBehind || !answer["coins"].Exists || !answer["inventory"].IsObject)
            return;
        var stock = answer["inventory"];
        var boosters = new PlayerBoosters
        {
            booster_undo = stock["booster_undo"].Int,
            booster_magic_wand = stock["booster_magic_wand"].Int,
            booster_shuffle = stock["booster_shuffle"].Int,
            booster_thunder = stock["booster_thunder"].Int,
        };
        // After an account recovery, apply this at once. If the game was closed before the delayed call below, a paid removal of ads would be lost.
        if (Inventory.IsGuess && answer["ads_removed"].Exists)
            Inventory.AreAdsRemoved = answer["ads_removed"].Int == 1;
        Inventory.UpdateInventory(answer["coins"].Int, answer["wisdom"].Int, answer["zen_silver"].Int, boosters, answer["piggy_bank"].Int);
        if (answer["ads_removed"].Exists)
            MorvaneGame.App.Tasks.Call(0.2f, () => Inventory.AreAdsRemoved = answer["ads_removed"].Int == 1);
    }

    /// <summary>Applies the server's amount of a booster if it is lower than the local one, so that no booster is used twice.</summary>
    private static void OnBoosterUsed(JsonData answer)
    {
        foreach (var (booster, field) in _boosters)
        {
            // The local amount counts three bolts for each thunder.
            var (here, there) = (Inventory.GetBoosterAmount(booster), answer["inventory"][field]);
            if (!there.Exists || there.Int * (booster == E_BoosterName.thunder ? PlayerInventorySO.BoltsInAThunder : 1) >= here)
                continue;
            Log.Breadcrumb($"[PlayerInventoryAPI][BoosterUsedResponseCallback] Booster {$"{booster}".Replace('_', ' ')} amounts differ. " +
                $"Server: {there.Int} Game: {here}");
            Inventory.SetBoosterAmount(booster, there.Int);
            return;
        }
    }
}
