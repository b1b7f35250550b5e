using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Marks some of the large levels as hard. Each player gets a random selection that never changes.</summary>
public static class HardLevels
{
    private const string LevelsFileName = "LevelsWith100PlusTiles.json";

    /// <summary>Cached numbers of the hard levels, and the app for which they were selected. Tests run several apps in one process.</summary>
    private static (App? App, HashSet<int> LevelNumbers) _hardLevelsCache;

    public static bool IsThisLevelHard(int level)
    {
        if (_hardLevelsCache.App != MorvaneGame.App)
            _hardLevelsCache = (MorvaneGame.App, SelectHardLevels());
        return _hardLevelsCache.LevelNumbers.Contains(level);
    }

    private static HashSet<int> SelectHardLevels()
    {
        var path = MorvaneGame.App.Content.FindFile(LevelsFileName);
        if (path is null || !Json.TryRead<LevelsFromJson>(File.ReadAllText(path), out var largeLevels))
            return [];
        if (SeedForHardLevels == 0)
            SeedForHardLevels = (int)MorvaneGame.App.Clock.Now.TimeOfDay.TotalSeconds;
        return [.. HardLevelSelector.SetRandomHardLevels(largeLevels.levels, SeedForHardLevels)];
    }

    /// <summary>
    /// Saved random seed, which keeps the selection the same. 0 until the first selection. The property's name is also its preference key, so it must
    /// not change.
    /// </summary>
    private static int SeedForHardLevels
    {
        get => MorvaneGame.App.Preferences.GetInt(nameof(SeedForHardLevels));
        set => MorvaneGame.App.Preferences.Set(nameof(SeedForHardLevels), value);
    }
}
