using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Sprites of a tile. Uncovered tiles aren't highlighted: they stand out because covered tiles are shaded, and each layer casts a soft shadow.
/// </summary>
public sealed partial class MorvaneTile
{
    private const string Stones = "Stones", StoneAnimations = "StoneAnimations", UI = "UI";

    /// <summary>Sorting orders in the layer "UI", for tiles in the queue bar and for tiles that fly above it.</summary>
    public const int InBar = 10, InTheAir = 14;

    private const float ShadeSeconds = 0.3f;
    private const int AllQuarters = 15;

    /// <summary>Vertical offset of the icon from the centre of the tile, so that it doesn't cover the tile's lower edge.</summary>
    private const float IconHeight = 13 * Step / 155;

    private SpriteView _shadow = null!, _shade = null!, _lastShade = null!;
    private SortingGroup _stone = null!;
    private int _shadeShown;

    /// <summary>Parent of all sprites. Animations move it instead of the tile itself.</summary>
    public SceneObject spritesContainer { get; private set; } = null!;

    /// <summary>Shows the whole tile, or a blank tile below the icon.</summary>
    public SpriteView tileSprite { get; private set; } = null!;

    /// <summary>Icon on a blank tile. Disabled if <see cref="tileSprite"/> shows the whole tile.</summary>
    public SpriteView iconSprite { get; private set; } = null!;

    /// <summary>Sorting order on the board.</summary>
    public int SortingLayer => 10 * TileLayer + 1;

    private bool DisplayQuestionMark => IsQuestionMarkTile && !InQueue && ABTests.ShouldUseQuestionMarkTiles;

    private void BuildSprites()
    {
        _shadow = spritesContainer.AddChild("Shadow").Add(new SpriteView { Size = Size });
        var stone = spritesContainer.AddChild("Stone");
        _stone = stone.Add<SortingGroup>();
        tileSprite = stone.Add(new SpriteView { Size = Size, TakesTouch = true });
        iconSprite = stone.AddChild("Icon").Add<SpriteView>();
        iconSprite.Object.LocalPosition = new Vector2(0, IconHeight);
        _lastShade = stone.AddChild("Shade").Add(new SpriteView { Size = Size, Enabled = false });
        _shade = stone.AddChild("Shade").Add(new SpriteView { Size = Size, Enabled = false });
        spritesContainer.Active = false;
    }

    private void ShowSprites()
    {
        if (_board is null)
            return;
        var type = IsUnderCoverGolden ? _disguise : Type;
        var hides = DisplayQuestionMark && !IsUnderCoverGolden;
        iconSprite.Enabled = StonesLocaldatabase.ShouldUseIconSprite(hides ? E_TileType.empty_stone : type);
        if (iconSprite.Enabled)
        {
            tileSprite.Sprite = StonesLocaldatabase.GetTileSprite(E_TileType.empty_stone);
            iconSprite.Sprite = hides ? StonesLocaldatabase.GetQuestionMarkIcon() : StonesLocaldatabase.GetTileIcon(type);
        }
        else
            tileSprite.Sprite = hides ? StonesLocaldatabase.GetQuestionMarkTileSprite() : StonesLocaldatabase.GetTileSprite(type);
        _shadow.Sprite = StonesLocaldatabase.GetStoneShadow();
        _shade.Sprite = StonesLocaldatabase.GetShade(_shadeShown);
        _lastShade.Enabled = false;
        _gaps?.Recolor();
    }

    /// <summary>Cross-fades to the shade that the tiles above cast now.</summary>
    private void ShowShade(float seconds)
    {
        var covered = ShadedQuarters;
        if (covered == _shadeShown)
            return;
        _shadeShown = covered;
        (_shade, _lastShade) = (_lastShade, _shade);
        Fade(_lastShade, 0, seconds);
        _shade.Sprite = StonesLocaldatabase.GetShade(covered);
        _shade.Color = Color.Clear;
        Fade(_shade, covered == 0 ? 0 : 1, seconds);
        Drawn = true;
        if (covered == AllQuarters)
            App.Tasks.Call(seconds, () => Drawn = !IsCompletelyCovered, Object);
    }

    private void Fade(SpriteView shade, float alpha, float seconds)
    {
        App.Tweens.Kill(shade);
        shade.Enabled = true;
        if (seconds > 0)
            shade.FadeTo(alpha, seconds).Ease(Ease.InOutSine).OnComplete(() => shade.Enabled = alpha > 0);
        else
            (shade.Color, shade.Enabled) = (Color.White.WithAlpha(alpha), alpha > 0);
    }

    /// <summary>
    /// Whether to draw the tile. Completely covered tiles, which can be half of a large board, are drawn only while a tile above them moves.
    /// </summary>
    private bool Drawn
    {
        set => _shadow.Object.Active = _stone.Object.Active = value;
    }

    public void SetLayerNameAndOrder(string layerName, int sortingOrder)
    {
        // The shadow of a flying tile is further away from the tile.
        _shadow.Object.LocalPosition = new Vector2(0, layerName == UI && sortingOrder >= InTheAir ? -0.06f : 0);
        (_stone.Layer, _stone.Order) = (layerName, sortingOrder);
        // Draw the shadow below all tiles of the same layer.
        (_shadow.Layer, _shadow.Order) = (layerName, sortingOrder - 1);
        if (_gaps is not null)
            (_gaps.Layer, _gaps.Order) = (_shadow.Layer, _shadow.Order);
    }

    /// <summary>Shows the icon of a question mark tile when it is picked.</summary>
    private void RevealTileTypeFromQuestionMark()
    {
        if (!IsQuestionMarkTile || !ABTests.ShouldUseQuestionMarkTiles)
            return;
        IsQuestionMarkTile = false;
        QuestionMarkTiles.RemoveTileFromCache(TileLayer, originalPosition);
        ShowSprites();
        animableTile.TriggerQuestionMarkRevealVFX();
    }
}
