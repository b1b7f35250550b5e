using Morvane.Base;

namespace Morvane.Rules;

/// <summary>
/// Deals triples onto the tiles that lie on a board, from the top down: a tile gets its icon when all that cover it have theirs.
/// Who takes the tiles in the order of dealing finds each of them free.
/// </summary>
public sealed partial class Dealer
{
    private readonly Board _board;
    private readonly DifficultySetting _difficulty;
    private readonly RandomSource _random;

    /// <summary>The tiles that have no icon yet.</summary>
    private readonly Pile _blank;

    /// <summary>Those of them that nothing blank covers. Tiles that are laid open go to the end.</summary>
    private readonly List<int> _open = [];
    private readonly Queue<HypotheticalQueueSetup> _pending = [];

    public Dealer(Board board, DifficultySetting difficulty, RandomSource random)
    {
        (_board, _difficulty, _random) = (board, difficulty, random);
        _blank = new Pile(board.Pile);
        _blank.AddFreeTo(_open);
    }

    /// <summary>Tiles that hide their icon. Golden tiles keep away from them, as far as they can.</summary>
    public Func<int, bool> IsQuestionMark { private get; init; } = _ => false;

    /// <param name="triples">The deepest first.</param>
    /// <param name="beginWhole">Lays the first triple out whole and open.</param>
    public void Deal(IReadOnlyList<TripleSetupConfiguration> triples, bool beginWhole = false)
    {
        var split = new bool[triples.Count];
        foreach (var index in _random.Distinct((int)MathF.Round(_difficulty.TriplesSplitted * triples.Count), 0, triples.Count))
            split[index] = true;
        var golden = _open.ToList();
        for (var i = triples.Count - 1; i >= 0; i--)
            if (triples[i].type == E_TileType.golden_stone)
                LayGolden(triples[i], golden);
            else if (split[i] && !beginWhole)
                LayPart(triples[i], 3);
            else
            {
                while (!beginWhole && _pending.Count > 0 && _random.Value >= _difficulty.ChancesToPopTilesFromQueueBetweenIterations)
                    FinishOldest();
                LayWhole(triples[i], beginWhole);
                beginWhole = false;
            }
        while (_pending.Count > 0)
            FinishOldest();
    }

    /// <summary>Turns up to two triples into art: neither golden ones, nor the deepest, nor any with a question mark.</summary>
    public void DealArt()
    {
        var triples = Enumerable.Range(0, _board.Count).GroupBy(tile => _board[tile]).ToList();
        var deepest = triples.Max(triple => (int?)triple.Key.sequenceIndex);
        var eligible = triples.FindAll(triple =>
            triple.Key.sequenceIndex > 0 && triple.Key.sequenceIndex < deepest && triple.Key.type != E_TileType.golden_stone && !triple.Any(IsQuestionMark));
        foreach (var chosen in _random.Distinct(2, 0, eligible.Count))
            foreach (var tile in eligible[chosen])
                _board[tile].type = E_TileType.ai_art;
    }

    /// <summary>Golden tiles lie on top, where the thunders of the start can strike them.</summary>
    private void LayGolden(TripleSetupConfiguration triple, List<int> places)
    {
        for (var i = 0; i < 3 && _open.Count > 0; i++)
        {
            if (places.Count == 0)
                places.AddRange(_open.Where(tile => !IsQuestionMark(tile)));
            if (places.Count == 0)
                places.AddRange(_open);
            var at = _random.Range(0, places.Count);
            Lay(_open.IndexOf(places[at]), triple);
            places.RemoveAt(at);
        }
    }

    /// <summary>Lays out one or two of some tiles that belong together, and keeps the rest for later.</summary>
    private void LayPart(TripleSetupConfiguration triple, int amount)
    {
        var now = _random.Value < _difficulty.ProbabilityToPlace2Tiles && amount >= 2 ? 2 : 1;
        LayTogether(now, triple);
        if (amount > now)
            _pending.Enqueue(new(triple, amount - now));
    }

    private void LayWhole(TripleSetupConfiguration triple, bool open)
    {
        var chance = _random.Value;
        if (open || chance <= _difficulty.UpperLimitToChoose3Tiles)
            LayTogether(3, triple);
        else if (chance <= _difficulty.UpperLimitToChose2Tiles)
            LayWithOneBehind(2, triple);
        else
        {
            var (from, count) = LayTogether(1, triple);
            if (count >= 2)
            {
                Lay(_random.Range(from, from + count), triple);
                Lay(_random.Range(from, from + count - 1), triple);
            }
            else if (_random.Value >= 0.75f)
            {
                LayTogether(1, triple);
                LayTogether(1, triple);
            }
            else
                LayTogether(2, triple);
        }
    }

    /// <summary>Lays tiles together and one more on what they lay open, or anywhere if that is nothing.</summary>
    private void LayWithOneBehind(int amount, TripleSetupConfiguration triple)
    {
        var (from, count) = LayTogether(amount, triple);
        if (count > 0)
            Lay(_random.Range(from, from + count), triple);
        else
            LayTogether(1, triple);
    }

    /// <summary>Lays tiles where it is open now; only when that is not enough, also on what they lay open.</summary>
    /// <returns>Where in the open tiles those begin that lay right behind, and how many they are.</returns>
    private (int From, int Count) LayTogether(int amount, TripleSetupConfiguration triple)
    {
        var open = _open.Count;
        for (; amount > 0 && open > 0; amount--, open--)
            Lay(_random.Range(0, open), triple);
        var behind = _open.Count - open;
        if (amount > 0 && behind > 0)
        {
            LayTogether(amount, triple);
            behind = Math.Max(0, behind - amount);
        }
        return (open, behind);
    }

    private void FinishOldest()
    {
        var (triple, amount) = _pending.Dequeue();
        for (; amount > 0 && _open.Count > 0; amount--)
            Lay(_random.Range(0, _open.Count), triple);
    }

    private void Lay(int openIndex, TripleSetupConfiguration triple)
    {
        var tile = _open[openIndex];
        _open.RemoveAt(openIndex);
        _board[tile] = triple;
        _blank.Take(tile, _open);
    }
}
