using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Settings that developers can change while the game runs. All are off for players.</summary>
public sealed class DevelopersPanelSO
{
    public const string USE_SELECTED_AB_TEST_IN_DEV = "use_selected_ab_test_in_dev", SELECTED_AB_TEST_BY_DEV = "selected_ab_test_by_dev",
        SELECTED_GROUP_BY_DEV = "selected_group_by_dev", RESOLVER_ENABLED = "resolver_enabled";

    /// <summary>A/B test groups that a developer has selected.</summary>
    private Dictionary<E_ABTest, E_ABTestGroup> _forcedTestGroups = [];

    /// <summary>Turns every suitable level into a timer challenge.</summary>
    public bool AllTimerChallengeEnabled;

    /// <summary>Shows the art tile in every suitable level.</summary>
    public bool AlwaysArtTilesEnabled;

    /// <summary>Meant for adding a fog challenge to every suitable level. Has no effect, as no level can have a fog challenge yet.</summary>
    public bool ForceFogChallengeChances;

    /// <summary>Shows the ad of the "high" slot whenever that slot is ready, even if another slot has a more valuable ad.</summary>
    public bool ForceHighAdUnit;

    /// <summary>Shows interstitials instead of rewarded ads.</summary>
    public bool ISInsteadOfRAEnabled;

    /// <summary>Adds question mark tiles to every suitable level.</summary>
    public bool ForceQuestionMarkTilesChances;

    /// <summary>Raises the maximum number of question mark tiles in a level from 5 to 20.</summary>
    public bool Force20QMTiles;

    /// <summary>Shows a button in levels that makes the game play automatically.</summary>
    public bool ResolverEnabled
    {
        get => GameManager.Instance.InDevelopment && Preferences.HasKey(RESOLVER_ENABLED);
        set => Preferences.SetFlag(RESOLVER_ENABLED, value);
    }

    /// <summary>Whether the game uses the A/B test groups selected by the developer when it next assigns groups to the player.</summary>
    public bool UseSelectedABTestByDeveloper
    {
        get => Preferences.HasKey(USE_SELECTED_AB_TEST_IN_DEV);
        set
        {
            if (value)
            {
                Preferences.Set(USE_SELECTED_AB_TEST_IN_DEV, 1);
                return;
            }
            Preferences.Delete(USE_SELECTED_AB_TEST_IN_DEV);
            Preferences.Delete(SELECTED_AB_TEST_BY_DEV);
            Preferences.Delete(SELECTED_GROUP_BY_DEV);
        }
    }

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    public void SetHardCoddedABTestsCollection(Dictionary<E_ABTest, E_ABTestGroup> forced) => _forcedTestGroups = forced;

    public bool IsABTestHardcoded(E_ABTest test) => _forcedTestGroups.ContainsKey(test);

    /// <summary>Returns the group selected by the developer, or the player's current group if none was selected.</summary>
    public string GetHardcodedGroup(E_ABTest test) => _forcedTestGroups.TryGetValue(test, out var group)
        ? $"{group}"
        : ABTests.abTestsManager.GetABTestGroup(test);
}
