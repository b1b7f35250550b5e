using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Microsoft.Data.Sqlite;
using Morvane.Base;
using Morvane.Bench;
using Morvane.Engine;
using Morvane.Game;
using Morvane.Game.DevTools;
using Morvane.Landscapes;
using Morvane.Player;
using Morvane.Rules;

namespace Morvane.Server.Tests;

/// <summary>Tests the complete game with a real server, partly through encrypted connections.</summary>
public sealed class GameTests : IDisposable
{
    private static readonly SharedImageCache _imageCache = new();

    private static CancellationToken Stop => TestContext.Current.CancellationToken;

    private readonly DirectoryInfo _homes = Directory.CreateTempSubdirectory("game");

    public void Dispose() => _homes.Delete(recursive: true);

    private string CreateHome() => _homes.CreateSubdirectory($"{_homes.GetDirectories().Length}").FullName;

    /// <param name="device">Number of the device. The game derives the device id from it.</param>
    /// <param name="home">Home folder of the game; null for a new one.</param>
    private Pilot StartGame(TestServer server, string fingerprint, int device = 1, string? home = null)
    {
        home ??= CreateHome();
        File.WriteAllText(Path.Combine(home, "settings.json"),
            $$"""{"LiveServer":"{{server.Address}}","ServerCertificate":"{{fingerprint}}","Salt":"{{TestClient.Salt}}"}""");
        return GamePilot.Start(GameStart.Options with { Home = home, Seed = device, ImageCache = _imageCache }, disableAdsAndNews: true);
    }

    [Fact]
    public async Task A_won_level_counts_once_if_the_response_of_the_server_was_lost()
    {
        await using var server = await TestServer.Start();
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("wait for playing 20", "server silent", "win 3", "wait 1");
        var wallet = DataManager.Instance.Inventory;
        var wisdom = DataManager.Instance.Inventory.Wisdom;
        Assert.True(wisdom > 0 && APIManager.IsQueued("level_complete"));

        APIManager.CloseConnection();
        pilot.Execute("server on");
        APIManager.InternetChecker();
        pilot.Execute("wait 1");
        Assert.Equal((true, false, wisdom), (APIManager.playerUpdated, APIManager.IsQueued("level_complete"), wallet.Wisdom));

        await server.Restart();
        pilot.Execute("restart", "wait for dashboard 20", "wait 1");
        Assert.Equal((true, wisdom, 2), (APIManager.playerUpdated, DataManager.Instance.Inventory.Wisdom, DataManager.Instance.Progress.LastAvailableLevel));
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task Games_resend_all_requests_since_the_backup_from_which_a_server_was_restored()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "win 3", "wait 4");
        await server.Restart(() => File.Copy(server.GetPath("world.db"), server.GetPath("copy.db")));
        pilot.Execute(["restart", "wait for dashboard 20", "next", "wait for playing 20", "win 3", "wait 4", "next", "wait for playing 20", "win 3", "wait 4",
            .. _signIn, "wait 2"]);
        var stateBefore = (3 + 1, Wallet.Wisdom, Wallet.Coins);
        Assert.True(Wallet.Coins >= CoinRewards.FirstSignIn);

