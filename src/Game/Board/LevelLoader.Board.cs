using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

// Places the tiles, and deals their icons.
public sealed partial class LevelLoader
{
    private const int _maxAmountOfTilesPerFrame = 15;
    private const string TileTypeLimitsFile = "MinMaxTileTypes.json";

    private static (App? Game, MinMaxTileTypes Table) _minMaxTileTypes;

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
            while (Layers.Count <= board.Layout[tileIndex].Layer)
                Layers.Add(Object.AddChild($"Layer{Layers.Count + 1}").Add(new MorvaneLayer(Layers.Count)));
            var layer = Layers[board.Layout[tileIndex].Layer];
            var tile = TilePool.Instance.GetObject();
            tile.PlaceOnBoard(board, tileIndex, AllTiles, layer.Object);
            tile.IsQuestionMarkTile = QuestionMarkTiles.IsThisStoneQuestionMark(tile.TileLayer, tile.originalPosition);
            AllTiles.Add(tile);
            layer.AddTile(tile);
            if (tileIndex % _maxAmountOfTilesPerFrame == _maxAmountOfTilesPerFrame - 1)
                yield return Wait.NextFrame;
        }
        // Make sure that the selected tileset is loaded, as the player may have just changed it.
        yield return Wait.For(ContentPacksManager.Instance.C_LoadSelectedTileset());
        Log.Breadcrumb($"Finished Placing Tiles. {LoadingTimesText}");
    }

    private void DealTiles(int level)
    {
        var settings = Settings;
        var currentLevel = Progress.CurrentlyPlayingLevel;
        DetermineThunderBoosterCount();
        var icons = new LevelIcons(currentLevel, includeNewIcons: !IsDailyChallenge && settings.selectedTileset == E_TilesetName.original,
            GetAmountOfDifferentIcon(currentLevel), App.Random);
        MainGameUIController.Instance?.topDisplayer.differentIcons = icons.Icons.Count;
        SymbolsToBeUsed = icons.GetSymbolPairsToUse(Board.TileCount, _thundersToUse);
        ContentPacksManager.Instance.ReplacementTileTypes = icons.NewOriginalTilePairs;
        var hasArt = AIArtTiles.HasAIArtTiles();
        FairDeal.DealUntilWinnable(Board, () =>
        {
            var dealer = new Dealer(Board, Gameplay.Difficulty, App.Random) { TileHasQuestionMark = tile => AllTiles[tile].IsQuestionMarkTile };
            dealer.Deal(SymbolsToBeUsed, startWithFreeTriple: !IsDailyChallenge && level == 1);
            if (hasArt)
                dealer.AddArtTriples();
        }, App.Random);
        foreach (var tile in AllTiles)
            // The tournament's free triple is golden from the start. Other golden tiles look ordinary until lightning strikes them.
            tile.Initialize(p_isUndercoverGolden: tile.Type == E_TileType.golden_stone && !(_using3GoldenTilesTournamentGift && tile.SequenceIndex == 1));
        _goldeneableTiles = AllTiles.FindAll(tile => tile.Type == E_TileType.golden_stone);
    }

    private static int GetAmountOfDifferentIcon(int level)
    {
        var app = MorvaneGame.App;
        if (_minMaxTileTypes.Game != app)
            _minMaxTileTypes = (app, app.Content.FindFile(TileTypeLimitsFile) is { } path
                && Json.TryRead<MinMaxTileTypes>(File.ReadAllText(path), out var table) ? table : new());
        var boardLevel = MasterLevelTable.GetLevelWithSameBoard(level);
        return _minMaxTileTypes.Table.GetAmountOfDifferentIcon(boardLevel, Settings.gameDifficulty);
    }
}
