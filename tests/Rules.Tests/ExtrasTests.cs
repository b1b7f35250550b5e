/*
 * Tests several independent helpers around the levels: the choice of hard levels, the registry of
 * question marks, the table of daily challenges and the search for stacked tiles. Most
 * expectations are exact values, including the saved JSON and the text of a report, so changes of
 * format or order show up here. Random choices use fixed seeds.
 */
using System.Numerics;
using Morvane.Base;

namespace Morvane.Rules.Tests;

public class ExtrasTests
{
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 0)]
    [InlineData(3, 1)]
    [InlineData(7, 3)]
    [InlineData(10, 4)]
    [InlineData(25, 10)]
    public void Two_fifths_of_the_large_levels_are_hard(int large, int hard) =>
        Assert.Equal(hard, HardLevelSelector.SetRandomHardLevels([.. Enumerable.Range(300, large)], 12345).Distinct().Count());

    /// <summary>A seeded <see cref="Random"/> uses the same algorithm, so it serves as an independent reference.</summary>
    [Fact]
    public void A_seed_always_gives_the_same_hard_levels()
    {
        int[] large = [.. Enumerable.Range(211, 4000)];
        foreach (var seed in new[] { 1, 43210, 86399 })
        {
            var random = new Random(seed);
            var hard = new HashSet<int>();
            // Draws with replacement until two fifths of 4000 levels are found; the set ignores
            // repeated draws. The selector must use up random numbers in the same way and return
            // the levels in ascending order.
            while (hard.Count < 1600)
                hard.Add(large[random.Next(large.Length)]);
            Assert.Equal(hard.Order(), HardLevelSelector.SetRandomHardLevels(large, seed));
        }
    }

    /// <summary>
    /// Six stones at six different positions, four below and two above, shifted by half a tile.
    /// </summary>
    private static readonly LevelStructure _level = new()
    {
        layers = [new() { stones = [new(0, 0), new(1, 0), new(2, 0), new(3, 0)] }, new() { index = 1, stones = [new(0.5f, 0), new(1.5f, 0)] }],
    };

    [Fact]
    public void Question_marks_of_a_level_are_stored_until_their_tiles_are_removed()
    {
        const string file = """{"lastLevelWithQuestionMarks":52,"questionMarkTilesLevelRegistry":[{"level":52,"selectedTiles":[{"layer":0,"position":{"x":1,"y":2.5}}]}]}""";
        var registry = Json.Read<QuestionMarkTilesLevelsRegistry>(file);
        Assert.Equal(file, Json.Write(registry));
        // After level 52, level 54 is too early and 55 is allowed. Without any earlier level, 40
        // is the first.
        Assert.Equal([false, true], new[] { 54, 55 }.Select(level => registry.CanHaveQuestionMarks(level)));
        Assert.Equal([false, true], new[] { 39, 40 }.Select(level => new QuestionMarkTilesLevelsRegistry().CanHaveQuestionMarks(level)));

        registry.AddQuestionMarks(55, _level, 5, new RandomSource(3));
        var entry = registry.Find(55)!;
        Assert.Equal((5, 55), (entry.selectedTiles.Distinct().Count(), registry.lastLevelWithQuestionMarks));
        // Asks for 20 marks, but the level has only 6 stones, so each gets one.
        Assert.Equal(6, registry.AddQuestionMarks(60, _level, 20, new RandomSource(3)).selectedTiles.Count);
        var taken = entry.selectedTiles[0];
        // The same tile is removed twice; only the first call finds it.
        Assert.Equal([true, false], new[] { 1, 2 }.Select(_ => entry.Remove(taken.layer, taken.position)));
        Assert.False(entry.Contains(taken.layer, taken.position));
    }

    [Fact]
    public void A_shuffle_moves_the_remaining_question_marks()
    {
        var random = new RandomSource(9);
        List<QuestionMarkTile> onBoard = [.. Enumerable.Range(0, 30).Select(x => new QuestionMarkTile(0, new Vector2(x / 2f, 0)))];
        var entry = new QuestionMarkTilesLevelRegistry { selectedTiles = [.. onBoard[..4]] };
        entry.NewRaffleOnShuffle(onBoard, random);
        Assert.Equal(4, entry.selectedTiles.Distinct().Count());
        // Another seed could draw the same four by chance, so this check depends on the fixed one.
        Assert.NotEqual(onBoard[..4], entry.selectedTiles);
        Assert.Subset(onBoard.ToHashSet(), entry.selectedTiles.ToHashSet());
    }

    [Fact]
    public void Daily_challenges_repeat_every_two_years()
    {
        var table = new DailyChallengeDatabase();
        // Two years of 366 entries, even years first. Odd years keep an unused entry for 29
        // February: 1 March is day 61 in both, so 2025 gives 366 + 61 = 427.
        table.RegisterRandomLevelsToDays([.. Enumerable.Range(1, 732)]);
        int Level(int year, int month, int day) => table.GetLevel(year % 2 == 0, month, day);
        Assert.Equal([1, 60, 61, 366], [Level(2024, 1, 1), Level(2024, 2, 29), Level(2024, 3, 1), Level(2024, 12, 31)]);
        Assert.Equal([367, 427, 732], [Level(2025, 1, 1), Level(2025, 3, 1), Level(2025, 12, 31)]);
        Assert.Equal(Level(2024, 5, 5), Level(2026, 5, 5));
    }

    [Fact]
    public void Tiles_exactly_above_each_other_are_reported_unless_another_lies_between_them()
    {
        // Layers 1 and 4 have a stone at the same position, layers 0 and 2 have theirs far away,
        // and layer 3 takes the given ones. A stone there at (0.5, -0.5) overlaps the position
        // only partly, but that is enough to separate the two.
        LevelStructure Tower(params Vector2[] third) => new()
        {
            layers = [.. Enumerable.Range(0, 5)
                .Select(index => new LayerStructure { index = index,
                    stones = index switch { 1 or 4 => [new(0, 0)], 3 => [.. third], _ => [new(5 + index, 5)] } })],
        };
        Assert.Equal("Level 7. PosLayer List:\n\n(0.00, 0.00): 4, 1, \n\n", LevelAnalizer.GetTilesOnTheSamePosition(7, Tower()));
        Assert.Null(LevelAnalizer.GetTilesOnTheSamePosition(7, Tower(new Vector2(0.5f, -0.5f))));
        Assert.Null(LevelAnalizer.GetTilesOnTheSamePosition(7, _level));
    }
}
