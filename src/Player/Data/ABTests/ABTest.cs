using Morvane.Engine;

namespace Morvane.Player;

/// <summary>A group of an A/B test.</summary>
/// <param name="percentage">Share of all players who are in this group, from 0 to 1.</param>
public sealed record ABTestGroup(E_ABTestGroup group, float percentage);

/// <summary>An A/B test. If all players are in the same group, that is the default group. Otherwise, the default is group A.</summary>
public sealed class ABTest(E_ABTest abTest, params IReadOnlyList<ABTestGroup> groups)
{
    public E_ABTest abTest { get; } = abTest;

    /// <summary>Letter of the default group.</summary>
    public string DefaultGroup { get; } = $"{groups.FirstOrDefault(known => known.percentage >= 1)?.group ?? E_ABTestGroup.A}";

    /// <summary>The groups, in the order in which <see cref="Select"/> adds up their shares.</summary>
    public IReadOnlyList<ABTestGroup> groups { get; } = groups;

    /// <summary>Whether the game has to restart when the group changes.</summary>
    public bool requiresHardClose { get; init; }

    /// <summary>
    /// Whether to wait for the player's data from the server before the player is assigned to a group. Nothing makes this later assignment yet, see
    /// <see cref="ABTestsManager.GenerateABTests"/>.
    /// </summary>
    public bool selectAfterUserReload { get; init; }
    public E_ABTestPlatform platform { get; init; }

    private static Preferences Preferences => MorvaneGame.App.Preferences;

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

    public void RandomlySelectAGroup() => Select(MorvaneGame.App.Random.Value);

    /// <param name="randomValue">Random number from 0 to 1. If it exceeds the sum of all shares, no group is selected.</param>
    internal void Select(float randomValue)
    {
        var sum = 0f;
        foreach (var (group, percentage) in groups)
            if (randomValue <= (sum += percentage))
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
