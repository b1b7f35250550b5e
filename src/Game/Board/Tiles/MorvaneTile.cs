using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// A tile of the level, on the board, in the queue bar, or on its way between them. This class displays
/// the tile, and reports when the player picks it. The type of the tile is stored in the <see cref="Board"/>.
/// </summary>
/// <remarks>
/// The <see cref="LevelLoader"/> gets the tile from the <see cref="TilePool"/>, and calls <see cref="PlaceOnBoard"/>. After dealing, it
/// calls <see cref="Initialize"/> and <see cref="IntroAnimation"/>. After a shuffle, <see cref="Initialize"/> shows the new type.
/// </remarks>
public sealed class MorvaneTile : Behaviour, ITile, IPointerTarget
{
    public enum E_StoneOutroType { up, down, scale }

    private enum Location
    {
        /// <summary>The tile is in the pool or not yet dealt, or its triple is complete.</summary>
        None,
        Board,
        Queue,
    }

    private enum IntroPhase
    {
        /// <summary>The tile hasn't touched the board yet, and doesn't shade other tiles.</summary>
        InTheAir,

        /// <summary>The tile still moves, but already shades the tiles below it.</summary>
        Landed,
        Ended,
    }

    /// <summary>Distance between the centres of two adjacent tiles, in board units. These are world units, unless the board is scaled.</summary>
    public const float Spacing = 0.7f;

    /// <summary>Size of a tile, including its lower edge, which the next row of tiles overlaps.</summary>
    public static readonly Vector2 Size = new(Spacing, Spacing * 171 / 155);

    /// <summary>Ordinary type that art tiles change to if there is no picture for them.</summary>
    public const E_TileType ReplacementForArtTiles = E_TileType.flame;

    /// <summary>Sorting order in the layer "UI". Tiles that are lifted or flying are in front of those in the queue bar.</summary>
    public const int SortOrderInBar = 10, SortOrderInFlight = 14;

    private const string StonesSortingLayer = "Stones", StoneAnimationsSortingLayer = "StoneAnimations", UISortingLayer = "UI";
    private const float ShadeFadeDuration = 0.3f;

    private static readonly Color HighlightTint = new(1.14f, 1.12f, 1.08f);

    private TileSprites _sprites = null!;
    private TileTouch _touch = null!;

    /// <summary>Null until the tile is placed on a board for the first time.</summary>
    private TilePlace? _place;

    private IntroPhase _introPhase = IntroPhase.Ended;

    /// <summary>Ordinary type that a golden tile shows while <see cref="IsUnderCoverGolden"/> is true.</summary>
    private E_TileType _disguiseType;

    /// <summary>
    /// Raised when the player presses a tile. The tile isn't picked yet, because the player may move the pointer away before releasing it.
    /// </summary>
    public static Signal<MorvaneTile> TilePreselected { get; } = new();

    /// <summary>Raised when the player picks a tile. Not raised when the game picks one, e.g. for a booster or as a bonus for art tiles.</summary>
    public static Signal<MorvaneTile> TileSelected { get; } = new();

    /// <summary>Raised when an undo returns a tile to the board.</summary>
    public static Signal TileRestored { get; } = new();

    /// <summary>Animates the tile between board and queue bar.</summary>
    public AnimableTile animableTile { get; private set; } = null!;

    /// <summary>Parent of all sprites. Animations move it instead of the tile itself.</summary>
    public SceneObject spritesContainer { get; private set; } = null!;

    /// <summary>Shades the tile where others cover it.</summary>
    internal TileCover Cover { get; private set; } = null!;

    /// <summary>Shows the whole tile, or a blank tile behind <see cref="iconSprite"/>.</summary>
    public SpriteView tileSprite => _sprites.Tile;

    /// <summary>Icon on a blank tile. Disabled if <see cref="tileSprite"/> shows the whole tile.</summary>
    public SpriteView iconSprite => _sprites.Icon;

    /// <summary>Place of the tile on the board, even if the tile has left it.</summary>
    internal TilePlace Place => _place!;

    /// <summary>Index of the tile in the <see cref="Board"/>.</summary>
    public int IndexOnBoard => _place!.Index;

