using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Chooses the picture of each level. Pictures wait in a queue, and a level gets the first one that suits it. Most pictures return after a few
/// hundred levels, and similar pictures don't appear shortly after each other.
/// </summary>
public sealed class PictureSchedule
{
    /// <summary>
    /// A picture is due again after <see cref="PauseInLevels"/> levels and a random delay of up to <see cref="MaxRandomDelayInLevels"/>.
    /// Letters and numbers pause twice as long.
    /// </summary>
    private const int PauseInLevels = 240, MaxRandomDelayInLevels = 24;

    /// <summary>
    /// Maximum number of levels by which a picture can return before it is due. Only applies to showpieces (every tenth level), which prefer the
    /// pictures that are marked as "grand".
    /// </summary>
    private const int MaxLevelsBeforeDue = 60;

    /// <summary>Minimum number of levels between two similar pictures, and between two letters or numbers.</summary>
    private const int MinLevelsBetweenSimilarPictures = 12, MinLevelsBetweenLetters = 8;

    /// <summary>
    /// Maximum number of levels with the same picture and the same number of tiles. The boards of these levels differ in the layers above and below
    /// the picture.
    /// </summary>
    public const int MaxVariations = 6;

    private readonly int _firstLevel;
    private readonly List<LevelPlan> _plans = [];
    private readonly Dictionary<(LevelPicture, LevelPicture), bool> _similarityCache = [];

    /// <param name="firstVariation">Index of the variation to use for the first level with a certain picture and number of tiles.</param>
    public PictureSchedule(IReadOnlyList<LevelPicture> pictures, int firstLevel, int lastLevel, Func<int, LevelLimits> getLimits, int firstVariation = 0)
    {
        _firstLevel = firstLevel;
        var random = new RandomSource(firstLevel);
        var line = pictures.Select(picture => (Picture: picture, Turn: firstLevel + random.Range(0, (picture.IsLetterOrNumber ? 2 : 1) * PauseInLevels)))
            .OrderBy(entry => entry.Turn).ToList();
        var showingCounts = pictures.ToDictionary(picture => picture, _ => 0);
        var variationCounts = new Dictionary<(LevelPicture, int), int>();
        for (var levelNumber = firstLevel; levelNumber <= lastLevel; levelNumber++)
        {
            var limits = getLimits(levelNumber);
            var tileCount = LevelPlan.GetTileCount(levelNumber, limits);
            bool IsNext(LevelPicture picture) =>
                IsSuitable(picture, limits, tileCount) && variationCounts.GetValueOrDefault((picture, tileCount)) < MaxVariations
                && DiffersFromRecentPictures(picture);
            var next = LevelPlan.IsShowpieceLevel(levelNumber)
                ? line.FindIndex(entry => entry.Picture.IsForLargeBoards && entry.Turn <= levelNumber + MaxLevelsBeforeDue && IsNext(entry.Picture))
                : -1;
            if (next < 0)
                next = line.FindIndex(entry => IsNext(entry.Picture));
            var picture = line[next].Picture;
            line.RemoveAt(next);
            var turn = levelNumber + (picture.IsLetterOrNumber ? 2 : 1) * PauseInLevels + random.Range(0, MaxRandomDelayInLevels);
            line.Insert(line.FindLastIndex(entry => entry.Turn <= turn) + 1, (picture, turn));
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
            if (levelsAgo <= MinLevelsBetweenLetters && picture.IsLetterOrNumber && before.IsLetterOrNumber || AreSimilar(picture, before))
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
