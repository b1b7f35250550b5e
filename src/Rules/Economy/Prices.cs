namespace Morvane.Rules;

/// <summary>Prices of items that players can buy in the game, in coins unless stated otherwise.</summary>
public static class Prices
{
    public const int Undo = 100, MagicWand = 200, Shuffle = 150, Revive = 300, TimeLimit = 25;

    /// <summary>
    /// Portraits up to number <see cref="LastFreeAvatarNumber"/> are free. The next ones, up to number <see cref="LastPremiumAvatarNumber"/>, are for sale.
    /// </summary>
    public const int LastFreeAvatarNumber = 28, LastPremiumAvatarNumber = 48;

    /// <summary>Price of a tileset in zen silver; 0 if it isn't for sale.</summary>
    public static int GetPrice(E_TilesetName tileset) => tileset switch
    {
        E_TilesetName.mahjong => 250,
        E_TilesetName.country => 600,
        E_TilesetName.animals => 800,
        E_TilesetName.candy => 1200,
        E_TilesetName.sealife => 2500,
        _ => 0,
    };

    /// <summary>Price of a booster; 0 if it can't be bought with coins.</summary>
    public static int GetPrice(E_BoosterName booster) => booster switch
    {
        E_BoosterName.undo => Undo,
        E_BoosterName.magic_wand => MagicWand,
        E_BoosterName.shuffle => Shuffle,
        _ => 0,
    };

    /// <summary>Price of a portrait in zen silver; 0 if it is free or not for sale.</summary>
    public static int GetAvatarPrice(int avatarNumber) => avatarNumber switch
    {
        <= LastFreeAvatarNumber or > LastPremiumAvatarNumber => 0,
        < 34 => 60,
        < 39 => 100,
        < 44 => 150,
        _ => 250,
    };
}
