namespace Morvane.Rules;

/// <summary>The tiles of a level: where they lie, which of them are still on the board, and which icon each of them shows.</summary>
public sealed class Board(BoardLayout layout)
{
    private readonly TripleSetupConfiguration[] _triplesByTile = new TripleSetupConfiguration[layout.TileCount];

    public Board(LevelStructure level) : this(new BoardLayout(level))
    {
    }

    public BoardLayout Layout => RemainingTiles.Layout;
    public RemainingTiles RemainingTiles { get; } = new(layout);
    public int TileCount => _triplesByTile.Length;

    /// <summary>Icon of a tile, and the number of its triple: see <see cref="TripleSetupConfiguration"/>.</summary>
    public ref TripleSetupConfiguration this[int tile] => ref _triplesByTile[tile];

    /// <summary>
    /// Restores the board of a saved level without the cleared tiles. Tiles in the queue bar belong to the board, but not to its <see cref="RemainingTiles"/>.
    /// </summary>
    public static Board Restore(LevelStructure saved)
    {
        List<TilePosition> positions = [];
        List<TileData> tiles = [];
        foreach (var layer in saved.layers)
            foreach (var (centre, tile) in layer.stones.Zip(layer.tilesDataList))
                if (tile.active || tile.inQueue)
                {
                    positions.Add(TilePosition.Create(layer.index, centre));
                    tiles.Add(tile);
                }

        var board = new Board(new BoardLayout(positions));
        for (var tileIndex = 0; tileIndex < tiles.Count; tileIndex++)
        {
            var tile = tiles[tileIndex];
            board[tileIndex] = new TripleSetupConfiguration(tile.type, tile.sequenceIndex);
            if (!tile.active)
                board.RemainingTiles.Remove(tileIndex);
        }
        return board;
    }

    /// <summary>Returns all tiles, layer by layer, in the format of a saved level.</summary>
    /// <param name="queuedTiles">Indexes of the tiles in the queue bar.</param>
    public List<LayerStructure> ToSavedLayers(IReadOnlyCollection<int> queuedTiles)
    {
        List<LayerStructure> layers = [];
        for (var tileIndex = 0; tileIndex < TileCount; tileIndex++)
        {
            var position = Layout[tileIndex];
            while (layers.Count <= position.Layer)
                layers.Add(new LayerStructure { index = layers.Count });
            var layer = layers[position.Layer];
            layer.stones.Add(position.Centre);
            var (type, sequenceIndex) = this[tileIndex];
            layer.tilesDataList.Add(new TileData(
                active: RemainingTiles.Contains(tileIndex), inQueue: queuedTiles.Contains(tileIndex), type, sequenceIndex));
        }
        return layers;
    }
}
