using Morvane.Base;

namespace Morvane.World.Tests;

public sealed class ClubTests : IDisposable
{
    private readonly TestWorld _test = new() { Now = new(2026, 12, 22, 18, 0, 0, DateTimeKind.Utc) };

    public void Dispose() => _test.Dispose();

    private static readonly (string, object)[] Rules =
        [("club_name", "Owls"), ("club_description", "By night"), ("club_color", 3), ("club_icon", 7),
            ("wisdom_required", 0), ("join_type", "anyone"), ("auto_leave", 7)];

    private static IEnumerable<string> Heard(Guest guest) =>
        guest.Pushes.Select(push => JsonData.TryParse(push, out var news) && news["chat_type"].Exists ? news["chat_type"].Text : news["response"].Text);

    private static JsonData News(Guest guest) => JsonData.TryParse(guest.Pushes.LastOrDefault(), out var last) ? last : default;

    /// <summary>The game would do it each second.</summary>
    private void Pass(TimeSpan time)
    {
        for (var end = _test.Now + time; _test.Now < end; _test.Now += TimeSpan.FromSeconds(30))
        {
            _test.World.Tick();
            _test.World.Commit();
        }
    }

    [Fact]
    public void Two_players_in_one_club_see_each_others_lines_and_help_at_once()
    {
        var (owl, guest) = (_test.Guest(), _test.Guest());
        owl.Ask("settings_update", ("username", "Ada"));
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        Assert.Equal(club, guest.Ask("club_list")["clubs"][0]["club_id"].Int);
        Assert.Equal(club, guest.Ask("club_join", ("club_id", club))["club_id"].Int);
        Assert.Equal(("join", guest.UserId), (News(owl)["chat_type"].Text, News(owl)["user_id"].Text));

        owl.Ask("club_chat", ("text", "Hello <b>you</b>\n"));
        Assert.Equal(("club_activity", "text", "Ada", "Hello <b>you</b>", 0),
            (News(guest)["response"].Text, News(guest)["chat_type"].Text, News(guest)["username"].Text,
            News(guest)["data"]["data"].Text, News(guest)["self"].Int));
        Assert.Equal(1, News(owl)["self"].Int);

        guest.Ask("club_help_request");
        Assert.Equal("help", News(owl)["chat_type"].Text);
        owl.Ask("club_help", ("user_id", guest.UserId));
        Assert.Equal(("help", 1), (News(guest)["chat_type"].Text, News(guest)["data"]["received"].Int));
        Assert.Equal("help_not_found", owl.Ask("club_help", ("user_id", guest.UserId))["error"].Text);
        Assert.Equal(1, owl.Ask("user_reload")["coins"].Int);
        var chats = guest.Ask("club_chats");
        var request = chats["chats"].Single(line => line["chat_type"].Text == "help" && line["self"].Bool);
        Assert.Equal(1, request["data"]["received"].Int);
        Assert.Equal((2, 2, 14400), (chats["member_count"].Int, chats["online_count"].Int, chats["help_request_wait"].Int));
    }

    [Fact]
    public void Clubs_in_which_several_play_stand_before_a_wave_of_new_ones()
    {
        var club = Found("Honest Tiles", players: 3);
        for (var i = 0; i < 60; i++, _test.Now += TimeSpan.FromSeconds(1))
            Found($"Honest Tiles {i}", _test.Guest());
        var list = _test.Guest().Ask("club_list")["clubs"];
        Assert.Equal((club, 20), (list[0]["club_id"].Int, list.Count));
        Assert.InRange(list.Count(static one => one["club_name"].Text.StartsWith("Honest Tiles ", StringComparison.Ordinal)), 1, 5);
        Assert.Equal(club, _test.Guest().Ask("club_search", ("club_name", "honest tiles"))["clubs"][0]["club_id"].Int);
    }

