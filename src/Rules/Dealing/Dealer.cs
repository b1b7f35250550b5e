using Morvane.Base;

namespace Morvane.Rules;

/// <summary>
/// Deals icons in triples to the tiles on a board, from the top down: a tile gets its icon after all tiles that cover it. So the player can take the
/// tiles in the order in which they were dealt. The queue bar may still overflow, see <see cref="Making.FairDeal"/>.
/// </summary>
public sealed partial class Dealer
{
    private readonly Board _board;
    private readonly DifficultySetting _difficulty;
    private readonly RandomSource _random;

    /// <summary>Tiles that have no icon yet.</summary>
    private readonly RemainingTiles _undealtTiles;

    /// <summary>Tiles that can get an icon next, because all tiles that cover them have one. Newly available tiles are appended.</summary>
    private readonly List<int> _availableTiles = [];

    /// <summary>Triples of which one or two icons are still to be dealt.</summary>
    private readonly Queue<HypotheticalQueueSetup> _partlyDealtTriples = [];

    public Dealer(Board board, DifficultySetting difficulty, RandomSource random)
    {
        _board = board;
        _difficulty = difficulty;
        _random = random;
        _undealtTiles = new RemainingTiles(board.RemainingTiles);
        _undealtTiles.AddFreeTilesTo(_availableTiles);
    }

    /// <summary>
    /// Returns whether a tile hides its icon under a question mark. Such a tile never gets the icon <see cref="E_TileType.ai_art"/>. It only becomes golden if
    /// it is uncovered at the start, or if all available tiles have question marks. Ignored by <see cref="Shuffle"/>.
    /// </summary>
    public Func<int, bool> TileHasQuestionMark { private get; init; } = _ => false;

    /// <param name="triples">Triples to deal, the deepest first.</param>
    /// <param name="startWithFreeTriple">
    /// If true, all three tiles of the first triple that isn't golden are uncovered at the start, so that the player can match them at once.
    /// </param>
    public void Deal(IReadOnlyList<TripleSetupConfiguration> triples, bool startWithFreeTriple = false)
    {
        var split = new bool[triples.Count];
        foreach (var index in _random.PickDistinct((int)MathF.Round(_difficulty.TriplesSplitted * triples.Count), 0, triples.Count))
            split[index] = true;
        var golden = _availableTiles.ToList();
        for (var i = triples.Count - 1; i >= 0; i--)
            if (triples[i].type == E_TileType.golden_stone)
                DealGoldenTriple(triples[i], golden);
            else if (split[i] && !startWithFreeTriple)
                DealTripleInTwoParts(triples[i], 3);
            else
            {
                while (!startWithFreeTriple && _partlyDealtTriples.Count > 0 && _random.Fraction >= _difficulty.ChancesToPopTilesFromQueueBetweenIterations)
                    CompleteOldestTriple();
                DealWholeTriple(triples[i], startWithFreeTriple);
                startWithFreeTriple = false;
            }
        while (_partlyDealtTriples.Count > 0)
            CompleteOldestTriple();
    }

    /// <summary>
    /// Changes the icons of up to two random triples to <see cref="E_TileType.ai_art"/>. Excludes golden triples, the deepest triple, and triples
    /// with a tile under a question mark.
    /// </summary>
    public void AddArtTriples()
    {
        var triples = Enumerable.Range(0, _board.TileCount).GroupBy(tile => _board[tile]).ToList();
        var deepest = triples.Max(triple => (int?)triple.Key.sequenceIndex);
        var eligible = triples.FindAll(triple =>
            triple.Key.sequenceIndex > 0 && triple.Key.sequenceIndex < deepest
            && triple.Key.type != E_TileType.golden_stone && !triple.Any(TileHasQuestionMark));
        foreach (var chosen in _random.PickDistinct(2, 0, eligible.Count))
            foreach (var tile in eligible[chosen])
                _board[tile].type = E_TileType.ai_art;
    }

