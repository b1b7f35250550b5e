using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// A tile of the level, on the board, in the queue bar, or on its way between them. This class displays
/// the tile, and reports when the player picks it. The type of the tile is stored in the <see cref="Board"/>.
/// </summary>
/// <remarks>
/// The <see cref="LevelLoader"/> takes the tile from the <see cref="TilePool"/>, and calls <see cref="PlaceOnBoard"/>. After dealing, it
/// calls <see cref="Initialize"/> and <see cref="IntroAnimation"/>. After a shuffle, <see cref="Initialize"/> shows the new type.
/// </remarks>
public sealed partial class MorvaneTile : Behaviour, ITile
{
    /// <summary>Distance between the centres of two adjacent tiles, in board units. These are world units, unless the board is scaled.</summary>
    public const float Spacing = 0.7f;

    /// <summary>Size of a tile, including its lower edge, which the next row of tiles overlaps.</summary>
    public static readonly Vector2 Size = new(Spacing, Spacing * 171 / 155);

    /// <summary>Ordinary type that art tiles change to if there is no picture for them.</summary>
    public const E_TileType ReplacementForArtTiles = E_TileType.flame;

    private Board? _board;
    private IReadOnlyList<MorvaneTile> _allTiles = [];
    private SceneObject? _originalLayerParent;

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

    /// <summary>Index of the tile in the <see cref="Board"/>.</summary>
    public int IndexOnBoard { get; private set; }

    /// <summary>Animates the tile between board and queue bar.</summary>
    public AnimableTile animableTile { get; private set; } = null!;

    /// <summary>Layer of the board that the tile belongs to; 0 is at the bottom.</summary>
    public int TileLayer => BoardPosition.Layer;

    /// <summary>Position of the tile in the level file.</summary>
    public Vector2 originalPosition => BoardPosition.Centre;

    /// <summary>True while the tile is on the board.</summary>
    public bool Active
    {
        get;
        private set
        {
            field = value;
            // A tile that flies to the queue must not catch clicks on the tiles behind it.
            tileSprite.ReceivesInput = value;
        }
    }

    /// <summary>
    /// True while the tile is in the queue and its triple is incomplete. It becomes
    /// false as soon as the triple is complete, although the queue bar still shows the tile.
    /// </summary>
    public bool InQueue { get; set; }

    public E_TileType Type => _board is null ? E_TileType.empty_stone : _board[IndexOnBoard].type;
    public int SequenceIndex => _board?[IndexOnBoard].sequenceIndex ?? 0;

    /// <summary>True while a golden tile is disguised as an ordinary one.</summary>
    public bool IsUnderCoverGolden { get; private set; }

    /// <summary>Whether the tile shows a question mark until it is picked.</summary>
    public bool IsQuestionMarkTile { get; set; }

    private TilePosition BoardPosition => _board is null ? default : _board.Layout[IndexOnBoard];

    /// <summary>Position on the board, relative to the layer.</summary>
    internal Vector2 Home => new(originalPosition.X * Spacing, -originalPosition.Y * Spacing);
    internal SceneObject LayerObject => _originalLayerParent!;

    internal static void ResetLastPick() => _lastPick = default;

    protected override void OnCreated()
    {
        var group = Object.AddChild("Sprites");
        spritesContainer = group.AddChild("Container");
        animableTile = Object.Add(new AnimableTile(this, group));
        BuildSprites();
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
        _board = board;
        IndexOnBoard = indexOnBoard;
        _allTiles = tiles;
        _originalLayerParent = layer;
        IsQuestionMarkTile = false;
        IsUnderCoverGolden = false;
        Object.Name = $"L{TileLayer}__X{originalPosition.X}_Y{originalPosition.Y}";
        animableTile.Init();
        IntroAnimRunning = true;
        _isInTheAir = true;
    }

    /// <summary>Prepares the tile for play, and shows the type that was dealt to it. Call this again after a shuffle.</summary>
    /// <param name="p_isUndercoverGolden">Whether a golden tile looks like an ordinary one until lightning strikes it.</param>
    /// <param name="p_inQueue">Whether the tile starts in the queue bar, because the level is resumed.</param>
    public void Initialize(bool p_isUndercoverGolden = false, bool p_inQueue = false)
    {
        if (p_isUndercoverGolden && !IsUnderCoverGolden)
            _disguiseType = StonesLocaldatabase.GetDummyTileForGolden();
        IsUnderCoverGolden = p_isUndercoverGolden;
        InQueue = p_inQueue;
        Active = !p_inQueue;
        if (p_inQueue)
        {
            // Tiles that start in the queue bar have no intro.
            IntroAnimRunning = false;
            _isInTheAir = false;
        }
        SetLayerNameAndOrder(StonesSortingLayer, SortingLayer);
        ShowSprites();
    }

    /// <summary>Resets the tile, so that it can be reused.</summary>
    public void Reset()
    {
        Active = false;
        InQueue = false;
        _tileIsSelected = false;
        _tileIsPreselected = false;
        IsTouched = false;
        IntroAnimRunning = false;
        _isInTheAir = false;
        _isMovingOverOthers = false;
        UpdateShade(0);
        _gapFiller?.HideAllCorners();
        App.Tweens.Kill(spritesContainer);
        spritesContainer.LocalPosition = Vector2.Zero;
        spritesContainer.LocalScale = Vector2.One;
        spritesContainer.LocalRotation = 0;
        spritesContainer.Active = false;
    }

    public void ChangeTypeToAIArt() => ChangeType(E_TileType.ai_art);

    private void ChangeType(E_TileType type)
    {
        _board![IndexOnBoard].type = type;
        ShowSprites();
    }

    /// <summary>Shows the tile as golden after lightning has struck it.</summary>
    public void TurnTileSpriteToGolden()
    {
        IsUnderCoverGolden = false;
        ShowSprites();
    }

    /// <summary>Replaces an art tile with an ordinary one if the player has changed the tileset. Only the original tileset has art tiles.</summary>
    private void ScreenWasClosed(E_ScreenName closedScreen)
    {
        if (closedScreen == E_ScreenName.EditTilesets && Type == E_TileType.ai_art && Settings.selectedTileset != E_TilesetName.original)
            ChangeType(ReplacementForArtTiles);
    }
}
