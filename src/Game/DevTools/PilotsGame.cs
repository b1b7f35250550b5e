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
/// <param name="quiet">Whether ads and news are switched off at first.</param>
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

    /// <summary>Draws the player's A/B test groups earlier than the game would, so that the first command can already list or change them.</summary>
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
        pilot.Add("ads on|off|none", "allows or prevents ads between levels and below the board; none also prevents ads that give a reward", word =>
        {
            _ads = word is "on" or "off" or "none" ? word : throw new PilotException("Enter ads on, ads off or ads none");
            Follow();
            return null;
        });
        pilot.Add("news on|off", "allows or prevents news and offers that open by themselves on the home screen", word =>
        {
            _hasNews = word is "on" or "off" ? word == "on" : throw new PilotException("Enter news on or news off");
            Follow();
            return null;
        });
        pilot.Add("groups", "lists the player's A/B test groups; pref set NAME B chooses another one",
            _ => string.Join(", ", ABTests.OpenTests.Select(static test => $"{test.abTest} {test.SelectedGroup}")));
    }
}
