using Morvane.Base;

namespace Morvane.Game.Tests.Server;

public sealed class ConnectionTests : IDisposable
{
    private sealed class ProfileModule : APIModule
    {
        public readonly List<string> Events = [];
        public ProfileModule() => RegisterReceiver("profile", _ => Events.Add("always"));
        public void RequestProfile(string caller) => InternetRequiredRequest("profile", answer => Events.Add($"{caller}: {answer["name"].Text}"),
            noInternetCallback: () => Events.Add($"{caller}: no response"));
    }

    private sealed class SlowConnection : ServerConnection
    {
        public override void Open() { }
        public override void Send(string message) { }
        protected override void Disconnect() { }
        public void FinishOpening() => RaiseOpened();
        public void ReceivePart() => RaiseActivityDetected();
        public void CloseByServer() => RaiseClosed((ushort)System.Net.WebSockets.WebSocketCloseStatus.NormalClosure, "rejected");
    }

    private readonly Pilot _pilot = TestGame.StartPart(_ => { });
    private readonly ProfileModule _profileModule = new();

    public void Dispose() => _pilot.Dispose();

    private static JsonData Parse(string text) => JsonData.TryParse(text, out var answer) ? answer : throw new ArgumentException(text);

    [Fact]
    public void Without_a_server_requests_fail_immediately_and_show_one_message()
    {
        var popups = 0;
        APIManager.NoInternetPopupRequested.Add(() => popups++);
        _profileModule.RequestProfile("Ann");
        Assert.Empty(_profileModule.Events);
        _pilot.RunFrame();
        _pilot.RunFrame();
        Assert.Equal((1, "Ann: no response"), (popups, _profileModule.Events.Single()));

        var answers = new List<string>();
        APIManager.InternetChecker(_ => answers.Add("yes"), () => answers.Add("no"), showNoInternetPopup: false);
        _pilot.RunFrame();
        _pilot.RunFrame();
        Assert.Equal((1, "no"), (popups, answers.Single()));
        Assert.Empty(Requests.Queued);
        Assert.False(APIManager.IsConnected);

        // No message appears once the player has left the place that sent the request.
        _profileModule.RequestProfile("Bob");
        GameManager.Instance.MoveToGameState(E_CurrentGameState.dashboard);
        _pilot.RunFrame();
        _pilot.RunFrame();
        Assert.Equal((1, "Bob: no response"), (popups, _profileModule.Events.Last()));
    }

    [Fact]
    public void A_connection_times_out_only_if_no_data_arrives()
    {
        var connection = new SlowConnection();
        var manager = new WebSocketManager(_pilot.App, () => connection);
        manager.Initialize(2, _ => { }, _ => { }, (_, _) => { });
        foreach (var next in
            (Action[])[connection.ReceivePart, connection.FinishOpening, () => manager.Send("a request", 2), connection.ReceivePart, connection.ReceivePart])
        {
            _pilot.Wait(1.5f);
            Assert.Equal(ConnectionFault.None, manager.Fault);
            next();
        }
        Assert.True(manager.IsOpen);
        _pilot.Wait(2.5f);
        Assert.Equal((false, ConnectionFault.Busy), (manager.IsOpen, manager.Fault));
    }

    [Fact]
    public void A_connection_that_the_server_closes_during_a_request_is_reported_once()
    {
        var connection = new SlowConnection();
        var manager = new WebSocketManager(_pilot.App, () => connection);
        var reportCount = 0;
        manager.Initialize(2, _ => { }, _ => { }, (_, _) => reportCount++);
        connection.FinishOpening();
        manager.Send("a request", 2);
        connection.CloseByServer();
        _pilot.Wait(2.5f);
        Assert.Equal((1, ConnectionFault.Rejected), (reportCount, manager.Fault));
    }

    [Fact]
    public void Requests_queued_offline_are_sent_unchanged_after_connecting()
    {
        APIManager.GameplayAPI.GoldenMatch();
        APIManager.QueueRequestAndSend("user_reload");
        APIManager.GameplayAPI.LevelFeedback(50, true);
        var messages = Requests.Queued.Select(record => record.request_message).ToArray();
        _pilot.Wait(100);
        _pilot.Restart();

        var connected = 0;
        APIManager.OnGameGotConnected.Add(() => connected++);
        var socket = TestSocket.Start();
        _pilot.App.Tasks.Run(APIManager.Instance.InternalQueueProcessing());
        APIManager.GameplayAPI.LevelFeedback(51, false);
        _pilot.Wait(0.2f);
        Assert.Equal([messages[0], messages[2]], socket.SentMessages.Take(2));
        Assert.Contains("\"request\":\"user_reload\",\"request_id\":\"4\"", socket.SentMessages.Last());

        APIManager.MessageReceivedHandler("""{"response":"golden_match","request_id":"1"}""");
        APIManager.MessageReceivedHandler("""{"response":"level_feedback","request_id":3}""");
        APIManager.MessageReceivedHandler("""{"response":"user_reload","request_id":4,"coins":70,"inventory":{"booster_thunder":2},"ads_removed":1}""");
        Assert.Equal((0, 3), (connected, socket.SentMessages.Count));
        _pilot.Wait(0.5f);
        Assert.Equal((1, 4, 70, 6, true), (connected, socket.SentMessages.Count, Inventory.Coins,
            Inventory.GetBoosterAmount(Morvane.Rules.E_BoosterName.thunder), Inventory.AreAdsRemoved));
        Assert.Equal("level_feedback level=51 rating=0", Requests.LastQueued);
        Assert.Single(Requests.Queued);
    }

