using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's currencies and boosters, saved in one file. Screens listen to its signals to update the displayed amounts.</summary>
public sealed partial class PlayerInventorySO
{
    public const string PLAYER_INVENTORY_FILE_NAME = "player_inventory.qdrz",
        PLAYER_HAS_REACHED_MAX_PIGGY_BANK = "player_has_reached_max_piggy_bank", PIGGY_BANK_INTRODUCED = "PiggyBankWasAlreadyIntroduced";

    /// <summary>Seconds that the first icon of a reward takes to fly to the counter.</summary>
    public const float RewardFlightSeconds = 0.65f;

    /// <summary>
    /// Maximum of each amount when the inventory is loaded. Players never reach it, but a damaged file may contain a larger number, which could
    /// overflow when the next gift is added.
    /// </summary>
    private const int MaxAmountPerItem = 500_000_000;

    private readonly StoredRecord<PlayerInventory> _storedInventory = new(PLAYER_INVENTORY_FILE_NAME);

    /// <summary>True while the player buys the coins on the piggy bank screen, which then updates the displayed amounts itself.</summary>
    public bool PiggyBankCoinsPurchasedWillBeUpdatedOnScreen;

    public PlayerInventory Inventory => _storedInventory.Record;
    public int Coins => Inventory.coins;
    public int Wisdom => Inventory.wisdom;
    public int ZenSilver => Inventory.zenSilver;
    public int PiggybankCoins => Inventory.piggyBankCoins;
    public int MaxPiggyBankCoins => WinRewards.MaxPiggyBankCoins;
    public bool IsPiggyBankFull => PiggybankCoins == MaxPiggyBankCoins;

    public bool AreAdsRemoved
    {
        get => Inventory.areAdsRemoved;
        set
        {
            Inventory.areAdsRemoved = value;
            SavePlayerInventory();
        }
    }

    /// <summary>Whether the piggy bank was introduced to the player. Also set when progress from the server is already past the introduction.</summary>
    public bool IsPiggyBankIntroduced
    {
        get => MorvaneGame.App.Preferences.HasKey(PIGGY_BANK_INTRODUCED);
        set => MorvaneGame.App.Preferences.SetFlag(PIGGY_BANK_INTRODUCED, value);
    }

    /// <summary>Whether the server's data should replace this inventory, because its file was lost or the account was just recovered.</summary>
    public bool NeedsServerData => Inventory.isGuess;

    public static Signal PlayerCoinsUpdated { get; } = new();
    public static Signal PlayerZenSilverUpdated { get; } = new();
    public static Signal PlayerPiggyBankCoinsUpdated { get; } = new();

    public IEnumerator<Wait> LoadPlayerInventory()
    {
        yield return Wait.NextFrame;
        // Reset the inventory only after the wait above, otherwise a reward from the server could save the empty inventory during the wait.
        Reset();
        if (_storedInventory.Read())
            ClampAmounts(Inventory);
        else
            Log.Debug("playerInventory Null or Empty");
        CreditOwedCoins();
        var wasFileLost = !_storedInventory.WasFound && DataManager.Instance.IsPlayerRegistered;
        if (wasFileLost)
            Inventory.isGuess = true;
        foreach (var booster in _ownableBoosters)
            ReportBoosterCount(booster);
    }

    private static void ClampAmounts(PlayerInventory saved)
    {
        var boosters = saved.boosters;
        Clamp(ref saved.coins);
        Clamp(ref saved.wisdom);
        Clamp(ref saved.piggyBankCoins);
        Clamp(ref saved.zenSilver);
        Clamp(ref saved.owedCoins);
        Clamp(ref boosters.booster_undo);
        Clamp(ref boosters.booster_magic_wand);
        Clamp(ref boosters.booster_shuffle);
        Clamp(ref boosters.booster_thunder);

        static void Clamp(ref int amount) => amount = Math.Clamp(amount, 0, MaxAmountPerItem);
    }

    public void SavePlayerInventory() => _storedInventory.Save();

    public void Reset()
    {
        _storedInventory.Replace(new PlayerInventory());
        cachedPiggyBankCoins = 0;
    }

