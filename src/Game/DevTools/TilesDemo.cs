using System.Numerics;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Test scene with only a board and the queue bar, to check how tiles move.</summary>
public sealed class TilesDemo(string levelPath) : Behaviour
{
    private readonly List<MorvaneTile> _tiles = [], _queuedTiles = [];
    private AtlasHolder _atlases = null!;
    private Board _board = null!;
    private SceneObject _tileContainer = null!;
    private UIRect _boardArea = null!;

    public QueueBarVisualController QueueBar { get; private set; } = null!;
    public IReadOnlyList<MorvaneTile> Tiles => _tiles;

    public static void Build(Scene scene) => Build(scene, "Levels/Level_57");

    /// <summary>Builds the scene with the level that has the most tiles.</summary>
    public static void BuildLargeBoard(Scene scene) => Build(scene, "ChallengeLevels/ChallengeLevel_640");

    private static void Build(Scene scene, string levelPath)
    {
        Garden.GetOrCreate(scene.App);
        scene.AddCanvas("Interface", "UI").AddPage().Add(new TilesDemo(levelPath));
        scene.AddObject("Effects").Add<ParticleSystemsManager>();
    }

    protected override void OnCreated()
    {
        _atlases = Object.Add(new AtlasHolder("effects", "level"));
        _boardArea = Rect.AddRect("Room").At(12, 487, 1218, 1738).Pin(Side.All);
        QueueBar = Rect.AddRect("Queue bar").Centred(621, 396, QueueBarVisualController.Width, QueueBarVisualController.Height).Pin(Side.Top)
            .Add<QueueBarVisualController>();
        var buttons = Rect.AddRow(spacing: 20).Centred(621, 2440, 1180, 130).Pin(Side.Bottom).Rect;
        AddButton("UNDO", Undo);
        AddButton("WAND", UseMagicWand);
        AddButton("SHUFFLE", () => Run(Shuffle()));
        AddButton("TILES", ShowNextTileset);
        AddButton("AGAIN", () => Run(C_DealTiles()));
        _tileContainer = App.Scenes.Active!.AddObject("Board");
        Run(C_DealTiles());

        void AddButton(string name, Action tapped) => buttons.AddButton(Theme.Blue, name, tapped, fontSize: 40).Sized(220, 130).Named(name);
    }

    private void ShowNextTileset()
    {
        var nextTileset = Settings.selectedTileset == E_TilesetName.sealife ? E_TilesetName.original : Settings.selectedTileset + 1;
        var packs = ContentPacksManager.Instance;
        Run(packs.C_DownloadTileset(nextTileset, () =>
        {
            Settings.selectedTileset = nextTileset;
            Run(packs.C_LoadSelectedTileset());
        }));
    }

    protected override void OnEnabled()
    {
        Listen(MorvaneTile.TileSelected, PickTile);
        App.Camera.Changed += FitBoard;
    }

    protected override void OnDisabled() => App.Camera.Changed -= FitBoard;

    private IEnumerator<Wait> C_DealTiles()
    {
        var packs = ContentPacksManager.Instance;
        yield return Wait.For(packs.C_LoadSelectedTileset());
        yield return Wait.Until(() => _atlases.Ready);
        QueueBar.RecycleTiles();
        TilePool.Instance.ClearPool();
        _tiles.Clear();
        _queuedTiles.Clear();
        var levelFile = App.Content.FindFile($"Assets/_ROOT/{levelPath}.json")!;
        _board = new Board(Json.Read<LevelStructure>(File.ReadAllText(levelFile)));
        var random = new RandomSource(7);
        var icons = new LevelIcons(400, includeNewIcons: true, differentIcons: 10, random);
        var triples = icons.GetSymbolPairsToUse(_board.TileCount, goldenTriples: 1);
        new Dealer(_board, DifficultySetting.VeryEasy, random).Deal(triples);
        for (var i = 0; i < _board.TileCount; i++)
        {
            var tile = TilePool.Instance.GetObject();
            tile.PlaceOnBoard(_board, i, _tiles, _tileContainer);
            _tiles.Add(tile);
        }
        FitBoard();
        QueueBar.ShowQueueBar(true, false);
        foreach (var tile in _tiles)
        {
            tile.Initialize();
            tile.IntroAnimation(0.375f);
        }
    }

    private void FitBoard()
    {
        if (_tiles.Count == 0)
            return;
        var viewHeight = MathF.Max(6.36f / App.Camera.AspectRatio, 12.4f);
        if (App.Camera.HalfHeight != viewHeight / 2)
        {
            // This change calls the method again.
            App.Camera.HalfHeight = viewHeight / 2;
            return;
        }
        var min = _tiles[0].Home;
        var max = _tiles[0].Home;
        foreach (var tile in _tiles)
        {
            min = Vector2.Min(min, tile.Home);
            max = Vector2.Max(max, tile.Home);
        }
        var area = _boardArea.WorldBounds;
        var fit = area.Size / (max - min + MorvaneTile.Size);
        var scale = MathF.Min(1.25f, MathF.Min(fit.X * 0.98f, fit.Y * 0.96f));
        _tileContainer.LocalScale = new Vector2(scale);
        _tileContainer.Position = area.Centre - (min + max) / 2 * scale;
    }

    private void PickTile(MorvaneTile tile)
    {
        tile.UpdateAdjacentTiles();
        _queuedTiles.Add(tile);
        QueueBar.AddTileToQueue(tile);
        RemoveTriple(tile.Type);
    }

    /// <summary>Removes a complete triple from the queued tiles, so that it can't be undone.</summary>
    private void RemoveTriple(E_TileType type)
    {
        var matchingTiles = _queuedTiles.FindAll(tile => tile.Type == type);
        if (matchingTiles.Count < 3)
            return;
        matchingTiles.ForEach(static tile => tile.LeaveQueue());
        _queuedTiles.RemoveAll(matchingTiles.Contains);
    }

    private void Undo()
    {
        if (_queuedTiles.Count == 0)
            return;
        var tile = _queuedTiles[^1];
        _queuedTiles.RemoveAt(_queuedTiles.Count - 1);
        QueueBar.RemoveTileFromQueue(tile, updateTilesPositions: true);
        Run(tile.C_Restore());
    }

    private void UseMagicWand()
    {
        var (amount, type) = TileQueue.GetMagicWandTarget(_queuedTiles);
        var tiles = new MatchableTilesControl<MorvaneTile>(() => _tiles.Where(tile => tile.Active)).GetMagicWandTiles(amount, type);
        QueueBar.GlowEffectForMagicWandSelectedTiles(tiles);
        foreach (var tile in tiles)
        {
            tile.UpdateAdjacentTiles();
            tile.TileWasSelected();
            _queuedTiles.Add(tile);
            QueueBar.AddTileToQueue(tile, useMagicWandAnimation: true);
            RemoveTriple(tile.Type);
        }
        QueueBar.UpdateTilesPosition();
    }

    private IEnumerator<Wait> Shuffle()
    {
        var remainingTiles = _tiles.FindAll(tile => tile.Active);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_shuffle);
        foreach (var tile in remainingTiles)
            Run(tile.C_ShuffleAnimation(0.2f));
        yield return Wait.Seconds(0.2f);
        var queuedTileIndexes = _queuedTiles.Select(tile => tile.IndexOnBoard);
        new Dealer(_board, DifficultySetting.Easy, App.Random).Shuffle([.. queuedTileIndexes], _board.TileCount / 3);
        foreach (var tile in remainingTiles)
            tile.Initialize();
    }
}
