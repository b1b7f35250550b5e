namespace Morvane.Game.Tests;

/// <summary>
/// Combinations of A/B test groups for players. They contain all combinations of the tests with two groups, which can affect the same board. Each
/// group of the other tests is in at least one of them.
/// </summary>
internal static class TestGroups
{
    public const int CombinationCount = 8;

    /// <summary>Puts the player into the groups of a combination, and restarts the game.</summary>
    /// <param name="combination">Number of the combination, from 0.</param>
    public static void RestartInGroups(this Pilot pilot, int combination)
    {
        foreach (var (i, test) in ABTests.TestsWithMultipleGroups.OrderBy(static test => test.groups.Count).Index())
            test.SelectedGroup = $"{test.groups[(test.groups.Count == 2 ? combination >> i : combination) % test.groups.Count].group}";
        pilot.Restart();
    }
}
