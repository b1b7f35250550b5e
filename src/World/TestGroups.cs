namespace Morvane.World;

/// <summary>The groups by which players get to see different games. They go with the account, so that it looks the same everywhere.</summary>
internal static class TestGroups
{
    /// <summary>More than any game has ever run at once.</summary>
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

/// <param name="test">Its number.</param>
/// <param name="group">Its letter.</param>
internal sealed record TestGroup(int test, string group);
