/*
 * Checks generated levels, the tables derived from them, and the dealing and playing that build on
 * them. LevelGenerator makes the levels, and LevelLint lists their faults as text and reduces a
 * board to a fingerprint for comparison. Since generation depends only on the level number, a test
 * can generate a level again and expect the same result. Tests with chance in them pass a seeded
 * RandomSource, and a repeated run needs a new source with the same seed.
 */
using System.Numerics;
using Morvane.Base;
using Morvane.Rules.Making;

namespace Morvane.Rules.Tests;

public class LevelGeneratorTests
{
    [Fact]
    public void Generated_levels_pass_all_checks_and_are_unique()
    {
        // Chapters 1 and 2 have 12 and 68 levels and the other four have 80 each, so 400 numbered
        // levels are checked together with 60 daily ones. Daily levels have limits of their own.
        var levels = new[] { 1, 2, 3, 4, 64, 126 }
            .SelectMany(chapter => Enumerable.Range(LevelNumbering.GetInitialChapterLevel(chapter), LevelNumbering.GetNumberOfLevels(chapter)))
            .AsParallel().Select(number => (Name: $"{number}", Level: LevelGenerator.GenerateLevel(number), Limits: LevelLimits.GetForLevel(number)))
            .Concat(Enumerable.Range(1, 60).AsParallel()
                .Select(number => (Name: $"daily {number}", Level: LevelGenerator.GenerateDailyLevel(number), Limits: LevelLimits.DailyChallenge))).ToList();
        // The faults are joined with the level names, so a failure shows which level is wrong and
        // why.
        Assert.Empty(levels.SelectMany(level => LevelLint.FindFaults(level.Level, level.Limits).Select(fault => $"{level.Name}: {fault}")));
        Assert.Equal(levels.Count, levels.DistinctBy(level => LevelLint.GetFingerprint(level.Level)).Count());
    }

    [Fact]
    public void A_level_and_its_mirror_image_have_the_same_fingerprint()
    {
        // The tile in the middle must not make a difference.
        var level = CreateLevel(-1, 0, 1.5f);
        // Mirroring turns the columns -1, 0, 1.5 into 1, 0, -1.5, listed here from left to right.
        // The level with -1, 0, 1 is its own mirror image and must differ from both.
        Assert.Equal(LevelLint.GetFingerprint(level), LevelLint.GetFingerprint(CreateLevel(-1.5f, 0, 1)));
        Assert.NotEqual(LevelLint.GetFingerprint(level), LevelLint.GetFingerprint(CreateLevel(-1, 0, 1)));

        static LevelStructure CreateLevel(params float[] columns) => new() { layers = [new() { stones = [.. columns.Select(x => new Vector2(x, 0))] }] };
    }

    [Fact]
    public void Level_generation_is_reproducible_and_matches_the_table_of_large_levels()
    {
        // The table has to list exactly those levels of chapter 9 (561 to 640) that have 100 or
        // more tiles. Membership is therefore compared in both directions.
        var large = LevelTables.LevelsWith100PlusTiles().levels.ToHashSet();
        foreach (var (address, text) in LevelGenerator.GenerateChapter(9))
        {
            var number = int.Parse(Path.GetFileNameWithoutExtension(address)["Level_".Length..]);
            Assert.Equal(LevelGenerator.ToJson(LevelGenerator.GenerateLevel(number)), text);
            Assert.Equal(large.Contains(number), Json.Read<LevelStructure>(text).layers.Sum(layer => layer.stones.Count) >= 100);
        }
    }

    /// <summary>
    /// Each row has a part of the expected message and a change that provokes it. One change may
    /// cause further faults: the inserted layer, for example, also moves the later layers away from
    /// the positions their indexes name. That is why the test looks for the message among all the
    /// faults.
    /// </summary>
    public static TheoryData<string, Action<List<LayerStructure>>> Faults => new()
    {
        { "off the grid", layers => layers[0].stones[0] += new Vector2(0.25f, 0) },
        { "overlap in layer 1", layers => layers[1].stones[1] -= new Vector2(0.5f, 0) },
        { "rests on nothing", layers => layers.Insert(1, new() { index = 1, stones = [new(-1.5f, -1.5f)] }) },
        { "calls itself 7", layers => layers[2].index = 7 },
        { "in threes", layers => layers[2].stones.RemoveAt(0) },
        { "in the middle", layers => layers.ForEach(layer => layer.stones = [.. layer.stones.Select(centre => centre + Vector2.UnitX)]) },
        { "not in order", layers => layers[0].stones.Reverse() },
    };

