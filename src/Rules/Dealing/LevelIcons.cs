using Morvane.Base;

namespace Morvane.Rules;

/// <summary>
/// The icons of a level. They are chosen at random each time the level starts. In case a tileset has no picture of a newer icon, this class also
/// chooses an older icon as a substitute.
/// </summary>
public sealed class LevelIcons
{
    /// <summary>Last of the original icons. All icons after it were added to the game later.</summary>
    private const E_TileType LastOriginalIcon = E_TileType.letuce;

    private readonly List<E_TileType> _iconPool;

    /// <param name="level">Number of the player's current regular level, even in a daily challenge.</param>
    /// <param name="includeNewIcons">
    /// Whether icons that were added to the game later may appear. True in regular levels with the original tileset.
    /// </param>
    /// <param name="differentIcons">Number of different icons, see <see cref="MinMaxTileTypes"/>.</param>
    public LevelIcons(int level, bool includeNewIcons, int differentIcons, RandomSource random)
    {
        _iconPool = [.. Enumerable.Range(1, GetIconPoolSize(level, includeNewIcons)).Select(icon => (E_TileType)icon)];
        random.Shuffle(_iconPool);
        var shownCount = Math.Clamp(differentIcons, 1, _iconPool.Count);
        OriginalTileTypesUnused.AddRange(_iconPool.Skip(shownCount).Where(IsOriginalIcon));
        _iconPool.RemoveRange(shownCount, _iconPool.Count - shownCount);
        AssignSubstituteIcons();
        if (includeNewIcons)
            AddNewTiles(GetIconsIntroducedAt(level));
    }

    /// <summary>Restores the icons of a saved level from the different types of tiles that are left on its board.</summary>
    public LevelIcons(IEnumerable<E_TileType> typesOnBoard)
    {
        _iconPool = [.. typesOnBoard];
        OriginalTileTypesUnused.AddRange(Enumerable.Range(1, (int)LastOriginalIcon).Select(icon => (E_TileType)icon).Except(_iconPool));
        AssignSubstituteIcons();
    }

    public IReadOnlyList<E_TileType> Icons => _iconPool;

    /// <summary>Original icons that don't appear in this level, and can still become substitutes for newer icons.</summary>
    public List<E_TileType> OriginalTileTypesUnused { get; } = [];

    /// <summary>
    /// Maps each newer icon in the level to its substitute: the original icon to show if the tileset has no picture of the newer one.
    /// </summary>
    public Dictionary<E_TileType, E_TileType> NewOriginalTilePairs { get; } = [];

    /// <summary>Returns how many icons a level can choose from. The number grows with the level.</summary>
    public static int GetIconPoolSize(int level, bool includeNewIcons) => level switch
    {
        <= 2 => 12,
        <= 4 => 14,
        <= 8 => 15,
        <= 12 => 16,
        <= 32 => 18,
        <= 60 => 20,
        _ when !includeNewIcons => 20,
        <= 100 => 22,
        <= 150 => 24,
        <= 210 => 26,
        <= 280 => 28,
        _ => 30,
    };

    /// <summary>Returns the triples to deal, the deepest first. Golden triples are last, so that they lie on top.</summary>
    public List<TripleSetupConfiguration> GetSymbolPairsToUse(int totalTiles, int goldenTriples)
    {
        var tripleCount = totalTiles / 3;
        // If there are more icons than triples, omit the first ones. The last icons may be new in this level, and have to appear.
        var icons = _iconPool.TakeLast(tripleCount).ToList();
        List<TripleSetupConfiguration> triples = [];
        for (var i = 0; i < tripleCount; i++)
        {
            var isGolden = i >= tripleCount - goldenTriples;
            var icon = isGolden ? E_TileType.golden_stone : icons[i % icons.Count];
            triples.Add(new TripleSetupConfiguration(icon, sequenceIndex: tripleCount - i));
        }
        return triples;
    }

    private static bool IsOriginalIcon(E_TileType icon) => icon <= LastOriginalIcon;

    /// <summary>Returns the icons that can first appear in this level. Leaves out the original icons.</summary>
    private static E_TileType[] GetIconsIntroducedAt(int level)
    {
        var poolSize = GetIconPoolSize(level, includeNewIcons: true);
        var previousPoolSize = GetIconPoolSize(level - 1, includeNewIcons: true);
        var addedIcons = Enumerable.Range(previousPoolSize + 1, poolSize - previousPoolSize).Select(icon => (E_TileType)icon);
        return [.. addedIcons.Where(icon => !IsOriginalIcon(icon))];
    }

    private void AssignSubstituteIcons()
    {
        foreach (var icon in _iconPool.Where(icon => icon is > LastOriginalIcon and <= E_TileType.star))
        {
            if (OriginalTileTypesUnused.Count == 0)
                return;
            NewOriginalTilePairs[icon] = OriginalTileTypesUnused[0];
            OriginalTileTypesUnused.RemoveAt(0);
        }
    }

    /// <summary>Moves the given icons to the end of the pool. For each of them that wasn't in the pool, removes another icon from the start.</summary>
    private void AddNewTiles(E_TileType[] icons)
    {
        foreach (var icon in icons)
        {
            var wasInPool = _iconPool.Remove(icon);
            var replacedIndex = _iconPool.FindIndex(other => !icons.Contains(other));
            if (!wasInPool && replacedIndex >= 0)
            {
                AssignSubstituteAfterReplacing(_iconPool[replacedIndex], icon);
                _iconPool.RemoveAt(replacedIndex);
            }
            _iconPool.Add(icon);
        }
    }

    /// <summary>Makes the replaced icon the substitute of the new one. If the replaced icon isn't an original one, the new one gets its substitute.</summary>
    private void AssignSubstituteAfterReplacing(E_TileType replacedIcon, E_TileType newIcon)
    {
        if (IsOriginalIcon(replacedIcon))
            NewOriginalTilePairs[newIcon] = replacedIcon;
        else if (NewOriginalTilePairs.Remove(replacedIcon, out var substitute))
            NewOriginalTilePairs[newIcon] = substitute;
    }
}
