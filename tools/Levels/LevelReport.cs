using System.Diagnostics;
using System.Text;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Creates all levels, checks each of them, and plays it several times, with newly dealt tiles each time.</summary>
/// <param name="dealCount">Number of simulated games per level.</param>
internal sealed class LevelReport(int dealCount, int threadCount)
{
    private const float MinWinRate = 0.7f, TargetWinRate = 0.85f;

    /// <summary>Maximum share of tiles that are completely hidden at the start. Some pictures can't be built with fewer hidden tiles.</summary>
    private const float MaxHiddenTileShare = 0.4f;

    /// <summary>
    /// Last level of each row in the report. A row covers the levels of one <see cref="LevelLimits"/>, or a part of them if there are too many.
    /// </summary>
    private static readonly int[] LastLevelOfEachRow = [1, 4, 12, 32, 60, 100, 210, 1000, 4000, 7000, LevelNumbering.LastLevelWithOwnBoard];

    private readonly MinMaxTileTypes _iconCountLimits = LevelTables.MinMaxTileTypes();
    private readonly ParallelOptions _parallelOptions = new() { MaxDegreeOfParallelism = threadCount };

    /// <summary>Names of the levels by fingerprint. Levels that look the same have the same fingerprint.</summary>
    private readonly Dictionary<string, string> _namesByFingerprint = [];
    private readonly List<string> _faults = [];
    private readonly List<LevelTest> _levelsToRedraw = [];

    /// <param name="Name">Name of the level, as in redrawn.txt.</param>
    private sealed record LevelTest(
        string Name, int LevelNumber, LevelLimits Limits, Func<LevelStructure> Generate, Func<LevelPlan> GetPlan, int IconCount, E_GameDifficulty Difficulty);

    /// <returns>True if no level has a fault.</returns>
    public bool TestAllLevels()
    {
        Console.WriteLine("levels       tiles   layers  icons   exactly under one, worst  fully covered   "
            + "one try  solved  below 70 %  reserve  free at start, 1/4, 1/2, 3/4");
        var clock = Stopwatch.StartNew();
        var first = 1;
        foreach (var last in LastLevelOfEachRow)
        {
            TestLevels($"{first}-{last}", [.. Enumerable.Range(first, last + 1 - first).Select(CreateLevelTest)]);
            first = last + 1;
        }
        TestLevels("daily", [.. Enumerable.Range(1, LevelGenerator.DailyLevelCount).Select(CreateDailyLevelTest)]);
        Console.WriteLine($"""

            {_namesByFingerprint.Count} levels, {dealCount} deals each, in {clock.Elapsed.TotalSeconds:0} s
            a picture is repeated after {GetMinLevelsBetweenSamePictures()} levels at the earliest
            {LevelGenerator.VariationOverridesByLevelName.Count} levels have been redrawn, {_levelsToRedraw.Count} more should be
            {_faults.Count} faults
            {string.Join('\n', _faults)}
            """);
        return _faults.Count == 0;
    }

    private LevelTest CreateLevelTest(int levelNumber)
    {
        var difficulty = DifficultySetting.GetLevelDifficulty(levelNumber);
        return new LevelTest(
            $"{levelNumber}",
            levelNumber,
            LevelLimits.GetForLevel(levelNumber),
            () => LevelGenerator.GenerateLevel(levelNumber),
            () => LevelGenerator.GetLevelPlan(levelNumber),
            _iconCountLimits.GetAmountOfDifferentIcon(levelNumber, difficulty),
            difficulty);
    }

    /// <summary>
    /// In the game, a daily level is easy or medium at random, and has as many icons as the player's current regular level. To cover the most difficult cases,
    /// test half of the daily levels as medium ones, and all of them with nearly the maximum number of icons.
    /// </summary>
    private static LevelTest CreateDailyLevelTest(int levelNumber) =>
        new(
            $"daily-{levelNumber}",
            levelNumber,
            LevelLimits.DailyChallenge,
            () => LevelGenerator.GenerateDailyLevel(levelNumber),
            () => LevelGenerator.GetDailyLevelPlan(levelNumber),
            IconCount: LevelLimits.DailyChallenge.MaxIcons - levelNumber / 2 % 2,
            levelNumber % 2 == 0 ? E_GameDifficulty.Easy : E_GameDifficulty.Medium);

    private void TestLevels(string name, LevelTest[] tests)
    {
        var trials = new Trial[tests.Length];
        Parallel.For(0, tests.Length, _parallelOptions, i => trials[i] = SimulateGames(tests[i], tests[i].Generate()));
        foreach (var (test, trial) in tests.Zip(trials))
            CheckLevel(test, trial);
        PrintRow(name, tests, trials);
    }

