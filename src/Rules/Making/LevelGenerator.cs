using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Generates levels from their numbers, with the same result on every computer. This takes about a millisecond per level. Only the first regular level and
/// the first daily level take longer, because the pictures of all regular or all daily levels are chosen then. The first forty regular levels were made
/// by hand.
/// </summary>
public static class LevelGenerator
{
    /// <summary>Increase this when the generated levels change. The levels on players' devices are then generated again.</summary>
    public const int Version = 4;

    public const int LastHandmadeLevel = 40, DailyLevelCount = 732;

    private static readonly Lazy<PictureSchedule> RegularPictures = new(() => new PictureSchedule(
        LevelPictures.Large, firstLevel: LastHandmadeLevel + 1, lastLevel: LevelNumbering.LastLevelWithOwnBoard, LevelLimits.GetForLevel));

    // Daily levels skip the variations of regular levels, so that no board appears in both.
    private static readonly Lazy<PictureSchedule> DailyPictures = new(() => new PictureSchedule(
        LevelPictures.Large, firstLevel: 1, lastLevel: DailyLevelCount, _ => LevelLimits.DailyChallenge,
        firstVariation: PictureSchedule.MaxVariationsPerPicture));

    /// <summary>
    /// Variations that replace the one in the <see cref="LevelPlan"/> of some levels. The planned variation was unsuitable, e.g. too hard, or would have
    /// changed a level that players already know.
    /// </summary>
    internal static readonly IReadOnlyDictionary<string, int> VariationOverridesByLevelName = ReadVariationOverrides();

    /// <param name="level">Number of the level, from 1 to 10000.</param>
    public static LevelStructure GenerateLevel(int level) =>
        level <= LastHandmadeLevel
            ? Json.Read<LevelStructure>(EmbeddedAssets.ReadAllText($"Level_{level}.json"))
            : GenerateLevel(GetLevelPlan(level), $"{level}");

    /// <param name="dailyLevelNumber">Number of the daily challenge level, from 1 to 732.</param>
    public static LevelStructure GenerateDailyLevel(int dailyLevelNumber) => GenerateLevel(GetDailyLevelPlan(dailyLevelNumber), $"daily-{dailyLevelNumber}");

    /// <summary>Returns the address of a level file in the game's content.</summary>
    public static string GetLevelAssetAddress(int level) => $"Assets/_ROOT/Levels/Level_{level}.json";

    /// <inheritdoc cref="GetLevelAssetAddress"/>
    public static string GetDailyLevelAssetAddress(int dailyLevelNumber) => $"Assets/_ROOT/ChallengeLevels/ChallengeLevel_{dailyLevelNumber}.json";

    /// <summary>Generates the level files of a chapter. Returns their addresses and contents.</summary>
    /// <param name="maxProcessors">Maximum number of processors to use. Null uses all.</param>
    public static IReadOnlyList<(string Address, string Text)> GenerateChapter(int chapter, int? maxProcessors = null)
    {
        var levelNumbers = Enumerable.Range(LevelNumbering.GetInitialChapterLevel(chapter), LevelNumbering.GetNumberOfLevels(chapter));
        return
        [
            .. levelNumbers.AsParallel().AsOrdered().WithDegreeOfParallelism(maxProcessors ?? Environment.ProcessorCount)
                .Select(level => (GetLevelAssetAddress(level), ToJson(GenerateLevel(level)))),
        ];
    }

    /// <summary>Returns the content of a level file. It contains only the layers.</summary>
    public static string ToJson(LevelStructure level)
    {
        var text = new StringBuilder("""{"layers":[""");
        foreach (var layer in level.layers)
        {
            text.Append(layer.index > 0 ? "," : "").Append(CultureInfo.InvariantCulture, $$"""{"index":{{layer.index}},"stones":[""");
            text.AppendJoin(',', layer.stones.Select(centre => string.Create(CultureInfo.InvariantCulture, $$"""{"x":{{centre.X}},"y":{{centre.Y}}}""")));
            text.Append("]}");
        }
        return text.Append("]}").ToString();
    }

    /// <summary>Returns the plan of a generated level. Throws an exception for levels that were made by hand.</summary>
    internal static LevelPlan GetLevelPlan(int level) => RegularPictures.Value[level];
    internal static LevelPlan GetDailyLevelPlan(int dailyLevelNumber) => DailyPictures.Value[dailyLevelNumber];

    private static LevelStructure GenerateLevel(LevelPlan plan, string name)
    {
        var variation = VariationOverridesByLevelName.GetValueOrDefault(name, plan.Variation);
        // If the picture doesn't have enough variations, this takes the last one, and two levels may be equal. The command "report" of tools/Levels
        // finds such levels.
        return GenerateVariations(plan).Take(variation + 1).Last();
    }

    /// <summary>Each line of the file consists of the name of a level and the number of the variation.</summary>
    private static Dictionary<string, int> ReadVariationOverrides() => EmbeddedAssets.ReadAllText("redrawn.txt")
        .Split('\n', StringSplitOptions.RemoveEmptyEntries)
        .Select(line => line.Split(' '))
        .ToDictionary(words => words[0], words => int.Parse(words[1]));

    /// <summary>Generates all variations of a level with the planned picture and number of tiles.</summary>
    internal static IEnumerable<LevelStructure> GenerateVariations(LevelPlan plan)
    {
        // Mirror the picture every second time that it is shown, unless it is a letter or number.
        var isMirrored = plan.EarlierShowingCount % 2 == 1 && !plan.Picture.IsLetterOrNumber;
        var boards = new BoardBuilder(plan.Picture, plan.Limits, plan.TileCount).GenerateBoards();
        return boards.Select(board => ToLevel(isMirrored ? board.Select(layer => layer.Mirrored) : board));
    }

    internal static LevelStructure ToLevel(IEnumerable<TileLayer> layers)
    {
        return new LevelStructure { layers = [.. layers.Select(CreateLayerStructure)] };

        static LayerStructure CreateLayerStructure(TileLayer layer, int index) => new()
        {
            index = index,
            stones = [.. layer.Positions.Select(position => new TilePosition(index, position.X, position.Y).Centre)],
        };
    }
}
