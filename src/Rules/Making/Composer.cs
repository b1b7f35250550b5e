using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Builds boards with an exact number of tiles from a picture. Layers below the picture, called grounds, are each half a tile larger than the layer
/// above. Smaller layers (see <see cref="Dress"/>) and single tiles (see <see cref="Ornaments"/>) lie on top of the picture. Each layer is offset by
/// half a tile, so that players can tell the layers apart.
/// </summary>
internal sealed class Composer
{
    private const int MostOrnaments = 8, MostStoreysOfDress = 3, FewestInHeap = 2, Choice = 6;

    /// <summary>
    /// The possible grounds (layers under the picture) are sorted by their look, the best first. This is the penalty for each step down the list.
    /// </summary>
    private const float FlawsOfGround = 0.3f;

    /// <summary>
    /// Most variations from number <see cref="LastDressed"/> on have a heap of tiles on the picture instead of a <see cref="Dress"/>. From
    /// <see cref="LastSymmetric"/> on, the heap can be asymmetric. Few pictures need so many variations.
    /// </summary>
    private const int LastDressed = 200, LastSymmetric = 400, MostVariations = 1000;

    private readonly Band _band;
    private readonly int _count;
    private readonly Storey _picture;
    private readonly bool _symmetric, _thin, _isles;

    /// <summary>
    /// Possible grounds under the picture, the best first. A ground consists of up to three layers, which are listed from the top down.
    /// </summary>
    private readonly Foundation[][] _usualGrounds;

    /// <summary>
    /// The usual grounds and many others. Only late variations use this list, for pictures that don't reach the required number of tiles otherwise.
    /// </summary>
    private readonly Lazy<Foundation[][]> _allGrounds;

    private Foundation[][] _grounds = [];
    private RandomSource _random = new(0);

    /// <summary>The first ornament is placed as far as possible from this position.</summary>
    private (int X, int Y) _far;

    public Composer(Silhouette picture, Band band, int count)
    {
        (_band, _count, _picture, _symmetric) = (band, count, picture.Tiles, picture.IsSymmetric);
        _thin = picture.IsThin;
        _isles = picture.IsIsles(count);
        var unseen = Foundation.Under(_picture);
        if (_isles)
        {
            _usualGrounds = [[], [unseen]];
            _allGrounds = new(_usualGrounds);
            return;
        }
        (int Columns, int Rows)[] rooms =
            [(band.Columns, band.Rows), (picture.Columns, picture.Rows), (picture.Columns, band.Rows), (band.Columns, picture.Rows)];
        Foundation[] grounds = [.. rooms.Select(room => Ground(_picture, room))];
        var ground = grounds[0];
        var wide = Ground(ground.All, rooms[0]);
        _usualGrounds =
        [
            [ground], [], [grounds[1]], [grounds[2]], [grounds[3]],
            // Two large layers make a thin picture hard to recognise, so prefer a hidden layer.
            .. (Foundation[][])(_thin ? [[unseen], [ground, Foundation.Under(ground.All)], [ground, wide]]
                : [[ground, wide], [unseen], [ground, Foundation.Under(ground.All)]]),
            [ground, wide, Foundation.Under(wide.All)],
        ];
        _allGrounds = new(() =>
        [
            .. _usualGrounds,
            .. from first in grounds
               from second in rooms.Select(room => Ground(first.All, room)).Append(Foundation.Under(first.All))
               select (Foundation[])[first, second],
        ]);
    }

    /// <summary>
    /// Creates a layer that is half a tile larger than the layer above. At the edges of the board there is no room for this, so the upper layer
    /// protrudes.
    /// </summary>
    private static Foundation Ground(Storey above, (int Columns, int Rows) room) => new(above.Halo(room.Columns, room.Rows), above);

    /// <summary>Returns all different boards for the picture, always in the same order.</summary>
    public IEnumerable<IReadOnlyList<Storey>> Compose()
    {
        List<IReadOnlyList<Storey>> known = [];
        for (var variation = 0; variation < MostVariations; variation++)
            if (Compose(variation) is { } board && !known.Exists(other => other.SequenceEqual(board)))
            {
                known.Add(board);
                yield return board;
            }
    }

    private IReadOnlyList<Storey>? Compose(int variation)
    {
        _random = new RandomSource(variation * 1000 + _count);
        _far = (_random.Range(-6, 1), _random.Range(-10, 11));
        _grounds = variation < LastDressed ? _usualGrounds : _allGrounds.Value;
        if (_thin && variation % 2 == 0 || variation >= LastDressed && variation % 4 > 0)
            return BuildCoated(variation);
        var dress = _isles && variation % 4 > 0 ? Dress.Bridges : Dress.All[(variation * 3 + _count / 3 + _picture.Count) % Dress.All.Count];
        var storeys = dress.Storeys(variation, _picture).TakeWhile(storey => storey.Count > 1).Take(MostStoreysOfDress).ToArray();
        return storeys.Length > 0 || dress == Dress.Plain ? Build(storeys) : null;
    }

    /// <param name="Ground">Index of the ground in the list of possible grounds.</param>
    /// <param name="Dress">Number of layers on top of the picture, without ornaments.</param>
    /// <param name="Missing">Number of tiles to leave out of the ground, in places that the layer above hides.</param>
    private readonly record struct Idea(int Ground, int Dress, int Ornaments, int Missing)
    {
        /// <summary>
        /// Penalty for the look of the board. The best boards have the first ground of the list, without gaps, and either no ornaments or several.
        /// </summary>
        public float Flaws => FlawsOfGround * Ground + (Ornaments == 1 ? 1 : 0) + (Missing > 0 ? 0.5f + 0.1f * Missing : 0);
    }

