using Morvane.Engine;

namespace Morvane.Player;

/// <summary>A group of an A/B test.</summary>
/// <param name="percentage">Share of all players who are in this group, from 0 to 1.</param>
public sealed record ABTestGroup(E_ABTestGroup group, float percentage);

/// <summary>An A/B test, and the player's group in it.</summary>
public sealed class ABTest(E_ABTest abTest, params IReadOnlyList<ABTestGroup> groups)
{
    public E_ABTest abTest { get; } = abTest;

    /// <summary>Letter of the default group: the group with a share of 100%, or A if there is none.</summary>
    public string DefaultGroup { get; } = $"{groups.FirstOrDefault(known => known.percentage >= 1)?.group ?? E_ABTestGroup.A}";

    public IReadOnlyList<ABTestGroup> groups { get; } = groups;

    /// <summary>Whether the game has to restart when the group changes.</summary>
    public bool requiresHardClose { get; init; }

    /// <summary>
    /// Whether to assign the player to a group only after the server has sent their data. This isn't implemented yet: all players would stay in the
    /// default group.
    /// </summary>
    public bool selectAfterUserReload { get; init; }
    public E_ABTestPlatform platform { get; init; }

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>Whether players can be in more than one group. False for finished tests.</summary>
    public bool HasMultipleGroups => groups.Count(static known => known.percentage > 0) > 1;

    public bool IsABTestSaved => Preferences.HasKey($"{abTest}");

    /// <summary>Letter of the player's group. Setting an unknown letter deletes the stored group.</summary>
    public string SelectedGroup
    {
        get => Preferences.GetText($"{abTest}", DefaultGroup);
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

    public void RandomlySelectAGroup() => SelectGroup(MorvaneGame.App.Random.Fraction);

    /// <param name="randomValue">Random number from 0 to 1. If it exceeds the sum of all shares, no group is selected.</param>
    internal void SelectGroup(float randomValue)
    {
        var sum = 0f;
        foreach (var (group, percentage) in groups)
        {
            sum += percentage;
            if (randomValue <= sum)
            {
                SelectedGroup = $"{group}";
                return;
            }
        }
    }

    public void SentABTestToServer()
    {
        if (IsInRightPlatform)
            APIManager.ABTestsAPI.SendABTest((int)abTest, SelectedGroup);
    }
}
