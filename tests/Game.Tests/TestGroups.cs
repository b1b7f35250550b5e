namespace Morvane.Game.Tests;

/// <summary>
/// Combinations of A/B test groups for players. Tests with two groups are tried in all combinations, as they can affect the same board. Of the
/// others, each group has its turn.
/// </summary>
internal static class TestGroups
{
    public const int Count = 8;

    /// <summary>Puts the player into the groups of a combination, and restarts the game.</summary>
    /// <param name="number">Number of the combination, from 0.</param>
    public static void RestartInGroups(this Pilot pilot, int number)
    {
        foreach (var (i, test) in ABTests.TestsWithMultipleGroups.OrderBy(static test => test.groups.Count).Index())
            test.SelectedGroup = $"{test.groups[(test.groups.Count == 2 ? number >> i : number) % test.groups.Count].group}";
        pilot.Restart();
    }
}
