using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Generates levels from their numbers. Each level can be generated separately, in about a millisecond, and is the same on every computer. Only the
/// first forty levels were made by hand.
/// </summary>
public static class LevelMaker
{
    /// <summary>Increase this when the generated levels change. The levels on players' devices are then generated again.</summary>
    public const int Version = 3;

    public const int LastByHand = 40, DailyLevels = 732;

    private static readonly Lazy<Gallery> Regular = new(() => new(Pictures.Large, LastByHand + 1, LevelNumbering.LastBuiltLevel, Band.Of));
    private static readonly Lazy<Gallery> Daily = new(() => new(Pictures.Large, 1, DailyLevels, _ => Band.Daily, Gallery.MostAlike));

    /// <summary>
    /// Variations that replace the planned variation of some levels, by the name of the level. The planned one was unsuitable, e.g. too hard, or
    /// would have changed a level that players already know.
    /// </summary>
    internal static readonly IReadOnlyDictionary<string, int> Redrawn = Asset.Read("redrawn.txt")
        .Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(line => line.Split(' ')).ToDictionary(words => words[0], words => int.Parse(words[1]));

    /// <param name="level">Number of the level, from 1 to 10000.</param>
    public static LevelStructure Make(int level) =>
        level <= LastByHand ? Json.Read<LevelStructure>(Asset.Read($"Level_{level}.json")) : Make(PlanOf(level), $"{level}");

    /// <param name="number">Number of the daily challenge level, from 1 to 732.</param>
    public static LevelStructure MakeDaily(int number) => Make(PlanOfDaily(number), $"daily-{number}");

    /// <summary>Returns the address of a level file in the game's content.</summary>
    public static string AddressOf(int level) => $"Assets/_ROOT/Levels/Level_{level}.json";

    /// <inheritdoc cref="AddressOf"/>
    public static string AddressOfDaily(int number) => $"Assets/_ROOT/ChallengeLevels/ChallengeLevel_{number}.json";

    /// <summary>Generates the level files of a chapter. Returns their addresses and contents.</summary>
    /// <param name="processors">Maximum number of processors to use. Null uses all.</param>
    public static IReadOnlyList<(string Address, string Text)> MakeChapter(int chapter, int? processors = null) =>
    [
        .. Enumerable.Range(LevelNumbering.GetInitialChapterLevel(chapter), LevelNumbering.GetNumberOfLevels(chapter)).AsParallel().AsOrdered()
            .WithDegreeOfParallelism(processors ?? Environment.ProcessorCount)
            .Select(level => (AddressOf(level), ToFile(Make(level)))),
    ];

    /// <summary>Returns the content of a level file. It contains only the layers.</summary>
    public static string ToFile(LevelStructure level)
    {
        var text = new StringBuilder("""{"layers":[""");
        foreach (var layer in level.layers)
        {
            text.Append(layer.index > 0 ? "," : "").Append(CultureInfo.InvariantCulture, $$"""{"index":{{layer.index}},"stones":[""");
            text.AppendJoin(',', layer.stones.Select(stone => string.Create(CultureInfo.InvariantCulture, $$"""{"x":{{stone.X}},"y":{{stone.Y}}}""")));
            text.Append("]}");
        }
        return text.Append("]}").ToString();
    }

    /// <summary>Returns the plan of a generated level. Levels that were made by hand have none.</summary>
    internal static LevelPlan PlanOf(int level) => Regular.Value[level];
    internal static LevelPlan PlanOfDaily(int number) => Daily.Value[number];

    private static LevelStructure Make(LevelPlan plan, string name) =>
        // If the picture doesn't have enough variations, this takes the last one, and two levels may be equal. The command "report" of tools/Levels
        // finds such levels.
        MakeAll(plan).Take(Redrawn.GetValueOrDefault(name, plan.Variation) + 1).Last();

    /// <summary>Generates all variations of a level with the planned picture and number of tiles.</summary>
    internal static IEnumerable<LevelStructure> MakeAll(LevelPlan plan)
    {
        // Mirror the picture every second time that it is shown, unless it is a letter or number.
        var turned = plan.Showing % 2 == 1 && !plan.Picture.IsSign;
        return new Composer(plan.Picture, plan.Band, plan.Tiles).Compose()
            .Select(board => ToLevel(turned ? board.Select(storey => storey.Mirrored) : board));
    }

    internal static LevelStructure ToLevel(IEnumerable<Storey> storeys) => new()
    {
        layers = [.. storeys.Select((storey, index) => new LayerStructure
        {
            index = index,
            stones = [.. storey.Places.Select(place => new Place(index, place.X, place.Y).Stone)],
        })],
    };
}
