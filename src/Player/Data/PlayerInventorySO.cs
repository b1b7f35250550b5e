using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's wallet. Every change is saved whole; the displays follow the events.</summary>
public sealed partial class PlayerInventorySO
{
    public const string PLAYER_INVENTORY_FILE_NAME = "player_inventory.qdrz",
        PLAYER_HAS_REACHED_MAX_PIGGY_BANK = "player_has_reached_max_piggy_bank", PIGGY_BANK_INTRODUCED = "PiggyBankWasAlreadyIntroduced";

    private static readonly E_BoosterName[] _stocked =
        [E_BoosterName.undo, E_BoosterName.magic_wand, E_BoosterName.shuffle, E_BoosterName.thunder];

    public int MaxPiggyBankCoins = Winnings.MaxPiggyBankCoins;

    /// <summary>What the piggy bank held before the last won level, for displays that count up from it.</summary>
    public int cachedPiggyBankCoins;

    /// <summary>The wisdom before the last won level.</summary>
    public int previousWisdom;

    /// <summary>A bought piggy bank is still to be shown.</summary>
    public bool PiggyBankCoinsPurchasedWillBeUpdatedOnScreen;

    /// <summary>The last subchapter's, for the dashboard.</summary>
    public SubchapterRewardData? _cachedSubchapterReward;

    private readonly StoredRecord<PlayerInventory> _file = new(PLAYER_INVENTORY_FILE_NAME);

    /// <summary>Stands for the stock of a booster that can't be stocked.</summary>
    private int _none;

    /// <summary>Seconds until the first picture of what flies to its counter has arrived.</summary>
    public const float FlightTime = 0.65f;

    /// <summary>Nobody wins more; what a damaged file says beyond it would turn negative with the next gift.</summary>
    private const int Most = 500_000_000;

    public static Signal PlayerCoinsUpdated { get; } = new();
    public static Signal PlayerZenSilverUpdated { get; } = new();
    public static Signal<E_BoosterName> PlayerBoosterUpdated { get; } = new();
    public static Signal PlayerPiggyBankCoinsUpdated { get; } = new();

    public PlayerInventory Inventory => _file.Record;
    public int Coins => Inventory.coins;
    public int Wisdom => Inventory.wisdom;
    public int ZenSilver => Inventory.zenSilver;
    public int PiggybankCoins => Inventory.piggyBankCoins;
    public bool IsPiggyBankFull => PiggybankCoins == Winnings.MaxPiggyBankCoins;

    public bool AreAdsRemoved
    {
        get => Inventory.areAdsRemoved;
        set
        {
            Inventory.areAdsRemoved = value;
            SavePlayerInventory();
        }
    }

    public bool HasReachedMaxPiggyBankOnThisLevel
    {
        get => MorvaneGame.App.Preferences.Has(PLAYER_HAS_REACHED_MAX_PIGGY_BANK);
        set => MorvaneGame.App.Preferences.Mark(PLAYER_HAS_REACHED_MAX_PIGGY_BANK, value);
    }

    /// <summary>The player has seen how it comes, or a later one.</summary>
    public bool IsPiggyBankIntroduced
    {
        get => MorvaneGame.App.Preferences.Has(PIGGY_BANK_INTRODUCED);
        set => MorvaneGame.App.Preferences.Mark(PIGGY_BANK_INTRODUCED, value);
    }

    /// <inheritdoc cref="PlayerInventory.isGuess"/>
    public bool IsGuess => Inventory.isGuess;

    public IEnumerator<Wait> LoadPlayerInventory()
    {
        Reset();
        yield return Wait.Frame;
        if (_file.Read())
            Bound(Inventory);
        else
            Log.Debug("playerInventory Null or Empty");
        PayOwedCoins();
        Inventory.isGuess |= !_file.WasFound && DataManager.Instance.IsPlayerRegistered;
        foreach (var booster in _stocked)
            TellStock(booster);
    }

