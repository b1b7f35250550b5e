namespace Morvane.Rules;

/// <summary>Queries on the tiles that are currently on the board, including covered ones.</summary>
/// <param name="tiles">Returns the tiles on the board, layer by layer.</param>
public class MatchableTilesControl<T>(Func<IEnumerable<T>> tiles) where T : ITile
{
    /// <summary>Returns all tiles on the board, sorted by the number of their triple. Triples in the upper layers have low numbers.</summary>
    public List<T> GetAllBoardTiles() => [.. tiles().OrderBy(tile => tile.SequenceIndex)];

    public List<E_TileType> GetAllBoardTilesTypes() => [.. GetAllBoardTiles().Select(tile => tile.Type).Distinct()];

    /// <summary>
    /// Returns the tiles that the magic wand picks: one or two tiles of the given type, or a triple of any type if three tiles are requested. If there
    /// aren't enough, returns fewer or none.
    /// </summary>
    public List<T> GetMagicWandTiles(int amountOfTilesToRequest, E_TileType type)
    {
        if (amountOfTilesToRequest >= 3)
            return FindTriple(GroupByType()) ?? [];
        return [.. GetAllBoardTiles().Where(tile => tile.Type == type).Take(Math.Max(1, amountOfTilesToRequest))];
    }

    /// <summary>
    /// Returns a triple of any type except the given one. If no other type has three tiles left, returns all remaining tiles of the type that has the deepest
    /// tile.
    /// </summary>
    public List<T> GetUpToATripleExcept(E_TileType tileToAvoid)
    {
        var others = GroupByType().FindAll(group => group[0].Type != tileToAvoid);
        return FindTriple(others) ?? others.MaxBy(group => group[^1].SequenceIndex) ?? [];
    }

    public bool ThereIsAnyCoveredTile() => tiles().Any(tile => !tile.IsUncovered);

    public bool IsThereAnyTileOfType(E_TileType currentType) => tiles().Any(tile => tile.Type == currentType);

    /// <summary>Returns the uncovered tiles, grouped by type.</summary>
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

    /// <summary>
    /// Returns tiles to suggest to the player as a hint: a triple of any type if three tiles are requested, or one or two tiles of the given type.
    /// Empty if there aren't enough.
    /// </summary>
    public List<T> GetAutoHintTiles(OrderedDictionary<E_TileType, List<T>> selectableTiles, int amountOfTiles, E_TileType type)
    {
        if (amountOfTiles == 3)
            return FindTriple(selectableTiles.Values) ?? [];
        if (amountOfTiles is not (1 or 2) || type == E_TileType.empty_stone)
            return [];
        var tilesOfType = selectableTiles.GetValueOrDefault(type, []);
        return tilesOfType.Count >= amountOfTiles ? tilesOfType[..amountOfTiles] : [];
    }

    private List<List<T>> GroupByType() => [.. GetAllBoardTiles().GroupBy(tile => tile.Type).Select(group => group.ToList())];

    /// <summary>Returns the first three tiles of the first group that has enough; null if there is none.</summary>
    private static List<T>? FindTriple(IEnumerable<List<T>> groups) => groups.FirstOrDefault(group => group.Count >= 3)?[..3];
}
