using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Chooses the picture of each level. Pictures wait in a queue, and a level gets the first one that suits it. Most pictures return after a few
/// hundred levels, and similar pictures don't appear shortly after each other.
/// </summary>
public sealed class PictureSchedule
{
    /// <summary>
    /// Maximum number of levels with the same picture and the same number of tiles. The boards of these levels differ in the layers above and below
    /// the picture.
    /// </summary>
    public const int MaxVariationsPerPicture = 6;

    /// <summary>Number of levels after which a picture is due again. Letters and numbers are due after twice as many levels.</summary>
    private const int LevelsUntilRepeat = 240;

    /// <summary>Upper limit of the random number of levels that is added to <see cref="LevelsUntilRepeat"/>.</summary>
    private const int MaxRandomDelayInLevels = 24;

    /// <summary>Every tenth level is a showpiece, and can show a picture for large boards up to this many levels before the picture is due.</summary>
    private const int MaxLevelsBeforeDue = 60;

    private const int MinLevelsBetweenSimilarPictures = 12;
    private const int MinLevelsBetweenLettersOrNumbers = 8;

    private readonly int _firstLevel;
    private readonly List<LevelPlan> _plans = [];

    /// <summary>All pictures, sorted by the level at which they are due.</summary>
    private readonly List<(LevelPicture Picture, int DueLevel)> _queue = [];

    /// <summary>Number of planned levels for each combination of a picture and a number of tiles.</summary>
    private readonly Dictionary<(LevelPicture Picture, int TileCount), int> _variationCounts = [];

    private readonly Dictionary<(LevelPicture, LevelPicture), bool> _similarityCache = [];

    /// <param name="firstVariation">Index of the first board to use for each combination of a picture and a number of tiles.</param>
    public PictureSchedule(IReadOnlyList<LevelPicture> pictures, int firstLevel, int lastLevel, Func<int, LevelLimits> getLimits, int firstVariation = 0)
    {
        _firstLevel = firstLevel;
        var random = new RandomSource(firstLevel);
        foreach (var picture in pictures)
            Enqueue(picture, dueLevel: firstLevel + random.Range(0, GetLevelsUntilRepeat(picture)));

        var showingCounts = pictures.ToDictionary(picture => picture, _ => 0);
        for (var levelNumber = firstLevel; levelNumber <= lastLevel; levelNumber++)
        {
            var limits = getLimits(levelNumber);
            var tileCount = LevelPlan.GetTileCount(levelNumber, limits);
            var picture = DequeuePicture(levelNumber, limits, tileCount);
            Enqueue(picture, dueLevel: levelNumber + GetLevelsUntilRepeat(picture) + random.Range(0, MaxRandomDelayInLevels));

            var variationCount = _variationCounts.GetValueOrDefault((picture, tileCount));
            _plans.Add(new LevelPlan(limits, picture, tileCount, EarlierShowingCount: showingCounts[picture], Variation: firstVariation + variationCount));
            _variationCounts[(picture, tileCount)] = variationCount + 1;
            showingCounts[picture]++;
        }
    }

    public LevelPlan this[int levelNumber] => _plans[levelNumber - _firstLevel];

    private static int GetLevelsUntilRepeat(LevelPicture picture) => picture.IsLetterOrNumber ? 2 * LevelsUntilRepeat : LevelsUntilRepeat;

    /// <summary>Adds a picture behind all pictures that are due earlier or at the same level.</summary>
    private void Enqueue(LevelPicture picture, int dueLevel)
    {
        var lastEarlierIndex = _queue.FindLastIndex(entry => entry.DueLevel <= dueLevel);
        _queue.Insert(lastEarlierIndex + 1, (picture, dueLevel));
    }

    /// <summary>Removes the picture for a level from the queue: the first suitable one, even if it isn't due yet.</summary>
    private LevelPicture DequeuePicture(int levelNumber, LevelLimits limits, int tileCount)
    {
        var index = -1;
        if (LevelPlan.IsShowpieceLevel(levelNumber))
        {
            // Prefer a picture for large boards, if one is due soon.
            var lastDueLevel = levelNumber + MaxLevelsBeforeDue;
            index = _queue.FindIndex(entry => entry.Picture.IsForLargeBoards && entry.DueLevel <= lastDueLevel && CanShow(entry.Picture));
        }
        if (index < 0)
            index = _queue.FindIndex(entry => CanShow(entry.Picture));
        if (index < 0)
            throw new InvalidOperationException($"No picture suits level {levelNumber} with {tileCount} tiles.");

        var chosen = _queue[index].Picture;
        _queue.RemoveAt(index);
        return chosen;

        bool CanShow(LevelPicture picture) =>
            IsSuitable(picture, limits, tileCount) && HasVariationLeft(picture, tileCount) && DiffersFromRecentPictures(picture);
    }

    /// <summary>Whether a picture fits on the board, is large enough for it, and leaves enough tiles for the layers above and below.</summary>
    private static bool IsSuitable(LevelPicture picture, LevelLimits limits, int tileCount)
    {
        var fitsOnBoard = picture.Columns <= limits.MaxColumns && picture.Rows <= limits.MaxRows;
        var isLargeEnough = picture.TileCount >= limits.MinTiles / 3.5f;
        return fitsOnBoard && isLargeEnough && picture.IsSuitableFor(tileCount);
    }

    private bool HasVariationLeft(LevelPicture picture, int tileCount) =>
        _variationCounts.GetValueOrDefault((picture, tileCount)) < MaxVariationsPerPicture;

    private bool DiffersFromRecentPictures(LevelPicture picture)
    {
        var recentLevelCount = Math.Min(MinLevelsBetweenSimilarPictures, _plans.Count);
        for (var levelsAgo = 1; levelsAgo <= recentLevelCount; levelsAgo++)
        {
            var recent = _plans[^levelsAgo].Picture;
            if (AreSimilar(picture, recent))
                return false;
            if (levelsAgo <= MinLevelsBetweenLettersOrNumbers && picture.IsLetterOrNumber && recent.IsLetterOrNumber)
                return false;
        }
        return true;
    }

    private bool AreSimilar(LevelPicture a, LevelPicture b)
    {
        if (_similarityCache.TryGetValue((a, b), out var areSimilar))
            return areSimilar;
        areSimilar = a.IsSimilarTo(b);
        _similarityCache.Add((a, b), areSimilar);
        return areSimilar;
    }
}
