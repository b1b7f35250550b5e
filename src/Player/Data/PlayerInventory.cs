using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The player's currencies and boosters, as saved.</summary>
public sealed class PlayerInventory
{
    public int coins;
    public int wisdom;
    public int piggyBankCoins;
    public int zenSilver;
    public bool areAdsRemoved;
    public PlayerBoosters boosters = new();

    /// <summary>Coins in gifts that the player hasn't opened yet. Not included in <see cref="coins"/>.</summary>
    public int owedCoins;

    /// <summary>Whether the gift for new players was ever added to <see cref="owedCoins"/>. They get it only once.</summary>
    public bool wasWelcomeGiftAdded;

    /// <summary>
    /// True if the server's data should replace this record, because its file was lost or the account was just recovered. Saved with the record, as
    /// the game may be closed before the server's data is received.
    /// </summary>
    public bool isGuess;
}

/// <summary>
/// Number of boosters that the player owns, by type. A thunder booster counts as one here. The game displays it as three bolts, because it turns three
/// tiles golden.
/// </summary>
public sealed class PlayerBoosters
{
    public int booster_undo;
    public int booster_magic_wand;
    public int booster_shuffle;
    public int booster_thunder;

    /// <returns>0 for boosters that players can't own.</returns>
    public int GetCount(E_BoosterName booster) => booster switch
    {
        E_BoosterName.undo => booster_undo,
        E_BoosterName.magic_wand => booster_magic_wand,
        E_BoosterName.shuffle => booster_shuffle,
        E_BoosterName.thunder => booster_thunder,
        _ => 0,
    };

    /// <summary>Does nothing for boosters that players can't own.</summary>
    public void SetCount(E_BoosterName booster, int count)
    {
        switch (booster)
        {
            case E_BoosterName.undo:
                booster_undo = count;
                break;
            case E_BoosterName.magic_wand:
                booster_magic_wand = count;
                break;
            case E_BoosterName.shuffle:
                booster_shuffle = count;
                break;
            case E_BoosterName.thunder:
                booster_thunder = count;
                break;
        }
    }
}