    [Fact]
    public void A_club_in_which_two_have_been_for_two_weeks_is_pushed_out_by_no_crowd_of_new_accounts()
    {
        var club = Found("Honest Tiles", players: 3);
        _test.Now += TimeSpan.FromDays(13);
        _test.Guest().Ask("club_join", ("club_id", club));
        Assert.NotEqual(club, FirstBesideCrowd("young"));
        _test.Now += TimeSpan.FromDays(1);
        _test.World.Tick();
        Assert.Equal(club, FirstBesideCrowd("old"));

        int FirstBesideCrowd(string name)
        {
            for (var i = 0; i < 20; i++)
                Found($"Crowd beside a {name} club", players: 5);
            var list = _test.Guest().Ask("club_list")["clubs"];
            Assert.Equal(20, list.Count);
            return list[0]["club_id"].Int;
        }
    }

    private int Found(string name, int players)
    {
        var club = Found(name, _test.Guest());
        for (var i = 1; i < players; i++)
            _test.Guest().Ask("club_join", ("club_id", club));
        return club;
    }

    private static int Found(string name, Guest founder) =>
        founder.Ask("club_create", ("club_name", name), ("join_type", "anyone"), ("auto_leave", 7))["club_id"].Int;

    [Theory]
    [InlineData("Тихая Гавань", "тихая гавань")]
    [InlineData("İzmir Taşları", "izmir taşları")]
    [InlineData("Işık", "ışık")]
    [InlineData("ΦΙΛΟΙ ΤΟΥ ΚΗΠΟΥ", "φίλοι του κήπου")]
    [InlineData("Café Straße", "cafe strasse")]
    [InlineData("Łódź", "lodz")]
    [InlineData("a\uFFFEb", "AB")]
    public void A_club_is_found_as_people_type_its_name(string name, string typed)
    {
        var club = Found(name, _test.Guest());
        Assert.Equal(club, _test.Guest().Ask("club_search", ("club_name", typed))["clubs"][0]["club_id"].Int);
    }

    [Fact]
    public void So_is_a_simulated_one()
    {
        var guest = _test.Guest();
        guest.Ask("settings_update", ("language", "es"));
        var clubs = guest.Ask("club_list")["clubs"].Select(static club => club["club_name"].Text).ToList();
        var name = clubs.First(static club => Texts.Folded(club) != club.ToUpperInvariant());
        Assert.Equal(name, guest.Ask("club_search", ("club_name", Texts.Folded(name).ToLowerInvariant()))["clubs"][0]["club_name"].Text);
    }

    [Fact]
    public void Five_help_and_whoever_comes_later_is_told_so()
    {
        var guests = Enumerable.Range(0, 7).Select(_ => _test.Guest()).ToList();
        var club = guests[0].Ask("club_create", Rules)["club_id"].Int;
        foreach (var guest in guests[1..])
            guest.Ask("club_join", ("club_id", club));
        guests[0].Ask("club_help_request");
        Assert.Equal(["", "", "", "", "", "help_is_full"], guests[1..].Select(guest => guest.Ask("club_help", ("user_id", guests[0].UserId))["error"].Text));
        Assert.Equal([1, 1, 1, 1, 1, 0], guests[1..].Select(guest => guest.Ask("user_reload")["coins"].Int));
    }

    [Theory]
    [InlineData(18)]
    [InlineData(8)]
    public void A_new_club_has_company_after_a_minute_and_ten_members_after_two_days(int hour)
    {
        _test.Now = _test.Now.Date.AddHours(hour);
        var owl = _test.Guest();
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        Pass(TimeSpan.FromMinutes(2));
        Assert.Equal(["join", "text"], Heard(owl).Take(2));
        owl.Ask("club_chat", ("text", ":)"));
        var heard = owl.Pushes.Count;
        Pass(TimeSpan.FromMinutes(2));
        Assert.True(owl.Pushes.Count > heard);
        _test.Now += TimeSpan.FromDays(2);
        var profile = owl.Ask("club_profile", ("club_id", club));
        Assert.InRange(profile["member_count"].Int, 10, 20);
        Assert.Equal("leader", profile["members"].Single(member => member["self"].Int == 1)["role"].Text);
    }