    private static void Bound(PlayerInventory saved)
    {
        var boosters = saved.boosters;
        Keep(ref saved.coins);
        Keep(ref saved.wisdom);
        Keep(ref saved.piggyBankCoins);
        Keep(ref saved.zenSilver);
        Keep(ref saved.owedCoins);
        Keep(ref boosters.booster_undo);
        Keep(ref boosters.booster_magic_wand);
        Keep(ref boosters.booster_shuffle);
        Keep(ref boosters.booster_thunder);
        static void Keep(ref int amount) => amount = Math.Clamp(amount, 0, Most);
    }

    public void SavePlayerInventory() => _file.Save();

    public void Reset()
    {
        _file.Replace(new PlayerInventory());
        cachedPiggyBankCoins = 0;
    }

    /// <param name="updateUI">False where coins still fly to their counter: see <see cref="RunDelayedCoinsUpdate"/>.</param>
    public void IncreaseCoins(int amount, bool updateUI, bool save)
    {
        var before = Coins;
        Inventory.coins += amount;
        if (save)
            SavePlayerInventory();
        if (updateUI)
            PlayerCoinsUpdated.Raise();
        Log.Breadcrumb($"Before: {before} After: {Coins}");
        TellCoins();
    }

    /// <summary>Who can't pay it all pays what is there.</summary>
    public void ReduceCoins(int amount)
    {
        Inventory.coins = Math.Max(Coins - amount, 0);
        SavePlayerInventory();
        PlayerCoinsUpdated.Raise();
        TellCoins();
    }

    public void PayForRevive(int cost) => ReduceCoins(cost);
    public void PayForTimerChallenge(int cost) => ReduceCoins(cost);

    /// <summary>Lets the balance count up when coins arrive that fly there.</summary>
    public void RunDelayedCoinsUpdate(float delay = FlightTime) => MorvaneGame.App.Tasks.Call(delay, () => PlayerCoinsUpdated.Raise());

    public void IncreaseZenSilver(int amount, bool updateUI, bool save, float delay = 0)
    {
        Inventory.zenSilver += amount;
        if (save)
            SavePlayerInventory();
        if (updateUI)
            MorvaneGame.App.Tasks.Call(delay, () => PlayerZenSilverUpdated.Raise());
    }

    public void ReduceZenSilver(int amount, bool save)
    {
        Inventory.zenSilver = Math.Max(ZenSilver - amount, 0);
        if (save)
            SavePlayerInventory();
        PlayerZenSilverUpdated.Raise();
    }

    public void TriggerPiggyBankCoinsUpdatedEvent() => PlayerPiggyBankCoinsUpdated.Raise();

    public void ResetPiggyBankCoins()
    {
        Inventory.piggyBankCoins = 0;
        SavePlayerInventory();
        PlayerPiggyBankCoinsUpdated.Raise();
    }

    /// <summary>
    /// Takes the server's wallet in place of this one. Only what it changes is told: a gift that has still to fly must not show before.
    /// </summary>
    public void UpdateInventory(int coins, int wisdom, int zenSilver, PlayerBoosters boosters, int piggyBankCoins)
    {
        Inventory.isGuess = false;
        var (coinsBefore, silverBefore, stockBefore) = (Coins, ZenSilver, Array.ConvertAll(_stocked, GetBoosterAmount));
        (Inventory.wisdom, Inventory.piggyBankCoins, Inventory.zenSilver, Inventory.boosters) = (wisdom, piggyBankCoins, zenSilver, boosters);
        // The server has paid what is still to be shown here.
        Inventory.coins = Math.Max(coins - Inventory.owedCoins, 0);
        SavePlayerInventory();
        TellCoins();
        if (ZenSilver != silverBefore)
            PlayerZenSilverUpdated.Raise();
        if (Coins != coinsBefore)
            PlayerCoinsUpdated.Raise();
        foreach (var (i, booster) in _stocked.Index())
        {
            TellStock(booster);
            if (GetBoosterAmount(booster) != stockBefore[i])
                PlayerBoosterUpdated.Raise(booster);
        }
    }

    public void DeleteLocalInventory()
    {
        _file.Delete();
        HasReachedMaxPiggyBankOnThisLevel = false;
    }

    private void TellCoins() => FirebaseManager.CrashlyticsCustomKey("coins", $"{Coins}");
}
