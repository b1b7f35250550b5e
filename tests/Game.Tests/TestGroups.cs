namespace Morvane.Game.Tests;

/// <summary>Players of all test groups: whatever can meet on a board does so, and of the other tests each group has its turn.</summary>
internal static class TestGroups
{
    public const int Count = 8;

    /// <summary>The player comes back as one of them.</summary>
    /// <param name="number">From 0.</param>
    public static void ComeBackInGroup(this Pilot pilot, int number)
    {
        foreach (var (i, test) in ABTests.OpenTests.OrderBy(static test => test.groups.Count).Index())
            test.SelectedGroup = $"{test.groups[(test.groups.Count == 2 ? number >> i : number) % test.groups.Count].group}";
        pilot.Restart();
    }
}