    [Fact]
    public void A_simulated_leader_answers_who_asks_to_join_and_club_mates_help()
    {
        var guest = _test.Guest();
        var strict = guest.Ask("club_search", ("club_name", ""))["clubs"].First(club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20);
        guest.Ask("club_join", ("club_id", strict["club_id"].Int));
        Assert.Equal(0, guest.Ask("user_reload")["club_id"].Int);
        Assert.Equal(1, guest.Ask("club_search", ("club_name", strict["club_name"].Text))["clubs"][0]["pending"].Int);
        Pass(TimeSpan.FromMinutes(41));
        Assert.Contains(guest.Pushes,
            push => JsonData.TryParse(push, out var news) && news["chat_type"].Text == "join" && news["user_id"].Text == guest.UserId);
        Assert.Equal(strict["club_id"].Int, guest.Ask("user_reload")["club_id"].Int);

        guest.Ask("club_help_request");
        guest.Ask("club_help_collect");
        Assert.Equal(0, guest.Ask("user_reload")["coins"].Int);
        _test.Now += TimeSpan.FromDays(1);
        Assert.Equal(5, guest.Ask("club_chats")["chats"].Single(line => line["self"].Bool && line["chat_type"].Text == "help")["data"]["received"].Int);
        guest.Ask("club_help_collect");
        guest.Ask("club_help_collect");
        Assert.Equal(50, guest.Ask("user_reload")["coins"].Int);
        Assert.InRange(guest.Ask("club_chats")["chats"].Count, 5, 60);
    }

    [Fact]
    public void Who_asks_to_join_a_simulated_club_or_leaves_it_takes_it_from_nobodys_list()
    {
        var (guest, before) = (_test.Guest(), Clubs(_test.Guest()));
        foreach (var (club, i) in before.Select(static (club, i) => (club, i)))
        {
            guest.Ask("club_join", ("club_id", club.Id));
            if (club.ByRequest)
                Assert.Equal(1, guest.Ask("club_list")["clubs"][i]["pending"].Int);
            guest.Ask(club.ByRequest ? "club_cancel" : "club_leave", ("club_id", club.Id));
        }
        Assert.Equal(before, Clubs(guest));
        var open = before.First(static club => !club.ByRequest);
        guest.Ask("club_join", ("club_id", open.Id));
        Assert.DoesNotContain(open, Clubs(guest));
        // He never comes again.
        _test.Now += TimeSpan.FromDays(11);
        Assert.Contains(open, Clubs(_test.Guest()));

        static List<(int Id, bool ByRequest)> Clubs(Guest guest) =>
            [.. guest.Ask("club_list")["clubs"].Select(static club => (club["club_id"].Int, club["join_type"].Text == "by_request"))];
    }

    [Fact]
    public void Nobody_is_in_two_clubs_or_in_one_without_an_account()
    {
        var (owl, mate) = (_test.Guest(), _test.Guest());
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        var strict = mate.Ask("club_search", ("club_name", ""))["clubs"].First(static club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20)["club_id"].Int;
        mate.Ask("club_join", ("club_id", strict));
        Assert.Contains(mate.UserId, Members(club));
        _test.Now += TimeSpan.FromMinutes(41);
        Assert.Equal(strict, mate.Ask("user_reload")["club_id"].Int);
        Assert.DoesNotContain(mate.UserId, Members(club));

        // He goes on with another account that was found on his device.
        mate.Ask("recoverable_account_used");
        Assert.DoesNotContain(mate.UserId, Members(strict));

        IEnumerable<string> Members(int club) => owl.Ask("club_profile", ("club_id", club))["members"].Select(static member => member["user_id"].Text);
    }

    [Fact]
    public void Who_asks_everywhere_waits_for_the_last_ten()
    {
        var guest = _test.Guest();
        List<JsonData> Strict() => [.. "aeiou".SelectMany(letter => guest.Ask("club_search", ("club_name", letter))["clubs"])
            .Where(static club => club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0).DistinctBy(static club => club["club_id"].Int)];
        var clubs = Strict().Take(12).ToList();
        clubs.ForEach(club => Assert.Equal(club["club_id"].Int, guest.Ask("club_join", ("club_id", club["club_id"].Int))["club_id"].Int));
        var waits = Strict().Where(static club => club["pending"].Int == 1).Select(static club => club["club_id"].Int).ToHashSet();
        Assert.Equal(clubs.Skip(2).Select(static club => club["club_id"].Int).ToHashSet(), waits);
    }

