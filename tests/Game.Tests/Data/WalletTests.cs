using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.Tests.Data;

public sealed class WalletTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();
    private readonly List<string> _events = [];

    public WalletTests()
    {
        PlayerInventorySO.PlayerCoinsUpdated.Add(() => _events.Add("coins"));
        PlayerInventorySO.PlayerBoosterUpdated.Add(booster => _events.Add($"{booster}"));
    }

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void Spending_more_coins_or_silver_than_available_leaves_zero()
    {
        Inventory.IncreaseCoins(300, updateUI: false, save: true);
        Assert.Empty(_events);
        Inventory.ReduceCoins(500);
        Inventory.IncreaseZenSilver(5, updateUI: false, save: false);
        Inventory.ReduceZenSilver(9, save: true);
        Assert.Equal((0, 0, "coins"), (Inventory.Coins, Inventory.ZenSilver, _events.Single()));
    }

    [Fact]
    public void Inventory_updates_raise_events_only_for_changed_values()
    {
        Inventory.AddReward(E_RewardType.coin, 50, "A gift that has still to fly");
        Inventory.UpdateInventory(50, 0, 0, new PlayerBoosters(), 0);
        Assert.Empty(_events);
        Inventory.UpdateInventory(60, 0, 0, new PlayerBoosters { booster_undo = 1 }, 0);
        Assert.Equal(["coins", "undo"], _events);
    }

    [Theory]
    [InlineData(E_BoosterName.thunder, E_BoosterOrigin.inventory, 2, 100, 3, "thunder")]
    [InlineData(E_BoosterName.undo, E_BoosterOrigin.inventory, 0, 100, 0, "")]
    [InlineData(E_BoosterName.undo, E_BoosterOrigin.coins, 2, 40, 2, "coins")]
    [InlineData(E_BoosterName.shuffle, E_BoosterOrigin.ad, 2, 100, 2, "")]
    [InlineData(E_BoosterName.skip, E_BoosterOrigin.inventory, 2, 100, 0, "")]
    public void Using_a_booster_costs_stock_or_coins_or_an_ad(E_BoosterName booster, E_BoosterOrigin origin, int stock, int coins, int stockLeft, string events)
    {
        Inventory.IncreaseCoins(100, updateUI: false, save: false);
        Inventory.AddBoosterToInventory(booster, stock, save: true, "test");
        Inventory.UseBooster(booster, origin, 60);
        Assert.Equal((coins, stockLeft, events), (Inventory.Coins, Inventory.GetBoosterAmount(booster), string.Join(' ', _events)));
    }

    [Theory]
    [InlineData(100, 120, 1490, 1031, 1500, true)]
    [InlineData(100, 121, 1500, 1032, 1500, false)]
    [InlineData(23, 120, 100, 1031, 775, false)]
    [InlineData(23, 120, 800, 1031, 825, false)]
    public void A_won_level_gives_wisdom_and_fills_the_piggy_bank(int reachedLevel, int tiles, int piggyBankCoins, int wisdom, int expectedCoins, bool isFull)
    {
        Progress.LastAvailableLevel = reachedLevel;
        Gameplay.currentLevel.currentLevelTotalTiles = tiles;
        Inventory.UpdateInventory(0, 1000, 0, new PlayerBoosters(), piggyBankCoins);
        Inventory.IncreaseWisdomAndPiggyBank();
        Assert.Equal((wisdom, expectedCoins, piggyBankCoins, isFull),
            (Inventory.Wisdom, Inventory.PiggybankCoins, Inventory.cachedPiggyBankCoins, Inventory.HasReachedMaxPiggyBankOnThisLevel));
    }

    [Fact]
    public void Inventory_events_are_raised_after_the_whole_inventory_is_updated_and_saved()
    {
        List<string> savedWallets = [];
        PlayerInventorySO.PlayerZenSilverUpdated.Add(RecordSavedWallet);
        PlayerInventorySO.PlayerCoinsUpdated.Add(RecordSavedWallet);
        PlayerInventorySO.PlayerBoosterUpdated.Add(_ => RecordSavedWallet());
        Inventory.UpdateInventory(5, 4, 3, new PlayerBoosters { booster_undo = 2 }, 1);
        Assert.All(savedWallets, wallet => Assert.Equal(Json.Write(Inventory.Inventory), wallet));
        Assert.Equal(3, savedWallets.Count);
        void RecordSavedWallet() => savedWallets.Add(SaveLoadManager.LoadFile(PlayerInventorySO.PLAYER_INVENTORY_FILE_NAME, "Data"));
    }

    [Fact]
    public void A_reward_that_arrives_while_the_inventory_is_loaded_again_does_not_replace_it()
    {
        Inventory.IncreaseCoins(300, updateUI: false, save: true);
        _pilot.App.Tasks.Run(Inventory.LoadPlayerInventory());
        Inventory.IncreaseCoins(20, updateUI: false, save: true);
        _pilot.RunFrame();
        Assert.Equal(320, Inventory.Coins);
    }

    [Fact]
    public void The_inventory_survives_a_restart()
    {
        Inventory.UpdateInventory(5, 4, 3, new PlayerBoosters { booster_thunder = 2 }, 1);
        Inventory.AreAdsRemoved = true;
        _pilot.Restart();
        _pilot.App.Tasks.Run(Inventory.LoadPlayerInventory());
        _pilot.RunFrame();
        Assert.Equal((5, 4, 3, 6, 1, true),
            (Inventory.Coins, Inventory.Wisdom, Inventory.ZenSilver, Inventory.GetBoosterAmount(E_BoosterName.thunder),
                Inventory.PiggybankCoins, Inventory.AreAdsRemoved));
        Assert.Contains("\"boosters\":{\"booster_undo\":0,", SaveLoadManager.LoadFile("player_inventory.qdrz", "Data"));
    }
}
