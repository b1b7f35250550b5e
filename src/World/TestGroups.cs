namespace Morvane.World;

/// <summary>The player's groups in A/B tests. They belong to the account, so that the game is the same on each device.</summary>
internal static class TestGroups
{
    /// <summary>Maximum number of tests per player. No version of the game has ever run that many at once.</summary>
    private const int MaxTests = 100;

    public static void SaveGroup(RequestContext context)
    {
        var groups = context.Player.testGroups;
        var test = context.GetInt("test");
        if (test <= 0 || context["group"].Length != 1)
            return;
        groups.RemoveAll(known => known.test == test);
        if (groups.Count < MaxTests)
            groups.Add(new(test, context["group"]));
    }

    public static List<TestGroup> GetGroups(Player? player) => player?.testGroups ?? [];
}

internal sealed record TestGroup(int test, string group);