    /// <summary>Layer of the board that the tile belongs to; 0 is at the bottom.</summary>
    public int TileLayer => _place!.Position.Layer;

    /// <summary>Position of the tile in the level file.</summary>
    public Vector2 originalPosition => _place!.Position.Centre;

    /// <summary>Position on the board, relative to the layer.</summary>
    internal Vector2 Home => new(originalPosition.X * Spacing, -originalPosition.Y * Spacing);
    internal SceneObject LayerObject => _place!.Layer;

    public E_TileType Type => _place?.Triple.type ?? E_TileType.empty_stone;
    public int SequenceIndex => _place?.Triple.sequenceIndex ?? 0;

    private Location CurrentLocation
    {
        get;
        set
        {
            field = value;
            // A tile that flies to the queue must not catch clicks on the tiles behind it.
            tileSprite.ReceivesInput = value == Location.Board;
        }
    }

    /// <summary>True while the tile is on the board.</summary>
    public bool Active => CurrentLocation == Location.Board;

    /// <summary>
    /// True while the tile is in the queue and its triple is incomplete. It becomes
    /// false as soon as the triple is complete, although the queue bar still shows the tile.
    /// </summary>
    public bool InQueue => CurrentLocation == Location.Queue;

    /// <summary>True if the tile is on the board, and nothing covers it.</summary>
    public bool IsUncovered => Active && _place!.IsFree;

    /// <summary>True if the tile is on the board, but completely hidden by others.</summary>
    public bool IsCompletelyCovered => Active && _place!.IsHidden;

    /// <summary>True if no tile is left on the board.</summary>
    internal bool IsBoardEmpty => _place is { IsBoardEmpty: true };

    /// <summary>True while a golden tile is disguised as an ordinary one.</summary>
    public bool IsUnderCoverGolden { get; private set; }

    /// <summary>Whether the tile shows a question mark until it is picked.</summary>
    public bool IsQuestionMarkTile { get; set; }

    private bool DisplayQuestionMark => IsQuestionMarkTile && !InQueue && ABTests.ShouldUseQuestionMarkTiles;

    /// <inheritdoc cref="TileTouch.IsTouched"/>
    public bool IsTouched => _touch.IsTouched;

    /// <inheritdoc cref="TileTouch.IsHeld"/>
    internal bool IsHeld => _touch.IsHeld;

    /// <summary>False until the tile touches the board in its intro. Before that, it neither shades other tiles nor is shaded by them.</summary>
    internal bool HasLanded => _introPhase != IntroPhase.InTheAir;

    /// <summary>True from loading until the tile's intro animation has ended. During this time, the player can't pick the tile.</summary>
    public bool IntroAnimRunning => _introPhase != IntroPhase.Ended;

    /// <summary>Sorting order on the board. Tiles with higher values are drawn in front of others.</summary>
    public int SortingLayer => 10 * TileLayer + 1;

    protected override void OnCreated()
    {
        var group = Object.AddChild("Sprites");
        spritesContainer = group.AddChild("Container");
        animableTile = Object.Add(new AnimableTile(this, group));
        _sprites = new TileSprites(spritesContainer);
        _touch = new TileTouch(this);
        Cover = new TileCover(this, _sprites);
        spritesContainer.Active = false;
    }

    protected override void OnEnabled()
    {
        Listen(ContentPacksManager.TilesetShown, ShowSprites);
        Listen(ScreensManager.OnCurrentScreenClosed, ScreenWasClosed);
    }

    protected override void OnDisabled() => App.Tweens.Kill(spritesContainer);

    /// <summary>Places the tile on the board. It stays invisible until its intro.</summary>
    /// <param name="indexOnBoard">Index of the tile in <paramref name="board"/>.</param>
    /// <param name="tiles">All tiles by their index. The list may still be incomplete.</param>
    /// <param name="layer">Parent of the tile on the board.</param>
    public void PlaceOnBoard(Board board, int indexOnBoard, IReadOnlyList<MorvaneTile> tiles, SceneObject layer)
    {
        Reset();
        _place = new TilePlace(board, indexOnBoard, tiles, layer);
        IsQuestionMarkTile = false;
        IsUnderCoverGolden = false;
        Object.Name = $"L{TileLayer}__X{originalPosition.X}_Y{originalPosition.Y}";
        animableTile.Init();
        _introPhase = IntroPhase.InTheAir;
    }

