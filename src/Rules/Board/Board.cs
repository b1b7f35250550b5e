namespace Morvane.Rules;

/// <summary>The tiles of a level: where they lie, which of them are still on the board, and which icon each of them shows.</summary>
public sealed class Board(BoardPlan plan)
{
    private readonly TripleSetupConfiguration[] _tiles = new TripleSetupConfiguration[plan.Count];

    public Board(LevelStructure level) : this(new BoardPlan(level))
    {
    }

    public BoardPlan Plan => Pile.Plan;
    public Pile Pile { get; } = new(plan);
    public int Count => _tiles.Length;

    /// <summary>Icon of a tile, and sequence index of the triple that the tile was dealt with.</summary>
    public ref TripleSetupConfiguration this[int tile] => ref _tiles[tile];

    /// <summary>
    /// Restores the board of a saved level. Cleared tiles are left out. Tiles in the queue bar get an index, but are removed from the
    /// <see cref="Pile"/>.
    /// </summary>
    public static Board Resume(LevelStructure saved)
    {
        var tiles = saved.layers
            .SelectMany(layer => layer.stones.Zip(layer.tilesDataList, (stone, tile) => (Place: Place.Of(layer.index, stone), Tile: tile)))
            .Where(stone => stone.Tile.active || stone.Tile.inQueue).ToList();
        var board = new Board(new BoardPlan(tiles.Select(stone => stone.Place)));
        for (var i = 0; i < tiles.Count; i++)
        {
            board[i] = new(tiles[i].Tile.type, tiles[i].Tile.sequenceIndex);
            if (!tiles[i].Tile.active)
                board.Pile.Take(i);
        }
        return board;
    }

    /// <summary>Returns all tiles, layer by layer, in the format of a saved level.</summary>
    /// <param name="queue">Indexes of the tiles in the queue bar.</param>
    public List<LayerStructure> Save(IReadOnlyCollection<int> queue)
    {
        List<LayerStructure> layers = [];
        for (var tile = 0; tile < Count; tile++)
        {
            while (layers.Count <= Plan[tile].Layer)
                layers.Add(new() { index = layers.Count });
            var layer = layers[Plan[tile].Layer];
            layer.stones.Add(Plan[tile].Stone);
            layer.tilesDataList.Add(new(Pile.Has(tile), queue.Contains(tile), this[tile].type, this[tile].sequenceIndex));
        }
        return layers;
    }
}
