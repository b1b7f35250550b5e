using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Draws a tile: its shadow, the tile with its icon, the shade of the tiles above, and the filling of the gap to the next tile. Free tiles need no
/// highlight: they stand out because covered tiles are shaded, and each layer casts a soft shadow.
/// </summary>
internal sealed class TileSprites
{
    /// <summary>Vertical offset of the icon from the centre of the tile, so that it doesn't cover the tile's lower edge.</summary>
    private const float IconOffsetY = 13 * MorvaneTile.Spacing / 155;

    private readonly SceneObject _container;
    private readonly SpriteView _shadow;

    /// <summary>Keeps tile, icon and shade together when they are drawn.</summary>
    private readonly SortingGroup _group;

    /// <summary>Null until the tile needs a filling.</summary>
    private FillingGapsController? _gapFiller;

    /// <param name="container">Parent of all sprites.</param>
    public TileSprites(SceneObject container)
    {
        _container = container;
        _shadow = container.AddChild("Shadow").Add(new SpriteView { Size = MorvaneTile.Size });
        var stone = container.AddChild("Stone");
        _group = stone.Add<SortingGroup>();
        Tile = stone.Add(new SpriteView { Size = MorvaneTile.Size, ReceivesInput = true });
        Icon = stone.AddChild("Icon").Add<SpriteView>();
        Icon.Object.LocalPosition = new Vector2(0, IconOffsetY);
        Shade = new TileShade(stone);
    }

    /// <summary>Shows the whole tile, or a blank tile behind <see cref="Icon"/>.</summary>
    public SpriteView Tile { get; }

    /// <summary>Icon on a blank tile. Disabled if <see cref="Tile"/> shows the whole tile.</summary>
    public SpriteView Icon { get; }

    public TileShade Shade { get; }

    /// <summary>Whether to draw the tile and its shadow. The filling of the gap to the next tile isn't affected.</summary>
    public bool AreRendered
    {
        set
        {
            _shadow.Object.Active = value;
            _group.Object.Active = value;
        }
    }

    /// <summary>Shows a type of tile. In the original tileset, most types have an icon on a blank tile. All others have a picture of the whole tile.</summary>
    public void ShowType(E_TileType type)
    {
        if (StonesLocaldatabase.ShouldUseIconSprite(type))
            ShowIcon(StonesLocaldatabase.GetTileIcon(type));
        else
            ShowWholeTile(StonesLocaldatabase.GetTileSprite(type));
        UpdateTileset();
    }

    public void ShowQuestionMark()
    {
        if (StonesLocaldatabase.ShouldUseIconSprite(E_TileType.empty_stone))
            ShowIcon(StonesLocaldatabase.GetQuestionMarkIcon());
        else
            ShowWholeTile(StonesLocaldatabase.GetQuestionMarkTileSprite());
        UpdateTileset();
    }

    private void ShowIcon(Sprite? icon)
    {
        Tile.Sprite = StonesLocaldatabase.GetTileSprite(E_TileType.empty_stone);
        Icon.Sprite = icon;
        Icon.Enabled = true;
    }

    private void ShowWholeTile(Sprite? picture)
    {
        Tile.Sprite = picture;
        Icon.Enabled = false;
    }

    private void UpdateTileset()
    {
        _shadow.Sprite = StonesLocaldatabase.GetTileShadow();
        Shade.UpdateSprite();
        _gapFiller?.Recolor();
    }

    /// <param name="layerName">Name of the sorting layer.</param>
    /// <param name="isFlying">Whether the shadow is further away from the tile.</param>
    public void SetDrawingOrder(string layerName, int sortingOrder, bool isFlying)
    {
        _group.SortingLayer = layerName;
        _group.SortingOrder = sortingOrder;
        // Draw the shadow below all tiles of the same layer.
        _shadow.SortingLayer = layerName;
        _shadow.SortingOrder = sortingOrder - 1;
        _shadow.Object.LocalPosition = new Vector2(0, isFlying ? -0.06f : 0);
        UpdateDrawingOrderOfGapFiller();
    }

    private void UpdateDrawingOrderOfGapFiller()
    {
        if (_gapFiller is null)
            return;
        _gapFiller.SortingLayer = _shadow.SortingLayer;
        _gapFiller.SortingOrder = _shadow.SortingOrder;
    }

    /// <summary>Fills the gap between this tile and its northern neighbour, or removes the filling.</summary>
    public void FillGap(bool hasNorthernNeighbour)
    {
        _gapFiller ??= _container.AddChild("Gaps").Add<FillingGapsController>();
        UpdateDrawingOrderOfGapFiller();
        _gapFiller.UpdateNorthCorners(hasNorthernNeighbour);
    }

    /// <summary>Removes the filling at once, because the tile is about to move.</summary>
    public void HideGapFilling() => _gapFiller?.HideAllCorners();
}
