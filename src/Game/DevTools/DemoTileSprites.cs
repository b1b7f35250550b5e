using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Sprites of the original tileset. They are valid until the caller releases the atlas.</summary>
public sealed class DemoTileSprites(AssetHandle<Atlas> atlas)
{
    /// <summary>Distance between two adjacent tiles, in world units.</summary>
    public const float TileDistance = 0.7f;

    public const string AtlasAddress = "Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_original.spriteatlas";

    public Sprite[] Faces { get; } =
    [
        .. Enum.GetValues<E_TileType>()
            .Where(static type => type is >= E_TileType.flame and <= E_TileType.star)
            .Select(type => atlas.Asset![type.ToString()]!),
    ];

    public Sprite Shadow { get; } = atlas.Asset!["stone_shadow"]!;
}