    private IReadOnlyList<Storey>? Build(Storey[] dress) => Clearest(
        Ideas([.. dress.Select(storey => storey.Count)]).OrderBy(idea => idea.Flaws + _random.Range(0, 3f)).Select(idea => Build(idea, dress)));

    /// <summary>
    /// Returns the first valid board with few completely covered tiles. If there is none among the first few valid boards, returns the one with the
    /// fewest.
    /// </summary>
    private IReadOnlyList<Storey>? Clearest(IEnumerable<IReadOnlyList<Storey>?> boards)
    {
        var (clearest, fewest) = ((IReadOnlyList<Storey>?)null, int.MaxValue);
        foreach (var board in boards.Where(IsSound).Take(Choice))
            if (Shapes.CountHidden(board!) is var hidden && hidden < fewest)
            {
                (clearest, fewest) = (board, hidden);
                if (hidden <= _count / 4)
                    break;
            }
        return clearest;
    }

    private IEnumerable<Idea> Ideas(int[] dress)
    {
        for (var ground = 0; ground < _grounds.Length; ground++)
            for (var height = Math.Min(1, dress.Length); height <= dress.Length; height++)
            {
                var rest = _count - _picture.Count - _grounds[ground].Sum(storey => storey.Count) - dress.Take(height).Sum();
                for (var ornaments = Math.Max(0, rest); ornaments <= MostOrnaments && CanMiss(ground, ornaments - rest); ornaments++)
                    yield return new Idea(ground, height, ornaments, ornaments - rest);
            }
    }

    private bool CanMiss(int ground, int tiles) => tiles == 0 || tiles <= _grounds[ground].Sum(storey => storey.Spare);

    private List<Storey>? Build(Idea idea, Storey[] dress)
    {
        var board = Lay(idea.Ground, idea.Missing);
        board.AddRange(dress.Take(idea.Dress));
        if (idea.Ornaments == 0)
            return board;
        if (Ornaments.On(board[^1], Storey.Empty, idea.Ornaments, _symmetric, _far) is { } above)
            board.Add(above);
        else if (idea.Dress > 0 && Ornaments.On(_picture, board[^idea.Dress], idea.Ornaments, _symmetric, _far) is { } beside)
            board[^idea.Dress] |= beside;
        else
            return null;
        return board;
    }

    /// <summary>Returns the layers of the ground, with the picture on top.</summary>
    private List<Storey> Lay(int ground, int missing)
    {
        List<Storey> board = [_picture];
        foreach (var storey in _grounds[ground])
        {
            var gaps = Math.Min(missing, storey.Spare);
            board.Insert(0, storey.Without(gaps));
            missing -= gaps;
        }
        return board;
    }

    /// <summary>
    /// Builds a board with a heap of tiles on the picture instead of a <see cref="Dress"/>. If there are too many tiles for a heap, complete layers
    /// are added between the picture and the heap.
    /// </summary>
    private IReadOnlyList<Storey>? BuildCoated(int variation)
    {
        var symmetric = _symmetric && variation < LastSymmetric;
        int[] grounds = [.. Enumerable.Range(0, _grounds.Length).OrderBy(ground => FlawsOfGround * ground + _random.Range(0, 3f))];
        var coat = _picture.Coat(variation % 4 < 2);
        // Also try one more gap in the ground. This adds a tile to the heap, which can be necessary to make the heap symmetric.
        int[] gapsBelow = variation < LastDressed ? [0, 1] : [_random.Range(0, 9), _random.Range(0, 9)];
        return Clearest(
            from ground in grounds
            from ornaments in (int[])[2, 0, 3, 1, 4]
            from gaps in gapsBelow
            select BuildCoated(ground, gaps, coat, ornaments, symmetric));
    }

    private List<Storey>? BuildCoated(int ground, int gaps, Storey room, int ornaments, bool symmetric)
    {
        var rest = _count - _picture.Count - _grounds[ground].Sum(storey => storey.Count) - ornaments;
        var missing = Math.Max(0, FewestInHeap - rest) + gaps;
        if (!CanMiss(ground, missing))
            return null;
        var board = Lay(ground, missing);
        rest += missing;
        for (; rest > room.Count && !room.IsEmpty; room = room.Coat())
        {
            board.Add(room);
            rest -= room.Count;
        }
        if (rest > 0)
        {
            if (Ornaments.Heap(room, rest, symmetric, (Ornaments.Heart)_random.Range(0, 5)) is not { } heap)
                return null;
            board.Add(heap);
        }
        if (ornaments > 0)
        {
            if (Ornaments.On(board[^1], Storey.Empty, ornaments, symmetric, _far) is not { } jewels)
                return null;
            board.Add(jewels);
        }
        return board;
    }

    private bool IsSound(IReadOnlyList<Storey>? board) =>
        board is not null && board.Count >= _band.FewestLayers && board.Count <= _band.MostLayers
        && Shapes.CountFree(board) >= LevelLint.FewestFree(_count) && Shapes.CountVeiled(board) <= LevelLint.MostVeiled(_count)
        && _count <= LevelLint.MostTilesOnAPlace * board.Aggregate((a, b) => a | b).Room;
}
