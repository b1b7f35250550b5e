namespace Morvane.Game.DevTools;

/// <summary>
/// The game while a <see cref="Pilot"/> controls it. Differences from a normal game:
/// <list type="bullet">
/// <item>Random numbers depend on a seed. Without a window, the date, the language and the length of a frame are constant, too, so that the same
/// commands lead to the same picture.</item>
/// <item>Messages to the server are recorded, so that a command can list them.</item>
/// <item>Ads and news can be switched off, because they appear at random and would disturb tests of a single screen.</item>
/// </list>
/// </summary>
/// <param name="disableAdsAndNews">Whether ads and news are initially switched off.</param>
internal sealed class PilotedGame(bool disableAdsAndNews)
{
    private bool _isNewsEnabled = !disableAdsAndNews;

    /// <summary>Argument of the last "ads" command: on, off or none.</summary>
    private string _adMode = disableAdsAndNews ? "off" : "on";

    public void Start(App app)
    {
        GameStart.Start(app);
        APIManager.Instance.webSocketManager.Simulation.SentMessages = [];
        ApplyAdAndNewsSettings();
        AssignTestGroups();
    }

    private void ApplyAdAndNewsSettings()
    {
        DashboardPopupManager.ArePopupsEnabled = _isNewsEnabled;
        var ads = AdsMediatorManager.Instance;
        ads.AreAutomaticAdsEnabled = _adMode == "on";
        ads.AdNetwork.HasAds = _adMode != "none";
    }

    /// <summary>Assigns the player's A/B test groups earlier than the game would, so that even the first command can list or change them.</summary>
    private static void AssignTestGroups()
    {
        ABTests.MigrateOutdatedGroups();
        if (DataManager.Instance is { PlayerInfoSaved: false, PlayerCredentialsExists: false })
            ABTests.GenerateNewABTests();
        ABTests.abTestsManager.ClearCacheDictionary();
        ABTests.ShouldAssignGroups = false;
    }

    public void AddCommands(Pilot pilot)
    {
        pilot.AddCommand("ads on|off|none", "allows or prevents ads between levels and below the board; none also prevents ads that give a reward", word =>
        {
            if (word is not ("on" or "off" or "none"))
                throw new PilotException("Enter ads on, ads off or ads none");
            _adMode = word;
            ApplyAdAndNewsSettings();
        });
        pilot.AddCommand("news on|off", "allows or prevents news and offers that open by themselves on the home screen", word =>
        {
            if (word is not ("on" or "off"))
                throw new PilotException("Enter news on or news off");
            _isNewsEnabled = word == "on";
            ApplyAdAndNewsSettings();
        });
        pilot.AddCommand("groups", "lists the player's A/B test groups; pref set NAME B chooses another one",
            _ => string.Join(", ", ABTests.TestsWithMultipleGroups.Select(static test => $"{test.abTest} {test.SelectedGroup}")));
    }
}