    /// <summary>Prepares the tile for play, and shows the type that was dealt to it. Call this again after a shuffle.</summary>
    /// <param name="p_isUndercoverGolden">Whether a golden tile looks like an ordinary one until lightning strikes it.</param>
    /// <param name="p_inQueue">Whether the tile starts in the queue bar, because the level is resumed.</param>
    public void Initialize(bool p_isUndercoverGolden = false, bool p_inQueue = false)
    {
        if (p_isUndercoverGolden && !IsUnderCoverGolden)
            _disguiseType = StonesLocaldatabase.GetDummyTileForGolden();
        IsUnderCoverGolden = p_isUndercoverGolden;
        CurrentLocation = p_inQueue ? Location.Queue : Location.Board;
        // Tiles that start in the queue bar have no intro.
        if (p_inQueue)
            _introPhase = IntroPhase.Ended;
        ResetDrawingOrder();
        ShowSprites();
    }

    /// <summary>Resets the tile, so that it can be reused.</summary>
    public void Reset()
    {
        CurrentLocation = Location.None;
        _touch.Reset();
        _introPhase = IntroPhase.Ended;
        Cover.Reset();
        _sprites.HideGapFilling();
        App.Tweens.Kill(spritesContainer);
        spritesContainer.LocalPosition = Vector2.Zero;
        spritesContainer.LocalScale = Vector2.One;
        spritesContainer.LocalRotation = 0;
        spritesContainer.Active = false;
    }

    // Look

    private void ShowSprites()
    {
        if (_place is null)
            return;
        if (IsUnderCoverGolden)
            _sprites.ShowType(_disguiseType);
        else if (DisplayQuestionMark)
            _sprites.ShowQuestionMark();
        else
            _sprites.ShowType(Type);
    }

    public void ChangeTypeToAIArt() => ChangeType(E_TileType.ai_art);

    private void ChangeType(E_TileType type)
    {
        _place!.Triple.type = type;
        ShowSprites();
    }

    /// <summary>Replaces an art tile with an ordinary one if the player has changed the tileset. Only the original tileset has art tiles.</summary>
    private void ScreenWasClosed(E_ScreenName closedScreen)
    {
        if (closedScreen == E_ScreenName.EditTilesets && Type == E_TileType.ai_art && Settings.selectedTileset != E_TilesetName.original)
            ChangeType(ReplacementForArtTiles);
    }

    /// <summary>Shows the tile as golden after lightning has struck it. A question mark on the tile disappears for good.</summary>
    public void TurnTileSpriteToGolden()
    {
        IsUnderCoverGolden = false;
        RemoveQuestionMark();
        ShowSprites();
    }

    private void RemoveQuestionMark()
    {
        IsQuestionMarkTile = false;
        QuestionMarkTiles.RemoveTileFromCache(TileLayer, originalPosition);
    }

    /// <summary>Replaces the question mark on a picked tile with the tile's icon.</summary>
    private void RevealTileTypeFromQuestionMark()
    {
        if (!IsQuestionMarkTile || !ABTests.ShouldUseQuestionMarkTiles)
            return;
        RemoveQuestionMark();
        ShowSprites();
        animableTile.TriggerQuestionMarkRevealVFX();
    }

    public void SetLayerNameAndOrder(string layerName, int sortingOrder)
    {
        var isFlying = layerName == UISortingLayer && sortingOrder >= SortOrderInFlight;
        _sprites.SetDrawingOrder(layerName, sortingOrder, isFlying);
    }

    /// <summary>Sets the sorting layer and order for a tile that lies on the board, instead of those for a lifted, flying or queued tile.</summary>
    private void ResetDrawingOrder() => SetLayerNameAndOrder(StonesSortingLayer, SortingLayer);

    // Relations to the tiles above, below and beside this one

    /// <summary>Moves the tile from the board to the queue, even if it is covered, and reveals the tiles below it.</summary>
    public void UpdateAdjacentTiles()
    {
        if (!Active)
            return;
        _place!.RemoveTile();
        CurrentLocation = Location.Queue;
        UpdateOwnShadeAndShadesBelow();
        Cover.HideTilesBelow();
    }