    [Fact]
    public void Only_requests_that_the_server_has_lost_are_sent_again()
    {
        MorvaneGame.Settings.LiveServer = "wss://games.example.org";
        var messages = new List<string>();
        for (var i = 0; i < 4; i++)
        {
            APIManager.GameplayAPI.GoldenMatch();
            messages.Add(Requests.Queued[^1].request_message);
        }
        var signatures = messages.Select(Morvane.World.Envelope.GetSignature).ToList();
        var socket = TestSocket.Start();
        APIManager.MessageReceivedHandler("""{"response":"user_auth","last_told":""}""");
        APIManager.MessageReceivedHandler("""{"response":"golden_match","request_id":1}""");
        APIManager.MessageReceivedHandler("""{"response":"golden_match","request_id":2}""");
        APIManager.MessageReceivedHandler("""{"response":"golden_match","request_id":3}""");

        Assert.Equal(messages, GetRepeatedRequests(""));
        Assert.Equal(messages[1..], GetRepeatedRequests(signatures[0]));
        // The connection broke while the requests were being repeated.
        Assert.Equal(messages[2..], GetRepeatedRequests($"{signatures[0]} {signatures[1]}"));
        Assert.Equal(messages[3..], GetRepeatedRequests($"{signatures[0]} {signatures[3]}"));
        Assert.Equal(messages[3..], GetRepeatedRequests("of_another_computer"));

        // A purchase without a response is not repeated, as the player was told that the server does not answer.
        APIManager.MessageReceivedHandler("""{"response":"user_reload"}""");
        _pilot.Wait(0.5f);
        APIManager.ZenEventAPI.PurchaseTileset(Morvane.Rules.E_TilesetName.mahjong);
        _pilot.Wait(0.5f);
        Assert.Contains("ingame_purchase", socket.SentMessages[^1]);
        Assert.Equal(messages[1..], GetRepeatedRequests(signatures[0]));

        List<string> GetRepeatedRequests(string lastSignatures)
        {
            socket.SentMessages.Clear();
            APIManager.MessageReceivedHandler($$"""{"response":"user_auth","last_told":"{{lastSignatures}}"}""");
            _pilot.App.Tasks.Run(APIManager.Instance.InternalQueueProcessing());
            _pilot.Wait(0.2f);
            return [.. socket.SentMessages.Where(static sent => sent.Contains("golden_match") || sent.Contains("purchase"))];
        }
    }

    /// <summary>The server closes the connection when it gets such a request, and the game would repeat the request at every login.</summary>
    [Fact]
    public void Oversized_requests_are_discarded_and_requests_with_an_old_salt_are_signed_again()
    {
        APIManager.QueueRequestAndSend("club_chat", new() { ["text"] = new string('A', 66_000) });
        APIManager.GameplayAPI.GoldenMatch();
        MorvaneGame.Settings.Salt = "corrected";
        var socket = TestSocket.Start();
        _pilot.App.Tasks.Run(APIManager.Instance.InternalQueueProcessing());
        _pilot.Wait(0.2f);
        var receivedNames = socket.SentMessages.Select(static sent => Morvane.World.Envelope.Read(sent, "corrected")?.RequestName).ToList();
        Assert.Contains("golden_match", receivedNames);
        Assert.DoesNotContain("club_chat", receivedNames);
        Assert.DoesNotContain(null, receivedNames);
    }

    [Fact]
    public void Coins_won_while_the_server_loads_the_wallet_are_kept()
    {
        var socket = TestSocket.Start();
        APIManager.MessageReceivedHandler("""{"response":"user_auth"}""");
        Inventory.IncreaseCoins(6, false, true);
        APIManager.GameplayAPI.GoldenMatch();
        APIManager.MessageReceivedHandler("""{"response":"user_reload","coins":0,"inventory":{}}""");
        _pilot.Wait(0.5f);
        Assert.Equal(6, Inventory.Coins);
        Assert.Contains("golden_match", socket.SentMessages.Single());
        // Once the server has acknowledged the request, the wallet is requested again.
        APIManager.MessageReceivedHandler("""{"response":"golden_match","request_id":1}""");
        _pilot.Wait(0.1f);
        Assert.Contains("user_reload", socket.SentMessages[^1]);
    }

