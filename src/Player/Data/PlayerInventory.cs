namespace Morvane.Player;

/// <summary>The wallet as it is saved.</summary>
public sealed class PlayerInventory
{
    public int coins;
    public int wisdom;
    public int piggyBankCoins;
    public int zenSilver;
    public bool areAdsRemoved;
    public PlayerBoosters boosters = new();

    /// <summary>Coins of a gift that was won and not opened yet. They are the player's, but no display counts them.</summary>
    public int owedCoins;

    /// <summary>
    /// The server knows better: the file was lost, or an account has just come back. It says so itself, since a kill may come before the server
    /// has told.
    /// </summary>
    public bool isGuess;
}

/// <summary>Boosters in stock. A thunder strikes three tiles, and is shown as three.</summary>
public sealed class PlayerBoosters
{
    public int booster_undo;
    public int booster_magic_wand;
    public int booster_shuffle;
    public int booster_thunder;
}
