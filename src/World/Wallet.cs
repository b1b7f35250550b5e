using Morvane.Rules;

namespace Morvane.World;

/// <summary>Balances of a player. None of them falls below zero.</summary>
internal sealed class Wallet
{
    public int coins, wisdom, zenSilver, piggyBank, undo, magicWand, shuffle, thunder;
    public bool adsRemoved;

    /// <param name="item">Name of the reward in the protocol. Unknown names are ignored.</param>
    /// <param name="amount">Negative to reduce the balance.</param>
    public void ChangeBalance(string item, int amount) => ChangeBalance(RewardNames.Parse(item), amount);

    public void ChangeBalance(E_RewardType item, int amount)
    {
        switch (item)
        {
            case E_RewardType.coin: AddToBalance(ref coins, amount); break;
            case E_RewardType.zen_silver: AddToBalance(ref zenSilver, amount); break;
            case E_RewardType.undo: AddToBalance(ref undo, amount); break;
            case E_RewardType.magic_wand: AddToBalance(ref magicWand, amount); break;
            case E_RewardType.shuffle: AddToBalance(ref shuffle, amount); break;
            case E_RewardType.thunder: AddToBalance(ref thunder, amount); break;
        }
    }

    /// <returns>False if there aren't enough coins. The balance isn't changed then.</returns>
    public bool TryPayCoins(int price)
    {
        if (coins < price)
            return false;
        coins -= price;
        return true;
    }

    private static void AddToBalance(ref int balance, int amount) => balance = (int)Math.Clamp((long)balance + amount, 0, int.MaxValue);
}
