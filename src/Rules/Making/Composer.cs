using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Builds a picture into boards of exactly so many tiles. What a player sees is chosen first: a ground, the picture, its dress
/// and a few ornaments. Then tiles are hidden below until the number is right.
/// </summary>
internal sealed class Composer
{
    private const int MostOrnaments = 8, MostStoreysOfDress = 3, FewestForDress = 10;

    /// <summary>Many more than any picture needs. Few have to come to those that are not dressed, or lopsided.</summary>
    private const int LastDressed = 200, LastSymmetric = 400, MostVariations = 600;

    private readonly Band _band;
    private readonly int _count;
    private readonly Storey _picture, _ground, _wideGround;
    private readonly bool _symmetric, _thin, _isles;

    /// <summary>What can hide under the picture, under its ground, and under the ground of that.</summary>
    private readonly Foundation[] _foundations;

    private RandomSource _random = new(0);

    /// <summary>The ornaments begin far from here.</summary>
    private (int X, int Y) _far;

    public Composer(Silhouette picture, Band band, int count)
    {
        (_band, _count, _picture, _symmetric) = (band, count, picture.Tiles, picture.IsSymmetric);
        _isles = picture.IsIsles;
        _thin = _picture.Inset().Count < FewestForDress;
        _ground = _picture.Halo(_band.Columns, _band.Rows);
        _wideGround = _ground.Halo(_band.Columns, _band.Rows);
        _foundations = [new(_picture), new(_ground), new(_wideGround)];
    }

    /// <summary>All boards that the picture can become, each another, always in the same order.</summary>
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
        if (_thin && variation % 2 == 0 || variation >= LastDressed)
            return BuildCoated(variation);
        var dress = _isles && variation % 4 > 0 ? Dress.Bridges : Dress.All[(variation * 3 + _count / 3 + _picture.Count) % Dress.All.Count];
        var storeys = dress.Storeys(variation, _picture).TakeWhile(storey => storey.Count > 1).Take(MostStoreysOfDress).ToArray();
        return storeys.Length > 0 || dress == Dress.Plain ? Build(storeys) : null;
    }

    /// <param name="Ground">How many storeys of ground lie under the picture, each half a tile larger.</param>
    /// <param name="Dress">How many storeys lie on it.</param>
    /// <param name="PictureTwice">It lies on another that is exactly alike.</param>
    /// <param name="GroundTwice">The same for the ground.</param>
    /// <param name="Hidden">How many more tiles lie unseen below everything.</param>
    private readonly record struct Idea(int Ground, int Dress, int Ornaments, bool PictureTwice, bool GroundTwice, int Hidden)
    {
        /// <summary>How far it is from the best of looks: a picture on one ground, with nothing unseen, and never a single ornament.</summary>
        public int Flaws =>
            (Ground > 1 ? 3 : 0) + (Ornaments == 1 ? 1 : 0) + (Hidden > 0 ? 1 : 0) + (GroundTwice ? 1 : 0)
            // Without a ground this is a tower, dull to look at and hard to play.
            + (PictureTwice ? Ground == 0 && Hidden > 0 ? 4 : 1 : 0);
    }

    private IReadOnlyList<Storey>? Build(Storey[] dress) =>
        Ideas([.. dress.Select(storey => storey.Count)]).OrderBy(idea => idea.Flaws + _random.Range(0, 3f)).Select(idea => Build(idea, dress)).FirstOrDefault(IsSound);

    private IEnumerable<Idea> Ideas(int[] dress)
    {
        int[] grounds = [0, _ground.Count, _ground.Count + _wideGround.Count];
        for (var ground = 0; ground < (_isles ? 1 : grounds.Length); ground++)
            for (var height = Math.Min(1, dress.Length); height <= dress.Length; height++)
                for (var twins = 0; twins < (ground > 0 ? 4 : 2); twins++)
                {
                    var (pictureTwice, groundTwice) = (twins % 2, twins / 2);
                    var rest = _count - grounds[ground] - groundTwice * _ground.Count - (1 + pictureTwice) * _picture.Count - dress.Take(height).Sum();
                    for (var ornaments = 0; ornaments <= Math.Min(rest, MostOrnaments); ornaments++)
                    {
                        var hidden = rest - ornaments;
                        if (hidden == 0 || _foundations[ground].CanHave(hidden))
                            yield return new Idea(ground, height, ornaments, pictureTwice > 0, groundTwice > 0, hidden);
                    }
                }
    }

    private List<Storey>? Build(Idea idea, Storey[] dress)
    {
        List<Storey> board = [];
        if (idea.Hidden > 0)
            board.Add(_foundations[idea.Ground].Of(idea.Hidden));
        if (idea.Ground > 1)
            board.Add(_wideGround);
        if (idea.Ground > 0)
            board.AddRange(Enumerable.Repeat(_ground, idea.GroundTwice ? 2 : 1));
        board.AddRange(Enumerable.Repeat(_picture, idea.PictureTwice ? 2 : 1));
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

    /// <summary>In place of a dress, a part of the picture is laid out twice.</summary>
    private IReadOnlyList<Storey>? BuildCoated(int variation)
    {
        var symmetric = _symmetric && variation < LastSymmetric;
        Storey[][] bases = [[], [_ground], [_picture], [_ground, _picture], [_ground, _ground], [_wideGround, _ground], [_ground, _ground, _picture]];
        if (_isles)
            bases = [[], [_picture]];
        if (variation >= LastDressed)
            bases = [.. bases, [_picture, _picture]];
        _random.Shuffle(bases);
        return (
            from below in bases
            from ornaments in (int[])[2, 0, 3, 1, 4]
            select BuildCoated(below, ornaments, symmetric)).FirstOrDefault(IsSound);
    }

    private List<Storey>? BuildCoated(Storey[] below, int ornaments, bool symmetric)
    {
        var rest = _count - _picture.Count - below.Sum(storey => storey.Count) - ornaments;
        if (rest < 2 || Ornaments.Heap(_picture, rest, symmetric, (Ornaments.Heart)_random.Range(0, 5)) is not { } coat)
            return null;
        List<Storey> board = [.. below, _picture, coat];
        if (ornaments > 0)
        {
            if (Ornaments.On(coat, Storey.Empty, ornaments, symmetric, _far) is not { } jewels)
                return null;
            board.Add(jewels);
        }
        return board;
    }

    private bool IsSound(IReadOnlyList<Storey>? board) =>
        board is not null && board.Count >= _band.FewestLayers && board.Count <= _band.MostLayers
        && Shapes.CountFree(board) >= LevelLint.FewestFree(_count) && _count <= LevelLint.MostTilesOnAPlace * board.Aggregate((a, b) => a | b).Room;
}
