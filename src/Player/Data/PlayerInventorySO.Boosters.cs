using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Boosters: undo, shuffle, magic wand and thunder.
public sealed partial class PlayerInventorySO
{
    /// <summary>Number of bolts that the game displays for each thunder booster.</summary>
    public const int BoltsPerThunder = 3;

    private static readonly E_BoosterName[] _ownableBoosters =
        [E_BoosterName.undo, E_BoosterName.magic_wand, E_BoosterName.shuffle, E_BoosterName.thunder];

    public static Signal<E_BoosterName> PlayerBoosterUpdated { get; } = new();

    /// <summary>Number of boosters as shown to the player. Thunder boosters are shown as bolts, three for each booster.</summary>
    public int GetBoosterAmount(E_BoosterName booster)
    {
        var count = Inventory.boosters.GetCount(booster);
        return booster == E_BoosterName.thunder ? count * BoltsPerThunder : count;
    }

    /// <summary>Amount of a reward as shown to the player. Thunder boosters are shown as bolts, three for each booster.</summary>
    public static int GetDisplayableAmount(E_RewardType reward, int amount) => reward == E_RewardType.thunder ? amount * BoltsPerThunder : amount;

    public static bool IsBooster(E_RewardType reward) =>
        reward is E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle;

    public static E_BoosterName GetBoosterName(E_RewardType reward) => reward switch
    {
        E_RewardType.thunder => E_BoosterName.thunder,
        E_RewardType.magic_wand => E_BoosterName.magic_wand,
        E_RewardType.shuffle => E_BoosterName.shuffle,
        _ => E_BoosterName.undo,
    };

    /// <summary>
    /// Adds a reward to the player's inventory and saves it. The caller has to update the displayed amount at the end of its animation.
    /// </summary>
    /// <param name="source">Source of the reward, for the log.</param>
    public void AddReward(E_RewardType reward, int amount, string source)
    {
        if (reward == E_RewardType.coin)
            IncreaseCoins(amount, updateUI: false, save: true);
        else if (reward == E_RewardType.zen_silver)
            IncreaseZenSilver(amount, updateUI: false, save: true);
        else if (IsBooster(reward))
            AddBoosterToInventory(GetBoosterName(reward), amount, save: true, source);
    }

    /// <param name="source">Source of the boosters, for the log.</param>
    public void AddBoosterToInventory(E_BoosterName booster, int amount, bool save, string source)
    {
        if (_ownableBoosters.Contains(booster))
        {
            var before = Inventory.boosters.GetCount(booster);
            var after = before + amount;
            Inventory.boosters.SetCount(booster, after);
            ReportBoosterCount(booster);
            Log.Breadcrumb($"[PlayerInventorySO][BoosterUpdated][{GetLogName(booster)}][{source}] Before: {before} After: {after}");
        }
        if (save)
            SavePlayerInventory();
    }

    private static string GetLogName(E_BoosterName booster) => booster switch
    {
        E_BoosterName.undo => "Undo",
        E_BoosterName.magic_wand => "Magic Wand",
        E_BoosterName.shuffle => "Shuffle",
        _ => "Thunder",
    };

    /// <param name="amount">Number of boosters. Unlike <see cref="GetBoosterAmount"/>, it doesn't count the bolts of a thunder booster.</param>
    public void SetBoosterAmount(E_BoosterName booster, int amount)
    {
        if (!_ownableBoosters.Contains(booster))
            return;
        Inventory.boosters.SetCount(booster, amount);
        SavePlayerInventory();
        PlayerBoosterUpdated.Raise(booster);
    }

    /// <param name="coinCost">Price in coins. Only charged if the player pays for the booster with coins.</param>
    public void UseBooster(E_BoosterName booster, E_BoosterOrigin origin, int coinCost)
    {
        ObjectivesRegistry.IncreaseBoosterUsed(booster);
        APIManager.InventoryAPI.UseBooster(booster, origin);
        if (origin == E_BoosterOrigin.coins)
            ReduceCoins(coinCost);
        else if (origin == E_BoosterOrigin.inventory)
            ReduceBoosterInventory(booster);
    }

    public void ReduceBoosterInventory(E_BoosterName booster)
    {
        var count = Inventory.boosters.GetCount(booster);
        if (count == 0)
            return;
        Inventory.boosters.SetCount(booster, count - 1);
        SavePlayerInventory();
        ReportBoosterCount(booster);
        PlayerBoosterUpdated.Raise(booster);
    }

    /// <summary>Updates the displayed amount of a booster.</summary>
    public void RefreshBoosterDisplays(E_BoosterName booster) => PlayerBoosterUpdated.Raise(booster);

    /// <summary>Updates the displayed amounts of coins and all boosters.</summary>
    public void RefreshCoinAndBoosterDisplays()
    {
        PlayerCoinsUpdated.Raise();
        foreach (var booster in _ownableBoosters)
            RefreshBoosterDisplays(booster);
    }

    /// <summary>Adds the number of boosters to later crash reports.</summary>
    private void ReportBoosterCount(E_BoosterName booster) =>
        FirebaseManager.CrashlyticsCustomKey($"{booster}_inventory", $"{Inventory.boosters.GetCount(booster)}");
}
