using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.World;

/// <summary>Keeps a player's wallet by what his game reports. It agrees with the wallet in the game to the last coin.</summary>
internal static class Ledger
{
    private const int GoldenMatchCoins = 6;

    public static void GoldenMatch(Call call) => call.Player.wallet.Give(E_RewardType.coin, GoldenMatchCoins);

    public static void Revive(Call call)
    {
        if (call["currency"] == nameof(E_BoosterOrigin.coins))
            call.Player.wallet.Give(E_RewardType.coin, -Prices.Revive);
    }

    public static void UseBooster(Call call)
    {
        if (!Enum.TryParse<E_BoosterName>(call["type"], out var booster))
            return;
        if (call["currency"] == nameof(E_BoosterOrigin.inventory))
            call.Player.wallet.Give($"{booster}", -1);
        else if (call["currency"] == nameof(E_BoosterOrigin.coins))
            call.Player.wallet.Give(E_RewardType.coin, -Prices.Of(booster));
    }

    /// <summary>What the first win of a level brings.</summary>
    public static void BookWin(Wallet wallet, int level)
    {
        wallet.wisdom += Winnings.Wisdom(LevelMaker.Make(level).layers.Sum(layer => layer.stones.Count));
        wallet.piggyBank = Winnings.PiggyBank(wallet.piggyBank, level);
    }

    public static void Tell(Call call)
    {
        var wallet = call.Player.wallet;
        call.Tell("coins", wallet.coins).Tell("wisdom", wallet.wisdom).Tell("zen_silver", wallet.zenSilver).Tell("piggy_bank", wallet.piggyBank)
            .Tell("ads_removed", wallet.adsRemoved ? 1 : 0)
            .Tell("inventory", new Boosters(wallet.undo, wallet.magicWand, wallet.shuffle, wallet.thunder));
    }

    private sealed record Boosters(int booster_undo, int booster_magic_wand, int booster_shuffle, int booster_thunder);
}
