using Morvane.Rules;

namespace Morvane.World;

/// <summary>Balances of a player. None of them falls below zero.</summary>
internal sealed class Wallet
{
    public int coins, wisdom, zenSilver, piggyBank, undo, magicWand, shuffle, thunder;
    public bool adsRemoved;

    /// <param name="item">Name of the reward in the protocol. Unknown names are ignored.</param>
    /// <param name="amount">Negative to take something away.</param>
    public void Give(string item, int amount) => Give(RewardNames.Read(item), amount);

    public void Give(E_RewardType item, int amount)
    {
        switch (item)
        {
            case E_RewardType.coin: Add(ref coins, amount); break;
            case E_RewardType.zen_silver: Add(ref zenSilver, amount); break;
            case E_RewardType.undo: Add(ref undo, amount); break;
            case E_RewardType.magic_wand: Add(ref magicWand, amount); break;
            case E_RewardType.shuffle: Add(ref shuffle, amount); break;
            case E_RewardType.thunder: Add(ref thunder, amount); break;
        }
    }

    /// <returns>False if there aren't enough coins. The balance isn't changed then.</returns>
    public bool Pay(int price)
    {
        if (coins < price)
            return false;
        coins -= price;
        return true;
    }

    private static void Add(ref int stock, int amount) => stock = (int)Math.Clamp((long)stock + amount, 0, int.MaxValue);
}
