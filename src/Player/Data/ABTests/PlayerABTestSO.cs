using System.Globalization;
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Assigns the player to a group of each A/B test. New players are assigned at random, and recovered accounts to the groups that the server has stored.
/// </summary>
public sealed partial class PlayerABTestSO
{
    /// <summary>Preference for the group of a finished test. The game doesn't read it any more.</summary>
    private const string SlotCountKey = "amount_of_slots";

    private const string LAST_NO_ADS_POPUP_DATE = "LastNoAdsPopupDate";

    /// <summary>Test of the time between ads. It isn't one of the tests that <see cref="abTestsManager"/> manages.</summary>
    private readonly ABTest _adCooldownTest = RunningABTests.AdCooldownTest;
    private readonly AdCooldown _adCooldown;

    /// <summary>Number of interstitial ads shown in this session.</summary>
    public int InterstitialAdCount;

    /// <summary>Whether the game assigns the player to groups. False if a developer tool has already done so.</summary>
    public bool ShouldAssignGroups = true;

    public PlayerABTestSO()
    {
        abTestsManager = new ABTestsManager(developersPanelSO, RunningABTests.All);
        _adCooldown = new AdCooldown(_adCooldownTest);
    }

    public DevelopersPanelSO developersPanelSO { get; } = new();
    public ABTestsManager abTestsManager { get; }

    /// <summary>Tests that are still running, i.e. have players in more than one group.</summary>
    public IEnumerable<ABTest> TestsWithMultipleGroups =>
        abTestsManager.activeABTests.Prepend(_adCooldownTest).Where(static test => test.HasMultipleGroups);

    public bool HasAssignedGroups => _adCooldownTest.IsABTestSaved;

    private static Preferences Preferences => MorvaneGame.App.Preferences;
    private static E_ABTest[] AllTests => Enum.GetValues<E_ABTest>();

    public string AdCooldownGeo
    {
        get => _adCooldownTest.SelectedGroup;
        set => _adCooldownTest.SelectedGroup = value;
    }

    /// <summary>Date of the last offer to remove ads; the date of the first session if there was none. The game doesn't use this date yet.</summary>
    public static DateTime LastNoAdsPopupDate
    {
        get
        {
            if (!Preferences.HasKey(LAST_NO_ADS_POPUP_DATE))
                LastNoAdsPopupDate = GameManager.Instance.FirstSessionDateTime;
            return DateTime.TryParse(Preferences.GetText(LAST_NO_ADS_POPUP_DATE), CultureInfo.InvariantCulture, out var date)
                ? date
                : GameManager.Instance.FirstSessionDateTime;
        }
        set => Preferences.Set(LAST_NO_ADS_POPUP_DATE, value.ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Seconds without a touch after which the shuffle hint may appear; 0 if it never appears.</summary>
    public static int GetCatShuffleTime() => 20;

    /// <summary>Minimum seconds between two interstitial ads.</summary>
    public int GetAdCooldown() => _adCooldown.GetSeconds();

    /// <inheritdoc cref="AdCooldown.SetServerSeconds"/>
    public void UpdateGEOAdsCooldown(IReadOnlyList<int> seconds) => _adCooldown.SetServerSeconds(seconds);

    public bool IsABTestActive(E_ABTest test) => abTestsManager.IsABTestActive(test);

    /// <summary>Assigns a new player to groups at random.</summary>
    public void GenerateNewABTests()
    {
        abTestsManager.ClearCacheDictionary();
        var developersPanel = developersPanelSO;
        var isForced = GameManager.Instance.InDevelopment && developersPanel.UseSelectedABTestByDeveloper;
        if (!ShouldAssignGroups && !isForced)
            return;
        if (isForced && developersPanel.IsABTestHardcoded(E_ABTest.ad_cooldown_geo))
            AdCooldownGeo = developersPanel.GetHardcodedGroup(E_ABTest.ad_cooldown_geo);
        else
            _adCooldownTest.RandomlySelectAGroup();
        abTestsManager.ProcessMutuallyExclusivePairs();
        abTestsManager.GenerateABTests(selectAfterReload: false);
        // Allow only one interstitial ad per half hour until the server has sent its cooldowns. That can take days if a new player is offline.
        UpdateGEOAdsCooldown([1800, 1800, 1800, 1800, 1800]);
    }

    private static string GetMigrationKey(E_ABTest test) => $"{test}_drawn_anew";

    /// <summary>
    /// Moves players from group A to the default group of each test. Earlier versions of the game put everybody in group A. This happens only once
    /// per test, so that group A can still be selected later.
    /// </summary>
    public void MigrateOutdatedGroups()
    {
        foreach (var test in abTestsManager.activeABTests.Where(static test => test.DefaultGroup != "A"))
        {
            var group = $"{test.abTest}";
            var migrationKey = GetMigrationKey(test.abTest);
            if (!Preferences.HasKey(migrationKey) && Preferences.GetText(group) == "A")
                Preferences.Delete(group);
            Preferences.Set(migrationKey, 1);
        }
        abTestsManager.ClearCacheDictionary();
    }

    public void SendSelectedABTestsToServer()
    {
        _adCooldownTest.SentABTestToServer();
        abTestsManager.SendABTestsToServer();
    }

    /// <summary>
    /// Replaces all groups with those of a recovered account, e.g. [{"test": 62, "group": "C"}]. The server stores the groups from the account's
    /// first day, so <see cref="MigrateOutdatedGroups"/> has to run again.
    /// </summary>
    public void UpdateABTestsOnAccountRecover(JsonData tests)
    {
        DeleteABTests();
        abTestsManager.ClearCacheDictionary();
        foreach (var test in tests)
            if (test["test"].Int == (int)E_ABTest.ad_cooldown_geo)
                AdCooldownGeo = test["group"].Text;
            else
                abTestsManager.SetABTestFromRecoveredAccount(test["test"].Int, test["group"].Text);
        MigrateOutdatedGroups();
    }

    public static void DeleteABTests()
    {
        Preferences.Delete(SlotCountKey);
        foreach (var test in AllTests)
        {
            Preferences.Delete($"{test}");
            Preferences.Delete(GetMigrationKey(test));
        }
    }

    /// <summary>Stores group A for each test that has no stored group.</summary>
    public static void SetMissingPlayerPrefValues()
    {
        Log.Debug("");
        foreach (var key in AllTests.Select(static test => $"{test}").Append(SlotCountKey))
        {
            if (Preferences.GetText(key).Length > 0)
                continue;
            Preferences.Set(key, "A");
            Log.Debug($"Setting {key} to A");
        }
    }

    /// <summary>Writes the player's groups to the log and to crash reports.</summary>
    public static void DebugABTests()
    {
        var groups = string.Concat(AllTests.Where(test => test != E_ABTest.none).Select(test => $"|{test:D}:{Preferences.GetText($"{test}", "N/A")}"));
        Log.Debug($"[ABTests] {groups}");
        FirebaseManager.CrashlyticsCustomKey("ab_tests", groups);
    }
}