    private void PutBackOnBoard()
    {
        if (Active)
            return;
        _place!.PutTileBack();
        CurrentLocation = Location.Board;
        UpdateOwnShadeAndShadesBelow();
    }

    /// <summary>Called when the tile's triple is complete. The queue bar still shows the tile until the triple vanishes.</summary>
    internal void LeaveQueue() => CurrentLocation = Location.None;

    /// <summary>Updates the shade on this tile and on the tiles directly below it.</summary>
    /// <param name="fadeDuration">Duration of the change on the tiles below.</param>
    private void UpdateOwnShadeAndShadesBelow(float fadeDuration = ShadeFadeDuration)
    {
        Cover.UpdateShade(ShadeFadeDuration / 3);
        UpdateFillGapCorners();
        _place!.SouthernNeighbour?.UpdateFillGapCorners();
        foreach (var tile in _place.TilesBelow)
            tile.Cover.UpdateShade(fadeDuration);
    }

    /// <summary>
    /// Fills the gap between this tile and its northern neighbour. Removes the filling if there is no such neighbour.
    /// Call this after adding or removing a tile, or changing its drawing order.
    /// </summary>
    private void UpdateFillGapCorners()
    {
        if (!ABTests.ShouldFillGapsBetweenTiles)
            return;
        var liesOnBoard = Active && !_touch.IsHeld;
        _sprites.FillGap(liesOnBoard && _place!.NorthernNeighbour is not null);
    }

    // Input

    /// <summary>
    /// Accepts the second click of a double click, because fast players may intend to pick the tile that
    /// they have just uncovered. <see cref="TileTouch"/> filters out unintended clicks.
    /// </summary>
    public bool AcceptsSecondClicks => true;

    public Cursor Cursor => _touch.CanBePicked ? Cursor.Hand : Cursor.Arrow;

    public void OnPress(in Touch touch)
    {
        if (GameManager.Instance.InDevelopment && Resolver.Instance is not { resolverEnabled: true })
            ShowColorToDevelopers();
        _touch.Press(touch);
    }

    private void ShowColorToDevelopers()
    {
        var color = tileSprite.Color;
        var hexColor = $"#{(int)(255 * color.R):X2}{(int)(255 * color.G):X2}{(int)(255 * color.B):X2}";
        // The desaturation is always 0, because tiles are never drawn in shades of grey.
        MainGameUIController.Instance?.topDisplayer.AddToDevText($"{hexColor} Desaturation: 0");
    }

    public void OnRelease(in Touch touch) => _touch.Release(touch);
    public void OnEnter(in Touch touch) => _touch.Enter();
    public void OnExit(in Touch touch) => _touch.Exit();

    /// <summary>Highlights the tile under the mouse if the player can pick it.</summary>
    public void OnHover(bool over)
    {
        var tint = over && _touch.CanBePicked ? HighlightTint : Color.White;
        tileSprite.Tint = tint;
        iconSprite.Tint = tint;
    }

    /// <summary>Lifts the tile while the player holds it. It is only picked when the player releases it.</summary>
    public void Preselect()
    {
        TilePreselected.Raise(this);
        CompleteAnimation();
        Cover.ShowTilesBelow();
        SetLayerNameAndOrder(UISortingLayer, SortOrderInFlight);
        animableTile.PreselectedAnimation();
        _sprites.HideGapFilling();
    }

    /// <summary>Lets the tile sink back onto the board, because the player hasn't picked it.</summary>
    internal void Drop()
    {
        _touch.Reset();
        ResetDrawingOrder();
        animableTile.DiscardSelection();
        App.Tasks.RunDelayed(AnimableTile.SinkDuration, Cover.HideTilesBelow, Object);
        UpdateFillGapCorners();
    }

    /// <summary>Drops the tile if the player is holding it, e.g. when the level is lost.</summary>
    public void NoMoreMovesScreenShown()
    {
        if (Active && animableTile.isBeingAnimatedFloatingOrFlying)
            Drop();
    }

