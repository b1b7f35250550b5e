using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Sprites of the tile. Uncovered tiles need no highlight: they stand out because covered tiles are shaded, and each layer casts a soft shadow.
public sealed partial class MorvaneTile
{
    private const string StonesSortingLayer = "Stones", StoneAnimationsSortingLayer = "StoneAnimations", UISortingLayer = "UI";

    /// <summary>Sorting order in the layer "UI". Tiles that are lifted or flying are in front of those in the queue bar.</summary>
    public const int SortOrderInBar = 10, SortOrderInFlight = 14;

    private const float ShadeFadeDuration = 0.3f;
    private const int AllQuartersMask = 15;

    /// <summary>Vertical offset of the icon from the centre of the tile, so that it doesn't cover the tile's lower edge.</summary>
    private const float IconOffsetY = 13 * Spacing / 155;

    private SpriteView _shadow = null!, _shade = null!, _previousShade = null!;
    private SortingGroup _spriteSortingGroup = null!;

    /// <summary>The <see cref="ShadedQuartersMask"/> that the tile displays now.</summary>
    private int _displayedShadedQuartersMask;

    /// <summary>Parent of all sprites. Animations move it instead of the tile itself.</summary>
    public SceneObject spritesContainer { get; private set; } = null!;

    /// <summary>Shows the whole tile, or a blank tile behind <see cref="iconSprite"/>.</summary>
    public SpriteView tileSprite { get; private set; } = null!;

    /// <summary>Icon on a blank tile. Disabled if <see cref="tileSprite"/> shows the whole tile.</summary>
    public SpriteView iconSprite { get; private set; } = null!;

    /// <summary>Sorting order on the board. Tiles with higher values are drawn in front of others.</summary>
    public int SortingLayer => 10 * TileLayer + 1;

    private bool DisplayQuestionMark => IsQuestionMarkTile && !InQueue && ABTests.ShouldUseQuestionMarkTiles;

    private void BuildSprites()
    {
        _shadow = spritesContainer.AddChild("Shadow").Add(new SpriteView { Size = Size });
        var stone = spritesContainer.AddChild("Stone");
        _spriteSortingGroup = stone.Add<SortingGroup>();
        tileSprite = stone.Add(new SpriteView { Size = Size, ReceivesInput = true });
        iconSprite = stone.AddChild("Icon").Add<SpriteView>();
        iconSprite.Object.LocalPosition = new Vector2(0, IconOffsetY);
        _previousShade = stone.AddChild("Shade").Add(new SpriteView { Size = Size, Enabled = false });
        _shade = stone.AddChild("Shade").Add(new SpriteView { Size = Size, Enabled = false });
        spritesContainer.Active = false;
    }

    private void ShowSprites()
    {
        if (_board is null)
            return;
        if (DisplayQuestionMark && !IsUnderCoverGolden)
            ShowQuestionMark();
        else
            ShowType(IsUnderCoverGolden ? _disguiseType : Type);
        _shadow.Sprite = StonesLocaldatabase.GetTileShadow();
        _shade.Sprite = StonesLocaldatabase.GetShadeSprite(_displayedShadedQuartersMask);
        _previousShade.Enabled = false;
        _gapFiller?.Recolor();
    }

    /// <summary>
    /// Shows a type of tile. In the original tileset, most types have an icon on a blank tile. All others have a picture of the whole tile.
    /// </summary>
    private void ShowType(E_TileType type)
    {
        if (StonesLocaldatabase.ShouldUseIconSprite(type))
            ShowIcon(StonesLocaldatabase.GetTileIcon(type));
        else
            ShowWholeTile(StonesLocaldatabase.GetTileSprite(type));
    }

    private void ShowQuestionMark()
    {
        if (StonesLocaldatabase.ShouldUseIconSprite(E_TileType.empty_stone))
            ShowIcon(StonesLocaldatabase.GetQuestionMarkIcon());
        else
            ShowWholeTile(StonesLocaldatabase.GetQuestionMarkTileSprite());
    }

    private void ShowIcon(Sprite? icon)
    {
        tileSprite.Sprite = StonesLocaldatabase.GetTileSprite(E_TileType.empty_stone);
        iconSprite.Sprite = icon;
        iconSprite.Enabled = true;
    }

    private void ShowWholeTile(Sprite? picture)
    {
        tileSprite.Sprite = picture;
        iconSprite.Enabled = false;
    }

    /// <summary>Fades from the displayed shade to the one that the tiles above cast now.</summary>
    private void UpdateShade(float fadeDuration)
    {
        var shadedQuarters = ShadedQuartersMask;
        if (shadedQuarters == _displayedShadedQuartersMask)
            return;
        _displayedShadedQuartersMask = shadedQuarters;
        (_shade, _previousShade) = (_previousShade, _shade);
        FadeShade(_previousShade, 0, fadeDuration);
        _shade.Sprite = StonesLocaldatabase.GetShadeSprite(shadedQuarters);
        _shade.Color = Color.Clear;
        FadeShade(_shade, shadedQuarters == 0 ? 0 : 1, fadeDuration);
        IsRendered = true;
        if (shadedQuarters == AllQuartersMask)
            App.Tasks.RunDelayed(fadeDuration, () => IsRendered = !IsCompletelyCovered, Object);
    }

    private void FadeShade(SpriteView shade, float alpha, float fadeDuration)
    {
        App.Tweens.Kill(shade);
        shade.Enabled = true;
        if (fadeDuration > 0)
            shade.FadeTo(alpha, fadeDuration).SetEase(Ease.InOutSine).OnComplete(() => shade.Enabled = alpha > 0);
        else
        {
            shade.Color = Color.White.WithAlpha(alpha);
            shade.Enabled = alpha > 0;
        }
    }

    /// <summary>
    /// Whether to draw the tile. Completely covered tiles are only drawn during animations that may reveal
    /// them. On a large board, this saves drawing up to half of the tiles.
    /// </summary>
    private bool IsRendered
    {
        set
        {
            _shadow.Object.Active = value;
            _spriteSortingGroup.Object.Active = value;
        }
    }

    public void SetLayerNameAndOrder(string layerName, int sortingOrder)
    {
        // Move the shadow further away from a flying tile.
        var isFlying = layerName == UISortingLayer && sortingOrder >= SortOrderInFlight;
        _shadow.Object.LocalPosition = new Vector2(0, isFlying ? -0.06f : 0);
        _spriteSortingGroup.SortingLayer = layerName;
        _spriteSortingGroup.SortingOrder = sortingOrder;
        // Draw the shadow below all tiles of the same layer.
        _shadow.SortingLayer = layerName;
        _shadow.SortingOrder = sortingOrder - 1;
        if (_gapFiller is not null)
        {
            _gapFiller.SortingLayer = _shadow.SortingLayer;
            _gapFiller.SortingOrder = _shadow.SortingOrder;
        }
    }

    /// <summary>Replaces the question mark on a picked tile with the tile's icon.</summary>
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
