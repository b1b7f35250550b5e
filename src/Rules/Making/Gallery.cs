using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Chooses the picture of each level. Pictures wait in a queue, and a level gets the first one that suits it. Most pictures return after a few
/// hundred levels, and similar pictures don't appear shortly after each other.
/// </summary>
public sealed class Gallery
{
    /// <summary>Number of levels after which a picture is due again, and maximum random delay. Letters and numbers wait twice as long.</summary>
    private const int Pause = 240, Drift = 24;

    /// <summary>
    /// Number of levels by which a picture can be shown early at a feast. Every tenth level is a feast, and prefers pictures that are marked as
    /// grand.
    /// </summary>
    private const int Haste = 60;

    /// <summary>Minimum number of levels between two similar pictures, and between two letters or numbers.</summary>
    private const int Distance = 12, DistanceOfSigns = 8;

    /// <summary>
    /// Maximum number of levels with the same picture and the same number of tiles. The boards of these levels differ in the layers above and below
    /// the picture.
    /// </summary>
    public const int MostAlike = 6;

    private readonly int _first;
    private readonly List<LevelPlan> _plans = [];
    private readonly Dictionary<(Silhouette, Silhouette), bool> _resemblances = [];

    public Gallery(IReadOnlyList<Silhouette> pictures, int first, int last, Func<int, Band> bandOf, int firstVariation = 0)
    {
        _first = first;
        var random = new RandomSource(first);
        var line = pictures.Select(picture => (Picture: picture, Turn: first + random.Range(0, (picture.IsSign ? 2 : 1) * Pause)))
            .OrderBy(one => one.Turn).ToList();
        var shown = pictures.ToDictionary(picture => picture, _ => 0);
        var alike = new Dictionary<(Silhouette, int), int>();
        for (var number = first; number <= last; number++)
        {
            var band = bandOf(number);
            var tiles = LevelPlan.TilesOf(number, band);
            bool IsNext(Silhouette picture) =>
                Suits(picture, band, tiles) && alike.GetValueOrDefault((picture, tiles)) < MostAlike && IsNew(picture);
            var next = LevelPlan.IsFeast(number) ? line.FindIndex(one => one.Picture.IsGrand && one.Turn <= number + Haste && IsNext(one.Picture)) : -1;
            if (next < 0)
                next = line.FindIndex(one => IsNext(one.Picture));
            var picture = line[next].Picture;
            line.RemoveAt(next);
            var turn = number + (picture.IsSign ? 2 : 1) * Pause + random.Range(0, Drift);
            line.Insert(line.FindLastIndex(one => one.Turn <= turn) + 1, (picture, turn));
            var variation = alike[(picture, tiles)] = alike.GetValueOrDefault((picture, tiles)) + 1;
            _plans.Add(new LevelPlan(band, picture, tiles, shown[picture]++, firstVariation + variation - 1));
        }
    }

    public LevelPlan this[int number] => _plans[number - _first];

    /// <summary>Whether a picture fits on the board, is large enough for it, and leaves enough tiles for the layers above and below.</summary>
    private static bool Suits(Silhouette picture, Band band, int tiles) =>
        picture.Columns <= band.Columns && picture.Rows <= band.Rows
        && picture.Count >= band.FewestTiles / 3.5f && picture.Suits(tiles);

    private bool IsNew(Silhouette picture)
    {
        for (var ago = 1; ago <= Math.Min(Distance, _plans.Count); ago++)
        {
            var before = _plans[^ago].Picture;
            if (ago <= DistanceOfSigns && picture.IsSign && before.IsSign || Resemble(picture, before))
                return false;
        }
        return true;
    }

    private bool Resemble(Silhouette a, Silhouette b)
    {
        if (!_resemblances.TryGetValue((a, b), out var same))
            _resemblances[(a, b)] = same = a.Resembles(b);
        return same;
    }
}
