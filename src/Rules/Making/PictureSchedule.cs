using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Chooses the picture of each level. Pictures wait in a queue, and a level gets the first one that suits it. Most pictures return after a few
/// hundred levels, and similar pictures don't appear shortly after each other.
/// </summary>
public sealed class PictureSchedule
{
    /// <summary>
    /// A picture is due again after <see cref="Pause"/> levels and a random delay of up to <see cref="MaxRandomDelay"/>.
    /// Letters and numbers pause twice as long.
    /// </summary>
    private const int Pause = 240, MaxRandomDelay = 24;

    /// <summary>
    /// Maximum number of levels by which a picture can return before it is due. Only applies to showpieces (every tenth level), which prefer the
    /// pictures that are marked as "grand".
    /// </summary>
    private const int MaxLevelsEarly = 60;

    /// <summary>Minimum number of levels between two similar pictures, and between two letters or numbers.</summary>
    private const int MinLevelsBetweenSimilar = 12, MinLevelsBetweenLetters = 8;

    /// <summary>
    /// Maximum number of levels with the same picture and the same number of tiles. The boards of these levels differ in the layers above and below
    /// the picture.
    /// </summary>
    public const int MaxVariations = 6;

    private readonly int _firstLevel;
    private readonly List<LevelPlan> _plans = [];
    private readonly Dictionary<(Silhouette, Silhouette), bool> _similarityCache = [];

    /// <param name="firstVariation">Index of the variation to use for the first level with a certain picture and number of tiles.</param>
    public PictureSchedule(IReadOnlyList<Silhouette> pictures, int firstLevel, int lastLevel, Func<int, LevelLimits> getLimits, int firstVariation = 0)
    {
        _firstLevel = firstLevel;
        var random = new RandomSource(firstLevel);
        var line = pictures.Select(picture => (Picture: picture, Turn: firstLevel + random.Range(0, (picture.IsLetterOrNumber ? 2 : 1) * Pause)))
            .OrderBy(entry => entry.Turn).ToList();
        var shown = pictures.ToDictionary(picture => picture, _ => 0);
        var variationCounts = new Dictionary<(Silhouette, int), int>();
        for (var number = firstLevel; number <= lastLevel; number++)
        {
            var limits = getLimits(number);
            var tiles = LevelPlan.GetTileCount(number, limits);
            bool IsNext(Silhouette picture) =>
                IsSuitable(picture, limits, tiles) && variationCounts.GetValueOrDefault((picture, tiles)) < MaxVariations
                && DiffersFromRecent(picture);
            var next = LevelPlan.IsFeastLevel(number)
                ? line.FindIndex(entry => entry.Picture.IsForLargeBoards && entry.Turn <= number + MaxLevelsEarly && IsNext(entry.Picture))
                : -1;
            if (next < 0)
                next = line.FindIndex(entry => IsNext(entry.Picture));
            var picture = line[next].Picture;
            line.RemoveAt(next);
            var turn = number + (picture.IsLetterOrNumber ? 2 : 1) * Pause + random.Range(0, MaxRandomDelay);
            line.Insert(line.FindLastIndex(entry => entry.Turn <= turn) + 1, (picture, turn));
            var variation = variationCounts[(picture, tiles)] = variationCounts.GetValueOrDefault((picture, tiles)) + 1;
            _plans.Add(new LevelPlan(limits, picture, tiles, shown[picture]++, firstVariation + variation - 1));
        }
    }

    public LevelPlan this[int number] => _plans[number - _firstLevel];

    /// <summary>Whether a picture fits on the board, is large enough for it, and leaves enough tiles for the layers above and below.</summary>
    private static bool IsSuitable(Silhouette picture, LevelLimits limits, int tiles) =>
        picture.Columns <= limits.MaxColumns && picture.Rows <= limits.MaxRows
        && picture.TileCount >= limits.MinTiles / 3.5f && picture.IsSuitableFor(tiles);

    private bool DiffersFromRecent(Silhouette picture)
    {
        for (var ago = 1; ago <= Math.Min(MinLevelsBetweenSimilar, _plans.Count); ago++)
        {
            var before = _plans[^ago].Picture;
            if (ago <= MinLevelsBetweenLetters && picture.IsLetterOrNumber && before.IsLetterOrNumber || AreSimilar(picture, before))
                return false;
        }
        return true;
    }

    private bool AreSimilar(Silhouette a, Silhouette b)
    {
        if (!_similarityCache.TryGetValue((a, b), out var same))
            _similarityCache[(a, b)] = same = a.IsSimilarTo(b);
        return same;
    }
}
