namespace Morvane.Rules;

// Shuffles the tiles that are left on the board.
public sealed partial class Dealer
{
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

    /// <summary>Gives the tiles in the queue bar the new numbers of their triples. Triples without tiles on the board get the next free numbers.</summary>
    private void RenumberQueuedTiles(IEnumerable<int> queuedTiles, Dictionary<int, int> newSequenceIndexes)
    {
        foreach (var tile in queuedTiles)
        {
            var oldSequenceIndex = _board[tile].sequenceIndex;
            newSequenceIndexes.TryAdd(oldSequenceIndex, newSequenceIndexes.Count + 1);
            _board[tile].sequenceIndex = newSequenceIndexes[oldSequenceIndex];
        }
    }
}
