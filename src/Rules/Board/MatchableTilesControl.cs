namespace Morvane.Rules;

/// <summary>Answers questions about the tiles that lie on the board now, covered ones included.</summary>
/// <param name="tiles">Gives these tiles, layer by layer.</param>
public class MatchableTilesControl<T>(Func<IEnumerable<T>> tiles) where T : ITile
{
    /// <summary>The top of the board first.</summary>
    public List<T> GetAllBoardTiles() => [.. tiles().OrderBy(tile => tile.SequenceIndex)];

    public List<E_TileType> GetAllBoardTilesTypes() => [.. GetAllBoardTiles().Select(tile => tile.Type).Distinct()];

    /// <summary>One or two tiles of a type, or, when three are wanted, a triple of any. Fewer come if there are no more.</summary>
    public List<T> GetMagicWandTiles(int amountOfTilesToRequest, E_TileType type) => amountOfTilesToRequest >= 3
        ? ByType().Find(group => group.Count >= 3)?[..3] ?? []
        : [.. GetAllBoardTiles().Where(tile => tile.Type == type).Take(Math.Max(1, amountOfTilesToRequest))];

    /// <summary>The first triple of another type; if there is none, what the board has of the type that lies deepest.</summary>
    public List<T> GetUpToATripleExcept(E_TileType tileToAvoid)
    {
        var others = ByType().FindAll(group => group[0].Type != tileToAvoid);
        return others.Find(group => group.Count >= 3)?[..3] ?? others.MaxBy(group => group[^1].SequenceIndex) ?? [];
    }

    public bool ThereIsAnyCoveredTile() => tiles().Any(tile => !tile.IsUncovered);

    public bool IsThereAnyTileOfType(E_TileType currentType) => tiles().Any(tile => tile.Type == currentType);

    /// <summary>The tiles that can be picked, by type.</summary>
    public OrderedDictionary<E_TileType, List<T>> GetCurrentSelectableTilesDict()
    {
        OrderedDictionary<E_TileType, List<T>> selectable = [];
        foreach (var tile in GetAllBoardTiles().Where(tile => tile.IsUncovered))
            if (selectable.TryGetValue(tile.Type, out var same))
                same.Add(tile);
            else
                selectable.Add(tile.Type, [tile]);
        return selectable;
    }

    /// <summary>Three tiles of any type, or as many as asked for of the given one; none if there are too few.</summary>
    public List<T> GetAutoHintTiles(OrderedDictionary<E_TileType, List<T>> selectableTiles, int amountOfTiles, E_TileType type) => amountOfTiles switch
    {
        3 => selectableTiles.Values.FirstOrDefault(same => same.Count >= 3)?[..3] ?? [],
        1 or 2 when type != E_TileType.empty_stone && selectableTiles.TryGetValue(type, out var same) && same.Count >= amountOfTiles => same[..amountOfTiles],
        _ => [],
    };

    private List<List<T>> ByType() => [.. GetAllBoardTiles().GroupBy(tile => tile.Type).Select(group => group.ToList())];
}
