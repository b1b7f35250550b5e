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
        var tiles = saved.layers
            .SelectMany(layer => layer.stones.Zip(layer.tilesDataList, (stone, tile) => (Place: TilePosition.Create(layer.index, stone), Tile: tile)))
            .Where(stone => stone.Tile.active || stone.Tile.inQueue).ToList();
        var board = new Board(new BoardLayout(tiles.Select(stone => stone.Place)));
        for (var i = 0; i < tiles.Count; i++)
        {
            board[i] = new(tiles[i].Tile.type, tiles[i].Tile.sequenceIndex);
            if (!tiles[i].Tile.active)
                board.RemainingTiles.Remove(i);
        }
        return board;
    }

    /// <summary>Returns all tiles, layer by layer, in the format of a saved level.</summary>
    /// <param name="queuedTiles">Indexes of the tiles in the queue bar.</param>
    public List<LayerStructure> ToSavedLayers(IReadOnlyCollection<int> queuedTiles)
    {
        List<LayerStructure> layers = [];
        for (var tile = 0; tile < TileCount; tile++)
        {
            while (layers.Count <= Layout[tile].Layer)
                layers.Add(new() { index = layers.Count });
            var layer = layers[Layout[tile].Layer];
            layer.stones.Add(Layout[tile].Centre);
            layer.tilesDataList.Add(new(RemainingTiles.Contains(tile), queuedTiles.Contains(tile), this[tile].type, this[tile].sequenceIndex));
        }
        return layers;
    }
}