    /// <summary>Called when the player has picked the tile.</summary>
    internal void Select()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_selectStone_Alt1);
        RevealTileTypeFromQuestionMark();
        TileSelected.Raise(this);
    }

    /// <summary>Called after the game has picked the tile for a booster, or as a bonus for a triple of art tiles.</summary>
    public void TileWasSelected()
    {
        CompleteAnimation();
        RevealTileTypeFromQuestionMark();
    }

    // Animations

    /// <summary>Skips to the end of the current animation, even if it is the intro.</summary>
    private void CompleteAnimation()
    {
        App.Tweens.Kill(spritesContainer, complete: true);
        spritesContainer.LocalPosition = Vector2.Zero;
    }

    /// <summary>Shakes the tile to show that it can't be picked.</summary>
    public void ShakeTileAnimation()
    {
        CompleteAnimation();
        Cover.ShowTilesBelow();
        TileTweens.StartShaking(spritesContainer).OnComplete(Cover.HideTilesBelow);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_errorShake);
    }

    public void IntroAnimation(float duration)
    {
        if (!Active)
            return;
        _introPhase = IntroPhase.InTheAir;
        SetLayerNameAndOrder(StoneAnimationsSortingLayer, SortingLayer);
        App.Tweens.Kill(spritesContainer);
        spritesContainer.Active = true;
        var isRain = Settings.introAnimation == E_TileIntroAnimation.TileRain;
        var intro = isRain ? TileTweens.StartFall(spritesContainer, duration) : TileTweens.StartGrowth(spritesContainer, duration);
        App.Tasks.RunDelayed(TileTweens.IntroFractionAtLanding * duration, OnLanded, Object);
        intro.OnComplete(() =>
        {
            ResetDrawingOrder();
            // If the animation was skipped before the tile landed, OnLanded hasn't been called yet.
            OnLanded();
            _introPhase = IntroPhase.Ended;
        });
    }

    /// <summary>Begins to shade the tiles below. Does nothing if the tile has landed before.</summary>
    private void OnLanded()
    {
        if (HasLanded)
            return;
        _introPhase = IntroPhase.Landed;
        UpdateOwnShadeAndShadesBelow(ShadeFadeDuration / 3);
    }

    /// <param name="p_time">Duration in seconds.</param>
    /// <param name="p_outroType">How the tile disappears.</param>
    /// <param name="p_disableTileAfterAnimation">Whether to return the tile to the pool after the animation.</param>
    public void OutroAnimation(float p_time, E_StoneOutroType p_outroType, bool p_disableTileAfterAnimation)
    {
        SetLayerNameAndOrder(StoneAnimationsSortingLayer, SortingLayer);
        _sprites.HideGapFilling();
        CompleteAnimation();
        TileTweens.StartOutro(spritesContainer, p_outroType, p_time).OnComplete(() =>
        {
            ResetDrawingOrder();
            spritesContainer.Active = false;
            if (p_disableTileAfterAnimation)
                TilePool.Instance.RecycleObject(this);
        });
    }

    /// <summary>Moves the tile away from the centre of the view and back, while its type changes.</summary>
    public IEnumerator<Wait> C_ShuffleAnimation(float duration)
    {
        _sprites.HideGapFilling();
        CompleteAnimation();
        _sprites.AreRendered = true;
        TileTweens.StartShuffle(spritesContainer, TileLayer, duration);
        yield return Wait.Seconds(duration * 1.95f);
        Cover.HideIfCompletelyCovered();
        UpdateFillGapCorners();
    }

    /// <summary>Undoes a pick. The tile flies back to its place, even if the board has been resized in the meantime.</summary>
    public IEnumerator<Wait> C_Restore()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_undo);
        animableTile.RestoreParentAndAnimablePositions();
        PutBackOnBoard();
        _sprites.HideGapFilling();
        ShowSprites();
        TileRestored.Raise();
        yield return Wait.For(animableTile.ReturnTileToBoard());
        // Stop if the tile has been picked again in the meantime.
        if (!Active || animableTile.isBeingAnimatedFloatingOrFlying)
            yield break;
        ResetDrawingOrder();
        UpdateFillGapCorners();
    }
}
