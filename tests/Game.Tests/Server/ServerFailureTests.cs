using Morvane.Game.DevTools;

namespace Morvane.Game.Tests.Server;

/// <summary>Whatever the server does, the game stays playable, and reports all wins in the end.</summary>
public sealed class ServerFailureTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData("server off")]
    [InlineData("server silent")]
    [InlineData("server slow 1.5")]
    [InlineData("server slow 10")]
    [InlineData("server push nonsense")]
    [InlineData("server push {\"response\":\"user_reload\"}")]
    [InlineData("server push {\"response\":\"user_reload\",\"coins\":\"many\",\"inventory\":7,\"settings\":[],\"levels\":{},\"tilesets\":0,\"golden_tournament\":[1],\"zen_event\":\"x\",\"announcements\":{}}")]
    [InlineData("server push {\"response\":\"error\",\"error\":\"no_such_error\"}")]
    [InlineData("server push {\"response\":\"error\",\"error\":\"club_not_found\",\"request_id\":1}")]
    [InlineData("server push {\"response\":\"shop_item_available\",\"name\":\"nothing\"}")]
    [InlineData("server push {\"response\":\"club_activity\",\"data\":5}")]
    [InlineData("server push {\"response\":[1,2]}")]
    public void The_game_stays_playable_and_keeps_all_progress_when_the_server_misbehaves(string serverCommand)
    {
        _pilot.Execute("wait for OK 20", "tap OK", "wait 1", serverCommand, "win 3", "wait for game_result_final 20", "wait 4");
        new LevelPlayer(_pilot).StartNextLevel();
        _pilot.Execute("wait for playing 20", serverCommand, "wait 1");
        Assert.Equal(2, Progress.LastAvailableLevel);
        _pilot.Execute("tap BackButton", "wait for dashboard 10", "wait 12");
        Assert.True(ButtonLock.IsOpen);
        var wisdom = Inventory.Wisdom;

        _pilot.Execute("server on");
        APIManager.InternetChecker(showNoInternetPopup: false);
        _pilot.Execute("wait 4");
        Assert.Equal((true, 0, wisdom, 2), (APIManager.playerUpdated, APIManager.QueuedRequests.PendingRequests.Count, Inventory.Wisdom,
            Progress.LastAvailableLevel));
        Assert.True(wisdom > 0 && ButtonLock.IsOpen);
    }

    [Fact]
    public void Players_can_play_at_once_and_are_logged_in_later_if_each_response_takes_8_seconds()
    {
        _pilot.Execute("server slow 8", "server frames", "wait for playing 6", "wait 25");
        Assert.True(APIManager.playerUpdated);
        Assert.Single(Requests.Sent, static request => request.StartsWith("user_register", StringComparison.Ordinal));

        _pilot.Execute("restart", "server slow 8", "wait for dashboard 6");
        Assert.False(APIManager.playerUpdated);
        _pilot.Wait(18);
        Assert.True(APIManager.playerUpdated);
    }

    [Fact]
    public void Players_are_not_called_offline_if_the_server_is_as_slow_as_at_the_login()
    {
        _pilot.Execute("wait for playing 6", "restart", "server slow 4", "wait for dashboard 6", "wait 8");
        List<string> responses = [];
        APIManager.InternetChecker(noConnectedCallback: () => responses.Add("no response in the background"), showNoInternetPopup: false);
        _pilot.Wait(2);
        APIManager.InternetChecker(_ => responses.Add("hello"));
        Club.ClubListReceived.Add(() => responses.Add("clubs"));
        APIManager.ClubsAPI.GetClubsList();
        _pilot.Wait(5);
        Assert.Equal(["no response in the background", "hello", "clubs"], responses);
    }

    [Fact]
    public void A_loading_animation_appears_while_the_buttons_wait_for_a_slow_server()
    {
        _pilot.Execute("wait for playing 6", "restart", "server slow 4", "wait for dashboard 6", "wait 12");
        var loader = MasterCanvasManager.Instance!.Object.GetBehavioursInTree<LoaderController>().Single();
        APIManager.InternetChecker();
        _pilot.Wait(2);
        Assert.Equal((true, false), (loader.IsRunning, ButtonLock.IsOpen));
        // Dialogs still work meanwhile, so the animation mustn't cover them.
        Assert.InRange(loader.Object.GetBehaviourInParents<SortingGroup>()!.SortingOrder, SortOrders.Popups, SortOrders.Dialog);
        _pilot.Wait(3);
        Assert.Equal((false, true), (loader.IsRunning, ButtonLock.IsOpen));
    }

    [Fact]
    public void Players_wait_no_longer_than_usual_after_a_slow_server_has_become_unreachable()
    {
        _pilot.Execute("wait for playing 6", "restart", "server slow 4", "wait for dashboard 6", "wait 12");
        Assert.InRange(APIManager.ExtendTimeoutForSlowServer(1), 8, 10);
        _pilot.Execute("server off");
        // The first check loses the connection, and the second one can't connect.
        APIManager.InternetChecker(showNoInternetPopup: false);
        _pilot.Wait(1);
        APIManager.InternetChecker(showNoInternetPopup: false);
        _pilot.Wait(1);
        Assert.Equal(1, APIManager.ExtendTimeoutForSlowServer(1));
    }

    [Fact]
    public void Players_read_that_they_need_an_update_even_if_the_server_rejects_the_game_slowly()
    {
        _pilot.Execute("wait for playing 6", "restart", "server silent", "wait for dashboard 6");
        APIManager.MessageReceivedHandler("""{"response":"error","error":"app_needs_update"}""");
        _pilot.Wait(1);
        Assert.False(APIManager.IsConnected);
        APIManager.InternetChecker();
        _pilot.Execute($"wait for {Text("update_available_upper")} 5");
    }
}
