namespace Morvane.Rules;

public sealed partial class Dealer
{
    /// <summary>
    /// Shuffles the board: deals the icons of the remaining tiles to these tiles again, in random order. The triples get new sequence indexes, but all
    /// tiles of a triple still share the same one, even if some of them are in the queue bar.
    /// </summary>
    /// <param name="queue">Indexes of the tiles in the queue bar. These tiles keep their icons.</param>
    /// <param name="initialTriples">Number of triples when the level was started or resumed.</param>
    public void Shuffle(IReadOnlyCollection<int> queue, int initialTriples)
    {
        var onBoard = new OrderedDictionary<int, ShuffleTrippleStatus>();
        for (var tile = 0; tile < _board.Count; tile++)
            if (_board.RemainingTiles.Contains(tile))
            {
                var (type, sequence) = _board[tile];
                onBoard[sequence] = onBoard.TryGetValue(sequence, out var known) ? known with { amount = known.amount + 1 } : new(type, 1);
            }

        List<int> order = [.. onBoard.Keys];
        _random.Shuffle(order);
        var splitCount = (int)MathF.Round(_difficulty.TriplesSplitted * initialTriples)
            - queue.Select(tile => _board[tile].sequenceIndex).Distinct().Count();
        var split = _random.PickDistinct(splitCount, 0, order.Count).ToHashSet();
        var renumbered = new Dictionary<int, int>();
        foreach (var old in order)
        {
            var (type, amount) = onBoard[old];
            var number = renumbered[old] = renumbered.Count + 1;
            if (split.Contains(number - 1))
                DealSplitTriple(new(type, number), amount);
            else if (amount >= 3)
                DealUnsplitTriple(new(type, number), false);
            else
                DealRemaining(new(type, number), amount);
            if (_random.Value >= 0.5f && _pendingTriples.Count > 0)
                CompleteOldestTriple();
        }
        while (_pendingTriples.Count > 0)
            CompleteOldestTriple();

        foreach (var tile in queue)
        {
            var old = _board[tile].sequenceIndex;
            if (!renumbered.TryGetValue(old, out var number))
                number = renumbered[old] = renumbered.Count + 1;
            _board[tile].sequenceIndex = number;
        }
    }

    /// <summary>Deals the one or two remaining icons of a triple. If there are two, the second tile may lie under the first.</summary>
    private void DealRemaining(TripleSetupConfiguration triple, int amount)
    {
        if (amount == 1 || _random.Value >= 0.5f)
            DealToAvailable(amount, triple);
        else
            DealWithOneBelow(1, triple);
    }
}
