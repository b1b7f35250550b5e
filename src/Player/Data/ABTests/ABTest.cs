using Morvane.Engine;

namespace Morvane.Player;

/// <summary>A group of players and its share, as a fraction of 1.</summary>
public sealed record ABTestGroup(E_ABTestGroup group, float percentage);

/// <summary>One test. Who has no group yet is where everybody is, or else in A.</summary>
public sealed class ABTest(E_ABTest abTest, params IReadOnlyList<ABTestGroup> groups)
{
    public E_ABTest abTest { get; } = abTest;

    /// <summary>The group of whoever has none.</summary>
    public string Usual { get; } = $"{groups.FirstOrDefault(known => known.percentage >= 1)?.group ?? E_ABTestGroup.A}";

    /// <summary>In the order in which they are drawn.</summary>
    public IReadOnlyList<ABTestGroup> groups { get; } = groups;

    /// <summary>The game has to start again when the group changes.</summary>
    public bool requiresHardClose { get; init; }

    /// <summary>Not drawn for new players, but after the server has sent the player's data.</summary>
    public bool selectAfterUserReload { get; init; }
    public E_ABTestPlatform platform { get; init; }

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public bool IsABTestSaved => Preferences.Has($"{abTest}");

    /// <summary>The letter; one that the test doesn't have leaves the player without a group.</summary>
    public string SelectedGroup
    {
        get => Preferences.GetText($"{abTest}", Usual);
        set
        {
            if (IsValueAValidGroup(value))
                Preferences.Set($"{abTest}", value);
            else
                Preferences.Delete($"{abTest}");
        }
    }

    public bool IsInRightPlatform =>
        !(OperatingSystem.IsIOS() && platform == E_ABTestPlatform.OnlyAndroid)
        && !(OperatingSystem.IsAndroid() && platform == E_ABTestPlatform.OnlyiOS);

    public bool IsValueAValidGroup(string value) => groups.Any(known => $"{known.group}" == value);

    public void SetGroup(string value) => SelectedGroup = value;

    public void RandomlySelectAGroup() => Select(MorvaneGame.App.Random.Value);

    /// <param name="chance">From 0 to 1. Beyond the sum of all shares there is no group.</param>
    internal void Select(float chance)
    {
        var sum = 0f;
        foreach (var (group, percentage) in groups)
            if (chance <= (sum += percentage))
            {
                SelectedGroup = $"{group}";
                return;
            }
    }

    public void SentABTestToServer()
    {
        if (IsInRightPlatform)
            APIManager.ABTestsAPI.SendABTest((int)abTest, SelectedGroup);
    }
}