    [Fact]
    public void An_avatar_bought_while_the_server_loads_the_players_data_is_kept()
    {
        TestSocket.Start();
        PremiumAvatars.AddAvatarToCollection(31);
        APIManager.ZenEventAPI.PurchaseAvatar(31);
        APIManager.MessageReceivedHandler("""{"response":"user_reload","avatars":[]}""");
        _pilot.Wait(0.5f);
        Assert.True(PremiumAvatars.IsAvatarPurchased(31));
    }

    [Fact]
    public void Settings_changed_while_the_server_loads_them_are_kept()
    {
        TestSocket.Start();
        Settings.ToggleConfirmUsingBoosters();
        Profile.UpdateUsernameAndAvatar(7, "Mossy", sendToAPI: true, trackObjective: false);
        const string oldSettings = """{"response":"user_reload","settings":{"confirm_boosters":0,"avatar":3,"username":"Fern"}}""";
        APIManager.MessageReceivedHandler(oldSettings);
        _pilot.Wait(0.5f);
        Assert.Equal((true, "Mossy"), (Settings.confirmUsingBoosters, Profile.selfPlayerProfileData.playerName));
        foreach (var request in Requests.Queued)
            APIManager.MessageReceivedHandler($$"""{"response":"settings_update","request_id":{{request.request_id}}}""");
        APIManager.MessageReceivedHandler(oldSettings);
        _pilot.Wait(0.5f);
        Assert.False(Settings.confirmUsingBoosters);
        // The server has sent no value for the music, which means that it was switched off. It must stop at once.
        Assert.False(AudioManager.Instance!.IsMusicAllowed);
    }

    [Fact]
    public void A_tournament_reward_is_paid_only_once_if_player_data_arrives_just_before_it()
    {
        const string data = """
            {"response":"user_reload","coins":100,"inventory":{},"golden_tournament":{"tournament_has_finished":1,"tournament_starts":500,"position":3}}
            """;
        var socket = TestSocket.Start();
        var tournament = GoldenTileTournament;
        TournamentsAPI.GoldenTournamentResultReceived.Add(_ => tournament.TryClaimTournamentResult());
        APIManager.MessageReceivedHandler(data);
        _pilot.Wait(0.5f);
        APIManager.TournamentAPI.GoldenTournamentResult(instantClaim: false);
        _pilot.Wait(0.1f);
        var id = Parse(socket.SentMessages[^1])["request_id"].Text;
        APIManager.MessageReceivedHandler(data);
        APIManager.MessageReceivedHandler($$"""{"response":"golden_tournament_result","request_id":{{id}},"rankings":[],"reward":{"coins":50} }""");
        _pilot.Wait(0.5f);
        Assert.Equal((150, false), (Inventory.Coins, tournament.HasPendingRewards));
    }

    [Theory]
    [InlineData("""{"response":"error","error":"no_such_error","request_id":ID}""")]
    [InlineData("""{"response":"error","error":"club_not_found","request_id":ID}""")]
    [InlineData("""{"response":"hello"}""")]
    [InlineData("nonsense")]
    [InlineData("")]
    public void A_request_fails_if_the_server_sends_an_error_or_no_matching_response(string response)
    {
        var socket = TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        _pilot.Wait(0.5f);
        _profileModule.RequestProfile("Ann");
        _pilot.Wait(0.1f);
        if (response.Length > 0)
            APIManager.MessageReceivedHandler(response.Replace("ID", Parse(socket.SentMessages[^1])["request_id"].Text));
        _pilot.Wait(2.5f);
        Assert.Equal(["Ann: no response"], _profileModule.Events);
    }

    [Fact]
    public void A_pending_request_fails_exactly_once_when_the_connection_closes()
    {
        TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        _pilot.Wait(0.5f);
        _profileModule.RequestProfile("Ann");
        _pilot.Wait(0.1f);
        APIManager.CloseConnection();
        Assert.Equal(["Ann: no response"], _profileModule.Events);
        _pilot.Wait(3);
        Assert.Single(_profileModule.Events);
    }

    [Fact]
    public void The_game_continues_offline_if_the_server_stops_responding_during_login()
    {
        APIManager.GameplayAPI.GoldenMatch();
        _pilot.Wait(100);
        var hasContinued = false;
        var socket = TestSocket.Start();
        APIManager.OnGameGotConnected.Add(() => hasContinued = true);
        _pilot.App.Tasks.Run(APIManager.Instance.InternalQueueProcessing());
        _pilot.Wait(0.2f);
        socket.Push("""{"response":"golden_match","request_id":1}""");
        _pilot.Wait(19);
        Assert.False(hasContinued);
        _pilot.Wait(2);
        Assert.Equal((true, false), (hasContinued, APIManager.IsConnected));
    }

