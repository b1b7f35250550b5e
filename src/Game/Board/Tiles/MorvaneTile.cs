using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// A tile of the level: on the board, in the queue bar, or between them. Type and triple are those of the rules' board; this shows
/// them, and tells when the player takes it.
/// </summary>
/// <remarks>
/// The loader takes it from <see cref="TilePool"/>, calls <see cref="Lay"/> for each place and, when the board has been
/// dealt, <see cref="Initialize"/> and <see cref="IntroAnimation"/>. After a shuffle <see cref="Initialize"/> shows the new type.
/// </remarks>
public sealed partial class MorvaneTile : Behaviour, ITile
{
    /// <summary>From one tile to the next, in units of the world.</summary>
    public const float Step = 0.7f;

    /// <summary>A stone with its foot, which the next row hides.</summary>
    public static readonly Vector2 Size = new(Step, Step * 171 / 155);

    private Board? _board;
    private IReadOnlyList<MorvaneTile> _neighbours = [];
    private SceneObject? _originalLayerParent;
    private E_TileType _disguise;

    /// <summary>Pressed: it may still be let go.</summary>
    public static Signal<MorvaneTile> TilePreselected { get; } = new();

    /// <summary>Taken by the player. What boosters and art tiles take is not told here.</summary>
    public static Signal<MorvaneTile> TileSelected { get; } = new();

    /// <summary>Back on the board after an undo.</summary>
    public static Signal TileRestored { get; } = new();

    /// <summary>Its number on the rules' board.</summary>
    public int Number { get; private set; }

    /// <summary>Its flights between board and queue bar.</summary>
    public AnimableTile animableTile { get; private set; } = null!;

    /// <summary>0 at the bottom.</summary>
    public int TileLayer => Place.Layer;

    /// <summary>Its place as the level file gives it.</summary>
    public Vector2 originalPosition => Place.Stone;

    /// <summary>Lies on the board.</summary>
    public bool Active
    {
        get;
        private set
        {
            field = value;
            // On its way to the queue it must not catch what is meant for the tiles below it.
            tileSprite.TakesTouch = value;
        }
    }

    /// <summary>Taken off the board: in the queue bar, or on its way there or out.</summary>
    public bool InQueue { get; set; }

    public E_TileType Type => _board is null ? E_TileType.empty_stone : _board[Number].type;
    public int SequenceIndex => _board?[Number].sequenceIndex ?? 0;

    /// <summary>Golden, but shown as an ordinary one.</summary>
    public bool IsUnderCoverGolden { get; private set; }

    /// <summary>Shows what it is only when it is taken.</summary>
    public bool IsQuestionMarkTile { get; set; }

    private Place Place => _board is null ? default : _board.Plan[Number];

    internal static void Forget() => _lastTaken = default;

    protected override void OnCreated()
    {
        var group = Object.AddChild("Sprites");
        spritesContainer = group.AddChild("Container");
        animableTile = Object.Add(new AnimableTile(this, group));
        BuildSprites();
    }

    protected override void OnEnabled()
    {
        Hear(ContentPacksManager.TilesetShown, ShowSprites);
        Hear(ScreensManager.OnCurrentScreenClosed, ScreenWasClosed);
    }

    protected override void OnDisabled() => App.Tweens.Kill(spritesContainer);

    /// <summary>Puts it on its place, unseen until its intro.</summary>
    /// <param name="board">The rules' board.</param>
    /// <param name="number">Its number there.</param>
    /// <param name="tiles">All tiles of the board by their numbers; the others may come later.</param>
    /// <param name="layer">What it hangs under.</param>
    public void Lay(Board board, int number, IReadOnlyList<MorvaneTile> tiles, SceneObject layer)
    {
        Reset();
        (_board, Number, _neighbours, _originalLayerParent) = (board, number, tiles, layer);
        (IsQuestionMarkTile, IsUnderCoverGolden) = (false, false);
        Object.Name = $"L{TileLayer}__X{originalPosition.X}_Y{originalPosition.Y}";
        animableTile.Init();
        IntroAnimRunning = _isInTheAir = true;
    }

    /// <summary>Where it lies, under its layer.</summary>
    internal Vector2 Home => new(originalPosition.X * Step, -originalPosition.Y * Step);
    internal SceneObject Layer => _originalLayerParent!;

    /// <summary>Takes it into play with the type that the rules' board has for it, also after another deal.</summary>
    public void Initialize(bool p_isUndercoverGolden = false, bool p_inQueue = false)
    {
        if (p_isUndercoverGolden && !IsUnderCoverGolden)
            _disguise = StonesLocaldatabase.GetDummyTileForGolden();
        (IsUnderCoverGolden, InQueue, Active) = (p_isUndercoverGolden, p_inQueue, !p_inQueue);
        // What stands in the bar from the beginning has no intro to wait for.
        IntroAnimRunning &= !p_inQueue;
        _isInTheAir &= !p_inQueue;
        SetLayerNameAndOrder(Stones, SortingLayer);
        ShowSprites();
    }

    /// <summary>As it comes out of the pool.</summary>
    public void Reset()
    {
        (Active, InQueue, _tileIsSelected, _tileIsPreselected, IsTouched) = (false, false, false, false, false);
        (IntroAnimRunning, _isInTheAir, _movesOverOthers) = (false, false, false);
        ShowShade(0);
        _gaps?.HideAllCorners();
        App.Tweens.Kill(spritesContainer);
        (spritesContainer.LocalPosition, spritesContainer.LocalScale, spritesContainer.LocalRotation) = (Vector2.Zero, Vector2.One, 0);
        spritesContainer.Active = false;
    }

    public void ChangeTypeToAIArt() => ChangeType(E_TileType.ai_art);

    private void ChangeType(E_TileType type)
    {
        _board![Number].type = type;
        ShowSprites();
    }

    /// <summary>The lightning has struck it.</summary>
    public void TurnTileSpriteToGolden()
    {
        IsUnderCoverGolden = false;
        ShowSprites();
    }

    public const E_TileType InsteadOfArt = E_TileType.flame;

    /// <summary>Art tiles exist only in the first tileset.</summary>
    private void ScreenWasClosed(E_ScreenName closed)
    {
        if (closed == E_ScreenName.EditTilesets && Type == E_TileType.ai_art && Settings.selectedTileset != E_TilesetName.original)
            ChangeType(InsteadOfArt);
    }
}
