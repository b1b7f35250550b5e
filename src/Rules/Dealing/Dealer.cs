using Morvane.Base;

namespace Morvane.Rules;

/// <summary>
/// Deals icons in triples to the tiles on a board, from the top down: a tile gets its icon after all tiles that cover it. So the player can pick the
/// tiles in the order in which they were dealt. The queue bar may still overflow, see <see cref="Making.FairDeal"/>.
/// </summary>
public sealed class Dealer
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

    /// <summary>Deals an icon to each tile on the board.</summary>
    /// <param name="triples">Triples to deal, the deepest first. Golden triples must be last, so that they get tiles at the top.</param>
    /// <param name="startWithFreeTriple">
    /// If true, all three tiles of the first triple that isn't golden are uncovered at the start, so that the player can pick them at once.
    /// </param>
    public void Deal(IReadOnlyList<TripleSetupConfiguration> triples, bool startWithFreeTriple = false)
    {
        var splitTripleCount = (int)MathF.Round(_difficulty.TriplesSplitted * triples.Count);
        var splitTriples = _random.PickDistinct(splitTripleCount, 0, triples.Count).ToHashSet();
        var candidatesForGolden = _availableTiles.ToList();
        var isFreeTripleDue = startWithFreeTriple;
        for (var i = triples.Count - 1; i >= 0; i--)
        {
            var triple = triples[i];
            if (triple.type == E_TileType.golden_stone)
                DealGoldenTriple(triple, candidatesForGolden);
            else if (isFreeTripleDue)
            {
                DealWholeTriple(triple, mustBeUncovered: true);
                isFreeTripleDue = false;
            }
            else if (splitTriples.Contains(i))
                DealTripleInTwoParts(triple, totalIconCount: 3);
            else
            {
                CompleteSomeTriples();
                DealWholeTriple(triple, mustBeUncovered: false);
            }
        }
        CompleteAllTriples();
    }

    /// <summary>
    /// Changes the icons of up to two random triples to <see cref="E_TileType.ai_art"/>. Excludes golden triples, the deepest triple, and triples
    /// with a tile under a question mark.
    /// </summary>
    public void AddArtTriples()
    {
        var triples = Enumerable.Range(0, _board.TileCount).GroupBy(tile => _board[tile]).ToList();
        var deepestSequenceIndex = triples.Max(triple => (int?)triple.Key.sequenceIndex);
        var candidates = triples.FindAll(CanBecomeArt);
        foreach (var chosen in _random.PickDistinct(2, 0, candidates.Count))
            foreach (var tile in candidates[chosen])
                _board[tile].type = E_TileType.ai_art;

        bool CanBecomeArt(IGrouping<TripleSetupConfiguration, int> triple)
        {
            var (type, sequenceIndex) = triple.Key;
            var isDealt = sequenceIndex > 0;
            return isDealt && sequenceIndex < deepestSequenceIndex && type != E_TileType.golden_stone && !triple.Any(TileHasQuestionMark);
        }
    }

    /// <summary>
    /// Deals a golden triple to tiles at the top of the board, where the player can see how lightning turns them golden at the start of the level.
    /// </summary>
    /// <param name="candidateTiles">
    /// Available tiles that can become golden. This method removes the chosen ones. If none are left, it adds tiles that have become available since.
    /// </param>
    private void DealGoldenTriple(TripleSetupConfiguration triple, List<int> candidateTiles)
    {
        for (var i = 0; i < 3 && _availableTiles.Count > 0; i++)
        {
            if (candidateTiles.Count == 0)
                candidateTiles.AddRange(_availableTiles.Where(tile => !TileHasQuestionMark(tile)));
            if (candidateTiles.Count == 0)
                candidateTiles.AddRange(_availableTiles);
            var candidateIndex = _random.Range(0, candidateTiles.Count);
            DealIcon(candidateTiles[candidateIndex], triple);
            candidateTiles.RemoveAt(candidateIndex);
        }
    }

    /// <summary>
    /// Redistributes the icons of the tiles on the board at random, and numbers the triples again. All tiles of a triple get the same new number, even if some
    /// of them are in the queue bar.
    /// </summary>
    /// <param name="queuedTiles">Indexes of the tiles in the queue bar. These tiles keep their icons.</param>
    /// <param name="initialTripleCount">Number of triples when the level was started or resumed.</param>
    public void Shuffle(IReadOnlyCollection<int> queuedTiles, int initialTripleCount)
    {
        var triplesOnBoard = CountIconsByTriple();
        List<int> order = [.. triplesOnBoard.Keys];
        _random.Shuffle(order);
        var queuedTripleCount = queuedTiles.Select(tile => _board[tile].sequenceIndex).Distinct().Count();
        var splitTripleCount = (int)MathF.Round(_difficulty.TriplesSplitted * initialTripleCount) - queuedTripleCount;
        var splitTriples = _random.PickDistinct(splitTripleCount, 0, order.Count).ToHashSet();

        var newSequenceIndexes = new Dictionary<int, int>();
        foreach (var (i, oldSequenceIndex) in order.Index())
        {
            var (type, iconCount) = triplesOnBoard[oldSequenceIndex];
            var triple = new TripleSetupConfiguration(type, sequenceIndex: i + 1);
            newSequenceIndexes.Add(oldSequenceIndex, triple.sequenceIndex);
            if (splitTriples.Contains(i))
                DealTripleInTwoParts(triple, iconCount);
            else if (iconCount >= 3)
                DealWholeTriple(triple, mustBeUncovered: false);
            else
                DealRemainingIcons(triple, iconCount);
            if (_random.Fraction >= 0.5f && _partlyDealtTriples.Count > 0)
                CompleteOldestTriple();
        }
        CompleteAllTriples();
        RenumberQueuedTiles(queuedTiles, newSequenceIndexes);
    }

    /// <summary>Returns the icon of each triple, and how many of its tiles are on the board, by the triple's number.</summary>
    private OrderedDictionary<int, ShuffleTrippleStatus> CountIconsByTriple()
    {
        OrderedDictionary<int, ShuffleTrippleStatus> triples = [];
        for (var tile = 0; tile < _board.TileCount; tile++)
        {
            if (!_board.RemainingTiles.Contains(tile))
                continue;
            var (type, sequenceIndex) = _board[tile];
            var triple = triples.GetValueOrDefault(sequenceIndex, new ShuffleTrippleStatus(type, amount: 0));
            triples[sequenceIndex] = triple with { amount = triple.amount + 1 };
        }
        return triples;
    }

    /// <summary>Deals the one or two remaining icons of a triple. If there are two, the second tile may lie under the first.</summary>
    private void DealRemainingIcons(TripleSetupConfiguration triple, int iconCount)
    {
        if (iconCount == 1 || _random.Fraction >= 0.5f)
            DealIconsToAvailableTiles(iconCount, triple);
        else
            DealTripleWithOneIconBelow(upperIconCount: 1, triple);
    }

    /// <summary>Updates the triple numbers of the tiles in the queue bar. Triples without tiles on the board get the next free numbers.</summary>
    private void RenumberQueuedTiles(IEnumerable<int> queuedTiles, Dictionary<int, int> newSequenceIndexes)
    {
        foreach (var tile in queuedTiles)
        {
            var oldSequenceIndex = _board[tile].sequenceIndex;
            newSequenceIndexes.TryAdd(oldSequenceIndex, newSequenceIndexes.Count + 1);
            _board[tile].sequenceIndex = newSequenceIndexes[oldSequenceIndex];
        }
    }

    // Steps of dealing and shuffling

    /// <summary>Deals one or two icons of a triple now, and the others later.</summary>
    private void DealTripleInTwoParts(TripleSetupConfiguration triple, int totalIconCount)
    {
        var prefersTwoIcons = _random.Fraction < _difficulty.ProbabilityToPlace2Tiles;
        var iconCount = prefersTwoIcons && totalIconCount >= 2 ? 2 : 1;
        DealIconsToAvailableTiles(iconCount, triple);
        if (totalIconCount > iconCount)
            _partlyDealtTriples.Enqueue(new HypotheticalQueueSetup(triple, totalIconCount - iconCount));
    }

    private void DealWholeTriple(TripleSetupConfiguration triple, bool mustBeUncovered)
    {
        var chance = _random.Fraction;
        if (mustBeUncovered || chance <= _difficulty.UpperLimitToChoose3Tiles)
            DealIconsToAvailableTiles(3, triple);
        else if (chance <= _difficulty.UpperLimitToChose2Tiles)
            DealTripleWithOneIconBelow(upperIconCount: 2, triple);
        else
            DealTripleWithTwoIconsBelow(triple);
    }

    /// <summary>
    /// Deals one or two icons of a triple, and then the last one to a tile that has become available as a result, i.e. that lies below them. If there is no
    /// such tile, the last icon goes to any available tile.
    /// </summary>
    /// <param name="upperIconCount">Number of icons to deal before the last one.</param>
    private void DealTripleWithOneIconBelow(int upperIconCount, TripleSetupConfiguration triple)
    {
        var tilesBelow = DealIconsToAvailableTiles(upperIconCount, triple);
        if (tilesBelow.Count > 0)
            DealIconToOneOf(tilesBelow, triple);
        else
            DealIconsToAvailableTiles(1, triple);
    }

    /// <summary>
    /// Deals one icon of a triple, and then the other two to tiles that have become available as a result, i.e. that lie below it. If there are fewer than two
    /// such tiles, the other icons go to any available tiles.
    /// </summary>
    private void DealTripleWithTwoIconsBelow(TripleSetupConfiguration triple)
    {
        var tilesBelow = DealIconsToAvailableTiles(1, triple);
        if (tilesBelow.Count >= 2)
        {
            DealIconToOneOf(tilesBelow, triple);
            DealIconToOneOf(tilesBelow, triple);
        }
        else if (_random.Fraction >= 0.75f)
        {
            // Dealt one by one, the last icon may lie below the second.
            DealIconsToAvailableTiles(1, triple);
            DealIconsToAvailableTiles(1, triple);
        }
        else
            DealIconsToAvailableTiles(2, triple);
    }

    /// <summary>Deals icons to random available tiles. Tiles that become available in the meantime are only used if there aren't enough others.</summary>
    /// <returns>The tiles that have become available, without those that already got one of the icons.</returns>
    private List<int> DealIconsToAvailableTiles(int iconCount, TripleSetupConfiguration triple)
    {
        // Newly available tiles are appended to the list, so the others stay at its start.
        var oldCount = _availableTiles.Count;
        while (iconCount > 0 && oldCount > 0)
        {
            DealIcon(_availableTiles[_random.Range(0, oldCount)], triple);
            iconCount--;
            oldCount--;
        }
        var newTiles = _availableTiles[oldCount..];
        if (iconCount > 0 && newTiles.Count > 0)
        {
            DealIconsToAvailableTiles(iconCount, triple);
            newTiles.RemoveAll(tile => !_undealtTiles.Contains(tile));
        }
        return newTiles;
    }

    /// <summary>Deals an icon to a random tile of the list, and removes the tile from the list.</summary>
    private void DealIconToOneOf(List<int> tiles, TripleSetupConfiguration triple)
    {
        var index = _random.Range(0, tiles.Count);
        DealIcon(tiles[index], triple);
        tiles.RemoveAt(index);
    }

    /// <summary>Completes a random number of the triples that are partly dealt. It may be none.</summary>
    private void CompleteSomeTriples()
    {
        while (_partlyDealtTriples.Count > 0 && _random.Fraction >= _difficulty.ChancesToPopTilesFromQueueBetweenIterations)
            CompleteOldestTriple();
    }

    private void CompleteAllTriples()
    {
        while (_partlyDealtTriples.Count > 0)
            CompleteOldestTriple();
    }

    private void CompleteOldestTriple()
    {
        var (triple, missingIconCount) = _partlyDealtTriples.Dequeue();
        for (var i = 0; i < missingIconCount && _availableTiles.Count > 0; i++)
            DealIcon(_availableTiles[_random.Range(0, _availableTiles.Count)], triple);
    }

    private void DealIcon(int tile, TripleSetupConfiguration triple)
    {
        if (!_availableTiles.Remove(tile))
            throw new InvalidOperationException($"Tile {tile} already has an icon, or lies under a tile without one.");
        _board[tile] = triple;
        _undealtTiles.Remove(tile, _availableTiles);
    }
}
