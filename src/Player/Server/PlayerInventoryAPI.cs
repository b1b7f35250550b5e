using Morvane.Engine;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Tells the server what happens to the wallet, and takes the server's wallet back.</summary>
public sealed class PlayerInventoryAPI : APIModule
{
    /// <summary>In the order in which the server's counts are looked at.</summary>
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

    /// <summary>What was in the gift that was asked for. The player has it already.</summary>
    public Signal<E_RewardType, int> HolidayGiftReceived { get; } = new();

    /// <summary>A window waits for the gift, and lets it fly to the balances.</summary>
    public bool HolidayGiftIsAwaited { get; set; }

    /// <summary>It was asked for, and there is no answer yet: it will come, with or without a window.</summary>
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

    /// <summary>In one frame: who has it must not find it again, however the game ends.</summary>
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
        // A shared server may have booked it before, for a game that never heard of it: then it stood in the wallet already.
        APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }

    /// <summary>What the world has paid with its answer. That of a feast has a way of its own.</summary>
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
        // What the player has won or spent meanwhile is not in it.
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
        // Killed before the moment for that, a player whose account has just come back would have paid for nothing.
        if (Inventory.IsGuess && answer["ads_removed"].Exists)
            Inventory.AreAdsRemoved = answer["ads_removed"].Int == 1;
        Inventory.UpdateInventory(answer["coins"].Int, answer["wisdom"].Int, answer["zen_silver"].Int, boosters, answer["piggy_bank"].Int);
        if (answer["ads_removed"].Exists)
            MorvaneGame.App.Tasks.Call(0.2f, () => Inventory.AreAdsRemoved = answer["ads_removed"].Int == 1);
    }

    /// <summary>Of two counts of a booster the lower one holds, so that none is used twice.</summary>
    private static void OnBoosterUsed(JsonData answer)
    {
        foreach (var (booster, field) in _boosters)
        {
            // The wallet counts three strikes for each thunder.
            var (here, there) = (Inventory.GetBoosterAmount(booster), answer["inventory"][field]);
            if (!there.Exists || there.Int * (booster == E_BoosterName.thunder ? PlayerInventorySO.BoltsInAThunder : 1) >= here)
                continue;
            Log.Breadcrumb($"[PlayerInventoryAPI][BoosterUsedResponseCallback] Booster {$"{booster}".Replace('_', ' ')} amount is different " +
                $"from server and client. Server: {there.Int} Client: {here}");
            Inventory.SetBoosterAmount(booster, there.Int);
            return;
        }
    }
}