    private Trial SimulateGames(LevelTest test, LevelStructure level) => Trial.Run(test.LevelNumber, level, test.IconCount, test.Difficulty, dealCount);

    /// <summary>Records the faults of a level, and whether it should be redrawn.</summary>
    private void CheckLevel(LevelTest test, Trial trial)
    {
        _faults.AddRange(LevelLint.FindFaults(trial.Level, test.Limits).Select(fault => $"{test.Name}: {fault}"));
        var fingerprint = LevelLint.GetFingerprint(trial.Level);
        var isNew = _namesByFingerprint.TryAdd(fingerprint, test.Name);
        if (!isNew)
            _faults.Add($"{test.Name}: looks the same as {_namesByFingerprint[fingerprint]}");
        if (!isNew || trial.WinRate < MinWinRate || trial.HiddenShare > MaxHiddenTileShare)
            _levelsToRedraw.Add(test);
    }

    /// <summary>Prints a row of the report. The columns must match the header in <see cref="TestAllLevels"/>.</summary>
    private static void PrintRow(string name, LevelTest[] tests, Trial[] trials)
    {
        var row = new StringBuilder($"{name,-12} ");
        row.Append($"{trials.Min(trial => trial.TileCount),3}-{trials.Max(trial => trial.TileCount),-3}  ");
        row.Append($"{trials.Average(trial => trial.Level.layers.Count),4:0.0}   ");
        row.Append($"{tests.Min(test => test.IconCount),2}-{tests.Max(test => test.IconCount),-2}   ");
        row.Append($"{trials.Average(trial => trial.ExactlyStackedShare),17:0.0%} {trials.Max(trial => trial.ExactlyStackedShare),6:0%} ");
        row.Append($"{trials.Average(trial => trial.HiddenShare),14:0%}   ");
        row.Append($"{trials.Average(trial => trial.WinRate),7:0.0%} ");
        row.Append($"{trials.Average(trial => trial.SolveRate),7:0.0%} ");
        row.Append($"{trials.Count(trial => trial.WinRate < MinWinRate),8}  ");
        row.Append($"{trials.Average(trial => trial.MinFreeSlots),10:0.0}   ");
        var freeTiles = Enumerable.Range(0, 4).Select(quarter => $"{trials.Average(trial => trial.FreeTiles[quarter]),3:0}");
        row.AppendJoin("  ", freeTiles);
        Console.WriteLine(row);
    }

    private static int GetMinLevelsBetweenSamePictures()
    {
        Dictionary<LevelPicture, int> lastLevelByPicture = [];
        var minDistance = int.MaxValue;
        for (var level = LevelGenerator.LastHandmadeLevel + 1; level <= LevelNumbering.LastLevelWithOwnBoard; level++)
        {
            var picture = LevelGenerator.GetLevelPlan(level).Picture;
            if (lastLevelByPicture.TryGetValue(picture, out var previousLevel))
                minDistance = Math.Min(minDistance, level - previousLevel);
            lastLevelByPicture[picture] = level;
        }
        return minDistance;
    }

    /// <summary>Looks for a better variation of each level that is too hard, hides too many tiles or looks like another level.</summary>
    /// <returns>New content of redrawn.txt, which lists the variation of each redrawn level.</returns>
    public string FindBetterVariationsAsText()
    {
        var variationsByLevelName = LevelGenerator.VariationOverridesByLevelName.ToDictionary();
        foreach (var test in _levelsToRedraw)
            if (FindBetterVariation(test) is { } variation)
                variationsByLevelName[test.Name] = variation;
        var lines = variationsByLevelName
            .OrderBy(entry => entry.Key.Length)
            .ThenBy(entry => entry.Key, StringComparer.Ordinal)
            .Select(entry => $"{entry.Key} {entry.Value}\n");
        return string.Concat(lines);
    }

    /// <summary>Returns the first good variation of a level, and reserves its look, so that no other level gets the same one. Null if there is none.</summary>
    private int? FindBetterVariation(LevelTest test)
    {
        foreach (var (variation, level) in LevelGenerator.GenerateVariations(test.GetPlan()).Index())
        {
            var fingerprint = LevelLint.GetFingerprint(level);
            if (_namesByFingerprint.ContainsKey(fingerprint))
                continue;
            if (SimulateGames(test, level) is { WinRate: >= TargetWinRate, HiddenShare: <= MaxHiddenTileShare })
            {
                _namesByFingerprint.Add(fingerprint, test.Name);
                return variation;
            }
        }
        return null;
    }
}