    [Fact]
    public void The_game_reconnects_when_the_network_returns()
    {
        var network = Reachability.Local;
        var attempts = 0;
        APIManager.OnGameGotDisconnected.Add(() => attempts++);
        MorvaneGame.App.Scenes.PersistentScene.AddObject("Network").Add(new PersistentInternetChecker { ReachabilityProvider = () => network });
        foreach (var (next, expected) in new[] { (Reachability.Mobile, 0), (Reachability.None, 0), (Reachability.Local, 1), (Reachability.Mobile, 1) })
        {
            network = next;
            _pilot.Wait(2.2f);
            Assert.Equal(expected, Math.Min(attempts, 1));
        }
    }

    [Fact]
    public void An_exception_in_one_listener_does_not_keep_others_from_the_server_response()
    {
        TestSocket.Start();
        PlayerInventorySO.PlayerCoinsUpdated.Add(() => throw new InvalidOperationException());
        APIManager.MessageReceivedHandler("""{"response":"user_reload","coins":5,"inventory":{},"levels":[{"level":1,"stars":3}]}""");
        Assert.Throws<PilotException>(() => _pilot.Execute("wait 0.5"));
        Assert.Equal((2, true), (Progress.LastAvailableLevel, APIManager.playerUpdated));
    }

    [Fact]
    public void The_player_data_of_a_lost_connection_does_not_count_for_the_next_one()
    {
        TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        APIManager.CloseConnection();
        TestSocket.Start();
        _pilot.Wait(0.5f);
        Assert.False(APIManager.playerUpdated);
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        _pilot.Wait(0.5f);
        Assert.True(APIManager.playerUpdated);
    }

    [Fact]
    public void A_response_is_passed_only_to_the_latest_request_of_its_kind()
    {
        var socket = TestSocket.Start();
        APIManager.MessageReceivedHandler("{\"response\":\"user_reload\"}");
        _pilot.Wait(0.5f);
        _profileModule.RequestProfile("Ann");
        _pilot.Wait(0.1f);
        _profileModule.RequestProfile("Ben");
        _pilot.Wait(0.1f);
        var ids = socket.SentMessages.TakeLast(2).Select(message => Parse(message)["request_id"].Text).ToArray();

        _profileModule.SetResponse(Parse($$"""{"response":"profile","request_id":{{ids[0]}},"name":"Ann's"}"""));
        _profileModule.SetResponse(Parse($$"""{"response":"profile","request_id":{{ids[1]}},"name":"Ben's"}"""));
        _profileModule.SetResponse(Parse($$"""{"response":"profile","request_id":{{ids[1]}},"name":"Ben's"}"""));
        Assert.Equal(["always", "always", "Ben: Ben's", "always"], _profileModule.Events);
    }

    [Theory]
    [InlineData("""{"current":{"season":"christmas","ends":60},"next":{"season":"new_year","starts":90}}""", "christmas new_year")]
    [InlineData("""{"current":{"season":"easter","ends":60},"next":{"season":"moon_day"}}""", "easter none")]
    [InlineData("null", "none none")]
    public void Holiday_seasons_are_set_by_the_server(string seasons, string known)
    {
        APIManager.MessageReceivedHandler($$"""{"response":"user_reload","holiday_season":{{seasons}}}""");
        _pilot.Wait(0.5f);
        var game = GameManager.Instance;
        Assert.Equal(known, $"{game.HolidaySeason} {game.NextHolidaySeason}");
        if (game.HolidaySeason != E_HolidaySeason.none)
            Assert.InRange((game.HolidaySeasonEnds - _pilot.App.Clock.Now).TotalSeconds, 58, 60);
    }

    [Theory]
    [InlineData("""{"booster_undo":1,"booster_thunder":1}""", "1 2 9")]
    [InlineData("""{"booster_thunder":2}""", "2 2 6")]
    [InlineData("""{"booster_undo":5,"booster_shuffle":1}""", "2 1 9")]
    [InlineData("null", "2 2 9")]
    public void Only_the_first_booster_amount_that_is_lower_on_the_server_is_adopted_after_a_use(string inventory, string stock)
    {
        Inventory.UpdateInventory(0, 0, 0, new PlayerBoosters { booster_undo = 2, booster_shuffle = 2, booster_thunder = 3 }, 0);
        APIManager.MessageReceivedHandler($$"""{"response":"booster_use","inventory":{{inventory}}}""");
        Assert.Equal(stock, string.Join(' ', new[] { "undo", "shuffle", "thunder" }
            .Select(name => Inventory.GetBoosterAmount(Enum.Parse<Morvane.Rules.E_BoosterName>(name)))));
    }
}
