using Morvane.Engine;

namespace Morvane.Player;

/// <summary>What developers can switch while the game runs. All of it is off for players.</summary>
public sealed class DevelopersPanelSO
{
    public const string USE_SELECTED_AB_TEST_IN_DEV = "use_selected_ab_test_in_dev", SELECTED_AB_TEST_BY_DEV = "selected_ab_test_by_dev",
        SELECTED_GROUP_BY_DEV = "selected_group_by_dev", RESOLVER_ENABLED = "resolver_enabled";

    private Dictionary<E_ABTest, E_ABTestGroup> _hardcodedABTestsCollection = [];

    /// <summary>Every level that can be one is a timer challenge.</summary>
    public bool AllTimerChallengeEnabled;

    /// <summary>Every level that can have the art tile has it.</summary>
    public bool AlwaysArtTilesEnabled;

    /// <summary>For a challenge that no level has yet.</summary>
    public bool ForceFogChallengeChances;

    /// <summary>Of the ads that are ready, those of the dearest place are shown.</summary>
    public bool ForceHighAdUnit;

    /// <summary>An ad between levels takes the place of one for a reward.</summary>
    public bool ISInsteadOfRAEnabled;

    /// <summary>Every level that can have question marks has them.</summary>
    public bool ForceQuestionMarkTilesChances;

    /// <summary>And four times as many.</summary>
    public bool Force20QMTiles;

    /// <summary>Levels have the switch of the auto-player.</summary>
    public bool ResolverEnabled
    {
        get => GameManager.Instance.InDevelopment && Preferences.Has(RESOLVER_ENABLED);
        set => Preferences.Mark(RESOLVER_ENABLED, value);
    }

    private static Preferences Preferences => MorvaneGame.App.Preferences;

    /// <summary>The next new player gets the groups that the developer chose.</summary>
    public bool UseSelectedABTestByDeveloper
    {
        get => Preferences.Has(USE_SELECTED_AB_TEST_IN_DEV);
        set
        {
            if (value)
            {
                Preferences.Set(USE_SELECTED_AB_TEST_IN_DEV, 1);
                return;
            }
            foreach (var key in new[] { USE_SELECTED_AB_TEST_IN_DEV, SELECTED_AB_TEST_BY_DEV, SELECTED_GROUP_BY_DEV })
                Preferences.Delete(key);
        }
    }

    public void SetHardCoddedABTestsCollection(Dictionary<E_ABTest, E_ABTestGroup> forced) => _hardcodedABTestsCollection = forced;

    public bool IsABTestHardcoded(E_ABTest test) => _hardcodedABTestsCollection.ContainsKey(test);

    public string GetHardcodedGroup(E_ABTest test) => _hardcodedABTestsCollection.TryGetValue(test, out var group)
        ? $"{group}"
        : ABTests.abTestsManager.GetABTestGroup(test);
}
