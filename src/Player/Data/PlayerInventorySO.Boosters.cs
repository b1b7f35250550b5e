using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class PlayerInventorySO
{
    /// <summary>Number of bolts that the game displays for each thunder booster.</summary>
    public const int BoltsPerThunder = 3;

    /// <summary>Number of boosters as shown to the player. Thunder boosters are shown as bolts, three for each booster.</summary>
    public int GetBoosterAmount(E_BoosterName booster) => GetBoosterCountRef(booster) * (booster == E_BoosterName.thunder ? BoltsPerThunder : 1);

    /// <summary>Amount of a reward as shown to the player. Thunder boosters are shown as bolts, three for each booster.</summary>
    public static int GetDisplayableAmount(E_RewardType reward, int amount) => amount * (reward == E_RewardType.thunder ? BoltsPerThunder : 1);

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
        else if (reward is E_RewardType.thunder or E_RewardType.undo or E_RewardType.magic_wand or E_RewardType.shuffle)
            AddBoosterToInventory(GetBoosterName(reward), amount, true, source);
    }

    /// <param name="source">Source of the boosters, for the log.</param>
    public void AddBoosterToInventory(E_BoosterName booster, int amount, bool save, string source)
    {
        if (_ownableBoosters.Contains(booster))
        {
            var before = GetBoosterCountRef(booster);
            GetBoosterCountRef(booster) += amount;
            LogBoosterCount(booster);
            var name = booster switch
            {
                E_BoosterName.undo => "Undo",
                E_BoosterName.magic_wand => "Magic Wand",
                E_BoosterName.shuffle => "Shuffle",
                _ => "Thunder",
            };
            Log.Breadcrumb($"[PlayerInventorySO][BoosterUpdated][{name}][{source}] Before: {before} After: {GetBoosterCountRef(booster)}");
        }
        if (save)
            SavePlayerInventory();
    }

    public void SetBoosterAmount(E_BoosterName booster, int amount)
    {
        if (!_ownableBoosters.Contains(booster))
            return;
        GetBoosterCountRef(booster) = amount;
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
        if (!_ownableBoosters.Contains(booster) || GetBoosterCountRef(booster) == 0)
            return;
        GetBoosterCountRef(booster)--;
        SavePlayerInventory();
        LogBoosterCount(booster);
        PlayerBoosterUpdated.Raise(booster);
    }

    /// <summary>Updates the displayed amount of a booster.</summary>
    public void RefreshBoosterDisplays(E_BoosterName booster) => PlayerBoosterUpdated.Raise(booster);

    public static E_BoosterName GetBoosterName(E_RewardType reward) => reward switch
    {
        E_RewardType.thunder => E_BoosterName.thunder,
        E_RewardType.magic_wand => E_BoosterName.magic_wand,
        E_RewardType.shuffle => E_BoosterName.shuffle,
        _ => E_BoosterName.undo,
    };

    private ref int GetBoosterCountRef(E_BoosterName booster)
    {
        var boosters = Inventory.boosters;
        switch (booster)
        {
            case E_BoosterName.undo: return ref boosters.booster_undo;
            case E_BoosterName.magic_wand: return ref boosters.booster_magic_wand;
            case E_BoosterName.shuffle: return ref boosters.booster_shuffle;
            case E_BoosterName.thunder: return ref boosters.booster_thunder;
            default:
                _unsupportedBoosterCount = 0;
                return ref _unsupportedBoosterCount;
        }
    }

    private void LogBoosterCount(E_BoosterName booster) => FirebaseManager.CrashlyticsCustomKey($"{booster}_inventory", $"{GetBoosterCountRef(booster)}");
}
