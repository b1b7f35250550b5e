namespace Morvane.Game.DevTools;

/// <summary>
/// In what a game under the pilot differs from a player's. All of it stands here, with its reason:
/// <list type="bullet">
/// <item>Chances follow from a seed. Without a window also the day, the language and the length of a frame are always the same: so the same
/// commands lead to the same picture.</item>
/// <item>What is said to the server is kept, to be read.</item>
/// <item>Ads and news can be switched off: who looks at a single screen would find them there by chance.</item>
/// </list>
/// </summary>
/// <param name="quiet">Ads and news are off at first.</param>
internal sealed class PilotsGame(bool quiet)
{
    private bool _hasNews = !quiet;
    private string _ads = quiet ? "off" : "on";

    public void Begin(App app)
    {
        GameStart.Start(app);
        APIManager.Instance.webSocketManager.Trial.Sent = [];
        Follow();
        DrawGroups();
    }

    private void Follow()
    {
        DashboardPopupManager.SpeaksUp = _hasNews;
        var ads = AdsMediatorManager.Instance;
        (ads.Interrupts, ads.Network.HasAny) = (_ads == "on", _ads != "none");
    }

    /// <summary>The game would do the same a moment later. So they can be told, and another one chosen, from the first command on.</summary>
    private static void DrawGroups()
    {
        ABTests.JoinTheOthers();
        if (DataManager.Instance is { PlayerInfoSaved: false, PlayerCredentialsExists: false })
            ABTests.GenerateNewABTests();
        ABTests.abTestsManager.ClearCacheDictionary();
        ABTests.DrawsGroups = false;
    }

    public void AddCommands(Pilot pilot)
    {
        pilot.Add("ads on|off|none", "ads between levels and below the board; with none, there is also none for a reward", word =>
        {
            _ads = word is "on" or "off" or "none" ? word : throw new PilotException("Write ads on, ads off or ads none");
            Follow();
            return null;
        });
        pilot.Add("news on|off", "news and offers that open by themselves at home", word =>
        {
            _hasNews = word is "on" or "off" ? word == "on" : throw new PilotException("Write news on or news off");
            Follow();
            return null;
        });
        pilot.Add("groups", "tells the test groups that were drawn for the player; pref set NAME B chooses another",
            _ => string.Join(", ", ABTests.OpenTests.Select(static test => $"{test.abTest} {test.SelectedGroup}")));
    }
}
