namespace Morvane.Rules;

/// <summary>What things cost, in coins where nothing else is said.</summary>
public static class Prices
{
    public const int Undo = 100, MagicWand = 200, Shuffle = 150, Revive = 300, TimeLimit = 25;

    /// <summary>In zen silver; 0 for what is not for sale.</summary>
    public static int Of(E_TilesetName tileset) => tileset switch
    {
        E_TilesetName.mahjong => 250,
        E_TilesetName.country => 600,
        E_TilesetName.animals => 800,
        E_TilesetName.candy => 1200,
        E_TilesetName.sealife => 2500,
        _ => 0,
    };

    /// <summary>0 for what coins can't buy.</summary>
    public static int Of(E_BoosterName booster) => booster switch
    {
        E_BoosterName.undo => Undo,
        E_BoosterName.magic_wand => MagicWand,
        E_BoosterName.shuffle => Shuffle,
        _ => 0,
    };

    /// <summary>Portraits are free up to the first of these numbers, and for sale up to the second.</summary>
    public const int LastFreeAvatar = 28, LastAvatarForSale = 48;

    /// <summary>Of a premium portrait, in zen silver; 0 for any other.</summary>
    public static int OfAvatar(int avatar) => avatar switch
    {
        <= LastFreeAvatar or > LastAvatarForSale => 0,
        < 34 => 60,
        < 39 => 100,
        < 44 => 150,
        _ => 250,
    };
}