    /// <param name="updateUI">False if the coins first fly to the counter. The caller then has to call <see cref="RunDelayedCoinsUpdate"/>.</param>
    public void IncreaseCoins(int amount, bool updateUI, bool save)
    {
        var before = Coins;
        Inventory.coins += amount;
        if (save)
            SavePlayerInventory();
        if (updateUI)
            PlayerCoinsUpdated.Raise();
        Log.Breadcrumb($"Before: {before} After: {Coins}");
        ReportCoins();
    }

    /// <summary>Subtracts coins. The balance never gets negative.</summary>
    public void ReduceCoins(int amount)
    {
        Inventory.coins = Math.Max(Coins - amount, 0);
        SavePlayerInventory();
        PlayerCoinsUpdated.Raise();
        ReportCoins();
    }

    public void PayForRevive(int cost) => ReduceCoins(cost);
    public void PayForTimerChallenge(int cost) => ReduceCoins(cost);

    /// <summary>Updates the displayed balance when the flying coins reach the counter.</summary>
    public void RunDelayedCoinsUpdate(float delaySeconds = RewardFlightSeconds) =>
        MorvaneGame.App.Tasks.RunDelayed(delaySeconds, () => PlayerCoinsUpdated.Raise());

    public void IncreaseZenSilver(int amount, bool updateUI, bool save, float delaySeconds = 0)
    {
        Inventory.zenSilver += amount;
        if (save)
            SavePlayerInventory();
        if (updateUI)
            MorvaneGame.App.Tasks.RunDelayed(delaySeconds, () => PlayerZenSilverUpdated.Raise());
    }

    public void ReduceZenSilver(int amount, bool save)
    {
        Inventory.zenSilver = Math.Max(ZenSilver - amount, 0);
        if (save)
            SavePlayerInventory();
        PlayerZenSilverUpdated.Raise();
    }

    public void TriggerPiggyBankCoinsUpdatedEvent() => PlayerPiggyBankCoinsUpdated.Raise();

    /// <summary>Removes the bought coins from the piggy bank. Coins that the player has won since the payment stay there.</summary>
    public void ResetPiggyBankCoins(int boughtCoins)
    {
        Inventory.piggyBankCoins = Math.Max(PiggybankCoins - boughtCoins, 0);
        SavePlayerInventory();
        PlayerPiggyBankCoinsUpdated.Raise();
    }

    /// <summary>
    /// Replaces the player's inventory with the server's. Only raises signals for changed amounts. For an unchanged amount, the icons of a new reward
    /// may still be flying to the display, and a signal would update it too early.
    /// </summary>
    public void UpdateInventory(int coins, int wisdom, int zenSilver, PlayerBoosters boosters, int piggyBankCoins)
    {
        Inventory.isGuess = false;
        var coinsBefore = Coins;
        var silverBefore = ZenSilver;
        var boostersBefore = Inventory.boosters;
        Inventory.wisdom = wisdom;
        Inventory.piggyBankCoins = piggyBankCoins;
        Inventory.zenSilver = zenSilver;
        Inventory.boosters = boosters;
        // The server's balance already includes the coins of unopened gifts.
        Inventory.coins = Math.Max(coins - Inventory.owedCoins, 0);
        SavePlayerInventory();
        ReportCoins();
        if (ZenSilver != silverBefore)
            PlayerZenSilverUpdated.Raise();
        if (Coins != coinsBefore)
            PlayerCoinsUpdated.Raise();
        foreach (var booster in _ownableBoosters)
        {
            ReportBoosterCount(booster);
            if (boosters.GetCount(booster) != boostersBefore.GetCount(booster))
                PlayerBoosterUpdated.Raise(booster);
        }
    }

    public void DeleteLocalInventory()
    {
        _storedInventory.Delete();
        HasReachedMaxPiggyBankOnThisLevel = false;
    }

    /// <summary>Adds the number of coins to later crash reports.</summary>
    private void ReportCoins() => FirebaseManager.CrashlyticsCustomKey("coins", $"{Coins}");
}
