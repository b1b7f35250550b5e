using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Marks some of the large levels as hard. Each player gets a random selection that never changes.</summary>
public static class HardLevels
{
    private const string Table = "LevelsWith100PlusTiles.json";

    private static (object? Game, HashSet<int> Levels) _hard;

    public static bool IsThisLevelHard(int level)
    {
        if (_hard.Game != MorvaneGame.App)
            _hard = (MorvaneGame.App, Draw());
        return _hard.Levels.Contains(level);
    }

    private static HashSet<int> Draw()
    {
        if (MorvaneGame.App.Content.Find(Table) is not { } path || !Json.TryRead<LevelsFromJson>(File.ReadAllText(path), out var large))
            return [];
        if (SeedForHardLevels == 0)
            SeedForHardLevels = (int)MorvaneGame.App.Clock.Now.TimeOfDay.TotalSeconds;
        return [.. HardLevelDraw.SetRandomHardLevels(large.levels, SeedForHardLevels)];
    }

    /// <summary>Random seed for the selection, so that it stays the same. 0 until the first selection.</summary>
    private static int SeedForHardLevels
    {
        get => MorvaneGame.App.Preferences.GetInt(nameof(SeedForHardLevels));
        set => MorvaneGame.App.Preferences.Set(nameof(SeedForHardLevels), value);
    }
}
