using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>The original tileset, for as long as the stage stands.</summary>
public sealed class StageTiles(AssetHandle<Atlas> atlas)
{
    /// <summary>From one tile to the next, in units of the world.</summary>
    public const float Step = 0.7f;

    public const string Address = "Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_original.spriteatlas";

    public Sprite[] Faces { get; } =
        [.. Enumerable.Range((int)E_TileType.flame, E_TileType.star - E_TileType.flame + 1).Select(type => atlas.Asset![((E_TileType)type).ToString()]!)];

    public Sprite Shadow { get; } = atlas.Asset!["stone_shadow"]!;
}
