using System.Numerics;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Game.DevTools;

/// <summary>Test scene with only a board and the queue bar, to check how tiles move.</summary>
public sealed class TilesStage(string level) : Behaviour
{
    private readonly List<MorvaneTile> _tiles = [], _taken = [];
    private HeldArt _art = null!;
    private Board _board = null!;
    private SceneObject _ground = null!;
    private UIRect _room = null!;

    public QueueBarVisualController Bar { get; private set; } = null!;
    public IReadOnlyList<MorvaneTile> Tiles => _tiles;

    public static void Build(Scene scene) => Build(scene, "Levels/Level_57");

    /// <summary>Builds the scene with as many tiles as a level can have.</summary>
    public static void BuildLarge(Scene scene) => Build(scene, "ChallengeLevels/ChallengeLevel_640");

    private static void Build(Scene scene, string level)
    {
        Garden.Behind(scene.App);
        scene.AddCanvas("Interface", "UI").AddPage().Add(new TilesStage(level));
        scene.Add("Effects").Add<ParticleSystemsManager>();
    }

    protected override void OnCreated()
    {
        _art = Object.Add(new HeldArt("effects", "level"));
        _room = Rect.AddRect("Room").At(12, 487, 1218, 1738).Pin(Side.All);
        Bar = Rect.AddRect("Queue bar").Centred(621, 396, QueueBarVisualController.Width, QueueBarVisualController.Height).Pin(Side.Top)
            .Add<QueueBarVisualController>();
        var buttons = Rect.AddRow(spacing: 20).Centred(621, 2440, 1180, 130).Pin(Side.Bottom).Rect;
        AddButton("UNDO", Undo);
        AddButton("WAND", Wand);
        AddButton("SHUFFLE", () => Run(Shuffle()));
        AddButton("TILES", NextTileset);
        AddButton("AGAIN", () => Run(Open()));
        _ground = App.Scenes.Active!.Add("Board");
        Run(Open());

        void AddButton(string name, Action tapped) => buttons.AddPebble(Look.Blue, name, tapped, size: 40).Sized(220, 130).Named(name);
    }

    private void NextTileset()
    {
        var next = Settings.selectedTileset == E_TilesetName.sealife ? E_TilesetName.original : Settings.selectedTileset + 1;
        var packs = ContentPacksManager.Instance;
        Run(packs.C_DownloadTileset(next, () =>
        {
            Settings.selectedTileset = next;
            Run(packs.C_LoadSelectedTileset());
        }));
    }

    protected override void OnEnabled()
    {
        Hear(MorvaneTile.TileSelected, Take);
        App.Camera.Changed += Fit;
    }

    protected override void OnDisabled() => App.Camera.Changed -= Fit;

    private IEnumerator<Wait> Open()
    {
        var packs = ContentPacksManager.Instance;
        yield return Wait.For(packs.C_LoadSelectedTileset());
        yield return Wait.Until(() => _art.Ready);
        Bar.RecycleTiles();
        TilePool.Instance.ClearPool();
        _tiles.Clear();
        _taken.Clear();
        var file = App.Content.Find($"Assets/_ROOT/{level}.json")!;
        _board = new Board(Json.Read<LevelStructure>(File.ReadAllText(file)));
        var random = new RandomSource(7);
        new Dealer(_board, DifficultySetting.VeryEasy, random)
            .Deal(new LevelIcons(400, newDesigns: true, differentIcons: 10, random).GetSymbolPairsToUse(_board.Count, goldenTriples: 1));
        for (var number = 0; number < _board.Count; number++)
        {
            var tile = TilePool.Instance.GetObject();
            tile.Lay(_board, number, _tiles, _ground);
            _tiles.Add(tile);
        }
        Fit();
        Bar.ShowQueueBar(true, false);
        foreach (var tile in _tiles)
        {
            tile.Initialize();
            tile.IntroAnimation(0.375f);
        }
    }

    private void Fit()
    {
        if (_tiles.Count == 0)
            return;
        var view = MathF.Max(6.36f / App.Camera.Aspect, 12.4f);
        if (App.Camera.Size != view / 2)
        {
            App.Camera.Size = view / 2;
            return;
        }
        var (min, max) = (_tiles[0].Home, _tiles[0].Home);
        foreach (var tile in _tiles)
            (min, max) = (Vector2.Min(min, tile.Home), Vector2.Max(max, tile.Home));
        var room = _room.WorldBounds;
        var fit = room.Size / (max - min + MorvaneTile.Size);
        var scale = MathF.Min(1.25f, MathF.Min(fit.X * 0.98f, fit.Y * 0.96f));
        _ground.LocalScale = new Vector2(scale);
        _ground.Position = room.Centre - (min + max) / 2 * scale;
    }

    private void Take(MorvaneTile tile)
    {
        tile.UpdateAdjacentTiles();
        _taken.Add(tile);
        Bar.AddTileToQueue(tile);
        Forget(tile.Type);
    }

    /// <summary>Removes a complete triple from the picks that can be undone.</summary>
    private void Forget(E_TileType type)
    {
        var same = _taken.FindAll(tile => tile.Type == type);
        if (same.Count < 3)
            return;
        same.ForEach(tile => tile.InQueue = false);
        _taken.RemoveAll(same.Contains);
    }

    private void Undo()
    {
        if (_taken.Count == 0)
            return;
        var tile = _taken[^1];
        _taken.RemoveAt(_taken.Count - 1);
        Bar.RemoveTileFromQueue(tile, updateTilesPositions: true);
        Run(tile.C_Restore());
    }

    private void Wand()
    {
        var (amount, type) = TileQueue.WantedFromMagicWand(_taken);
        var tiles = new MatchableTilesControl<MorvaneTile>(() => _tiles.Where(tile => tile.Active)).GetMagicWandTiles(amount, type);
        Bar.GlowEffectForMagicWandSelectedTiles(tiles);
        foreach (var tile in tiles)
        {
            tile.UpdateAdjacentTiles();
            tile.TileWasSelected();
            _taken.Add(tile);
            Bar.AddTileToQueue(tile, useMagicWandAnimation: true);
            Forget(tile.Type);
        }
        Bar.UpdateTilesPosition();
    }

    private IEnumerator<Wait> Shuffle()
    {
        var lying = _tiles.FindAll(tile => tile.Active);
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_shuffle);
        foreach (var tile in lying)
            Run(tile.C_ShuffleAnimation(0.2f));
        yield return Wait.Seconds(0.2f);
        new Dealer(_board, DifficultySetting.Easy, App.Random).Redeal([.. _taken.Select(tile => tile.Number)], _board.Count / 3);
        foreach (var tile in lying)
            tile.Initialize();
    }
}
