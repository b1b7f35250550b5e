using Morvane.Base;

namespace Morvane.World.Tests;

public sealed class TournamentTests : IDisposable
{
    private static readonly DateTime Friday = new(2026, 12, 18, 10, 0, 0, DateTimeKind.Utc), Monday = Friday.AddDays(3);

    private readonly TestWorld _test = new() { Now = Friday.AddDays(-14) };

    public void Dispose() => _test.Dispose();

    /// <summary>Wins this many levels per day until a given time, each with this many golden tiles. Returns the last response.</summary>
    private JsonData Play(TestClient client, ref int level, int levelsPerDay, DateTime until, int tiles = 0)
    {
        JsonData last = default;
        for (; _test.Now < until; _test.Now += TimeSpan.FromDays(1.0 / levelsPerDay))
            last = client.Request("level_complete", ("type", "normal"), ("level", ++level), ("stars", 3), ("golden_tiles_collected", tiles));
        return last;
    }

    [Theory]
    [InlineData(-10)]
    [InlineData(365)]
    public void Rewards_and_objectives_survive_logins_while_the_clock_is_wrong(int days)
    {
        var client = _test.Connect();
        var level = 0;
        _test.Now = Friday;
        Play(client, ref level, 6, Monday, tiles: 9);
        _test.Now = Monday.AddHours(1);
        client.Request("golden_tournament_result");
        Play(client, ref level, 6, Monday.AddHours(12));
        var before = RewardsOf(client);
        Assert.True(before.Goals > 0);
        foreach (var wrong in (int[])[days, -days])
        {
            _test.Now += TimeSpan.FromDays(wrong);
            _test.Restart();
            client = _test.Connect(client);
            RewardsOf(client);
        }
        client.Request("golden_tournament_result");
        Assert.Equal(before, RewardsOf(client));

        static (int Flowers, int Coins, int Goals) RewardsOf(TestClient client) => client.Request("user_reload") is var data
            ? (data["flowers"].Int, data["coins"].Int, client.Request("objectives")["weekly"].TakeLast(6).Sum(static goal => goal["progress"].Int))
            : default;
    }

    [Fact]
    public void A_player_with_the_usual_pace_ends_a_tournament_mid_table_and_is_rewarded_once()
    {
        var client = _test.Connect();
        var level = 0;
        Assert.Equal(0, client.Request("user_reload")["golden_tournament"]["position"].Int);
        Assert.False(Play(client, ref level, 6, Friday)["golden_tournament"].Exists);
        var position = Play(client, ref level, 6, Monday, tiles: 3)["golden_tournament"]["position"].Int;
        Assert.InRange(position, 25, 60);
        _test.Now = Monday.AddSeconds(-1);
        Assert.InRange(client.Request("user_reload")["golden_tournament"]["position"].Int, position, position + 3);
        var rankings = client.Request("golden_tournament")["rankings"];
        Assert.Equal((100, 3 * 18), (rankings.Count, rankings.First(row => row["user_id"].Text == client.UserId)["score"].Int));
        Assert.Equal(rankings.Select(row => row["score"].Int).OrderDescending(), rankings.Select(row => row["score"].Int));

        _test.Now = Monday.AddHours(1);
        var before = client.Request("user_reload");
        Assert.Equal((1, 0, 0), (before["golden_tournament"]["tournament_has_finished"].Int,
            before["golden_tournament"]["position"].Int, before["flowers"].Int));
        var result = client.Request("golden_tournament_result");
        Assert.Equal("lagoon", result["season"].Text);
        Assert.InRange(result["reward"]["flowers"].Int, 8, 25);
        // If the response gets lost, the game requests the results again. They are the same, but the reward is only credited once.
        Assert.Equal(result["reward"].ToString(), client.Request("golden_tournament_result")["reward"].ToString());
        var after = client.Request("user_reload");
        Assert.Equal((0, result["reward"]["flowers"].Int), (after["golden_tournament"]["tournament_has_finished"].Int, after["flowers"].Int));
        Assert.Equal(before["coins"].Int + result["reward"]["coins"].Int, after["coins"].Int);
        _test.Now = Friday.AddDays(7);
        Assert.False(client.Request("golden_tournament_result")["rankings"].Exists);
    }

