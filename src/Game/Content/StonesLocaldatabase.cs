using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Sprites of the active tileset. All of them are null until a tileset is loaded: see <see cref="ContentPacksManager.TilesetShown"/>.
/// </summary>
public static class StonesLocaldatabase
{
    private static ContentPacksManager Packs => ContentPacksManager.Instance;

    /// <summary>Whether a tile consists of a blank tile and an icon. Otherwise a single sprite shows the whole tile.</summary>
    public static bool ShouldUseIconSprite(E_TileType type) =>
        Packs.ActiveTileset == E_TilesetName.original && type is not (E_TileType.golden_stone or E_TileType.ai_art);

    public static Sprite? GetTileSprite(E_TileType type) =>
        type == E_TileType.ai_art ? AIArtTiles.GetAIArtSprite() : Packs.LoadTilesetTileSprite(type);

    public static Sprite? GetTileIcon(E_TileType type) => Packs.LoadTilesetTileSprite($"icon_{type}");

    public static Sprite? GetQuestionMarkIcon() => Packs.LoadTilesetTileSprite("icon_question_mark");

    /// <summary>Sprite of a whole tile with a question mark.</summary>
    public static Sprite? GetQuestionMarkTileSprite() => Packs.LoadTilesetTileSprite("question_mark");

    /// <summary>Shadow below a tile.</summary>
    public static Sprite? GetTileShadow() => Packs.LoadTilesetTileSprite("stone_shadow");

    /// <summary>Returns the sprite that darkens the covered quarters of a tile. Null if no quarter is covered.</summary>
    /// <param name="quartersMask">Covered quarters, as a sum of 1, 2, 4 and 8 in the order of <see cref="Corner"/>.</param>
    public static Sprite? GetShadeSprite(int quartersMask) => quartersMask == 0 ? null : Packs.LoadTilesetTileSprite($"shade_{quartersMask}");

    /// <summary>Returns a random ordinary type, which a golden tile shows while it is disguised.</summary>
    public static E_TileType GetDummyTileForGolden() => (E_TileType)MorvaneGame.App.Random.Range(1, 10);
}
