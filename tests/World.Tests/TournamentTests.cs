using Morvane.Base;

namespace Morvane.World.Tests;

public sealed class TournamentTests : IDisposable
{
    private static readonly DateTime Friday = new(2026, 12, 18, 10, 0, 0, DateTimeKind.Utc), Monday = Friday.AddDays(3);

    private readonly TestWorld _test = new() { Now = Friday.AddDays(-14) };

    public void Dispose() => _test.Dispose();

    /// <summary>As many levels each day, until then.</summary>
    private JsonData Play(Guest guest, ref int level, int levelsADay, DateTime until, int tiles = 0)
    {
        JsonData last = default;
        for (; _test.Now < until; _test.Now += TimeSpan.FromDays(1.0 / levelsADay))
            last = guest.Ask("level_complete", ("type", "normal"), ("level", ++level), ("stars", 3), ("golden_tiles_collected", tiles));
        return last;
    }

    [Theory]
    [InlineData(-10)]
    [InlineData(365)]
    public void Who_came_while_the_clock_was_wrong_has_what_he_had(int days)
    {
        var (guest, level) = (_test.Guest(), 0);
        _test.Now = Friday;
        Play(guest, ref level, 6, Monday, tiles: 9);
        _test.Now = Monday.AddHours(1);
        guest.Ask("golden_tournament_result");
        Play(guest, ref level, 6, Monday.AddHours(12));
        var before = Has(guest);
        Assert.True(before.Goals > 0);
        foreach (var wrong in (int[])[days, -days])
        {
            _test.Now += TimeSpan.FromDays(wrong);
            _test.Restart();
            guest = _test.Guest(guest);
            Has(guest);
        }
        guest.Ask("golden_tournament_result");
        Assert.Equal(before, Has(guest));

        static (int Flowers, int Coins, int Goals) Has(Guest guest) => guest.Ask("user_reload") is var answer
            ? (answer["flowers"].Int, answer["coins"].Int, guest.Ask("objectives")["weekly"].TakeLast(6).Sum(static goal => goal["progress"].Int))
            : default;
    }

    [Fact]
    public void A_weekend_as_always_ends_in_the_middle_and_is_rewarded_once()
    {
        var (guest, level) = (_test.Guest(), 0);
        Assert.Equal(0, guest.Ask("user_reload")["golden_tournament"]["position"].Int);
        Assert.False(Play(guest, ref level, 6, Friday)["golden_tournament"].Exists);
        var position = Play(guest, ref level, 6, Monday, tiles: 3)["golden_tournament"]["position"].Int;
        Assert.InRange(position, 25, 60);
        _test.Now = Monday.AddSeconds(-1);
        Assert.InRange(guest.Ask("user_reload")["golden_tournament"]["position"].Int, position, position + 3);
        var rankings = guest.Ask("golden_tournament")["rankings"];
        Assert.Equal((100, 3 * 18), (rankings.Count, rankings.First(row => row["user_id"].Text == guest.UserId)["score"].Int));
        Assert.Equal(rankings.Select(row => row["score"].Int).OrderDescending(), rankings.Select(row => row["score"].Int));

        _test.Now = Monday.AddHours(1);
        var before = guest.Ask("user_reload");
        Assert.Equal((1, 0, 0), (before["golden_tournament"]["tournament_has_finished"].Int,
            before["golden_tournament"]["position"].Int, before["flowers"].Int));
        var result = guest.Ask("golden_tournament_result");
        Assert.Equal("lagoon", result["season"].Text);
        Assert.InRange(result["reward"]["flowers"].Int, 8, 25);
        // Whose answer got lost asks again and gets the same, but nothing more.
        Assert.Equal(result["reward"].ToString(), guest.Ask("golden_tournament_result")["reward"].ToString());
        var after = guest.Ask("user_reload");
        Assert.Equal((0, result["reward"]["flowers"].Int), (after["golden_tournament"]["tournament_has_finished"].Int, after["flowers"].Int));
        Assert.Equal(before["coins"].Int + result["reward"]["coins"].Int, after["coins"].Int);
        _test.Now = Friday.AddDays(7);
        Assert.False(guest.Ask("golden_tournament_result")["rankings"].Exists);
    }