        foreach (var copy in new[] { true, false })
        {
            await server.Restart(() =>
            {
                if (copy)
                    File.Move(server.GetPath("copy.db"), server.GetPath("world.db"), overwrite: true);
            });
            pilot.Execute("restart", "wait for dashboard 20", "wait 2");
            Assert.Equal((true, stateBefore), (APIManager.playerUpdated, (DataStores.Progress.LastAvailableLevel, Wallet.Wisdom, Wallet.Coins)));
        }
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task Games_resend_requests_since_a_backup_even_if_an_older_server_version_wrote_it()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "wait 1");
        await server.Restart(() => File.Copy(server.GetPath("world.db"), server.GetPath("copy.db")));
        // Older servers didn't note the last request of each player.
        using (var copy = new SqliteConnection($"Data Source={server.GetPath("copy.db")};Pooling=False"))
        {
            copy.Open();
            using var command = copy.CreateCommand();
            command.CommandText = "update player set state = json_remove(state, '$.lastTold')";
            Assert.Equal(1, command.ExecuteNonQuery());
        }
        pilot.Execute("restart", "wait for dashboard 20", "next", "wait for playing 20", "win 3", "wait 4");
        var stateBefore = (2, Wallet.Wisdom, Wallet.Coins);
        await server.Restart(() => File.Move(server.GetPath("copy.db"), server.GetPath("world.db"), overwrite: true));
        pilot.Execute("restart", "wait for dashboard 20", "wait 2");
        Assert.Equal((true, stateBefore), (APIManager.playerUpdated, (DataStores.Progress.LastAvailableLevel, Wallet.Wisdom, Wallet.Coins)));
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task Games_resend_requests_since_a_backup_even_if_the_game_was_updated_in_between()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "win 3", "wait 4");
        await server.Restart(() => File.Copy(server.GetPath("world.db"), server.GetPath("copy.db")));
        // Older games didn't record the requests that they had sent.
        ProcessedRequests.Clear();
        pilot.Execute("restart", "wait for dashboard 20", "next", "wait for playing 20", "win 3", "wait 4");
        var stateBefore = (3, Wallet.Wisdom, Wallet.Coins);
        await server.Restart(() => File.Move(server.GetPath("copy.db"), server.GetPath("world.db"), overwrite: true));
        pilot.Execute("restart", "wait for dashboard 20", "wait 2");
        Assert.Equal((true, stateBefore), (APIManager.playerUpdated, (DataStores.Progress.LastAvailableLevel, Wallet.Wisdom, Wallet.Coins)));
        Assert.Empty(server.Faults);
    }

    /// <summary>A proxy may turn the server's 503 into a 502.</summary>
    [Theory]
    [InlineData("503 Service Unavailable")]
    [InlineData("502 Bad Gateway")]
    public async Task New_players_rejected_by_a_full_server_are_registered_automatically_later(string status)
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        Pilot pilot = null!;
        await server.Restart(() =>
        {
            using var full = new TcpListener(IPAddress.Loopback, new Uri(server.Address).Port);
            full.Start();
            _ = RejectAll(full, status);
            pilot = StartGame(server, "");
            // The dialog says that the player can start, and that the game will try again by itself.
            pilot.Execute("wait for SimpleDialog 20", "wait 0.5", "tap Yes", "wait for playing 20");
        });
        using (pilot)
        {
            Assert.False(DataManager.Instance.IsPlayerRegistered);
            pilot.Execute("wait 25");
            Assert.Equal((true, true), (DataManager.Instance.IsPlayerRegistered, APIManager.playerUpdated));
        }
        Assert.Empty(server.Faults);
    }

    private static async Task RejectAll(TcpListener listener, string status)
    {
        while (true)
        {
            using var game = await listener.AcceptTcpClientAsync(Stop);
            await game.GetStream().ReadAtLeastAsync(new byte[1 << 12], 20, throwOnEndOfStream: false, Stop);
            await game.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 {status}\r\nConnection: close\r\nContent-Length: 0\r\n\r\n"), Stop);
        }
    }

    [Fact]
    public async Task Old_requests_in_a_copied_home_folder_do_not_make_games_resend_known_ones()
    {
        var later = TimeSpan.Zero;
        await using var server = await TestServer.Start(isEncrypted: false, clock: () => DateTime.UtcNow + later);
        var home = CreateHome();
        var copy = Path.Combine(_homes.FullName, "copy");
        using (var pilot = StartGame(server, "", home: home))
            pilot.Execute("wait for playing 20", "win 3", "wait 4", "server off", "next", "wait for playing 20", "win 3", "wait 4");
        foreach (var file in Directory.GetFiles(home, "*", SearchOption.AllDirectories))
        {
            var copyPath = Path.Combine(copy, Path.GetRelativePath(home, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copyPath)!);
            File.Copy(file, copyPath);
        }
        using (var pilot = StartGame(server, "", home: home))
        {
            pilot.Execute("wait for dashboard 20", "wait 1");
            // By the end, the server has deleted the stored responses to the first requests.
            for (var level = 3; level <= 4; level++, later += TimeSpan.FromMinutes(20))
            {
                pilot.Execute("next", "wait for playing 20");
                APIManager.GameplayAPI.GoldenMatch();
                pilot.Execute("win 3", "wait 4");
            }
        }
        (int, int) stateBefore;
        using (var pilot = StartGame(server, "", home: copy))
        {
            // All pilots start at the same game time. Change the clock, otherwise both games would send identical login requests.
            pilot.Execute("clock +1h", "wait for dashboard 20", "wait 2");
            Assert.Equal((true, 5), (APIManager.playerUpdated, DataStores.Progress.LastAvailableLevel));
            stateBefore = (Wallet.Wisdom, Wallet.Coins);
        }
        using (var pilot = StartGame(server, "", home: home))
        {
            pilot.Execute("wait for dashboard 20", "wait 2");
            Assert.Equal((true, stateBefore), (APIManager.playerUpdated, (Wallet.Wisdom, Wallet.Coins)));
        }
        Assert.Empty(server.Faults);
    }

    private static PlayerInventorySO Wallet => DataManager.Instance.Inventory;

    /// <summary>The server credits the gift when the level starts, and the game receives the new balance before the player sees the gift.</summary>
    [Fact]
    public async Task The_gift_of_level_13_is_credited_once_if_the_game_reconnects_at_that_level()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "wait 1");
        APIManager.CloseConnection();
        pilot.Execute("level 13", "wait 0.5");
        Assert.True(APIManager.playerUpdated);
        // The balance must be correct at once, not only when the game has requested it again.
        pilot.Execute("server slow 1", "wait for Collect 10");
        Assert.Equal(CoinRewards.WelcomeBonus, Wallet.Coins);
        pilot.Execute("wait 1", "tap Collect", "wait 1");
        Assert.Equal((true, CoinRewards.WelcomeBonus), (APIManager.playerUpdated, Wallet.Coins));
    }

    [Fact]
    public async Task The_game_reconnects_by_itself_after_the_computer_was_suspended()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "wait 2");
        var disconnectionCount = 0;
        APIManager.OnGameGotDisconnected.Add(() => disconnectionCount++);
        foreach (var (jump, expected) in new[] { ("+2m", 0), ("+9h", 1) })
        {
            pilot.Execute($"clock {jump}", "wait 2");
            Assert.Equal((expected, true), (disconnectionCount, APIManager.playerUpdated));
        }
        // Some systems close all connections when they are suspended, and only find their network some seconds after waking up.
        APIManager.CloseConnection();
        pilot.Execute("server off", "clock +9h", "wait 5", "server on", "wait 10");
        Assert.True(APIManager.playerUpdated);
    }

    [Fact]
    public async Task A_sign_in_moves_the_account_to_this_device_and_the_previous_one_shows_a_message()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        string[] homes = [CreateHome(), CreateHome()];
        string id;
        int coins;
        using (var pilot = StartGame(server, "", device: 1, homes[0]))
        {
            pilot.Execute("wait for playing 20", "win 3", "wait 4", "open SignInWithAppleOrGoogle", "wait 0.5",
                "tap SignIn", "wait 1", "tap PickIdentity", "wait 2");
            APIManager.SettingsAPI.SettingUpdate("music", "0");
            pilot.Execute("wait 0.5");
            id = DataManager.Instance.UserId;
            coins = DataManager.Instance.Inventory.Coins;
            Assert.True(coins >= CoinRewards.FirstSignIn);
        }
        using (var pilot = StartGame(server, "", device: 2, homes[1]))
        {
            pilot.Execute("wait for playing 20", "win 3", "wait 4", "open SignInWithAppleOrGoogle", "wait 0.5", "tap SignIn", "wait 1", "tap PickIdentity",
                "wait for YES 5", "wait 0.5", "tap YES", "wait 1", "wait for dashboard 20", "wait 1");
            var stores = DataManager.Instance;
            Assert.Equal((id, coins, 2, false), (stores.UserId, stores.Inventory.Coins, stores.Progress.LastAvailableLevel, stores.Settings.music));
        }
        // On each device, signing in brings the account back. The account that the second device had at first must not appear again.
        for (var device = 1; device <= 2; device++)
        {
            using var pilot = StartGame(server, "", device, homes[device - 1]);
            pilot.Execute("wait for NewAccount 20", "wait 0.5", "tap SignIn", "wait 1", "tap PickIdentity", "wait 1", "wait for dashboard 20", "wait 1");
            Assert.Equal((id, coins), (DataManager.Instance.UserId, DataManager.Instance.Inventory.Coins));
        }
        Assert.Empty(server.Faults);
    }

    private static readonly string[] _signIn = ["open SignInWithAppleOrGoogle", "wait 0.5", "tap SignIn", "wait 1", "tap PickIdentity"];

    [Fact]
    public async Task Offline_wins_on_one_device_are_not_lost_while_the_account_is_used_on_another()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        var home = CreateHome();
        string id;
        using (var pilot = StartGame(server, "", device: 1, home))
        {
            pilot.Execute(["wait for playing 20", "win 3", "wait 4", .. _signIn, "wait 2", "key escape", "server off", "wait 1"]);
            for (var level = 2; level <= 4; level++)
                pilot.Execute("next", "wait for playing 20", "win 3", "wait 4");
            pilot.Execute("home", "daily 2025-12-24", "wait for playing 20", "win 3", "wait 4");
            (id, var last) = (DataManager.Instance.UserId, DataStores.Progress.LastAvailableLevel);
            Assert.Equal(5, last);
        }
        using (var pilot = StartGame(server, "", device: 2))
            pilot.Execute(["wait for playing 20", "win 3", "wait 4", .. _signIn, "wait for YES 5", "wait 0.5", "tap YES", "wait 1",
                "wait for dashboard 20", "wait 1"]);
        using (var pilot = StartGame(server, "", device: 1, home))
        {
            // The question is asked again after a restart. Escape closes the sign-in, but not the question below it.
            pilot.Execute("wait for NewAccount 20", "restart", "wait for NewAccount 20", "wait 0.5", "tap SignIn", "wait 1", "key escape", "wait 1");
            Assert.Throws<PilotException>(() => pilot.Execute("tap PickIdentity"));
            pilot.Execute("tap SignIn", "wait 1", "tap PickIdentity", "wait 1", "wait for dashboard 20", "wait 2");
            Assert.Equal((id, 5, false), (DataManager.Instance.UserId, DataStores.Progress.LastAvailableLevel, APIManager.IsQueued("level_complete")));
            Assert.True(DataStores.DailyChallenges.IsDayCompleted(2025, E_Month.December, 24));
        }
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task Unanswered_questions_about_an_account_are_asked_again_after_a_restart()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        string id;
        Dictionary<string, string> settings;
        using (var pilot = StartGame(server, ""))
        {
            pilot.Execute(["wait for playing 20", "win 3", "wait 4", .. _signIn, "wait 2"]);
            foreach (var name in PlayerSettingsSO.SyncedToggles.Keys)
                DataStores.Settings.Toggle(name);
            pilot.Execute("wait 1");
            id = DataManager.Instance.UserId;
            settings = DataStores.Settings.GetSettingsForServer(DataStores.Profile.selfPlayerProfileData);
        }
        // All files are lost, and the game is closed before the player answers the question.
        using (var pilot = StartGame(server, ""))
        {
            pilot.Execute("wait for LoadFoundAccount 20", "restart", "wait for LoadFoundAccount 20", "wait 0.5", "tap LoadFoundAccount",
                "wait 1", "wait for dashboard 20", "wait 1");
            Assert.Equal((id, 2), (DataManager.Instance.UserId, DataStores.Progress.LastAvailableLevel));
            Assert.Equal(string.Join(' ', settings), string.Join(' ', DataStores.Settings.GetSettingsForServer(DataStores.Profile.selfPlayerProfileData)));
        }
        using (var pilot = StartGame(server, "", device: 2))
        {
            pilot.Execute(["wait for playing 20", "win 3", "wait 4", .. _signIn, "wait for YES 5", "wait 0.5"]);
            Assert.False(DataStores.Accounts.IsSignedIn);
            pilot.Execute("key escape", "wait 1", "restart", "wait for dashboard 20", "wait 1");
            Assert.Equal((false, true), (DataStores.Accounts.IsSignedIn, DataManager.Instance.UserId != id));
        }
        Assert.Empty(server.Faults);
    }

    /// <param name="wasNear">Whether the player was on the dashboard shortly before the master levels. The picture is then loaded in time.</param>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task Master_levels_show_the_picture_of_the_day_with_its_author(bool wasNear)
    {
        await using var server = await TestServer.Start(clock: () => new DateTime(2027, 5, 27, 10, 0, 0, DateTimeKind.Utc));
        var folder = Directory.CreateDirectory(server.GetPath("daily")).FullName;
        using (var picture = Scenery.Paint("1_1_BG", isWide: true))
            File.WriteAllBytes(Path.Combine(folder, "2027-05-27.jpg"), picture.ToJpg());
        const string credit = "The old mill, by A. Painter";
        File.WriteAllText(Path.Combine(folder, "2027-05-27.txt"), $"{credit}\n");
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("clock 2027-05-27 10:00");
        if (wasNear)
            pilot.Execute("wait for playing 20", "reach 9761", "restart", "wait for dashboard 20", "wait 2");
        pilot.Execute("level 10003", "wait for playing 20", "wait 1");
        Assert.Equal(wasNear ? credit : "", BackgroundsController.Instance!.CopyrightNotice);
        pilot.Execute("key escape", "wait for dashboard 5", "home", "tap PlayButton", "wait for playing 20", "wait 1");
        Assert.Equal(credit, BackgroundsController.Instance.CopyrightNotice);
        // There is no picture for the next day.
        pilot.Execute("key escape", "wait for dashboard 5", "clock 2027-05-28 10:00", "wait 1", "tap PlayButton", "wait for playing 20", "wait 1");
        Assert.Equal("", BackgroundsController.Instance.CopyrightNotice);
    }

    [Fact]
    public async Task A_holiday_gift_counts_once_if_the_game_was_closed_before_the_response()
    {
        await using var server = await TestServer.Start(clock: () => new DateTime(2026, 12, 25, 10, 0, 0, DateTimeKind.Utc));
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("clock 2026-12-25 10:00", "wait for playing 20", "restart", "wait for dashboard 20", "wait 1");
        var before = Json.Write(DataManager.Instance.Inventory.Inventory);
        pilot.Execute("server silent", "open HolidayGift", "wait 1", "restart", "wait for dashboard 20", "wait 1");
        var credited = Json.Write(DataManager.Instance.Inventory.Inventory);
        Assert.NotEqual(before, credited);

        pilot.Execute("open HolidayGift", "wait 7", "tap CLAIM", "wait 4");
        Assert.Equal(credited, Json.Write(DataManager.Instance.Inventory.Inventory));
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task Applications_messages_and_help_in_a_club_are_shown_to_its_members_at_once()
    {
        await using var server = await TestServer.Start();
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("wait for playing 20", "reach 60", "wait 1");
        foreach (var tutorial in TutorialTable.All)
            TutorialSO.MarkSeen(tutorial.Id);
        pilot.Execute("restart", "wait for dashboard 20", "wait 1", "tap ClubButton", "wait 1", "tap CREATE", "wait 0.5", "tap club_name_label/field",
            "type Owls", "key enter", "tap Next_club_join_type_label", "tap CreateButton", "wait for clubOverview 5", "wait 1", "tap CHAT", "wait 1");

        var clients = await Task.WhenAll(Enumerable.Range(0, 5).Select(_ => TestClient.Connect(server.Address)));
        await clients[0].SendRequest("settings_update", ("username", "Ada"));
        var club = (await clients[0].SendRequest("club_search", ("club_name", "Owls")))["clubs"][0]["club_id"].Int;
        foreach (var client in clients)
        {
            await client.SendRequest("club_join", ("club_id", club));
            pilot.Execute("wait for AcceptButton 60", "wait 0.2", "tap AcceptButton", "wait 1");
            Assert.Equal(club, (await client.SendRequest("user_reload"))["club_id"].Int);
        }
        await clients[0].SendRequest("club_chat", ("text", "Good evening"));
        pilot.Execute("wait for Good evening 60", "tap RequestHelp", "wait 1");
        foreach (var client in clients)
            await client.SendRequest("club_help", ("user_id", DataManager.Instance.UserId));
        pilot.Execute("wait for ShowCollectable 60", "tap CollectButton", "wait 2");
        Assert.Equal(50, DataManager.Instance.Inventory.Coins);

        pilot.Execute("tap MY CLUB", "wait 1", "tap Ada", "wait 1.5", "tap KickButton", "wait 0.5", "tap YES", "wait 1");
        Assert.Equal(0, (await clients[0].SendRequest("user_reload"))["club_id"].Int);
        Assert.Empty(server.Faults);
    }

    [Fact]
    public async Task An_open_club_chat_shows_new_messages_again_soon_after_the_connection_was_lost()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var leader = await TestClient.Connect(server.Address);
        var club = (await leader.SendRequest("club_create", ("club_name", "Owls"), ("join_type", "anyone")))["club_id"].Int;
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "reach 60", "restart", "wait for dashboard 20", "wait 1");
        ClubNavigation.OpenProfile(club);
        pilot.Execute("wait for JoinButton 5", "wait 1", "tap JoinButton", "wait for clubOverview 5", "wait 1");
        APIManager.CloseConnection();
        await leader.SendRequest("club_chat", ("text", "Good evening"));
        pilot.Execute("wait for Good evening 15");
    }

    [Theory]
    [InlineData("by_request", "anyone", "clubOverview")]
    [InlineData("anyone", "by_request", "Your request has been sent. The club will answer soon.")]
    public async Task Joining_a_club_shows_the_right_outcome_if_its_join_type_has_just_changed(string seen, string now, string outcome)
    {
        await using var server = await TestServer.Start();
        using var leader = await TestClient.Connect(server.Address);
        var club = (await leader.SendRequest("club_create", ("club_name", "Owls"), ("join_type", seen)))["club_id"].Int;
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("wait for playing 20", "reach 60", "restart", "wait for dashboard 20", "wait 1");
        ClubNavigation.OpenProfile(club);
        pilot.Execute("wait for JoinButton 5", "wait 1");
        await leader.SendRequest("club_edit", ("club_name", "Owls"), ("join_type", now));
        pilot.Execute("tap JoinButton", $"wait for {outcome} 5");
        Assert.Equal(now == "anyone", DataStores.Club.IsPlayerInAClub);
    }

    [Fact]
    public async Task A_running_game_that_becomes_outdated_asks_for_an_update_but_remains_playable()
    {
        await using var server = await TestServer.Start();
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("wait for playing 20", "restart", "wait for dashboard 20", "wait 1");
        server.OldestVersion = "1000.0";
        await server.Restart();
        pilot.Execute("wait 1");
        APIManager.InternetChecker();
        pilot.Execute("wait for UPDATE NOW 5", "wait 0.5", "key escape", "wait 0.5", "tap LEVEL 1", "wait for playing 10");
    }

    [Fact]
    public async Task Invitations_sent_on_the_servers_own_machine_contain_its_public_address()
    {
        await using var server = await TestServer.Start();
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("wait for playing 20", "wait 1");
        Assert.NotEqual(server.Address, server.PublicAddress);
        Assert.StartsWith(server.PublicAddress.Replace("wss:", "https:") + "/invitation/", InviteFriendsScreen.InvitationLink);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public async Task A_friends_code_entered_offline_is_accepted_with_one_message_when_the_server_is_back(bool hasOpenedLink)
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var friend = await TestClient.Connect(server.Address);
        var code = (await friend.SendRequest("user_reload"))["friend_code"].Text;
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "reach 20", "home", "open InviteFriends", "wait 1", "server off");
        if (hasOpenedLink)
            pilot.App.RaiseSecondInstanceStarted([$"morvane://invitation/{code}"]);
        pilot.Execute("tap field", $"type {code}", "tap TakeCodeButton", "wait 1");
        var dialog = PopUpsManager.Instance!.simpleDialog!;
        Assert.Equal((true, E_SimpleDialogType.no_internet_connection), (dialog.isScreenOpen, dialog.CurrentDialogType));
        pilot.Execute("tap OK", "wait 1", "server on", "tap TakeCodeButton", "wait 2");
        Assert.Equal((true, E_SimpleDialogType.invited), (dialog.isScreenOpen, dialog.CurrentDialogType));
        pilot.Execute("tap OK", "wait 2");
        Assert.False(dialog.isScreenOpen);
    }

    [Fact]
    public async Task A_second_click_before_a_slow_server_has_rejected_a_friends_code_does_not_repeat_the_message()
    {
        await using var server = await TestServer.Start(isEncrypted: false);
        using var pilot = StartGame(server, "");
        pilot.Execute("wait for playing 20", "reach 20", "home", "open InviteFriends", "wait 1", "server slow 0.5");
        // The second tap waits until the buttons are enabled again. The server hasn't answered the code at that time.
        pilot.Execute("tap field", "type ABCDEF", "tap TakeCodeButton", "tap TakeCodeButton", "wait for OK 5");
        var dialog = PopUpsManager.Instance!.simpleDialog!;
        Assert.Equal((true, E_SimpleDialogType.invitation_unknown), (dialog.isScreenOpen, dialog.CurrentDialogType));
        pilot.Execute("tap OK", "wait 2");
        Assert.False(dialog.isScreenOpen);
    }

    /// <param name="address">Server address in settings.json. # stands for the server's port.</param>
    [Theory]
    [InlineData("wss://localhost:#", "its certificate is not trusted")]
    [InlineData("https://localhost:#", "its address must look like wss://")]
    [InlineData("ws://example.org:#", "its address must look like wss://")]
    [InlineData("wss://games.invalid:#", "there is no computer called games.invalid")]
    [InlineData("wss://localhost:1", "no game server answers at wss://localhost:1")]
    [InlineData("wss://localhost:#", "turns this game away", true)]
    public async Task A_new_player_is_told_what_is_wrong_with_the_server_settings(string address, string reason, bool isTrusted = false)
    {
        await using var server = await TestServer.Start();
        var home = CreateHome();
        File.WriteAllText(Path.Combine(home, "settings.json"), $$"""
            {"LiveServer":"{{address.Replace("#", $"{new Uri(server.Address).Port}")}}","Salt":"another one",
            "ServerCertificate":"{{(isTrusted ? server.Fingerprint : new string('0', 64))}}"}
            """);
        using (var pilot = GamePilot.Start(GameStart.Options with { Home = home, ImageCache = _imageCache }, disableAdsAndNews: true))
        {
            pilot.Execute("wait for OK 20");
            Assert.Contains(reason, pilot.Execute("tree LoadingScene"));
            pilot.Execute("wait 0.5", "key escape", "wait for playing 20");
            Assert.False(APIManager.IsConnected);
        }
        // The log must contain the cause, not only that connecting failed.
        Assert.DoesNotContain("Unable to connect", File.ReadAllText(Path.Combine(home, "logs", "morvane.log")));
    }

    [Fact]
    public void The_log_explains_why_an_open_connection_was_lost()
    {
        var home = CreateHome();
        using var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        File.WriteAllText(Path.Combine(home, "settings.json"), $$"""{"LiveServer":"ws://{{listener.LocalEndpoint}}"}""");
        _ = ResetFirstConnection(listener);
        using (var pilot = GamePilot.Start(GameStart.Options with { Home = home, ImageCache = _imageCache }, disableAdsAndNews: true))
            pilot.Execute("wait for OK 20");
        Assert.Contains(new SocketException((int)SocketError.ConnectionReset).Message, File.ReadAllText(Path.Combine(home, "logs", "morvane.log")));
    }

    /// <summary>Opens a web socket, and resets the connection when the first message arrives.</summary>
    private static async Task ResetFirstConnection(TcpListener listener)
    {
        using var game = await listener.AcceptSocketAsync(Stop);
        // Refuse all further connections, otherwise the game would wait for them for ever.
        listener.Stop();
        var buffer = new byte[1 << 12];
        var length = await game.ReceiveAsync(buffer, Stop);
        var key = Regex.Match(Encoding.ASCII.GetString(buffer, 0, length), "Sec-WebSocket-Key: (.*)\r", RegexOptions.IgnoreCase).Groups[1].Value;
        var acceptedKey = Convert.ToBase64String(SHA1.HashData(Encoding.ASCII.GetBytes($"{key}258EAFA5-E914-47DA-95CA-C5AB0DC85B11")));
        await game.SendAsync(Encoding.ASCII.GetBytes(
            $"HTTP/1.1 101 Switching Protocols\r\nConnection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Accept: {acceptedKey}\r\n\r\n"), Stop);
        _ = await game.ReceiveAsync(buffer, Stop);
        game.LingerState = new LingerOption(enable: true, seconds: 0);
    }

    [Fact]
    public async Task A_new_player_is_told_that_the_server_is_slow_and_is_connected_later()
    {
        await using var server = await TestServer.Start();
        using var pilot = StartGame(server, server.Fingerprint);
        pilot.Execute("server slow 5", "wait for OK 20");
        Assert.Contains("is slow to answer", pilot.Execute("tree LoadingScene"));
        pilot.Execute("tap OK", "wait for playing 20", "server on", "wait 5", "win 3", "wait 3");
        Assert.True(APIManager.playerUpdated);
    }

    [Fact]
    public async Task Known_players_are_only_told_of_connection_errors_that_do_not_resolve_themselves()
    {
        await using var server = await TestServer.Start();
        var home = CreateHome();
        using (var pilot = StartGame(server, server.Fingerprint, home: home))
            pilot.Execute("wait for playing 20", "wait 1", "server off", "restart", "wait for dashboard 20");
        using (var pilot = StartGame(server, new string('0', 64), home: home))
            pilot.Execute("wait for OK 20", "wait 0.5", "tap OK", "wait for dashboard 20");
        // The server can't save anything, as if its disk were full.
        await server.Restart(() =>
        {
            using var file = new SqliteConnection($"Data Source={server.GetPath("world.db")};Pooling=False");
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = "create trigger full before update on player begin select raise(abort, ''); end";
            command.ExecuteNonQuery();
        });
        using (var pilot = StartGame(server, server.Fingerprint, home: home))
        {
            pilot.Execute("wait for dashboard 20");
            Assert.False(APIManager.IsConnected);
        }
        await server.Restart(() => File.Delete(server.GetPath("world.db")));
        using (var pilot = StartGame(server, server.Fingerprint, home: home))
            Assert.Contains("turns this game away", pilot.Execute("wait for OK 20", "tree LoadingScene"));
    }
}
