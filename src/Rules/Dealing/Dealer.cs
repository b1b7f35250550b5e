using Morvane.Base;

namespace Morvane.Rules;

/// <summary>
/// Deals icons in triples to the tiles on a board, from the top down: a tile gets its icon after all tiles that cover it. So the board can be
/// cleared by taking the tiles in the order in which they were dealt.
/// </summary>
public sealed partial class Dealer
{
    private readonly Board _board;
    private readonly DifficultySetting _difficulty;
    private readonly RandomSource _random;

    /// <summary>Tiles that have no icon yet.</summary>
    private readonly Pile _blank;

    /// <summary>Tiles that can get an icon next, because all tiles that cover them have one. Tiles that become available are appended.</summary>
    private readonly List<int> _open = [];
    /// <summary>Triples of which one or two icons are dealt later.</summary>
    private readonly Queue<HypotheticalQueueSetup> _pending = [];

    public Dealer(Board board, DifficultySetting difficulty, RandomSource random)
    {
        (_board, _difficulty, _random) = (board, difficulty, random);
        _blank = new Pile(board.Pile);
        _blank.AddFreeTo(_open);
    }

    /// <summary>
    /// Whether a tile hides its icon under a question mark. Such a tile never gets an art icon. It gets a golden icon only if it is uncovered at the
    /// start, or if no other tile is available.
    /// </summary>
    public Func<int, bool> IsQuestionMark { private get; init; } = _ => false;

    /// <param name="triples">Triples to deal, the deepest first.</param>
    /// <param name="beginWhole">
    /// If true, all three tiles of the first triple that isn't golden are uncovered at the start, so that the player can match them at once.
    /// </param>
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

    /// <summary>
    /// Changes the icons of up to two random triples to <see cref="E_TileType.ai_art"/>. Excludes golden triples, the deepest triple, and triples
    /// with a tile under a question mark.
    /// </summary>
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

    /// <summary>
    /// Deals a golden triple to tiles at the top of the board, where the player can see how lightning turns them golden at the start of the level.
    /// </summary>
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

    /// <summary>Deals one or two icons of a triple. The others are dealt later.</summary>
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

    /// <summary>
    /// Deals icons to available tiles, and one more icon to a tile that becomes available as a result. If there is none, deals the last icon to any
    /// available tile.
    /// </summary>
    private void LayWithOneBehind(int amount, TripleSetupConfiguration triple)
    {
        var (from, count) = LayTogether(amount, triple);
        if (count > 0)
            Lay(_random.Range(from, from + count), triple);
        else
            LayTogether(1, triple);
    }

    /// <summary>
    /// Deals icons to tiles that are available now. Uses tiles that become available meanwhile only if there aren't enough others.
    /// </summary>
    /// <returns>Range of the tiles in <see cref="_open"/> that have become available.</returns>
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
