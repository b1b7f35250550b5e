using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

// Places the tiles, and deals their icons.
public sealed partial class LevelLoader
{
    private const int _maxAmountOfTilesPerFrame = 15;
    private const string TileTypeLimitsFile = "MinMaxTileTypes.json";

    /// <summary>Cached table of the number of icons in each level, and the app that has read it. Tests run several apps in one process.</summary>
    private static (App? App, MinMaxTileTypes Table) _minMaxTileTypes;

    /// <summary>The triples on this board. In a resumed level, only those that the player hasn't cleared yet.</summary>
    public List<TripleSetupConfiguration> SymbolsToBeUsed { get; private set; } = [];

    private IEnumerator<Wait> C_PlaceTiles(Board board)
    {
        ReturnTilesToPool();
        Board = board;
        foreach (var layer in Layers)
            layer.Object.Destroy();
        Layers.Clear();
        for (var tileIndex = 0; tileIndex < board.TileCount; tileIndex++)
        {
            PlaceTile(tileIndex);
            var placedTileCount = tileIndex + 1;
            if (placedTileCount % _maxAmountOfTilesPerFrame == 0)
                yield return Wait.NextFrame;
        }
        // Make sure that the selected tileset is loaded, as the player may have just changed it.
        yield return Wait.For(ContentPacksManager.Instance.C_LoadSelectedTileset());
        Log.Breadcrumb($"Finished Placing Tiles. {LoadingTimesText}");
    }

    private void PlaceTile(int tileIndex)
    {
        var layer = GetOrAddLayer(Board.Layout[tileIndex].Layer);
        var tile = TilePool.Instance.GetObject();
        tile.PlaceOnBoard(Board, tileIndex, AllTiles, layer.Object);
        tile.IsQuestionMarkTile = QuestionMarkTiles.IsThisStoneQuestionMark(tile.TileLayer, tile.originalPosition);
        AllTiles.Add(tile);
        layer.AddTile(tile);
    }

    private MorvaneLayer GetOrAddLayer(int layerIndex)
    {
        while (Layers.Count <= layerIndex)
            Layers.Add(Object.AddChild($"Layer{Layers.Count + 1}").Add(new MorvaneLayer(Layers.Count)));
        return Layers[layerIndex];
    }

    private void DealTiles(int level)
    {
        DetermineThunderBoosterCount();
        ChooseIcons();
        var startWithFreeTriple = !IsDailyChallenge && level == 1;
        var hasArt = AIArtTiles.HasAIArtTiles();
        FairDeal.DealUntilWinnable(Board, Deal, App.Random);

        foreach (var tile in AllTiles)
        {
            // The tournament's free triple is golden from the start. Other golden tiles look ordinary until lightning strikes them.
            var isFreeGoldenTile = _using3GoldenTilesTournamentGift && tile.SequenceIndex == 1;
            tile.Initialize(p_isUndercoverGolden: tile.Type == E_TileType.golden_stone && !isFreeGoldenTile);
        }
        _goldeneableTiles = AllTiles.FindAll(tile => tile.Type == E_TileType.golden_stone);

        void Deal()
        {
            var dealer = new Dealer(Board, Gameplay.Difficulty, App.Random) { TileHasQuestionMark = tile => AllTiles[tile].IsQuestionMarkTile };
            dealer.Deal(SymbolsToBeUsed, startWithFreeTriple);
            if (hasArt)
                dealer.AddArtTriples();
        }
    }

    /// <summary>Chooses the icons that appear in this level, and forms triples of them for all tiles.</summary>
    private void ChooseIcons()
    {
        var currentLevel = Progress.CurrentlyPlayingLevel;
        var includeNewIcons = !IsDailyChallenge && Settings.selectedTileset == E_TilesetName.original;
        var icons = new LevelIcons(currentLevel, includeNewIcons, GetAmountOfDifferentIcon(currentLevel), App.Random);
        MainGameUIController.Instance?.topDisplayer.differentIcons = icons.Icons.Count;
        SymbolsToBeUsed = icons.GetSymbolPairsToUse(Board.TileCount, _thundersToUse);
        ContentPacksManager.Instance.ReplacementTileTypes = icons.NewOriginalTilePairs;
    }

    private static int GetAmountOfDifferentIcon(int level)
    {
        var app = MorvaneGame.App;
        if (_minMaxTileTypes.App != app)
            _minMaxTileTypes = (app, ReadMinMaxTileTypes(app));
        var boardLevel = MasterLevelTable.GetLevelWithSameBoard(level);
        return _minMaxTileTypes.Table.GetAmountOfDifferentIcon(boardLevel, Settings.gameDifficulty);
    }

    /// <summary>Returns an empty table if the file is missing or damaged.</summary>
    private static MinMaxTileTypes ReadMinMaxTileTypes(App app)
    {
        var path = app.Content.FindFile(TileTypeLimitsFile);
        if (path is null)
            return new MinMaxTileTypes();
        return Json.TryRead<MinMaxTileTypes>(File.ReadAllText(path), out var table) ? table : new MinMaxTileTypes();
    }
}
