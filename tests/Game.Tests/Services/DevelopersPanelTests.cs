using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Services;

public sealed class DevelopersPanelTests : IDisposable
{
    private readonly string _home = Directory.CreateTempSubdirectory("developers-").FullName;

    public void Dispose() => Directory.Delete(_home, true);

    private Pilot Start()
    {
        var pilot = GamePilot.Start(TestGame.Options with { Home = _home });
        pilot.Execute("wait for GameDashboard 5", "wait 1");
        return pilot;
    }

    [Fact]
    public void Selecting_test_groups_in_the_panel_starts_a_new_player_in_these_groups()
    {
        File.WriteAllText(_home + "/settings.json", "{\"Development\":true}");
        using var pilot = Start();
        var previousUserId = DataManager.Instance.UserId;
        pilot.Execute("open DevelopersPanel", "wait 0.5", "tap A/B TESTS", "wait 0.5", "tap question_mark_tiles", "wait 0.2", "tap B", "wait 0.2",
            "tap PROCEED", "wait 1", "wait for GameDashboard 9", "wait 1");
        Assert.Equal("B", ABTests.QuestionMarkTilesABTestGroup);
        Assert.NotEqual(previousUserId, DataManager.Instance.UserId);
        Assert.False(ABTests.developersPanelSO.UseSelectedABTestByDeveloper);
    }

    [Fact]
    public void Players_cannot_open_developer_screens()
    {
        using var pilot = Start();
        foreach (var screen in (E_ScreenName[])[E_ScreenName.DevelopersPanel, E_ScreenName.DEV_HardSelectABTests])
            Assert.False(ScreensManager.Instance!.Exists(screen));
        pilot.Execute("open Settings", "wait 0.5");
        Assert.DoesNotContain("DEVELOPERS", pilot.Execute("tree"));
    }
}
