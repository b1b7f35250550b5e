using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Chooses the picture of each level. Pictures wait in a queue, and a level gets the first one that suits it. Most pictures return after a few
/// hundred levels, and similar pictures don't appear shortly after each other.
/// </summary>
public sealed class PictureSchedule
{
    /// <summary>Number of levels after which a picture is due again. Letters and numbers are due after twice as many levels.</summary>
    private const int LevelsUntilRepeat = 240;

    /// <summary>Upper limit of the random number of levels that is added to <see cref="LevelsUntilRepeat"/>.</summary>
    private const int MaxRandomDelayInLevels = 24;

    /// <summary>Every tenth level is a showpiece, and can show a picture for large boards up to this many levels before the picture is due.</summary>
    private const int MaxLevelsBeforeDue = 60;

    private const int MinLevelsBetweenSimilarPictures = 12, MinLevelsBetweenLettersOrNumbers = 8;

    /// <summary>
    /// Maximum number of levels with the same picture and the same number of tiles. The boards of these levels differ in the layers above and below
    /// the picture.
    /// </summary>
    public const int MaxVariationsPerPicture = 6;

    private readonly int _firstLevel;
    private readonly List<LevelPlan> _plans = [];
    private readonly Dictionary<(LevelPicture, LevelPicture), bool> _similarityCache = [];

    /// <param name="firstVariation">Index of the first board to use for each combination of a picture and a number of tiles.</param>
    public PictureSchedule(IReadOnlyList<LevelPicture> pictures, int firstLevel, int lastLevel, Func<int, LevelLimits> getLimits, int firstVariation = 0)
    {
        _firstLevel = firstLevel;
        var random = new RandomSource(firstLevel);
        var queue = pictures
            .Select(picture => (Picture: picture, DueLevel: firstLevel + random.Range(0, (picture.IsLetterOrNumber ? 2 : 1) * LevelsUntilRepeat)))
            .OrderBy(entry => entry.DueLevel).ToList();
        var showingCounts = pictures.ToDictionary(picture => picture, _ => 0);
        var variationCounts = new Dictionary<(LevelPicture, int), int>();
        for (var levelNumber = firstLevel; levelNumber <= lastLevel; levelNumber++)
        {
            var limits = getLimits(levelNumber);
            var tileCount = LevelPlan.GetTileCount(levelNumber, limits);
            bool IsNext(LevelPicture picture) =>
                IsSuitable(picture, limits, tileCount) && variationCounts.GetValueOrDefault((picture, tileCount)) < MaxVariationsPerPicture
                && DiffersFromRecentPictures(picture);
            var next = LevelPlan.IsShowpieceLevel(levelNumber)
                ? queue.FindIndex(entry => entry.Picture.IsForLargeBoards && entry.DueLevel <= levelNumber + MaxLevelsBeforeDue && IsNext(entry.Picture))
                : -1;
            if (next < 0)
                next = queue.FindIndex(entry => IsNext(entry.Picture));
            var picture = queue[next].Picture;
            queue.RemoveAt(next);
            var dueLevel = levelNumber + (picture.IsLetterOrNumber ? 2 : 1) * LevelsUntilRepeat + random.Range(0, MaxRandomDelayInLevels);
            queue.Insert(queue.FindLastIndex(entry => entry.DueLevel <= dueLevel) + 1, (picture, dueLevel));
            var variation = variationCounts[(picture, tileCount)] = variationCounts.GetValueOrDefault((picture, tileCount)) + 1;
            _plans.Add(new LevelPlan(limits, picture, tileCount, showingCounts[picture]++, firstVariation + variation - 1));
        }
    }

    public LevelPlan this[int levelNumber] => _plans[levelNumber - _firstLevel];

    /// <summary>Whether a picture fits on the board, is large enough for it, and leaves enough tiles for the layers above and below.</summary>
    private static bool IsSuitable(LevelPicture picture, LevelLimits limits, int tileCount) =>
        picture.Columns <= limits.MaxColumns && picture.Rows <= limits.MaxRows
        && picture.TileCount >= limits.MinTiles / 3.5f && picture.IsSuitableFor(tileCount);

    private bool DiffersFromRecentPictures(LevelPicture picture)
    {
        for (var levelsAgo = 1; levelsAgo <= Math.Min(MinLevelsBetweenSimilarPictures, _plans.Count); levelsAgo++)
        {
            var before = _plans[^levelsAgo].Picture;
            if (levelsAgo <= MinLevelsBetweenLettersOrNumbers && picture.IsLetterOrNumber && before.IsLetterOrNumber || AreSimilar(picture, before))
                return false;
        }
        return true;
    }

    private bool AreSimilar(LevelPicture a, LevelPicture b)
    {
        if (!_similarityCache.TryGetValue((a, b), out var same))
            _similarityCache[(a, b)] = same = a.IsSimilarTo(b);
        return same;
    }
}
