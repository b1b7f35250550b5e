using System.Globalization;
using System.Text;
using Morvane.Base;

namespace Morvane.Rules.Making;

/// <summary>
/// Makes levels from their numbers: always the same ones, on every machine, each by itself, in a fraction of a millisecond. The
/// first forty were made by hand.
/// </summary>
public static class LevelMaker
{
    /// <summary>Raise it when levels change: those that players have are then made anew.</summary>
    public const int Version = 3;

    public const int LastByHand = 40, DailyLevels = 732;

    private static readonly Lazy<Gallery> Regular = new(() => new(Pictures.Large, LastByHand + 1, LevelNumbering.LastBuiltLevel, Band.Of));
    private static readonly Lazy<Gallery> Daily = new(() => new(Pictures.Large, 1, DailyLevels, _ => Band.Daily, Gallery.MostAlike));

    /// <summary>Levels that turned out too hard, or stay as players know them, and the variations of their pictures that they show instead.</summary>
    internal static readonly IReadOnlyDictionary<string, int> Redrawn = Asset.Read("redrawn.txt")
        .Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(line => line.Split(' ')).ToDictionary(words => words[0], words => int.Parse(words[1]));

    /// <param name="level">1 to 10000.</param>
    public static LevelStructure Make(int level) =>
        level <= LastByHand ? Json.Read<LevelStructure>(Asset.Read($"Level_{level}.json")) : Make(PlanOf(level), $"{level}");

    /// <param name="number">1 to 732.</param>
    public static LevelStructure MakeDaily(int number) => Make(PlanOfDaily(number), $"daily-{number}");

    /// <summary>Where the game looks for the file of a level.</summary>
    public static string AddressOf(int level) => $"Assets/_ROOT/Levels/Level_{level}.json";

    /// <inheritdoc cref="AddressOf"/>
    public static string AddressOfDaily(int number) => $"Assets/_ROOT/ChallengeLevels/ChallengeLevel_{number}.json";

    /// <summary>The files of a chapter's levels by their addresses.</summary>
    /// <param name="processors">How many may help; all if not given.</param>
    public static IReadOnlyList<(string Address, string Text)> MakeChapter(int chapter, int? processors = null) =>
    [
        .. Enumerable.Range(LevelNumbering.GetInitialChapterLevel(chapter), LevelNumbering.GetNumberOfLevels(chapter)).AsParallel().AsOrdered()
            .WithDegreeOfParallelism(processors ?? Environment.ProcessorCount)
            .Select(level => (AddressOf(level), ToFile(Make(level)))),
    ];

    /// <summary>Only what a delivered level needs: its layers.</summary>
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

    /// <summary>Of a level that was not made by hand.</summary>
    internal static LevelPlan PlanOf(int level) => Regular.Value[level];
    internal static LevelPlan PlanOfDaily(int number) => Daily.Value[number];

    private static LevelStructure Make(LevelPlan plan, string name) =>
        // If there are fewer, two levels are alike: the report finds them.
        MakeAll(plan).Take(Redrawn.GetValueOrDefault(name, plan.Variation) + 1).Last();

    /// <summary>All levels that a plan's picture could become.</summary>
    internal static IEnumerable<LevelStructure> MakeAll(LevelPlan plan)
    {
        // A picture that is not symmetric looks the other way each time.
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
