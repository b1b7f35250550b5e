namespace Morvane.Rules;

/// <summary>Calculates the wisdom and the piggy bank coins that players get for winning a level.</summary>
public static class WinRewards
{
    public const int MaxPiggyBankCoins = 1500, PiggyBankIncrement = 25;

    /// <summary>
    /// After level <see cref="FirstPiggyBankLevel"/>, the piggy bank contains at least <see cref="HalfPiggyBankCoins"/> coins. So it is half full when
    /// players see it for the first time.
    /// </summary>
    private const int FirstPiggyBankLevel = 23, HalfPiggyBankCoins = 775;

    /// <summary>Returns how much wisdom a player earns by winning a level with this number of tiles.</summary>
    public static int Wisdom(int tileCount) => (int)MathF.Ceiling(1 + 0.25f * tileCount);

    /// <summary>Returns the number of coins in the piggy bank after a win.</summary>
    /// <param name="coins">Coins in the piggy bank before the win.</param>
    /// <param name="level">The level that was won. For a daily challenge, the player's current regular level.</param>
    /// <param name="capacity">Capacity of the piggy bank.</param>
    public static int PiggyBank(int coins, int level, int capacity = MaxPiggyBankCoins)
    {
        coins += PiggyBankIncrement;
        if (level == FirstPiggyBankLevel)
            coins = Math.Max(coins, HalfPiggyBankCoins);
        return Math.Min(coins, capacity);
    }
}
