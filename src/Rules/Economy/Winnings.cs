namespace Morvane.Rules;

/// <summary>What a won level brings.</summary>
public static class Winnings
{
    public const int MaxPiggyBankCoins = 1500, PiggyBankIncrement = 25;

    /// <summary>The level at whose win the piggy bank is lifted, so that the player gets to know it half full.</summary>
    private const int PiggyBankLevel = 23, PiggyBankHalf = 775;

    public static int Wisdom(int tiles) => (int)MathF.Ceiling(1 + 0.25f * tiles);

    /// <param name="coins">What the piggy bank held before.</param>
    /// <param name="level">The level that was won; for a daily challenge the one at which the player stands.</param>
    /// <param name="most">What it can hold.</param>
    public static int PiggyBank(int coins, int level, int most = MaxPiggyBankCoins)
    {
        coins += PiggyBankIncrement;
        if (level == PiggyBankLevel)
            coins = Math.Max(coins, PiggyBankHalf);
        return Math.Min(coins, most);
    }
}
