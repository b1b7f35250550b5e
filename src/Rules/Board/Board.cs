namespace Morvane.Rules;

/// <summary>The tiles of a level: where they lie, which are still there, and what each of them shows.</summary>
public sealed class Board(BoardPlan plan)
{
    private readonly TripleSetupConfiguration[] _tiles = new TripleSetupConfiguration[plan.Count];

    public Board(LevelStructure level) : this(new BoardPlan(level))
    {
    }

    public BoardPlan Plan => Pile.Plan;
    public Pile Pile { get; } = new(plan);
    public int Count => _tiles.Length;

    /// <summary>The type of a tile, and the triple that it was dealt with.</summary>
    public ref TripleSetupConfiguration this[int tile] => ref _tiles[tile];

    /// <summary>A level as it was left. Tiles that were cleared are not part of it; those in the queue bar are, but don't lie there.</summary>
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

    /// <summary>All tiles, layer by layer, as a saved level keeps them.</summary>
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