    [Theory]
    [MemberData(nameof(Faults))]
    public void LevelLint_finds_each_kind_of_fault(string fault, Action<List<LayerStructure>> spoil)
    {
        var level = LevelGenerator.GenerateLevel(5);
        // The level must be faultless before it is spoilt, so that the fault found afterwards
        // comes from the change.
        Assert.Empty(LevelLint.FindFaults(level, LevelLimits.GetForLevel(5)));
        spoil(level.layers);
        Assert.Contains(LevelLint.FindFaults(level, LevelLimits.GetForLevel(5)), found => found.Contains(fault, StringComparison.Ordinal));
    }

    [Fact]
    public void The_careful_player_does_not_use_the_icons_of_hidden_tiles()
    {
        for (var seed = 0; seed < 20; seed++)
        {
            var board = Deal(LevelGenerator.GenerateLevel(300 + seed), seed);
            var choice = new CarefulPlayer(board, new RandomSource(seed)).TakeNextTile();
            // Giving the hidden tiles the type of the chosen one would sway a player who looks at
            // them. The second player gets the same seed, so random decisions cannot explain a
            // different choice.
            foreach (var hidden in Enumerable.Range(0, board.TileCount).Where(board.RemainingTiles.IsHidden))
                board[hidden].type = board[choice].type;
            Assert.Equal(choice, new CarefulPlayer(board, new RandomSource(seed)).TakeNextTile());
        }
    }

    [Fact]
    public void Only_unwinnable_deals_are_repeated()
    {
        var board = new Board(LevelGenerator.GenerateLevel(1));
        var random = new RandomSource(1);
        var deals = 0;
        void AllDifferent()
        {
            // Types beyond the named ones are fine here, because only their difference counts:
            // without three equal tiles, no deal can be won.
            for (var tile = 0; tile < board.TileCount; tile++)
                board[tile] = new((E_TileType)(tile + 1), 1);
            deals++;
        }
        void AllAlike()
        {
            for (var tile = 0; tile < board.TileCount; tile++)
                board[tile] = new(E_TileType.apple, 1);
            deals++;
        }
        FairDeal.DealUntilWinnable(board, AllAlike, random);
        Assert.Equal(1, deals);
        // The counter goes on from 1, so a total of 3 to 10 means two to nine deals: the
        // unwinnable deal is repeated, but not endlessly.
        FairDeal.DealUntilWinnable(board, AllDifferent, random);
        Assert.InRange(deals, 3, 10);
    }

    [Fact]
    public void Level_tables_are_consistent_with_the_generated_levels()
    {
        Assert.Equal(["coin 50", "undo 1", "coin 100", "coin 50", "undo 1", "coin 75", "shuffle 1", "coin 100"],
            LevelTables.CreateSubchapterRewards().Take(8).Select(reward => $"{reward.reward} {reward.amount}"));
        Assert.Equal(("thunder", 1),
            LevelTables.CreateSubchapterRewards().Where(reward => (reward.chapter, reward.subchapter) == (5, 5))
                .Select(reward => (reward.reward, reward.amount)).Single());
        // Large levels may be marked as hard, so the first levels must not be large.
        Assert.InRange(LevelTables.LevelsWith100PlusTiles().levels[0], 211, 220);
        var icons = LevelTables.MinMaxTileTypes();
        Assert.Equal(LevelNumbering.LastLevelWithOwnBoard, icons.minMaxTiles.Length);
        Assert.All(icons.minMaxTiles, row => Assert.InRange(icons.GetAmountOfDifferentIcon(row.level, E_GameDifficulty.Easy), 4, 12));
        // From these levels on, at least 8 different icons are required, while the check above
        // accepts 4.
        Assert.All((int[])[61, 101, 151, 211, 281], level => Assert.InRange(icons.GetAmountOfDifferentIcon(level, E_GameDifficulty.Easy), 8, 12));
        // The daily levels span two years, and the last day of an odd year uses the last of them.
        Assert.Equal(LevelGenerator.DailyLevelCount, LevelTables.DailyChallenges().GetLevel(isEvenYear: false, month: 12, day: 31));
        var masters = LevelTables.MasterLevels();
        Assert.Equal(LevelNumbering.MAX_LEVEL, masters.levels[^1].level);
        Assert.Equal(1, masters.levels.Find(master => master.level == 10032)!.reward?.booster_hint);
    }

    /// <summary>
    /// Icons and tiles are drawn from one source, so a seed fixes the whole deal. The icons are
    /// those for level 300 whatever level is passed.
    /// </summary>
    private static Board Deal(LevelStructure level, int seed)
    {
        var board = new Board(level);
        var random = new RandomSource(seed);
        new Dealer(board, DifficultySetting.Easy, random).Deal(new LevelIcons(300, true, 11, random).GetSymbolPairsToUse(board.TileCount, 0));
        return board;
    }
}