    [Fact]
    public void Golden_tiles_won_offline_in_the_last_tournament_do_not_count_in_the_current_one()
    {
        _test.Now = Friday.AddDays(8);
        var client = _test.Connect();
        client.RequestTime = Friday.AddDays(1);
        Assert.False(client.RequestLine("level_complete type=normal level=1 stars=3 golden_tiles_collected=9")["golden_tournament"].Exists);
        client.RequestTime = Friday.AddDays(7.5);
        Assert.True(client.RequestLine("level_complete type=normal level=2 stars=3 golden_tiles_collected=3")["golden_tournament"].Exists);
        Assert.Equal(3, client.Request("golden_tournament")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
    }

    /// <summary>The player has won ten levels on each of these days.</summary>
    /// <param name="daysAgo">Days in the order in which they are reported. The latest day comes first if the player has used two computers.</param>
    [Theory]
    [InlineData(6, 5, 4, 3, 2, 1, 0)]
    [InlineData(0, 6, 5, 4, 3, 2, 1)]
    public void Players_who_were_offline_for_days_get_rivals_of_their_own_strength(params int[] daysAgo)
    {
        _test.Now = Friday.AddDays(1);
        var client = _test.Connect();
        var level = 0;
        foreach (var days in daysAgo)
        {
            client.RequestTime = _test.Now.AddDays(-days);
            for (var win = 0; win < 10; win++)
                client.Request("level_complete", ("type", "normal"), ("level", ++level), ("stars", 3));
        }
        client.RequestTime = null;
        client.Request("user_reload");
        client.Request("level_complete", ("type", "normal"), ("level", ++level), ("stars", 3), ("golden_tiles_collected", 3));
        var entry = _test.World.Database.Tournaments.FindEntry(EventCalendar.GetTournament(_test.Now).StartDayNumber, int.Parse(client.UserId));
        Assert.InRange(entry!.LevelsPerDay, 8, 13);
    }

    [Fact]
    public void Golden_tiles_count_again_after_a_clock_that_was_years_ahead_is_corrected()
    {
        var client = _test.Connect();
        var level = 0;
        Play(client, ref level, 6, Friday);
        _test.Now += TimeSpan.FromDays(30_000);
        client.Request("level_complete", ("type", "normal"), ("level", ++level), ("stars", 3));
        _test.Now = Friday;
        Assert.InRange(Play(client, ref level, 6, Monday, tiles: 3)["golden_tournament"]["position"].Int, 1, 60);
    }

    [Fact]
    public void Seasons_are_only_announced_to_players_who_have_unlocked_tournaments()
    {
        var client = _test.Connect();
        var level = 0;
        _test.Now = new(2027, 1, 2, 0, 0, 0, DateTimeKind.Utc);
        Play(client, ref level, 59, _test.Now.AddDays(1).AddMinutes(-1));
        Assert.Equal((59, false), (level, IsSeasonAnnounced()));
        Play(client, ref level, 60, _test.Now.AddMinutes(1));
        Assert.Equal((60, true), (level, IsSeasonAnnounced()));

        bool IsSeasonAnnounced() => client.Request("user_reload")["announcements"]
            .Any(static news => news["id"].Text.StartsWith("season", StringComparison.Ordinal));
    }

    [Fact]
    public void The_last_tournament_of_a_season_awards_a_crown_and_resets_the_flowers()
    {
        var client = _test.Connect();
        var level = 0;
        // Three tournaments. The season ends with the last one.
        for (var monday = Monday.AddDays(-7); monday <= Monday.AddDays(7); monday = monday.AddDays(7))
        {
            Play(client, ref level, 20, monday.AddDays(-3));
            Play(client, ref level, 60, monday, tiles: 9);
            _test.Now = monday.AddHours(1);
            if (monday < Monday.AddDays(7))
                Assert.Equal(0, client.Request("golden_tournament_result")["season_finished"].Int);
        }
        // The flowers of the old season remain until the player has seen the results.
        var waiting = client.Request("user_reload");
        Assert.Equal((1, "ember"), (waiting["golden_tournament"]["season_has_finished"].Int, waiting["golden_tournament"]["season"].Text));
        Assert.InRange(waiting["flowers"].Int, 50, 80);
        var result = client.Request("golden_tournament_result");
        Assert.Equal((1, "lagoon"), (result["season_finished"].Int, result["season"].Text));
        Assert.Matches("^lagoon_[4-7]$", result["season_crown"].Text);
        Assert.InRange(result["reward"]["coins"].Int, 1, int.MaxValue);
        var after = client.Request("user_reload");
        Assert.Equal((0, waiting["coins"].Int + result["reward"]["coins"].Int), (after["flowers"].Int, after["coins"].Int));
        Assert.Equal([result["season_crown"].Text], client.Request("player_profile")["stats"]["crowns"].Select(crown => crown.Text));
    }

    [Fact]
    public void Pending_tournament_results_include_the_crown_if_the_season_has_ended_since()
    {
        var client = _test.Connect();
        var level = 0;
        _test.Now = Friday;
        Play(client, ref level, 60, Monday, tiles: 9);
        _test.Now = Monday.AddDays(8);
        Assert.Matches("^lagoon_[1-9]$", client.Request("golden_tournament_result")["season_crown"].Text);
    }

    [Fact]
    public void Pending_results_of_two_tournaments_are_sent_one_after_the_other()
    {
        var client = _test.Connect();
        var level = 0;
        client.Request("club_join",
            ("club_id", client.Request("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int));
        foreach (var (monday, tiles) in ((DateTime, int)[])[(Monday, 9), (Monday.AddDays(7), 3)])
        {
            _test.Now = monday.AddDays(-3);
            Play(client, ref level, 6, monday, tiles);
        }
        foreach (var (request, list) in ((string, string)[])[("golden_tournament_result", "rankings"), ("club_tournament_result", "clubmates")])
            Assert.Equal([162, 54, 54], Enumerable.Range(0, 3)
                .Select(_ => client.Request(request)[list].Single(static row => row["is_self"].Int == 1)["score"].Int));
        var after = client.Request("user_reload");
        Assert.Equal((0, 0), (after["golden_tournament"]["tournament_has_finished"].Int, after["club_tournament"]["tournament_has_finished"].Int));
    }

    /// <summary>A game with a built-in server, which was closed before it received the response.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    public void Tournament_results_that_never_reached_the_game_are_sent_again_but_rewarded_once(int daysLater)
    {
        var client = _test.Connect();
        var level = 0;
        // The season ends with the second of these tournaments, but not with the first.
        _test.Now = Friday.AddDays(daysLater);
        Play(client, ref level, 6, Monday.AddDays(daysLater), tiles: 9);
        _test.Now = Monday.AddDays(daysLater).AddHours(1);
        var first = Reload(awaits: true);
        var result = client.Request("golden_tournament_result");
        var again = Reload(awaits: true);
        Assert.Equal((1, daysLater == 0 ? first["flowers"].Int : 0), (again["golden_tournament"]["tournament_has_finished"].Int, again["flowers"].Int));
        var repeated = client.Request("golden_tournament_result");
        Assert.Equal((result["reward"].ToString(), result["season_crown"].Text), (repeated["reward"].ToString(), repeated["season_crown"].Text));
        var after = Reload(awaits: false);
        Assert.Equal((0, daysLater == 0 ? result["reward"]["flowers"].Int : 0),
            (after["golden_tournament"]["tournament_has_finished"].Int, after["flowers"].Int));

        JsonData Reload(bool awaits) =>
            client.Send(Envelope.CreateMessage("user_reload", 900, [], default, TestClient.Salt), new PlayerSaveData
            {
                Events = new() { AwaitsResults = awaits, TournamentEnd = Monday.AddDays(daysLater) },
            });
    }

    /// <summary>
    /// A game with a built-in server. With the results of the first tournament, it has also received the dates of the next one.
    /// </summary>
    [Fact]
    public void Lost_results_of_the_second_of_two_pending_tournaments_are_sent_again()
    {
        var client = _test.Connect();
        var level = 0;
        client.Request("club_join",
            ("club_id", client.Request("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int));
        foreach (var (monday, tiles) in ((DateTime, int)[])[(Monday, 9), (Monday.AddDays(7), 3)])
        {
            _test.Now = monday.AddDays(-3);
            Play(client, ref level, 6, monday, tiles);
        }
        _test.Now = Monday.AddDays(7).AddHours(1);
        // Whether the game awaits results, the end of its tournament in days after the first one, and the score in the results that it gets.
        foreach (var (awaits, end, score) in ((bool, int, int)[])[(true, 0, 162), (false, 14, 54), (true, 14, 54), (true, 14, 54)])
        {
            var events = new EventSaveData
            {
                AwaitsResults = awaits, AwaitsClubResults = awaits, TournamentEnd = Monday.AddDays(end), ClubTournamentEnd = Monday.AddDays(end),
            };
            var response = client.Send(Envelope.CreateMessage("user_reload", 900, [], default, TestClient.Salt), new PlayerSaveData { Events = events });
            foreach (var (kind, list) in ((string, string)[])[("golden_tournament", "rankings"), ("club_tournament", "clubmates")])
            {
                Assert.Equal(1, response[kind]["tournament_has_finished"].Int);
                Assert.Equal(score, client.Request($"{kind}_result")[list].Single(static row => row["is_self"].Int == 1)["score"].Int);
            }
        }
    }

    /// <summary>
    /// After a start with a clock that was behind, the game has the dates of an earlier tournament. Its reward was already credited, or the player
    /// has missed it.
    /// </summary>
    [Theory]
    [InlineData(0)]
    [InlineData(-7)]
    public void The_right_tournament_results_are_sent_after_a_start_with_a_clock_that_was_behind(int end)
    {
        var client = _test.Connect();
        var level = 0;
        foreach (var (monday, tiles) in ((DateTime, int)[])[(Monday, 9), (Monday.AddDays(7), 3)])
        {
            _test.Now = monday.AddDays(-3);
            Play(client, ref level, 6, monday, tiles);
            _test.Now = monday.AddHours(1);
            if (tiles == 9)
                client.Request("golden_tournament_result");
        }
        Assert.Equal((1, 1), (Reload(awaits: false), Reload(awaits: true)));
        Assert.Equal(54, client.Request("golden_tournament_result")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
        Assert.Equal(0, Reload(awaits: false));

        int Reload(bool awaits) => client.Send(Envelope.CreateMessage("user_reload", 900, [], default, TestClient.Salt), new PlayerSaveData
        {
            Events = new() { AwaitsResults = awaits, GoldenTileCount = awaits ? 54 : 0, TournamentEnd = Monday.AddDays(end) },
        })["golden_tournament"]["tournament_has_finished"].Int;
    }

    [Fact]
    public void The_built_in_server_restores_lost_season_and_zen_event_data_from_the_game()
    {
        _test.Now = Monday.AddDays(1);
        var client = _test.Connect();
        var saveData = new PlayerSaveData
        {
            Events = new()
            {
                SeasonName = "lagoon", FlowerCount = 45, CrownNames = ["sakura_7"],
                ZenEventWeek = "2026.52", WonZenEventLevels = 4, HasZenPass = true, ClaimedZenRewards = ["tier0_free"],
            },
        };
        for (var times = 0; times < 2; times++)
            Assert.Equal(45, client.Send(Envelope.CreateMessage("user_reload", 900 + times, [], default, TestClient.Salt), saveData)["flowers"].Int);
        Assert.Equal(["sakura_7"], client.Request("player_profile")["stats"]["crowns"].Select(crown => crown.Text));
        var ladder = client.Request("zen_event", ("zen_event_week", "2026.52"));
        Assert.Equal((4, 1, 1), (ladder["progress"].Int, ladder["pass"].Int, ladder["claimed"].Count));
    }

    [Theory]
    [InlineData(0, 45)]
    [InlineData(-9, 0)]
    public void Lost_flowers_are_restored_unless_they_are_from_an_earlier_season_with_the_same_name(int months, int flowers)
    {
        _test.Now = Monday.AddDays(1);
        var events = new EventSaveData { SeasonName = "lagoon", FlowerCount = 45, TournamentEnd = Monday.AddMonths(months) };
        var reload = Envelope.CreateMessage("user_reload", 900, [], default, TestClient.Salt);
        Assert.Equal(flowers, _test.Connect().Send(reload, new PlayerSaveData { Events = events })["flowers"].Int);
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(4, true)]
    public void The_built_in_server_restores_a_lost_tournament_score_from_the_game(int daysLater, bool over)
    {
        _test.Now = Friday.AddDays(daysLater);
        var client = _test.Connect();
        var saveData = new PlayerSaveData
        {
            FirstSessionTime = Friday.AddDays(-10), GamesPlayed = 100,
            Events = new() { GoldenTileCount = 60, TournamentEnd = Friday.AddDays(3), AwaitsResults = over },
        };
        JsonData response = default;
        for (var times = 0; times < 2; times++)
            response = client.Send(Envelope.CreateMessage("user_reload", 900 + times, [], default, TestClient.Salt), saveData)["golden_tournament"];
        Assert.Equal((over ? 1 : 0, !over), (response["tournament_has_finished"].Int, response["position"].Int > 0));
        var rankings = client.Request(over ? "golden_tournament_result" : "golden_tournament")["rankings"];
        Assert.Equal(60, rankings.Single(row => row["is_self"].Int == 1)["score"].Int);
    }

    [Fact]
    public void Real_players_with_a_similar_pace_compete_in_the_same_tournament_group()
    {
        var clients = Enumerable.Range(0, 3).Select(_ => _test.Connect()).ToList();
        _test.Now = Friday;
        for (var i = 0; i < clients.Count; i++)
            clients[i].Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 3 * (i + 1)));
        var first = clients[0].Request("golden_tournament")["rankings"];
        Assert.Equal(100, first.Count);
        Assert.Equal(["9", "6", "3"], clients.AsEnumerable().Reverse()
            .Select(client => first.Single(row => row["user_id"].Text == client.UserId)["score"].Text));
        Assert.Equal(first.Select(row => row["user_id"].Text),
            clients[2].Request("golden_tournament")["rankings"].Select(row => row["user_id"].Text));
    }

    [Fact]
    public void Without_simulated_players_a_tournament_group_accepts_players_of_any_pace()
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        var busy = NewGuest();
        var slow = NewGuest();
        var level = 0;
        Play(busy, ref level, 12, Friday);
        foreach (var (client, next) in ((TestClient, int)[])[(busy, level + 1), (slow, 1)])
            client.Request("level_complete", ("type", "normal"), ("level", next), ("stars", 3), ("golden_tiles_collected", 9));
        Assert.Equal(2, busy.Request("golden_tournament")["rankings"].Count);

        TestClient NewGuest() => new(world, null, $"{Guid.NewGuid():N}", () => _test.Now);
    }

    [Fact]
    public void Only_members_from_before_the_start_play_for_their_club_in_a_tournament()
    {
        var member = _test.Connect();
        var newcomer = _test.Connect();
        var club = member.Request("club_list")["clubs"].First(club => club["join_type"].Text == "anyone" && club["member_count"].Int > 20)["club_id"];
        member.Request("club_join", ("club_id", club.Int));
        _test.Now = Friday.AddHours(1);
        newcomer.Request("club_join", ("club_id", club.Int));
        Assert.Equal(0, newcomer.Request("user_reload")["club_tournament"]["can_participate"].Int);

        var level = 0;
        var position = Play(member, ref level, 150, Monday, tiles: 9)["club_tournament"]["position"].Int;
        Assert.InRange(position, 1, 5);
        Assert.False(newcomer.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3),
            ("golden_tiles_collected", 9))["club_tournament"].Exists);

        _test.Now = Monday.AddHours(1);
        var before = member.Request("user_reload");
        Assert.Equal(1, before["club_tournament"]["tournament_has_finished"].Int);
        var result = member.Request("club_tournament_result");
        Assert.Equal((30, 9 * level), (result["rankings"].Count, result["clubmates"].Single(mate => mate["is_self"].Int == 1)["score"].Int));
        var prize = result["rankings"].Single(row => row["is_self"].Int == 1)["reward"]["coins"].Int;
        var shares = result["clubmates"].Sum(mate => mate["reward"]["coins"].Int);
        Assert.InRange(shares, prize - 50, prize);
        member.Request("club_tournament_result");
        Assert.Equal(before["coins"].Int + result["reward"]["coins"].Int, member.Request("user_reload")["coins"].Int);
        Assert.False(newcomer.Request("club_tournament_result")["reward"].Exists);
        Assert.Equal(member.Request("golden_tournament_result")["season"].Text, result["season"].Text);
    }

    [Theory]
    [InlineData("club_leave", 0)]
    [InlineData("club_kick", 8)]
    public void Members_who_leave_during_a_tournament_and_return_no_longer_play_for_their_club(string how, int daysUntilReturn)
    {
        var leader = _test.Connect();
        var member = _test.Connect();
        var club = leader.Request("club_create", ("club_name", "Owls"))["club_id"].Int;
        member.Request("club_join", ("club_id", club));
        _test.Now = Friday.AddHours(1);
        Assert.True(Win(leader, 1)["club_tournament"].Exists);
        Assert.True(Win(member, 1)["club_tournament"].Exists);

        (how == "club_kick" ? leader : member).Request(how, ("user_id", member.UserId));
        _test.Now += TimeSpan.FromDays(daysUntilReturn);
        Assert.Equal(club, member.Request("club_join", ("club_id", club))["club_id"].Int);
        Assert.False(Win(member, 2)["club_tournament"].Exists);
        Assert.Equal((0, 0), GetPositionAndPendingResults());
        if (_test.Now < Monday)
            Assert.Equal(0, leader.Request("club_tournament")["clubmates"].Single(mate => mate["user_id"].Text == member.UserId)["score"].Int);
        _test.Now += TimeSpan.FromDays(4);
        Assert.Equal((0, 0), GetPositionAndPendingResults());

        static JsonData Win(TestClient client, int level) =>
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("golden_tiles_collected", 9));

        (int, int) GetPositionAndPendingResults()
        {
            var tournament = member.Request("user_reload")["club_tournament"];
            return (tournament["position"].Int, tournament["tournament_has_finished"].Int);
        }
    }

    [Fact]
    public void Club_tournament_results_are_available_even_if_a_rival_club_was_deleted()
    {
        var member = _test.Connect();
        var rival = _test.Connect();
        foreach (var founder in (TestClient[])[member, rival])
            founder.Request("club_create", ("club_name", "Owls"));
        _test.Now = Friday.AddHours(1);
        foreach (var player in (TestClient[])[member, rival])
            Assert.True(player.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3),
                ("golden_tiles_collected", 9))["club_tournament"].Exists);
        rival.Request("club_leave");
        for (var day = 0; day < 40; day++, _test.Now += TimeSpan.FromDays(1))
            _test.World.Tick();
        Assert.Equal(30, member.Request("club_tournament_result")["rankings"].Count);
    }

