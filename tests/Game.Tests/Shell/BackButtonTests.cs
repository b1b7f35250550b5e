namespace Morvane.Game.Tests.Shell;

public class BackButtonTests
{
    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) => page.AddRibbon("SETTINGS").At(261, 140);
    }

    [Fact]
    public void The_back_button_returns_to_the_previous_place()
    {
        using var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        ScreensManager.Instance!.Add(E_ScreenName.Settings, E_ScreenType.BehindUI, new Place());
        Assert.Null(pilot.Screen.Find("BackButton"));

        SidebarsManager.Instance!.sidebarTopBarController.OpenSettingsScreen();
        pilot.Execute("wait 0.3", "tap BackButton", "wait 0.3");
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.True(ScreensManager.Instance.AreAllScreensClosed);
        Assert.Null(pilot.Screen.Find("BackButton"));
    }
}
