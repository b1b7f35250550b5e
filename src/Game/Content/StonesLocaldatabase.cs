using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Which pictures make up a tile in the player's tileset. None while they are loading: see <see cref="ContentPacksManager.TilesetShown"/>.</summary>
public static class StonesLocaldatabase
{
    private static ContentPacksManager Packs => ContentPacksManager.Instance;

    /// <summary>Whether the tile is a blank stone with an icon on it; otherwise one picture shows all of it.</summary>
    public static bool ShouldUseIconSprite(E_TileType type) =>
        Packs.ActiveTileset == E_TilesetName.original && type is not (E_TileType.golden_stone or E_TileType.ai_art);

    public static Sprite? GetTileSprite(E_TileType type) =>
        type == E_TileType.ai_art ? AIArtTiles.GetAIArtSprite() : Packs.LoadTilesetTileSprite(type);

    public static Sprite? GetTileIcon(E_TileType type) => Packs.LoadTilesetTileSprite($"icon_{type}");

    public static Sprite? GetQuestionMarkIcon() => Packs.LoadTilesetTileSprite("icon_question_mark");

    /// <summary>A whole tile that hides what it is.</summary>
    public static Sprite? GetQuestionMarkTileSprite() => Packs.LoadTilesetTileSprite("question_mark");

    /// <summary>What a stone throws on all that lies below it.</summary>
    public static Sprite? GetStoneShadow() => Packs.LoadTilesetTileSprite("stone_shadow");

    /// <summary>What lies on a covered stone.</summary>
    /// <param name="covered">The sum of its covered quarters: 1, 2, 4 and 8, as <see cref="Corner"/> counts them.</param>
    public static Sprite? GetShade(int covered) => covered == 0 ? null : Packs.LoadTilesetTileSprite($"shade_{covered}");

    /// <summary>What a golden tile pretends to be until the lightning strikes it.</summary>
    public static E_TileType GetDummyTileForGolden() => (E_TileType)MorvaneGame.App.Random.Range(1, 10);
}
