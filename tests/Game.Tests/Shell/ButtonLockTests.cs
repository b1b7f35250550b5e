using Morvane.Base;

namespace Morvane.Game.Tests.Shell;

public class ButtonLockTests
{
    [Fact]
    public void Buttons_stay_blocked_until_every_hold_has_ended()
    {
        Button button = null!;
        using var pilot = TestGame.StartPart(page =>
        {
            page.App.Scenes.Active!.AddMasterCanvas();
            button = page.AddButton(Theme.Jade, "PLAY", () => { }).Centred();
        });
        var winHold = ButtonLock.Hold("win");
        var helloHold = ButtonLock.Hold("hello");
        ButtonLock.HoldFor(0.5f, "shop");
        winHold.Acquire();
        helloHold.Dispose();
        helloHold.Dispose();
        pilot.Wait(1);
        Assert.Equal((false, false), (ButtonLock.IsOpen, button.IsUsable));
        winHold.Dispose();
        Assert.Equal((true, true), (ButtonLock.IsOpen, button.IsUsable));
    }

    [Fact]
    public void A_hold_on_the_buttons_ends_with_its_owner_or_its_task_or_a_restart_of_the_game()
    {
        Image owner = null!;
        using var pilot = TestGame.StartPart(page => owner = page.AddBox(Color.White));
        ButtonLock.Hold("owner", owner);
        var task = pilot.App.Tasks.Run(C_HoldButtons());
        pilot.RunFrame();
        owner.Object.Destroy();
        pilot.RunFrame();
        Assert.False(ButtonLock.IsOpen);
        task.Kill();
        Assert.True(ButtonLock.IsOpen);
        ButtonLock.Hold("nobody");
        GameManager.Instance.RestartGame();
        Assert.True(ButtonLock.IsOpen);

        static IEnumerator<Wait> C_HoldButtons()
        {
            using var hold = ButtonLock.Hold("win");
            yield return Wait.Seconds(9);
        }
    }

    [Fact]
    public void A_hold_that_blocks_presses_for_long_is_logged_once()
    {
        using var pilot = TestGame.StartPart(page =>
        {
            page.App.Scenes.Active!.AddMasterCanvas();
            page.AddButton(Theme.Jade, "PLAY", () => { }).Centred(621, 1344);
        });
        using var hold = ButtonLock.Hold("a slow server");
        pilot.Execute("tap 621,1344", "wait 6", "tap 621,1344", "tap 621,1344");
        Assert.Single(TestGame.ReadLog(pilot.App.Storage.Home + "/logs/morvane.log").Split('\n'), static line => line.Contains("a slow server"));
    }

    [Fact]
    public void A_background_connection_check_affects_neither_blocked_buttons_nor_a_check_that_the_player_waits_for()
    {
        using var pilot = TestGame.StartOnDashboard();
        using var hold = ButtonLock.Hold("win");
        var hasResponse = false;
        APIManager.InternetChecker(_ => hasResponse = true);
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        pilot.Wait(2);
        Assert.Equal((true, false), (hasResponse, ButtonLock.IsOpen));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void Reconnecting_during_a_connection_check_unblocks_the_buttons(int framesLater)
    {
        using var pilot = TestGame.StartOnDashboard();
        APIManager.InternetChecker();
        APIManager.CloseConnection();
        for (var i = 0; i < framesLater; i++)
            pilot.RunFrame();
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        pilot.Wait(3);
        Assert.Equal((true, true), (APIManager.IsConnected, ButtonLock.IsOpen));
    }

    [Fact]
    public void A_place_that_waits_for_a_rejected_request_can_be_left()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("server silent", "server frames");
        Profiles.OpenOtherPlayerProfile("7");
        pilot.Wait(0.5f);
        var request = APIManager.Instance.webSocketManager.Simulation.SentMessages!.Find(static message => message.Contains("player_profile"));
        Assert.True(JsonData.TryParse(request, out var requestData));
        pilot.Execute($$"""server push {"response":"error","error":"request_not_found","request_id":{{requestData["request_id"].Text}}}""");
        Assert.False(ButtonLock.IsOpen);
        pilot.Execute("wait 10", "key escape", "wait 1");
        Assert.Equal((true, E_CurrentGameState.dashboard), (ButtonLock.IsOpen, GameManager.CurrentGameState));
    }

    /// <summary>
    /// After the win, the game checks the connection, because golden tiles only count online. The response must not unblock the buttons before the
    /// result appears.
    /// </summary>
    [Fact]
    public void Buttons_stay_blocked_from_the_last_tile_of_a_tournament_level_until_its_result()
    {
        using var pilot = TestGame.Start(seed: 5);
        pilot.Execute("clock 2026-05-09 12:00", "career 145", "pref set Tutorial_Level_-1_completed 1", "pref set Tutorial_Level_-2_completed 1", "restart",
            "wait for dashboard 20", "wait 4", "lay golden_stone", "wait for playing 10", "wait 1",
            "tap L0__X0_Y0", "wait 0.4", "tap L0__X1_Y0", "wait 0.4", "tap L0__X2_Y0");
        // Each tap waits up to a second for the button to be enabled.
        for (var i = 0; i < 7; i++)
        {
            pilot.Wait(0.2f);
            Assert.Throws<PilotException>(() => pilot.Execute("tap Coins"));
        }
        pilot.Execute("wait for game_result_final 15", "wait 0.5");
        Assert.True(ButtonLock.IsOpen);
    }
}
