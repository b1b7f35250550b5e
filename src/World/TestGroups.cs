namespace Morvane.World;

/// <summary>The player's groups in A/B tests. They belong to the account, so that the game is the same on each device.</summary>
internal static class TestGroups
{
    /// <summary>Maximum number of tests per player. No version of the game has ever run as many at once.</summary>
    private const int Most = 100;

    public static void Note(Call call)
    {
        var (groups, test) = (call.Player.testGroups, call.Int("test"));
        if (test <= 0 || call["group"].Length != 1)
            return;
        groups.RemoveAll(known => known.test == test);
        if (groups.Count < Most)
            groups.Add(new(test, call["group"]));
    }

    public static List<TestGroup> Of(Player? player) => player?.testGroups ?? [];
}

internal sealed record TestGroup(int test, string group);