    /// <summary>
    /// Deals a golden triple to tiles at the top of the board, where the player can see how lightning turns them golden at the start of the level.
    /// </summary>
    private void DealGoldenTriple(TripleSetupConfiguration triple, List<int> candidateTiles)
    {
        for (var i = 0; i < 3 && _availableTiles.Count > 0; i++)
        {
            if (candidateTiles.Count == 0)
                candidateTiles.AddRange(_availableTiles.Where(tile => !TileHasQuestionMark(tile)));
            if (candidateTiles.Count == 0)
                candidateTiles.AddRange(_availableTiles);
            var at = _random.Range(0, candidateTiles.Count);
            DealIcon(_availableTiles.IndexOf(candidateTiles[at]), triple);
            candidateTiles.RemoveAt(at);
        }
    }

    /// <summary>Deals one or two icons of a triple now, and the others later.</summary>
    private void DealTripleInTwoParts(TripleSetupConfiguration triple, int totalIconCount)
    {
        var now = _random.Fraction < _difficulty.ProbabilityToPlace2Tiles && totalIconCount >= 2 ? 2 : 1;
        DealIconsToAvailableTiles(now, triple);
        if (totalIconCount > now)
            _partlyDealtTriples.Enqueue(new(triple, totalIconCount - now));
    }

    private void DealWholeTriple(TripleSetupConfiguration triple, bool mustBeUncovered)
    {
        var chance = _random.Fraction;
        if (mustBeUncovered || chance <= _difficulty.UpperLimitToChoose3Tiles)
            DealIconsToAvailableTiles(3, triple);
        else if (chance <= _difficulty.UpperLimitToChose2Tiles)
            DealTripleWithOneIconBelow(2, triple);
        else
        {
            var (from, count) = DealIconsToAvailableTiles(1, triple);
            if (count >= 2)
            {
                DealIcon(_random.Range(from, from + count), triple);
                DealIcon(_random.Range(from, from + count - 1), triple);
            }
            else if (_random.Fraction >= 0.75f)
            {
                DealIconsToAvailableTiles(1, triple);
                DealIconsToAvailableTiles(1, triple);
            }
            else
                DealIconsToAvailableTiles(2, triple);
        }
    }

    /// <summary>
    /// Deals one or two icons of a triple, and then the last one to a tile that has become available as a result, i.e. that lies below them. If there is no
    /// such tile, the last icon goes to any available tile.
    /// </summary>
    /// <param name="upperIconCount">Number of icons to deal before the last one.</param>
    private void DealTripleWithOneIconBelow(int upperIconCount, TripleSetupConfiguration triple)
    {
        var (from, count) = DealIconsToAvailableTiles(upperIconCount, triple);
        if (count > 0)
            DealIcon(_random.Range(from, from + count), triple);
        else
            DealIconsToAvailableTiles(1, triple);
    }

    /// <summary>Deals icons to random available tiles. Tiles that become available in the meantime are only used if there aren't enough others.</summary>
    /// <returns>Range of <see cref="_availableTiles"/> with the tiles that have become available.</returns>
    private (int FirstNewlyAvailableIndex, int NewlyAvailableCount) DealIconsToAvailableTiles(int iconCount, TripleSetupConfiguration triple)
    {
        var remainingCount = _availableTiles.Count;
        for (; iconCount > 0 && remainingCount > 0; iconCount--, remainingCount--)
            DealIcon(_random.Range(0, remainingCount), triple);
        var newCount = _availableTiles.Count - remainingCount;
        if (iconCount > 0 && newCount > 0)
        {
            DealIconsToAvailableTiles(iconCount, triple);
            newCount = Math.Max(0, newCount - iconCount);
        }
        return (remainingCount, newCount);
    }

    private void CompleteOldestTriple()
    {
        var (triple, iconCount) = _partlyDealtTriples.Dequeue();
        for (; iconCount > 0 && _availableTiles.Count > 0; iconCount--)
            DealIcon(_random.Range(0, _availableTiles.Count), triple);
    }

    private void DealIcon(int indexInAvailableTiles, TripleSetupConfiguration triple)
    {
        var tile = _availableTiles[indexInAvailableTiles];
        _availableTiles.RemoveAt(indexInAvailableTiles);
        _board[tile] = triple;
        _undealtTiles.Remove(tile, _availableTiles);
    }
}