    [Fact]
    public void A_simulated_member_who_was_helped_says_thank_you()
    {
        var guest = _test.Guest();
        var request = guest.Ask("club_list")["clubs"].Where(static club => club["join_type"].Text == "anyone").Select(club =>
        {
            guest.Ask("club_join", ("club_id", club["club_id"].Int));
            return guest.Ask("club_chats")["chats"].FirstOrDefault(static line => line["chat_type"].Text == "help");
        }).First(static line => line.Exists);
        guest.Ask("club_help", ("user_id", request["user_id"].Text));
        _test.Now += TimeSpan.FromDays(1);
        var thanks = Enumerable.Range(1, 4).Select(way => _test.World.Words.Say("en", $"talk_thanks_{way}"));
        Assert.Single(guest.Ask("club_chats")["chats"], line => line["user_id"].Text == request["user_id"].Text && thanks.Contains(line["data"]["data"].Text));
    }

    [Fact]
    public void Whoever_is_seen_asking_for_help_can_be_helped()
    {
        var guest = _test.Guest();
        var club = guest.Ask("club_list")["clubs"].Where(static club => club["join_type"].Text == "anyone").MaxBy(static club => club["member_count"].Int);
        guest.Ask("club_join", ("club_id", club["club_id"].Int));
        for (var look = 0; look < 200; look++, _test.Now += TimeSpan.FromHours(20))
            foreach (var asks in guest.Ask("club_chats")["chats"].Where(static line => line["chat_type"].Text == "help")
                .Select(static line => line["user_id"].Text).Distinct())
                Assert.Equal("", guest.Ask("club_help", ("user_id", asks))["error"].Text);
    }

    [Fact]
    public void Only_the_leader_decides_and_only_in_his_own_club()
    {
        var (owl, mate, stranger, applicant) = (_test.Guest(), _test.Guest(), _test.Guest(), _test.Guest());
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        stranger.Ask("club_create", Rules);
        owl.Ask("club_edit", [.. Rules.Where(rule => rule.Item1 != "join_type"), ("join_type", "by_request")]);
        applicant.Ask("club_join", ("club_id", club));
        Assert.Equal(("club_application", applicant.UserId), (News(owl)["response"].Text, News(owl)["user_id"].Text));
        Assert.DoesNotContain("club_application", Heard(mate));
        Assert.Equal(1, owl.Ask("user_reload")["new_club_activity"].Int);
        Assert.Empty(mate.Ask("club_chats")["pending"]);
        Assert.Equal(applicant.UserId, owl.Ask("club_chats")["pending"][0]["user_id"].Text);

        foreach (var other in new[] { mate, stranger, applicant })
        {
            other.Ask("club_kick", ("user_id", owl.UserId));
            other.Ask("club_accept", ("user_id", applicant.UserId));
            other.Ask("club_edit", [("club_name", "Mine")]);
        }
        Assert.Equal(("Owls", 2),
            (owl.Ask("club_profile", ("club_id", club))["club_name"].Text, owl.Ask("club_profile", ("club_id", club))["member_count"].Int));
        Assert.Equal("request_not_found", owl.Ask("club_accept", ("user_id", 5))["error"].Text);

        owl.Ask("club_accept", ("user_id", applicant.UserId));
        Assert.Equal(("join", club), (News(applicant)["chat_type"].Text, applicant.Ask("user_reload")["club_id"].Int));
        owl.Ask("club_kick", ("user_id", mate.UserId));
        Assert.Equal(("kick", 0), (News(mate)["chat_type"].Text, mate.Ask("user_reload")["club_id"].Int));
        Assert.Equal(1, mate.Ask("club_profile", ("club_id", club))["kicked_recently"].Int);
        mate.Ask("club_join", ("club_id", club));
        Assert.Equal(0, mate.Ask("user_reload")["club_id"].Int);

        owl.Ask("club_leave");
        Assert.Equal("leader", applicant.Ask("user_reload")["club_role"].Text);
        Assert.Equal("club_not_found", owl.Ask("club_profile", ("club_id", 999))["error"].Text);
    }

