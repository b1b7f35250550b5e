namespace Morvane.Rules;

public sealed partial class Dealer
{
    /// <summary>
    /// Shuffles the board: deals the icons of the remaining tiles again, to the same places but in random order. The tiles of a triple keep a common
    /// sequence index, even if some of them are in the queue bar.
    /// </summary>
    /// <param name="queue">Indexes of the tiles in the queue bar. These tiles keep their icons, but get new sequence indexes.</param>
    /// <param name="triplesDealt">Number of triples at the start of the level.</param>
    public void Redeal(IReadOnlyCollection<int> queue, int triplesDealt)
    {
        var onBoard = new OrderedDictionary<int, ShuffleTrippleStatus>();
        for (var tile = 0; tile < _board.Count; tile++)
            if (_board.Pile.Has(tile))
            {
                var (type, sequence) = _board[tile];
                onBoard[sequence] = onBoard.TryGetValue(sequence, out var known) ? known with { amount = known.amount + 1 } : new(type, 1);
            }

        List<int> order = [.. onBoard.Keys];
        _random.Shuffle(order);
        var splits = (int)MathF.Round(_difficulty.TriplesSplitted * triplesDealt) - queue.Select(tile => _board[tile].sequenceIndex).Distinct().Count();
        var split = _random.Distinct(splits, 0, order.Count).ToHashSet();
        var renumbered = new Dictionary<int, int>();
        foreach (var old in order)
        {
            var (type, amount) = onBoard[old];
            var number = renumbered[old] = renumbered.Count + 1;
            if (split.Contains(number - 1))
                LayPart(new(type, number), amount);
            else if (amount >= 3)
                LayWhole(new(type, number), false);
            else
                LayRest(new(type, number), amount);
            if (_random.Value >= 0.5f && _pending.Count > 0)
                FinishOldest();
        }
        while (_pending.Count > 0)
            FinishOldest();

        foreach (var tile in queue)
        {
            var old = _board[tile].sequenceIndex;
            if (!renumbered.TryGetValue(old, out var number))
                number = renumbered[old] = renumbered.Count + 1;
            _board[tile].sequenceIndex = number;
        }
    }

    /// <summary>Deals the one or two remaining icons of a triple. If there are two, the second tile may lie under the first.</summary>
    private void LayRest(TripleSetupConfiguration triple, int amount)
    {
        if (amount == 1 || _random.Value >= 0.5f)
            LayTogether(amount, triple);
        else
            LayWithOneBehind(1, triple);
    }
}
