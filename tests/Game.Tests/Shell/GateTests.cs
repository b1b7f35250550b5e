/*
 * Checks when the Gate, which decides whether buttons are usable, is closed and what opens it
 * again. Each test starts its own pilot, closes the gate with named holds or through a server
 * request, and then ends these by disposal, time, a killed task or a restart. The gate is open
 * only while no hold remains, so several tests keep one hold in force to show that ending another
 * does not open it.
 */
using Morvane.Base;

namespace Morvane.Game.Tests.Shell;

public class GateTests
{
    [Fact]
    public void Nobody_opens_it_but_all_who_hold_it()
    {
        Button button = null!;
        using var pilot = Play.Part(page =>
        {
            page.App.Scenes.Active!.AddMasterCanvas();
            button = page.AddPebble(Look.Jade, "PLAY", () => { }).Centred();
        });
        var (win, hello) = (Gate.Hold("win"), Gate.Hold("hello"));
        Gate.HoldFor(0.5f, "shop");
        // Taking a hold that is already in force does not count twice: the single win.Dispose()
        // below opens the gate. Likewise, disposing hello twice must not release the hold of win.
        // The one for the shop runs out during the wait.
        win.Take();
        hello.Dispose();
        hello.Dispose();
        pilot.Wait(1);
        Assert.Equal((false, false), (Gate.IsOpen, button.Usable));
        win.Dispose();
        Assert.Equal((true, true), (Gate.IsOpen, button.Usable));
    }

    [Fact]
    public void A_hold_ends_with_its_owner_its_task_and_the_game()
    {
        Image owner = null!;
        using var pilot = Play.Part(page => owner = page.AddBox(Color.White));
        Gate.Hold("owner", owner);
        var task = pilot.App.Tasks.Run(Wins());
        pilot.Frame();
        owner.Object.Destroy();
        pilot.Frame();
        // The owner's hold has ended with the image, but the task still has its own. That killing
        // the task then opens the gate proves that both are gone.
        Assert.False(Gate.IsOpen);
        task.Kill();
        Assert.True(Gate.IsOpen);
        Gate.Hold("nobody");
        // The hold above has no owner and its result is discarded, so only the restart can end it.
        GameManager.Instance.RestartGame();
        Assert.True(Gate.IsOpen);

        static IEnumerator<Wait> Wins()
        {
            // Killing the task disposes this iterator, which runs the using. The 9 s outlast the
            // few frames of the test, so the hold can't end by itself.
            using var hold = Gate.Hold("win");
            yield return Wait.Seconds(9);
        }
    }

    [Fact]
    public void Whoever_refuses_a_press_for_long_is_named_once()
    {
        using var pilot = Play.Part(page =>
        {
            page.App.Scenes.Active!.AddMasterCanvas();
            page.AddPebble(Look.Jade, "PLAY", () => { }).Centred(621, 1344);
        });
        using var hold = Gate.Hold("a slow server");
        // The two taps after 6 s are both refused, yet the log may name the holder only in a
        // single line.
        pilot.Do("tap 621,1344", "wait 6", "tap 621,1344", "tap 621,1344");
        Assert.Single(Play.Read(pilot.App.Storage.Home + "/logs/morvane.log").Split('\n'), static line => line.Contains("a slow server"));
    }

    [Fact]
    public void A_question_of_the_games_own_leaves_the_gate_and_the_players_question_alone()
    {
        using var pilot = Play.Home();
        using var hold = Gate.Hold("win");
        var led = false;
        APIManager.InternetChecker(_ => led = true);
        // This second check must not swallow the callback of the first, nor open the gate that win
        // still holds.
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        pilot.Wait(2);
        Assert.Equal((true, false), (led, Gate.IsOpen));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    public void A_connection_that_is_renewed_under_a_question_gives_the_buttons_back(int framesLater)
    {
        using var pilot = Play.Home();
        APIManager.InternetChecker();
        // The connection is dropped while the first check is pending. The next check, in the same
        // frame or one frame later, must restore the connection and also end the block left by the
        // first.
        APIManager.CloseConnection();
        for (var i = 0; i < framesLater; i++)
            pilot.Frame();
        APIManager.InternetChecker(showNoInternetPopup: false, disableCanvasInteraction: false);
        pilot.Wait(3);
        Assert.Equal((true, true), (APIManager.IsConnected, Gate.IsOpen));
    }

    [Fact]
    public void Who_waits_for_what_a_server_refuses_can_leave()
    {
        using var pilot = Play.Home();
        pilot.Do("server silent", "server frames");
        Profiles.OpenOtherPlayerProfile("7");
        pilot.Wait(0.5f);
        // The refusal must carry the id of the real request to be matched with it, so the id is
        // read from the message that was sent.
        var request = APIManager.Instance.webSocketManager.Trial.Sent!.Find(static message => message.Contains("player_profile"));
        Assert.True(JsonData.TryParse(request, out var asked));
        pilot.Do($$"""server push {"response":"error","error":"request_not_found","request_id":{{asked["request_id"].Text}}}""");
        // The refusal alone does not open the gate; the player gets out with escape after the
        // wait.
        Assert.False(Gate.IsOpen);
        pilot.Do("wait 10", "key escape", "wait 1");
        Assert.Equal((true, E_CurrentGameState.dashboard), (Gate.IsOpen, GameManager.CurrentGameState));
    }

    /// <summary>The win asks the server whether its golden tiles count: the answer is nothing to the results.</summary>
    [Fact]
    public void Nothing_comes_between_the_last_tile_of_a_tournament_and_its_result()
    {
        using var pilot = Play.Game(seed: 5);
        pilot.Do("clock 2026-05-09 12:00", "career 145", "pref set Tutorial_Level_-1_completed 1", "pref set Tutorial_Level_-2_completed 1", "restart",
            "wait for dashboard 20", "wait 4", "lay golden_stone", "wait for playing 10", "wait 1",
            "tap L0__X0_Y0", "wait 0.4", "tap L0__X1_Y0", "wait 0.4", "tap L0__X2_Y0");
        // Each tap tries for a second.
        for (var i = 0; i < 7; i++)
        {
            // Seven rounds of 0.2 s plus a second of trying cover about 8.4 s, in which Coins must
            // not be tappable.
            pilot.Wait(0.2f);
            Assert.Throws<PilotException>(() => pilot.Do("tap Coins"));
        }
        pilot.Do("wait for game_result_final 15", "wait 0.5");
        Assert.True(Gate.IsOpen);
    }
}