    [Fact]
    public void Golden_tiles_of_a_weekend_without_a_connection_are_no_head_start_in_the_next_one()
    {
        _test.Now = Friday.AddDays(8);
        var guest = _test.Guest();
        guest.Made = Friday.AddDays(1);
        Assert.False(guest.AskLine("level_complete type=normal level=1 stars=3 golden_tiles_collected=9")["golden_tournament"].Exists);
        guest.Made = Friday.AddDays(7.5);
        Assert.True(guest.AskLine("level_complete type=normal level=2 stars=3 golden_tiles_collected=3")["golden_tournament"].Exists);
        Assert.Equal(3, guest.Ask("golden_tournament")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
    }

    [Fact]
    public void A_clock_that_was_ahead_while_somebody_played_costs_him_no_golden_tiles()
    {
        var (guest, level) = (_test.Guest(), 0);
        Play(guest, ref level, 6, Friday);
        _test.Now += TimeSpan.FromDays(30_000);
        guest.Ask("level_complete", ("type", "normal"), ("level", ++level), ("stars", 3));
        _test.Now = Friday;
        Assert.InRange(Play(guest, ref level, 6, Monday, tiles: 3)["golden_tournament"]["position"].Int, 1, 60);
    }

    [Fact]
    public void Who_has_no_tournaments_yet_is_told_of_no_season()
    {
        var (guest, level) = (_test.Guest(), 0);
        _test.Now = new(2027, 1, 2, 0, 0, 0, DateTimeKind.Utc);
        Play(guest, ref level, 59, _test.Now.AddDays(1).AddMinutes(-1));
        Assert.Equal((59, false), (level, IsTold()));
        Play(guest, ref level, 60, _test.Now.AddMinutes(1));
        Assert.Equal((60, true), (level, IsTold()));

        bool IsTold() => guest.Ask("user_reload")["announcements"].Any(static news => news["id"].Text.StartsWith("season", StringComparison.Ordinal));
    }

    [Fact]
    public void The_last_tournament_of_a_season_leaves_a_crown_and_the_next_season_begins_without_flowers()
    {
        var (guest, level) = (_test.Guest(), 0);
        // The first two weekends, and the third, with which the season ends.
        for (var monday = Monday.AddDays(-7); monday <= Monday.AddDays(7); monday = monday.AddDays(7))
        {
            Play(guest, ref level, 20, monday.AddDays(-3));
            Play(guest, ref level, 60, monday, tiles: 9);
            _test.Now = monday.AddHours(1);
            if (monday < Monday.AddDays(7))
                Assert.Equal(0, guest.Ask("golden_tournament_result")["season_finished"].Int);
        }
        // Until the player has seen the result, he keeps the flowers of the old season.
        var waiting = guest.Ask("user_reload");
        Assert.Equal((1, "ember"), (waiting["golden_tournament"]["season_has_finished"].Int, waiting["golden_tournament"]["season"].Text));
        Assert.InRange(waiting["flowers"].Int, 50, 80);
        var result = guest.Ask("golden_tournament_result");
        Assert.Equal((1, "lagoon"), (result["season_finished"].Int, result["season"].Text));
        Assert.Matches("^lagoon_[4-7]$", result["season_crown"].Text);
        Assert.InRange(result["reward"]["coins"].Int, 1, int.MaxValue);
        var after = guest.Ask("user_reload");
        Assert.Equal((0, waiting["coins"].Int + result["reward"]["coins"].Int), (after["flowers"].Int, after["coins"].Int));
        Assert.Equal([result["season_crown"].Text], guest.Ask("player_profile")["stats"]["crowns"].Select(crown => crown.Text));
    }

    [Fact]
    public void Who_has_missed_the_end_of_a_season_hears_of_its_crown_with_the_results_that_wait()
    {
        var (guest, level) = (_test.Guest(), 0);
        _test.Now = Friday;
        Play(guest, ref level, 60, Monday, tiles: 9);
        _test.Now = Monday.AddDays(8);
        Assert.Matches("^lagoon_[1-9]$", guest.Ask("golden_tournament_result")["season_crown"].Text);
    }

    [Fact]
    public void Who_plays_on_before_he_has_seen_his_results_has_those_of_both_weekends()
    {
        var (guest, level) = (_test.Guest(), 0);
        guest.Ask("club_join", ("club_id", guest.Ask("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int));
        foreach (var (monday, tiles) in ((DateTime, int)[])[(Monday, 9), (Monday.AddDays(7), 3)])
        {
            _test.Now = monday.AddDays(-3);
            Play(guest, ref level, 6, monday, tiles);
        }
        foreach (var (request, list) in ((string, string)[])[("golden_tournament_result", "rankings"), ("club_tournament_result", "clubmates")])
            Assert.Equal([162, 54, 54], Enumerable.Range(0, 3).Select(_ => guest.Ask(request)[list].Single(static row => row["is_self"].Int == 1)["score"].Int));
        var after = guest.Ask("user_reload");
        Assert.Equal((0, 0), (after["golden_tournament"]["tournament_has_finished"].Int, after["club_tournament"]["tournament_has_finished"].Int));
    }

    /// <summary>The same game at home, which ended before the answer reached it.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(7)]
    public void Results_that_a_game_never_heard_are_told_again_and_change_nothing_more(int daysLater)
    {
        var (guest, level) = (_test.Guest(), 0);
        // With this weekend a season ends, or it doesn't.
        _test.Now = Friday.AddDays(daysLater);
        Play(guest, ref level, 6, Monday.AddDays(daysLater), tiles: 9);
        _test.Now = Monday.AddDays(daysLater).AddHours(1);
        var first = Reload(awaits: true);
        var result = guest.Ask("golden_tournament_result");
        var again = Reload(awaits: true);
        Assert.Equal((1, daysLater == 0 ? first["flowers"].Int : 0), (again["golden_tournament"]["tournament_has_finished"].Int, again["flowers"].Int));
        var repeated = guest.Ask("golden_tournament_result");
        Assert.Equal((result["reward"].ToString(), result["season_crown"].Text), (repeated["reward"].ToString(), repeated["season_crown"].Text));
        var after = Reload(awaits: false);
        Assert.Equal((0, daysLater == 0 ? result["reward"]["flowers"].Int : 0),
            (after["golden_tournament"]["tournament_has_finished"].Int, after["flowers"].Int));

        JsonData Reload(bool awaits) =>
            guest.Send(Envelope.Write("user_reload", 900, [], default, Guest.Salt), new HomeCopy
            {
                Events = new() { AwaitsResults = awaits, TournamentEnd = Monday.AddDays(daysLater) },
            });
    }

    /// <summary>The same when those of two weekends wait: with the first ones he has seen, his game has gone on to the next tournament.</summary>
    [Fact]
    public void Results_of_a_second_weekend_that_a_game_never_heard_are_told_again()
    {
        var (guest, level) = (_test.Guest(), 0);
        guest.Ask("club_join", ("club_id", guest.Ask("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int));
        foreach (var (monday, tiles) in ((DateTime, int)[])[(Monday, 9), (Monday.AddDays(7), 3)])
        {
            _test.Now = monday.AddDays(-3);
            Play(guest, ref level, 6, monday, tiles);
        }
        _test.Now = Monday.AddDays(7).AddHours(1);
        // What the game awaits and until when, and how many tiles brought what it is told.
        foreach (var (awaits, end, score) in ((bool, int, int)[])[(true, 0, 162), (false, 14, 54), (true, 14, 54), (true, 14, 54)])
        {
            var events = new EventsCopy
            {
                AwaitsResults = awaits, AwaitsClubResults = awaits, TournamentEnd = Monday.AddDays(end), ClubTournamentEnd = Monday.AddDays(end),
            };
            var answer = guest.Send(Envelope.Write("user_reload", 900, [], default, Guest.Salt), new HomeCopy { Events = events });
            foreach (var (kind, list) in ((string, string)[])[("golden_tournament", "rankings"), ("club_tournament", "clubmates")])
            {
                Assert.Equal(1, answer[kind]["tournament_has_finished"].Int);
                Assert.Equal(score, guest.Ask($"{kind}_result")[list].Single(static row => row["is_self"].Int == 1)["score"].Int);
            }
        }
    }

    /// <summary>The game has its dates then: those of a weekend that was paid long ago, or in which the player wasn't there.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(-7)]
    public void A_start_with_a_clock_that_was_behind_brings_results_of_no_other_weekend(int end)
    {
        var (guest, level) = (_test.Guest(), 0);
        foreach (var (monday, tiles) in ((DateTime, int)[])[(Monday, 9), (Monday.AddDays(7), 3)])
        {
            _test.Now = monday.AddDays(-3);
            Play(guest, ref level, 6, monday, tiles);
            _test.Now = monday.AddHours(1);
            if (tiles == 9)
                guest.Ask("golden_tournament_result");
        }
        Assert.Equal((1, 1), (Reload(awaits: false), Reload(awaits: true)));
        Assert.Equal(54, guest.Ask("golden_tournament_result")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
        Assert.Equal(0, Reload(awaits: false));

        int Reload(bool awaits) => guest.Send(Envelope.Write("user_reload", 900, [], default, Guest.Salt), new HomeCopy
        {
            Events = new() { AwaitsResults = awaits, GoldenTiles = awaits ? 54 : 0, TournamentEnd = Monday.AddDays(end) },
        })["golden_tournament"]["tournament_has_finished"].Int;
    }

    [Fact]
    public void A_world_that_has_lost_its_file_learns_from_the_game_what_was_won()
    {
        _test.Now = Monday.AddDays(1);
        var guest = _test.Guest();
        var copy = new HomeCopy
        {
            Events = new()
            {
                Season = "lagoon", Flowers = 45, Crowns = ["sakura_7"],
                ZenWeek = "2026.52", ZenProgress = 4, ZenPass = true, ZenClaimed = ["tier0_free"],
            },
        };
        for (var times = 0; times < 2; times++)
            Assert.Equal(45, guest.Send(Envelope.Write("user_reload", 900 + times, [], default, Guest.Salt), copy)["flowers"].Int);
        Assert.Equal(["sakura_7"], guest.Ask("player_profile")["stats"]["crowns"].Select(crown => crown.Text));
        var ladder = guest.Ask("zen_event", ("zen_event_week", "2026.52"));
        Assert.Equal((4, 1, 1), (ladder["progress"].Int, ladder["pass"].Int, ladder["claimed"].Count));
    }

    [Theory]
    [InlineData(1, false)]
    [InlineData(4, true)]
    public void It_learns_of_a_weekend_too_whose_results_are_still_to_come(int daysLater, bool over)
    {
        _test.Now = Friday.AddDays(daysLater);
        var guest = _test.Guest();
        var copy = new HomeCopy
        {
            FirstSession = Friday.AddDays(-10), GamesPlayed = 100, Events = new() { GoldenTiles = 60, TournamentEnd = Friday.AddDays(3), AwaitsResults = over },
        };
        JsonData answer = default;
        for (var times = 0; times < 2; times++)
            answer = guest.Send(Envelope.Write("user_reload", 900 + times, [], default, Guest.Salt), copy)["golden_tournament"];
        Assert.Equal((over ? 1 : 0, !over), (answer["tournament_has_finished"].Int, answer["position"].Int > 0));
        var rankings = guest.Ask(over ? "golden_tournament_result" : "golden_tournament")["rankings"];
        Assert.Equal(60, rankings.Single(row => row["is_self"].Int == 1)["score"].Int);
    }

    [Fact]
    public void Real_players_of_about_one_pace_meet_each_other()
    {
        var guests = Enumerable.Range(0, 3).Select(_ => _test.Guest()).ToList();
        _test.Now = Friday;
        for (var i = 0; i < guests.Count; i++)
            guests[i].Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 3 * (i + 1)));
        var first = guests[0].Ask("golden_tournament")["rankings"];
        Assert.Equal(100, first.Count);
        Assert.Equal(["9", "6", "3"], guests.AsEnumerable().Reverse().Select(guest => first.Single(row => row["user_id"].Text == guest.UserId)["score"].Text));
        Assert.Equal(first.Select(row => row["user_id"].Text), guests[2].Ask("golden_tournament")["rankings"].Select(row => row["user_id"].Text));
    }

    [Fact]
    public void Where_only_friends_play_they_meet_whatever_their_pace()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = false, Clock = () => _test.Now });
        var (busy, slow, level) = (NewGuest(), NewGuest(), 0);
        Play(busy, ref level, 12, Friday);
        foreach (var (guest, next) in ((Guest, int)[])[(busy, level + 1), (slow, 1)])
            guest.Ask("level_complete", ("type", "normal"), ("level", next), ("stars", 3), ("golden_tiles_collected", 9));
        Assert.Equal(2, busy.Ask("golden_tournament")["rankings"].Count);

        Guest NewGuest() => new(world, null, $"{Guid.NewGuid():N}", () => _test.Now);
    }

    [Fact]
    public void Clubs_compete_with_the_tiles_of_those_who_were_there_from_the_start()
    {
        var (member, newcomer) = (_test.Guest(), _test.Guest());
        var club = member.Ask("club_list")["clubs"].First(club => club["join_type"].Text == "anyone" && club["member_count"].Int > 20)["club_id"];
        member.Ask("club_join", ("club_id", club.Int));
        _test.Now = Friday.AddHours(1);
        newcomer.Ask("club_join", ("club_id", club.Int));
        Assert.Equal(0, newcomer.Ask("user_reload")["club_tournament"]["can_participate"].Int);

        var level = 0;
        var position = Play(member, ref level, 150, Monday, tiles: 9)["club_tournament"]["position"].Int;
        Assert.InRange(position, 1, 5);
        Assert.False(newcomer.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 9))["club_tournament"].Exists);

        _test.Now = Monday.AddHours(1);
        var before = member.Ask("user_reload");
        Assert.Equal(1, before["club_tournament"]["tournament_has_finished"].Int);
        var result = member.Ask("club_tournament_result");
        Assert.Equal((30, 9 * level), (result["rankings"].Count, result["clubmates"].Single(mate => mate["is_self"].Int == 1)["score"].Int));
        var (prize, shares) = (result["rankings"].Single(row => row["is_self"].Int == 1)["reward"]["coins"].Int,
            result["clubmates"].Sum(mate => mate["reward"]["coins"].Int));
        Assert.InRange(shares, prize - 50, prize);
        member.Ask("club_tournament_result");
        Assert.Equal(before["coins"].Int + result["reward"]["coins"].Int, member.Ask("user_reload")["coins"].Int);
        Assert.False(newcomer.Ask("club_tournament_result")["reward"].Exists);
    }

    [Fact]
    public void A_result_is_there_also_when_a_rival_club_is_not_any_more()
    {
        var (member, rival) = (_test.Guest(), _test.Guest());
        foreach (var founder in (Guest[])[member, rival])
            founder.Ask("club_create", ("club_name", "Owls"));
        _test.Now = Friday.AddHours(1);
        foreach (var player in (Guest[])[member, rival])
            Assert.True(player.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3), ("golden_tiles_collected", 9))["club_tournament"].Exists);
        rival.Ask("club_leave");
        for (var day = 0; day < 40; day++, _test.Now += TimeSpan.FromDays(1))
            _test.World.Tick();
        Assert.Equal(30, member.Ask("club_tournament_result")["rankings"].Count);
    }

    [Fact]
    public void A_tournament_reads_the_same_at_its_end_and_a_week_and_a_year_later()
    {
        var (guest, level) = (_test.Guest(), 0);
        guest.Ask("club_join", ("club_id", guest.Ask("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int));
        _test.Now = Friday.AddDays(28);
        Play(guest, ref level, 10, Friday.AddDays(31), tiles: 3);
        _test.Now = Friday.AddDays(31).AddHours(1);
        var end = Read();
        Assert.Equal((100, 30), (end.Count(static row => row.StartsWith('1')), end.Count(static row => row.StartsWith("club", StringComparison.Ordinal))));
        foreach (var days in (int[])[7, 49, 308])
        {
            _test.Now += TimeSpan.FromDays(days);
            _test.World.Tick();
            guest.Ask("user_reload");
            Assert.Equal(end, Read());
        }

        List<string> Read() =>
        [
            .. guest.Ask("golden_tournament_result")["rankings"].Select(static row => $"{row["user_id"].Text} {row["username"].Text} {row["score"].Int}"),
            .. guest.Ask("club_tournament_result")["rankings"].Select(static row => $"club {row["club_id"].Int} {row["score"].Int}"),
            .. guest.Ask("club_tournament_result")["clubmates"].Select(static row => $"mate {row["user_id"].Text} {row["score"].Int}"),
        ];
    }

    [Fact]
    public void Who_was_let_into_a_club_while_away_was_there_from_the_start()
    {
        var guest = _test.Guest();
        _test.Now = Friday.AddDays(-1);
        var club = guest.Ask("club_search", ("club_name", ""))["clubs"].First(club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20)["club_id"];
        guest.Ask("club_join", ("club_id", club.Int));
        _test.Now = Friday.AddHours(20);
        var news = guest.Ask("user_reload");
        Assert.Equal((club.Int, 1), (news["club_id"].Int, news["club_tournament"]["can_participate"].Int));
    }

    /// <summary>How long a player has been there, and how far the tournament is, when he tells of his wins all at once.</summary>
    [Theory]
    [InlineData(0, 48, 1)]
    [InlineData(0.5, 48, 61)]
    [InlineData(100, 0.25, 31)]
    [InlineData(100, 12, 200)]
    public void A_tournament_counts_no_more_wins_than_a_fast_player_could_have_had(double hoursThere, double hoursIn, int most)
    {
        _test.Now = Friday.AddHours(hoursIn - hoursThere);
        var guest = _test.Guest();
        _test.Now = Friday.AddHours(hoursIn);
        for (var level = 1; level <= 250; level++)
            guest.Ask("level_complete", ("type", "normal"), ("level", level), ("stars", 3), ("golden_tiles_collected", 9));
        Assert.Equal(9 * most, guest.Ask("golden_tournament")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
    }

    [Fact]
    public void Who_wins_a_level_a_minute_all_evening_finds_all_his_golden_tiles_counted()
    {
        _test.Now = Friday.AddHours(5);
        var (guest, level) = (_test.Guest(), 0);
        Play(guest, ref level, 24 * 60, Friday.AddHours(8), tiles: 9);
        Assert.Equal(9 * level, guest.Ask("golden_tournament")["rankings"].Single(static row => row["is_self"].Int == 1)["score"].Int);
    }

    [Theory]
    [InlineData("1000000"), InlineData("-3"), InlineData("4"), InlineData("x")]
    public void Nobody_collects_what_no_level_has(string tiles)
    {
        var guest = _test.Guest();
        _test.Now = Friday.AddHours(1);
        Assert.False(guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3),
            ("golden_tiles_collected", tiles))["golden_tournament"].Exists);
    }
}
