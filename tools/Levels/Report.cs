using System.Diagnostics;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Levels;

/// <summary>Creates all levels, checks each of them as the game will load it, and plays it several times, with the tiles dealt anew.</summary>
/// <param name="deals">Number of simulated games per level.</param>
internal sealed class Report(int deals, int threads)
{
    private const float TooHard = 0.7f, Good = 0.85f;

    /// <summary>Largest acceptable share of tiles that are completely hidden at the start. Some pictures can't be built with less.</summary>
    private const float MostHidden = 0.4f;

    /// <summary>
    /// Last level of each row in the report. Each row covers a <see cref="Band"/> of levels; only the largest band is split into several rows.
    /// </summary>
    private static readonly int[] Ends = [1, 4, 12, 32, 60, 100, 210, 1000, 4000, 7000, LevelNumbering.LastBuiltLevel];

    private readonly MinMaxTileTypes _icons = LevelTables.MinMaxTileTypes();
    private readonly ParallelOptions _parallel = new() { MaxDegreeOfParallelism = threads };

    /// <summary>Names of the levels by fingerprint. Levels that look the same have the same fingerprint.</summary>
    private readonly Dictionary<string, string> _known = [];
    private readonly List<string> _faults = [];
    private readonly List<Job> _redraw = [];

    /// <param name="Name">Name of the level, as in redrawn.txt.</param>
    private sealed record Job(string Name, int Number, Band Band, Func<LevelStructure> Make, Func<LevelPlan> Plan, int Icons, E_GameDifficulty Difficulty);

    /// <returns>True if no level has a fault.</returns>
    public bool Print()
    {
        Console.WriteLine("levels       tiles   layers  icons   exactly under one, worst  fully covered   "
            + "one try  solved  below 70 %  reserve  free at start, 1/4, 1/2, 3/4");
        var clock = Stopwatch.StartNew();
        var first = 1;
        foreach (var last in Ends)
        {
            Examine($"{first}-{last}", [.. Enumerable.Range(first, last + 1 - first).Select(Regular)]);
            first = last + 1;
        }
        Examine("daily", [.. Enumerable.Range(1, LevelMaker.DailyLevels).Select(Daily)]);
        Console.WriteLine($"""

            {_known.Count} levels, {deals} deals each, in {clock.Elapsed.TotalSeconds:0} s
            a picture is repeated after {Nearest()} levels at the earliest
            {LevelMaker.Redrawn.Count} levels have been redrawn, {_redraw.Count} more should be
            {_faults.Count} faults
            {string.Join('\n', _faults)}
            """);
        return _faults.Count == 0;
    }

    private Job Regular(int number)
    {
        var difficulty = DifficultySetting.OfLevel(number);
        return new($"{number}", number, Band.Of(number), () => LevelMaker.Make(number), () => LevelMaker.PlanOf(number),
            _icons.GetAmountOfDifferentIcon(number, difficulty), difficulty);
    }

    /// <summary>
    /// Daily levels are open to all players, and their difficulty is random. So test them with many icons, alternately as easy and medium levels.
    /// </summary>
    private static Job Daily(int number) => new($"daily-{number}", number, Band.Daily, () => LevelMaker.MakeDaily(number), () => LevelMaker.PlanOfDaily(number),
        Band.Daily.MostIcons - number / 2 % 2, number % 2 == 0 ? E_GameDifficulty.Easy : E_GameDifficulty.Medium);

    private Trial Try(Job job, LevelStructure level) => Trial.Of(job.Number, level, job.Icons, job.Difficulty, deals);

    private void Examine(string name, Job[] jobs)
    {
        var trials = new Trial[jobs.Length];
        Parallel.For(0, jobs.Length, _parallel, i => trials[i] = Try(jobs[i], jobs[i].Make()));
        foreach (var (job, trial) in jobs.Zip(trials))
        {
            _faults.AddRange(LevelLint.Check(trial.Level, job.Band).Select(fault => $"{job.Name}: {fault}"));
            var look = LevelLint.Fingerprint(trial.Level);
            var isNew = _known.TryAdd(look, job.Name);
            if (!isNew)
                _faults.Add($"{job.Name}: looks the same as {_known[look]}");
            if (!isNew || trial.Won < TooHard || trial.Hidden > MostHidden)
                _redraw.Add(job);
        }
        var free = Enumerable.Range(0, 4).Select(quarter => $"{trials.Average(trial => trial.Free[quarter]),3:0}");
        Console.WriteLine(
            $"{name,-12} {trials.Min(trial => trial.Tiles),3}-{trials.Max(trial => trial.Tiles),-3}  "
            + $"{trials.Average(trial => trial.Level.layers.Count),4:0.0}   {jobs.Min(job => job.Icons),2}-{jobs.Max(job => job.Icons),-2}   "
            + $"{trials.Average(trial => trial.Veiled),17:0.0%} {trials.Max(trial => trial.Veiled),6:0%} {trials.Average(trial => trial.Hidden),14:0%}   "
            + $"{trials.Average(trial => trial.Won),7:0.0%} {trials.Average(trial => trial.Solved),7:0.0%} "
            + $"{trials.Count(trial => trial.Won < TooHard),8}  {trials.Average(trial => trial.Reserve),10:0.0}   {string.Join("  ", free)}");
    }

    private static int Nearest()
    {
        Dictionary<Silhouette, int> last = [];
        var nearest = int.MaxValue;
        for (var level = LevelMaker.LastByHand + 1; level <= LevelNumbering.LastBuiltLevel; level++)
        {
            var picture = LevelMaker.PlanOf(level).Picture;
            if (last.TryGetValue(picture, out var before))
                nearest = Math.Min(nearest, level - before);
            last[picture] = level;
        }
        return nearest;
    }

    /// <summary>Looks for a better variation of each level that is too hard, hides too many tiles or looks like another level.</summary>
    /// <returns>New content of redrawn.txt, which lists the variation of each redrawn level.</returns>
    public string Redraw()
    {
        var redrawn = LevelMaker.Redrawn.ToDictionary();
        foreach (var job in _redraw)
            foreach (var (variation, level) in LevelMaker.MakeAll(job.Plan()).Index())
                if (!_known.ContainsKey(LevelLint.Fingerprint(level)) && Try(job, level) is { Won: >= Good, Hidden: <= MostHidden })
                {
                    redrawn[job.Name] = variation;
                    _known.Add(LevelLint.Fingerprint(level), job.Name);
                    break;
                }
        return string.Concat(redrawn.OrderBy(entry => entry.Key.Length).ThenBy(entry => entry.Key, StringComparer.Ordinal)
            .Select(entry => $"{entry.Key} {entry.Value}\n"));
    }
}
