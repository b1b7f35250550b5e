using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Plays a dealt board once, as a careful person does: knows only the faces that show, looks for the triple that is cheapest to
/// complete, and never takes anything back.
/// </summary>
public sealed class CarefulPlayer
{
    private const int Types = (int)E_TileType.ai_art + 1;

    private readonly Board _board;
    private readonly Pile _pile;
    private readonly RandomSource _random;

    /// <summary>For each type how many tiles wait in the queue, and which ones it could go for.</summary>
    private readonly int[] _waiting = new int[Types];
    private readonly List<int>[] _inReach = [.. Enumerable.Range(0, Types).Select(_ => new List<int>())];
    private readonly List<int> _path = [], _bestPath = [];

    /// <summary>For each tile the last plan that it was a part of.</summary>
    private readonly int[] _plans;
    private int _plan;

    public CarefulPlayer(Board board, RandomSource random)
    {
        (_board, _random) = (board, random);
        _pile = new Pile(board.Pile);
        _plans = new int[board.Count];
    }

    /// <summary>How many tiles it is ready to lift for one that it sees below them.</summary>
    public int Depth { get; init; } = 1;

    /// <summary>Tiles in the queue now.</summary>
    public int Queue { get; private set; }

    /// <summary>How many more the queue could have held at its fullest moment.</summary>
    public int Reserve { get; private set; } = TileQueue.Slots - 1;
    public int Left => _pile.Count;
    public bool HasLost => Queue >= TileQueue.Slots;

    public int CountFree()
    {
        var free = 0;
        for (var tile = 0; tile < _board.Count; tile++)
            free += _pile.IsFree(tile) ? 1 : 0;
        return free;
    }

    /// <summary>Goes on until the board is cleared, or the queue full.</summary>
    /// <returns>True if it was cleared.</returns>
    public bool Play()
    {
        while (Left > 0 && !HasLost)
            Pick();
        return !HasLost;
    }

    /// <summary>Takes one tile.</summary>
    /// <returns>Which one.</returns>
    public int Pick()
    {
        var tile = Choose();
        var type = (int)_board[tile].type;
        _pile.Take(tile);
        Queue++;
        if (++_waiting[type] == 3)
        {
            _waiting[type] = 0;
            Queue -= 3;
        }
        Reserve = Math.Min(Reserve, TileQueue.Slots - 1 - Queue);
        return tile;
    }

    private int Choose()
    {
        LookAround();
        var best = float.MaxValue;
        for (var type = 1; type < Types; type++)
            if (_inReach[type].Count + _waiting[type] >= 3 && FindTriple(type) is { } cost && cost < best)
            {
                best = cost;
                _bestPath.Clear();
                _bestPath.AddRange(_path);
            }
        return best < float.MaxValue ? _bestPath[0] : ChooseBlindly();
    }

    private void LookAround()
    {
        _plan++;
        foreach (var tiles in _inReach)
            tiles.Clear();
        for (var tile = 0; tile < _board.Count; tile++)
            if (_pile.IsFree(tile) || Depth > 0 && _pile.Has(tile) && !_pile.IsHidden(tile) && CountAbove(tile) <= Depth)
                _inReach[(int)_board[tile].type].Add(tile);
    }

    /// <summary>What it takes to complete a triple; none if the queue can't hold it. The path begins with a free tile.</summary>
    private float? FindTriple(int type)
    {
        _path.Clear();
        _plan++;
        var queue = Queue;
        var cost = _random.Value;
        for (var missing = 3 - _waiting[type]; missing > 0;)
        {
            var (nearest, fewest) = (-1, int.MaxValue);
            foreach (var tile in _inReach[type])
                if (_plans[tile] != _plan && CountAbove(tile) is var above && above < fewest)
                    (nearest, fewest) = (tile, above);
            if (nearest < 0)
                return null;
            var from = _path.Count;
            Dig(nearest);
            for (; from < _path.Count; from++)
            {
                var other = (int)_board[_path[from]].type;
                missing -= other == type ? 1 : 0;
                cost += other == type ? 1 : _waiting[other] > 0 ? 2 : 3;
                queue++;
            }
        }
        return queue > TileQueue.Slots ? null : cost;
    }

    private int CountAbove(int tile)
    {
        var above = 0;
        for (var quarter = tile * 4; !_pile.IsFree(tile) && quarter < tile * 4 + 4; quarter++)
            for (var next = _board.Plan.Above(quarter); next >= 0; next = _board.Plan.Above(next))
                if (_pile.Has(next >> 2) && _plans[next >> 2] != _plan)
                    above++;
        return above;
    }

    /// <summary>Adds a tile to the path, behind all that lie on it.</summary>
    private void Dig(int tile)
    {
        if (_plans[tile] == _plan || !_pile.Has(tile))
            return;
        _plans[tile] = _plan;
        for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
            for (var next = _board.Plan.Above(quarter); next >= 0; next = _board.Plan.Above(next))
                Dig(next >> 2);
        _path.Add(tile);
    }

    /// <summary>No triple is in sight: takes what lies on most others, and rather of a type that waits already.</summary>
    private int ChooseBlindly()
    {
        var (best, most) = (-1, float.MinValue);
        for (var tile = 0; tile < _board.Count; tile++)
        {
            if (!_pile.IsFree(tile))
                continue;
            var worth = 3 * _waiting[(int)_board[tile].type] + _random.Value;
            for (var quarter = tile * 4; quarter < tile * 4 + 4; quarter++)
                worth += _board.Plan.Below(quarter) >= 0 ? 1 : 0;
            if (worth > most)
                (best, most) = (tile, worth);
        }
        return best;
    }
}