    [Fact]
    public void Club_tournament_results_still_contain_the_tiles_of_a_member_who_has_left_since()
    {
        var leader = _test.Connect();
        var member = _test.Connect();
        member.Request("club_join", ("club_id", leader.Request("club_create", ("club_name", "Owls"))["club_id"].Int));
        _test.Now = Friday.AddHours(1);
        foreach (var player in (TestClient[])[leader, member])
            player.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 9));
        _test.Now = Monday.AddHours(1);
        member.Request("club_leave");
        _test.Now = Monday.AddDays(8);
        // Each message stores the club, which removes outdated data.
        leader.Request("club_chat", ("text", "Where are you?"));
        var results = leader.Request("club_tournament_result");
        Assert.Equal(9, results["clubmates"].Single(row => row["user_id"].Text == member.UserId)["score"].Int);
    }

    [Fact]
    public void Tournament_results_are_still_the_same_after_a_year()
    {
        var client = _test.Connect();
        var level = 0;
        client.Request("club_join",
            ("club_id", client.Request("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int));
        _test.Now = Friday.AddDays(28);
        Play(client, ref level, 10, Friday.AddDays(31), tiles: 3);
        _test.Now = Friday.AddDays(31).AddHours(1);
        var end = Read();
        Assert.Equal((100, 30), (end.Count(static row => row.StartsWith('1')), end.Count(static row => row.StartsWith("club", StringComparison.Ordinal))));
        foreach (var days in (int[])[7, 49, 308])
        {
            _test.Now += TimeSpan.FromDays(days);
            _test.World.Tick();
            client.Request("user_reload");
            Assert.Equal(end, Read());
        }

        List<string> Read() =>
        [
            .. client.Request("golden_tournament_result")["rankings"].Select(static row => $"{row["user_id"].Text} {row["username"].Text} {row["score"].Int}"),
            .. client.Request("club_tournament_result")["rankings"].Select(static row => $"club {row["club_id"].Int} {row["score"].Int}"),
            .. client.Request("club_tournament_result")["clubmates"].Select(static row => $"mate {row["user_id"].Text} {row["score"].Int}"),
        ];
    }

    [Fact]
    public void A_player_accepted_into_a_club_while_offline_can_play_for_it_in_the_tournament()
    {
        var client = _test.Connect();
        _test.Now = Friday.AddDays(-1);
        var club = client.Request("club_search", ("club_name", ""))["clubs"].First(club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20)["club_id"];
        client.Request("club_join", ("club_id", club.Int));
        _test.Now = Friday.AddHours(20);
        var news = client.Request("user_reload");
        Assert.Equal((club.Int, 1), (news["club_id"].Int, news["club_tournament"]["can_participate"].Int));
    }

    /// <summary>Hours since the registration and since the start of the tournament, when the game reports 250 wins at once.</summary>
    [Theory]
    [InlineData(0, 48, 1)]
    [InlineData(0.5, 48, 61)]
    [InlineData(100, 0.25, 31)]
    [InlineData(100, 12, 200)]
    public void A_tournament_counts_no_more_wins_than_a_fast_player_could_have_achieved(double sinceRegistration, double sinceStart, int counted)
    {
        _test.Now = Friday.AddHours(sinceStart - sinceRegistration);
        var client = _test.Connect();
        _test.Now = Friday.AddHours(sinceStart);
        for (var level = 1; level <= 250; level++)
            client.Request("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("golden_tiles_collected", 9));
        Assert.Equal(9 * counted, client.Request("golden_tournament")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
    }

    [Fact]
    public void All_golden_tiles_count_for_a_player_who_wins_a_level_per_minute_for_hours()
    {
        _test.Now = Friday.AddHours(5);
        var client = _test.Connect();
        var level = 0;
        Play(client, ref level, 24 * 60, Friday.AddHours(8), tiles: 9);
        Assert.Equal(9 * level, client.Request("golden_tournament")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
    }

    [Theory]
    [InlineData("1000000"), InlineData("-3"), InlineData("4"), InlineData("x")]
    public void Impossible_numbers_of_golden_tiles_are_ignored(string tiles)
    {
        var client = _test.Connect();
        _test.Now = Friday.AddHours(1);
        Assert.False(client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3),
            ("golden_tiles_collected", tiles))["golden_tournament"].Exists);
    }
}
