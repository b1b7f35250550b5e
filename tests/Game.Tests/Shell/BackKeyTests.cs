namespace Morvane.Game.Tests.Shell;

public sealed class BackKeyTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartOnDashboard();

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void The_back_key_asks_for_confirmation_before_it_quits_from_the_dashboard()
    {
        _pilot.Execute("wait 1", "key escape", "wait for YES 0.5", "key escape", "wait for YES 0", "wait 0.6", "key escape", "wait 0.5");
        Assert.Null(_pilot.Screen.Find("YES"));
        _pilot.Execute("key escape", "wait for YES 0.5", "wait 0.3");
        _pilot.App.SetBackground(true);
        _pilot.App.SetBackground(false);
        _pilot.Execute("wait 0.5");
        Assert.Null(_pilot.Screen.Find("YES"));
        _pilot.Execute("key escape", "wait 0.5", "tap YES");
        Assert.Throws<PilotException>(() => _pilot.Execute("wait 0.5"));
        Assert.True(_pilot.App.QuitRequested);
    }

    [Fact]
    public void Pressing_the_back_key_twice_quickly_leaves_one_place_and_does_not_quit()
    {
        // A timer re-enables the key every half second, regardless of when it was pressed. Press it at different moments of this interval.
        for (var tenths = 0; tenths < 5; tenths++)
        {
            _pilot.Execute("open ChapterOverview", $"wait {1 + tenths / 10f}", "key escape", "wait 0.25", "key escape", "wait 0.5", "wait for dashboard 0");
            Assert.Null(_pilot.Screen.Find("YES"));
        }
    }

    [Fact]
    public void A_double_press_of_the_back_key_in_the_settings_does_not_leave_the_level()
    {
        _pilot.Execute("level 30", "wait for playing 5", "wait 1");
        for (var tenths = 0; tenths < 5; tenths++)
            _pilot.Execute("tap LevelSettingsButton", $"wait {1 + tenths / 10f}", "key escape", "wait 0.25", "key escape", "wait 0.6", "wait for game 0");
        _pilot.Execute("key escape", "wait for dashboard 0");
    }

    [Fact]
    public void The_back_key_closes_only_the_confirmation_of_a_portrait_purchase()
    {
        _pilot.Execute("open PlayerProfile", "wait 1", "open PlayerProfileEdit", "wait 0.5", "type Momo", "key enter", "wait 0.2");
        PopUpsManager.Instance!.ShowSimpleDialog(E_SimpleDialogType.confirm_premium_avatar_purchase);
        _pilot.Execute("wait 0.5", "key escape", "wait 0.6");
        Assert.Equal((E_ScreenName.PlayerProfileEdit, false), (ScreensManager.Instance!.currentScreenName, PopUpsManager.Instance.simpleDialog.isScreenOpen));
        _pilot.Execute("key escape", "wait 0.6");
        PopUpsManager.Instance.ShowSimpleDialog(E_SimpleDialogType.no_internet_connection);
        _pilot.Execute("wait 0.5", "key escape", "wait 0.6", "wait for dashboard 0");
    }

    [Fact]
    public void The_back_key_leaves_a_level_and_nested_places_one_by_one()
    {
        _pilot.Execute("level 3", "wait for playing 4", "key escape", "wait for dashboard 0", "wait for PlayButton 1", "wait 1");
        Assert.False(_pilot.App.Scenes.IsLoaded("MainGame"));
        TutorialSO.MarkSeen(TutorialSO.Leaderboard);
        _pilot.Execute("open PlayerProfile", "wait 1", "open Leaderboards", "wait 1", "open MoreGames", "wait 1");
        foreach (var place in (string[])["leaderboard", "profile", "dashboard"])
            _pilot.Execute("key escape", "wait 0.6", $"wait for {place} 0");
        Assert.True(ScreensManager.Instance!.AreAllScreensClosed);
    }
}