    [Theory]
    [InlineData("refused")]
    [InlineData("deserted")]
    public void Nobody_waits_for_a_club_that_will_never_answer(string how)
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = false, Clock = () => _test.Now });
        (string, object)[] strict = [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")];
        var (owl, applicant) = (new Guest(world), new Guest(world));
        var club = owl.Ask("club_create", strict)["club_id"].Int;
        applicant.Ask("club_join", ("club_id", club));
        Assert.Equal(1, applicant.Ask("club_list")["clubs"][0]["pending"].Int);
        if (how == "refused")
            owl.Ask("club_reject", ("user_id", applicant.UserId));
        else
        {
            owl.Ask("club_leave");
            _test.Now += TimeSpan.FromDays(31);
            world.Tick();
            Assert.Equal(club, owl.Ask("club_create", strict)["club_id"].Int);
            applicant.Ask("user_reload");
        }
        Assert.Equal(0, applicant.Ask("club_list")["clubs"][0]["pending"].Int);
    }

    [Fact]
    public void Where_a_hundred_wait_for_the_leader_the_oldest_makes_room_after_three_days()
    {
        var (owl, late) = (_test.Guest(), _test.Guest());
        var club = owl.Ask("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")])["club_id"].Int;
        var crowd = Enumerable.Range(0, 100).Select(_ => _test.Guest()).ToList();
        foreach (var guest in crowd)
        {
            Assert.Equal("", Join(guest));
            _test.Now += TimeSpan.FromMinutes(1);
        }
        _test.Now += TimeSpan.FromDays(3) - TimeSpan.FromMinutes(101);
        // Who asks anew keeps his place.
        foreach (var guest in crowd)
        {
            guest.Ask("club_cancel", ("club_id", club));
            Assert.Equal("", Join(guest));
        }
        Assert.Equal("club_not_found", Join(late));
        Assert.Equal([1, 1, 0], Waits(crowd[0], crowd[1], late));
        _test.Now += TimeSpan.FromMinutes(1);
        Assert.Equal("", Join(late));
        Assert.Equal([0, 1, 1], Waits(crowd[0], crowd[1], late));
        Assert.DoesNotContain(owl.Ask("club_chats")["pending"], applicant => applicant["user_id"].Text == crowd[0].UserId);
        _test.Now += TimeSpan.FromMinutes(1);
        Assert.Equal("", Join(crowd[0]));

        string Join(Guest guest) => guest.Ask("club_join", ("club_id", club))["error"].Text;

        IEnumerable<int> Waits(params Guest[] guests) =>
            guests.Select(guest => guest.Ask("club_list")["clubs"].Single(one => one["club_id"].Int == club)["pending"].Int);
    }

    [Fact]
    public void Who_is_in_the_club_hears_at_once_of_another_name_and_another_leader()
    {
        var (owl, mate, former) = (_test.Guest(), _test.Guest(), _test.Guest());
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        former.Ask("club_join", ("club_id", club));
        former.Ask("club_leave");
        owl.Ask("club_edit", [.. Rules.Where(static rule => rule.Item1 != "club_name"), ("club_name", "Larks")]);
        Assert.Equal(("club_changed", club, "Larks"), (News(mate)["response"].Text, News(mate)["club_id"].Int, News(mate)["club_name"].Text));
        owl.Ask("club_chat", ("text", "Hello"));
        owl.Ask("club_leave");
        Assert.Equal(["club_changed", "text", "leave", "club_changed"], Heard(mate).TakeLast(4));
        Assert.DoesNotContain("club_changed", Heard(former));
        // Who leads no more is not told that it worked.
        Assert.Equal("club_not_found", owl.Ask("club_edit", Rules)["error"].Text);
    }

    [Theory]
    [InlineData(true, 7)]
    [InlineData(false, 1)]
    public void Who_was_put_out_is_told_when_he_can_come_back(bool people, int days)
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = people, Clock = () => _test.Now });
        var (owl, mate) = (new Guest(world), new Guest(world));
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        owl.Ask("club_kick", ("user_id", mate.UserId));
        _test.Now += TimeSpan.FromDays(days) - TimeSpan.FromMinutes(1);
        Assert.Equal("club_not_found", mate.Ask("club_join", ("club_id", club))["error"].Text);
        Assert.Equal((1, 60), (mate.Ask("club_profile", ("club_id", club))["kicked_recently"].Int, mate.Ask("club_profile", ("club_id", club))["kicked_wait"].Int));
        _test.Now += TimeSpan.FromMinutes(1);
        Assert.Equal(0, mate.Ask("club_profile", ("club_id", club))["kicked_recently"].Int);
        Assert.Equal(club, mate.Ask("club_join", ("club_id", club))["club_id"].Int);
    }

    [Fact]
    public void The_best_of_the_month_have_profiles_and_clubs_that_agree()
    {
        var guest = _test.Guest();
        guest.Ask("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        var boards = guest.Ask("leaderboards");
        foreach (var board in new[] { "month_world", "month_country", "alltime_world", "alltime_country" })
            Assert.True(boards[board].Count == 100, board);
        Assert.Equal(("2026-12", true), (boards["month"].Text, boards["month_wisdom"].Int > 0));
        foreach (var row in boards["alltime_world"].Take(10))
        {
            var profile = guest.Ask("player_profile", ("user_id", row["user_id"].Text));
            Assert.Equal((row["username"].Text, row["wisdom"].Int), (profile["username"].Text, profile["stats"]["wisdom"].Int));
            if (profile["club_id"].Int is > 0 and var club)
                Assert.Contains(guest.Ask("club_profile", ("club_id", club))["members"], member => member["user_id"].Text == row["user_id"].Text);
        }
    }

    [Fact]
    public void Whoever_comes_to_a_club_that_all_have_left_is_let_in_and_leads_it()
    {
        using var world = new GameWorld(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = false, Clock = () => _test.Now });
        var (founder, guest) = (new Guest(world), new Guest(world));
        var number = founder.Ask("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")])["club_id"].Int;
        founder.Ask("club_leave");
        Assert.Equal(0, guest.Ask("club_list")["clubs"].Count);
        Assert.Equal(number, guest.Ask("club_join", ("club_id", number))["club_id"].Int);
        // His game believes that it has to wait for somebody's word: this is it.
        Assert.Contains(guest.Pushes, push => push.Contains("\"chat_type\":\"join\"") && push.Contains($"\"user_id\":\"{guest.UserId}\""));
        Assert.Equal("leader", guest.Ask("user_reload")["club_role"].Text);
        // With somebody there again, he is asked. When he comes no more, nobody has to wait for him.
        founder.Ask("club_join", ("club_id", number));
        Assert.Equal("none", founder.Ask("user_reload")["club_role"].Text);
        _test.Now += TimeSpan.FromDays(8);
        Assert.Equal("leader", founder.Ask("user_reload")["club_role"].Text);
    }

    [Fact]
    public void A_club_that_many_join_on_its_first_day_never_has_more_members_than_places()
    {
        var owl = _test.Guest();
        var club = owl.Ask("club_create", [.. Rules.Where(static rule => rule.Item1 != "auto_leave"), ("auto_leave", 0)])["club_id"].Int;
        for (var guest = 0; guest < 52; guest++, _test.Now += TimeSpan.FromMinutes(10))
            _test.Guest().Ask("club_join", ("club_id", club));
        for (var day = 0; day < 40; day++, _test.Now += TimeSpan.FromDays(1))
            Assert.InRange(owl.Ask("club_profile", ("club_id", club))["member_count"].Int, 45, 50);
    }

    [Fact]
    public void Who_never_closes_his_game_stays_in_his_club_and_leads_it()
    {
        var (owl, mate) = (_test.Guest(), _test.Guest());
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        for (var hour = 0; hour < 24 * 9; hour++, _test.Now += TimeSpan.FromHours(1))
            _test.World.Tick();
        mate = _test.Guest(@as: mate);
        Assert.Equal("member", mate.Ask("user_reload")["club_role"].Text);
        Assert.Equal("leader", owl.Ask("user_reload")["club_role"].Text);
    }

    /// <param name="on">Days with the server, then some without it, and all that twice. Then only the mate comes.</param>
    [Theory]
    [InlineData(3, 8, true, "leader")]
    [InlineData(3, 8, false, "leader")]
    [InlineData(4, 8, true, "none")]
    [InlineData(4, 0, true, "none")]
    public void Nobody_loses_his_club_for_time_in_which_the_server_did_not_run(int on, int off, bool isRestarted, string role)
    {
        var (owl, mate) = (_test.Guest(), _test.Guest());
        var club = owl.Ask("club_create", Rules)["club_id"].Int;
        mate.Ask("club_join", ("club_id", club));
        owl.Leave();
        for (var time = 0; time < 2; time++)
        {
            for (var half = 0; half < 48 * on; half++, _test.Now += TimeSpan.FromMinutes(30))
                _test.World.Tick();
            _test.Now += TimeSpan.FromDays(off);
            if (isRestarted)
                _test.Restart();
            _test.World.Tick();
            mate = _test.Guest(@as: mate);
            mate.Ask("user_reload");
        }
        Assert.Equal(role, _test.Guest(@as: owl).Ask("user_reload")["club_role"].Text);
    }

    [Theory]
    [InlineData(false, "anyone")]
    [InlineData(true, "anyone")]
    [InlineData(true, "by_request")]
    public void A_club_keeps_company_over_the_years_though_its_members_begin_and_stop(bool own, string joinType)
    {
        var guest = _test.Guest();
        var club = own
            ? guest.Ask("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", joinType)])["club_id"].Int
            : guest.Ask("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone" && club["member_count"].Int > 20)["club_id"].Int;
        if (!own)
            guest.Ask("club_join", ("club_id", club));
        var (start, begun) = (_test.Now, _test.Now.AddDays(60));
        HashSet<string> met = [], heard = [];
        for (; _test.Now < start.AddYears(3); _test.Now += TimeSpan.FromDays(3))
        {
            _test.World.Tick();
            guest.Ask("user_reload");
            var chat = guest.Ask("club_chats");
            heard.UnionWith(chat["chats"].Select(static line => line["chat_type"].Text));
            foreach (var applicant in chat["pending"])
                guest.Ask("club_accept", ("user_id", applicant["user_id"].Text));
            if (_test.Now > begun)
                met.UnionWith(Look());
        }
        Assert.Contains("leave", heard);
        Assert.InRange(met.Count, 1.4 * Look().Count, 3 * Look().Count);

        // Nobody has looked for years: life has gone on, and no flood awaits who comes back.
        _test.Now += TimeSpan.FromDays(1000);
        Assert.InRange(guest.Ask("club_chats")["chats"].Count(static line => line["chat_type"].Text is "join" or "leave"), 0, 4);
        if (joinType == "anyone")
            Assert.Empty(Look().Intersect(met).Skip(met.Count / 3));

        // The clock was wrong, by all these years.
        for (_test.Now = start; _test.Now < start.AddDays(40); _test.Now += TimeSpan.FromDays(2))
            _test.World.Tick();
        if (joinType == "anyone")
            Look();

        List<string> Look()
        {
            var members = guest.Ask("club_profile", ("club_id", club))["members"].Where(static member => member["self"].Int == 0).ToList();
            Assert.InRange(members.Count, 12, 45);
            Assert.Equal(members.Count, members.Select(static member => member["username"].Text.ToUpperInvariant()).Distinct().Count());
            return [.. members.Select(static member => member["user_id"].Text)];
        }
    }

    [Fact]
    public void A_club_that_a_clock_years_ahead_has_emptied_is_full_again_a_week_later()
    {
        var guest = _test.Guest();
        var club = guest.Ask("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone" && club["member_count"].Int > 20)["club_id"].Int;
        guest.Ask("club_join", ("club_id", club));
        var before = Members();
        After(3000);
        Assert.InRange(After(-3000), 1, before / 4);
        Assert.InRange(After(7), before * 3 / 4, before + 1);

        int Members() => guest.Ask("club_profile", ("club_id", club))["members"].Count;
        int After(int days)
        {
            // Clubs are looked after once a minute.
            _test.Now += TimeSpan.FromDays(days) + TimeSpan.FromMinutes(1);
            _test.World.Tick();
            return Members();
        }
    }

    [Fact]
    public void A_clock_that_was_ahead_puts_nobody_out_of_his_club()
    {
        using var test = new TestWorld(atHome: true) { Now = _test.Now };
        var guest = test.Guest(@as: _test.Guest());
        var club = guest.Ask("club_create", Rules)["club_id"].Int;
        guest.Ask("club_chat", ("text", "Hello"));
        test.Now -= TimeSpan.FromMinutes(10);
        test.Restart();
        guest = test.Guest(@as: guest);
        Assert.Equal((club, "leader"), (guest.Ask("user_reload")["club_id"].Int, guest.Ask("user_reload")["club_role"].Text));
        Assert.Contains(guest.Ask("club_chats")["chats"], static line => line["data"]["data"].Text == "Hello");
    }

    /// <summary>A server that runs for two hours each evening, and whose leader has come on the first one only.</summary>
    [Fact]
    public void Friends_help_each_other_every_evening_lead_on_without_the_leader_and_keep_old_talk_from_who_comes_new()
    {
        var (world, friends, club) = (Open(), new List<Guest>(), 0);
        for (var day = 0; day < 9; day++)
        {
            friends = [.. Enumerable.Range(0, 3).Select(i => new Guest(world, friends.ElementAtOrDefault(i)))];
            if (day == 0)
            {
                club = friends[0].Ask("club_create", Rules)["club_id"].Int;
                friends[1].Ask("club_join", ("club_id", club));
            }
            friends[1].Ask("user_reload");
            friends[1].Ask("club_chat", ("text", $"{day}"));
            friends[1].Ask("club_help_request");
            if (day is 0 or 1)
                Assert.False(friends[0].Ask("club_help", ("user_id", friends[1].UserId))["error"].Exists);
            _test.Now += TimeSpan.FromHours(1);
            world.Tick();
            _test.Now += TimeSpan.FromHours(1);
            world.Tick();
            world.Dispose();
            _test.Now += TimeSpan.FromHours(22);
            world = Open();
        }
        var (mate, newcomer) = (new Guest(world, friends[1]), new Guest(world, friends[2]));
        Assert.Equal("leader", mate.Ask("user_reload")["club_role"].Text);
        Assert.Equal(club, newcomer.Ask("club_list")["clubs"].Single()["club_id"].Int);
        newcomer.Ask("club_join", ("club_id", club));
        Assert.Equal(["0", "1", "2", "3", "4", "5", "6", "7", "8"], Texts(mate));
        Assert.Equal(["7", "8"], Texts(newcomer));
        // Who led comes back, and leads again. Two weeks without the server are nobody's absence: whoever comes first doesn't lead for it.
        Assert.Equal("leader", new Guest(world, friends[0]).Ask("user_reload")["club_role"].Text);
        world.Tick();
        world.Dispose();
        _test.Now += TimeSpan.FromDays(14);
        world = Open();
        Assert.Equal("member", new Guest(world, newcomer).Ask("user_reload")["club_role"].Text);
        Assert.Equal("member", new Guest(world, mate).Ask("user_reload")["club_role"].Text);
        world.Dispose();

        GameWorld Open() => new(new() { DataFile = _test.File + "2", Salt = Guest.Salt, People = false, Clock = () => _test.Now });
        static IEnumerable<string> Texts(Guest guest) => guest.Ask("club_chats")["chats"].Where(static line => line["chat_type"].Text == "text")
            .Select(static line => line["data"]["data"].Text);
    }

    [Fact]
    public void Without_simulated_people_those_who_shared_a_club_with_them_play_on()
    {
        var guest = _test.Guest();
        var club = guest.Ask("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int;
        guest.Ask("club_join", ("club_id", club));
        guest.Ask("club_help_request");
        _test.World.Dispose();
        using var world = new GameWorld(new()
        {
            DataFile = _test.File, Salt = Guest.Salt, People = false, Clock = () => _test.Now,
            Report = static error => throw new InvalidOperationException("A request failed", error),
        });
        world.Tick();
        guest = new Guest(world, guest);
        Assert.Equal((club, "leader"), (guest.Ask("user_reload")["club_id"].Int, guest.Ask("user_reload")["club_role"].Text));
        Assert.Equal(1, guest.Ask("club_search", ("club_name", ""))["clubs"].Single()["member_count"].Int);
        foreach (var request in (string[])["club_chats", "club_profile", "club_list", "player_profile", "club_leave"])
            Assert.True(guest.Ask(request, ("club_id", club))["response"].Exists);
        Assert.Equal(0, guest.Ask("user_reload")["club_id"].Int);
    }
}
