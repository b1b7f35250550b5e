namespace Morvane.Rules;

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
        var onBoard = new OrderedDictionary<int, ShuffleTrippleStatus>();
        for (var tile = 0; tile < _board.TileCount; tile++)
            if (_board.RemainingTiles.Contains(tile))
            {
                var (type, sequence) = _board[tile];
                onBoard[sequence] = onBoard.TryGetValue(sequence, out var known) ? known with { amount = known.amount + 1 } : new(type, 1);
            }

        List<int> order = [.. onBoard.Keys];
        _random.Shuffle(order);
        var splitCount = (int)MathF.Round(_difficulty.TriplesSplitted * initialTripleCount)
            - queuedTiles.Select(tile => _board[tile].sequenceIndex).Distinct().Count();
        var split = _random.PickDistinct(splitCount, 0, order.Count).ToHashSet();
        var newSequenceIndexes = new Dictionary<int, int>();
        foreach (var oldSequenceIndex in order)
        {
            var (type, iconCount) = onBoard[oldSequenceIndex];
            var newSequenceIndex = newSequenceIndexes[oldSequenceIndex] = newSequenceIndexes.Count + 1;
            if (split.Contains(newSequenceIndex - 1))
                DealTripleInTwoParts(new(type, newSequenceIndex), iconCount);
            else if (iconCount >= 3)
                DealWholeTriple(new(type, newSequenceIndex), false);
            else
                DealRemainingIcons(new(type, newSequenceIndex), iconCount);
            if (_random.Fraction >= 0.5f && _partlyDealtTriples.Count > 0)
                CompleteOldestTriple();
        }
        while (_partlyDealtTriples.Count > 0)
            CompleteOldestTriple();

        foreach (var tile in queuedTiles)
        {
            var oldSequenceIndex = _board[tile].sequenceIndex;
            if (!newSequenceIndexes.TryGetValue(oldSequenceIndex, out var newSequenceIndex))
                newSequenceIndex = newSequenceIndexes[oldSequenceIndex] = newSequenceIndexes.Count + 1;
            _board[tile].sequenceIndex = newSequenceIndex;
        }
    }

    /// <summary>Deals the one or two remaining icons of a triple. If there are two, the second tile may lie under the first.</summary>
    private void DealRemainingIcons(TripleSetupConfiguration triple, int iconCount)
    {
        if (iconCount == 1 || _random.Fraction >= 0.5f)
            DealIconsToAvailableTiles(iconCount, triple);
        else
            DealTripleWithOneIconBelow(1, triple);
    }
}
