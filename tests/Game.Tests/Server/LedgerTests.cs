using Morvane.Base;
using Morvane.Game.DevTools;
using Morvane.Rules;
using Morvane.World;

namespace Morvane.Game.Tests.Server;

/// <summary>A public server knows players only by their requests, and must calculate the same wallet as the game.</summary>
public sealed class LedgerTests(ITestOutputHelper output) : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();
    private readonly string _folder = Directory.CreateTempSubdirectory("ledger").FullName;

    public void Dispose()
    {
        _pilot.Dispose();
        Directory.Delete(_folder, recursive: true);
    }

    [Fact]
    public void The_server_calculates_the_same_wallet_as_the_game() => CompareWallets(25);

    [Fact(Explicit = true)]
    public void The_server_calculates_the_same_wallet_as_the_game_over_200_levels() => CompareWallets(200);

    private void CompareWallets(int levelCount)
    {
        using var world = new GameWorld(new()
        {
            DataFile = Path.Combine(_folder, "world.db"), SignatureSalt = MorvaneGame.Settings.Salt, GrantsFreePurchases = true,
            Clock = () => _pilot.App.Clock.UtcNow,
            ReportError = error => throw new InvalidOperationException("A request failed", error),
        });
        var responses = new Queue<string>();
        var session = new Session(responses.Enqueue, () => { });
        for (var level = 1; level <= levelCount; level++)
        {
            if (level > 1)
                new LevelPlayer(_pilot).StartNextLevel();
            _pilot.Execute("wait for playing 20", "wait 2");
            Assert.Equal(DescribeLocalWallet(Inventory), DescribeServerWallet(world, session, responses));
            if (level > 20 && level % 7 == 0)
                foreach (var (booster, origin, cost) in new[]
                {
                    (E_BoosterName.shuffle, E_BoosterOrigin.inventory, 0), (E_BoosterName.magic_wand, E_BoosterOrigin.coins, Prices.MagicWand),
                    (E_BoosterName.magic_wand, E_BoosterOrigin.ad, 0),
                })
                    if ((origin != E_BoosterOrigin.inventory || Inventory.GetBoosterAmount(booster) > 0) && Inventory.Coins >= cost)
                    {
                        MorvaneBoardManager.Instance!.GameFunctionTriggered(booster, origin, cost);
                        _pilot.Wait(4);
                    }
            if (level % 9 == 0)
                DailyReward.ReceiveDailyReward(E_RewardType.coin, 30, 2);
            if (level % 10 == 0)
                ClaimObjectives(Inventory);
            _pilot.Execute("win 3", "wait for game_result_final 20", "wait 4");
            _pilot.App.Clock.Shift(TimeSpan.FromHours(5));
        }
        output.WriteLine($"{DescribeLocalWallet(Inventory)} after {Requests.Sent.Count()} requests");
    }

    /// <summary>Claims all completed objectives and adds their rewards, as the objectives screen does.</summary>
    private static void ClaimObjectives(PlayerInventorySO wallet)
    {
        foreach (var entry in DataStores.Objectives.AllTimeCompletedAndUnclaimedObjectives)
            if (!DataStores.Objectives.ObjectiveCollect(entry.objectiveType, entry.part, entry.week, E_ObjectiveTemporality.alltime))
                if (entry.rewardType == E_RewardType.coin)
                    wallet.IncreaseCoins(entry.rewardAmount, true, true);
                else if (entry.rewardType == E_RewardType.zen_silver)
                    wallet.IncreaseZenSilver(entry.rewardAmount, true, true);
                else
                    wallet.AddBoosterToInventory(PlayerInventorySO.GetBoosterName(entry.rewardType), entry.rewardAmount, true, "objective");
    }

    private static string DescribeLocalWallet(PlayerInventorySO wallet)
    {
        var own = wallet.Inventory;
        var boosters = wallet.Inventory.boosters;
        return $"coins {own.coins} wisdom {own.wisdom} silver {own.zenSilver} piggy {own.piggyBankCoins} undo {boosters.booster_undo} " +
            $"wand {boosters.booster_magic_wand} shuffle {boosters.booster_shuffle} thunder {boosters.booster_thunder}";
    }

    /// <summary>Forwards the requests that the game has sent since the last call to a second server, and returns the wallet on that server.</summary>
    private string DescribeServerWallet(GameWorld world, Session session, Queue<string> responses)
    {
        foreach (var message in APIManager.Instance.webSocketManager.Simulation.SentMessages!)
        {
            JsonData.TryParse(message, out var request);
            if (request["request"].Text is "user_reload" or "objectives")
                continue;
            if (request["request"].Text == "user_auth")
                world.Process(session, CreateLoginRequest(responses.Dequeue()));
            else
                world.Process(session, message);
            world.Commit();
        }
        APIManager.Instance.webSocketManager.Simulation.SentMessages = [];
        responses.Clear();
        world.Process(session, Envelope.CreateMessage("user_reload", 1, [], default, MorvaneGame.Settings.Salt));
        world.Commit();
        JsonData.TryParse(responses.Dequeue(), out var all);
        var stock = all["inventory"];
        return $"coins {all["coins"].Text} wisdom {all["wisdom"].Text} silver {all["zen_silver"].Text} piggy {all["piggy_bank"].Text} " +
            $"undo {stock["booster_undo"].Text} wand {stock["booster_magic_wand"].Text} " +
            $"shuffle {stock["booster_shuffle"].Text} thunder {stock["booster_thunder"].Text}";
    }

    /// <summary>The login request for the account that the second server has registered.</summary>
    private static string CreateLoginRequest(string registration)
    {
        JsonData.TryParse(registration, out var player);
        return Envelope.CreateMessage("user_auth", -1, [new("user_id", player["user_id"].Text), new("access_token", player["access_token"].Text)],
            default, MorvaneGame.Settings.Salt);
    }
}
