using Microsoft.Data.Sqlite;
using Morvane.Base;
using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Tests;

public sealed class ClubTests : IDisposable
{
    private readonly TestWorld _test = new() { Now = new(2026, 12, 22, 18, 0, 0, DateTimeKind.Utc) };

    public void Dispose() => _test.Dispose();

    private static readonly (string, object)[] Rules =
        [("club_name", "Owls"), ("club_description", "By night"), ("club_color", 3), ("club_icon", 7),
            ("wisdom_required", 0), ("join_type", "anyone"), ("auto_leave", 7)];

    /// <summary>Types of the received push messages.</summary>
    private static IEnumerable<string> GetPushTypes(TestClient client) =>
        client.PushMessages.Select(push =>
            JsonData.TryParse(push, out var news) && news["chat_type"].Exists ? news["chat_type"].Text : news["response"].Text);

    private static JsonData GetLastPush(TestClient client) => JsonData.TryParse(client.PushMessages.LastOrDefault(), out var last) ? last : default;

    /// <summary>Lets time pass, with two ticks per minute. Real servers tick every second.</summary>
    private void AdvanceTime(TimeSpan time)
    {
        for (var end = _test.Now + time; _test.Now < end; _test.Now += TimeSpan.FromSeconds(30))
        {
            _test.World.Tick();
            _test.World.Commit();
        }
    }

    [Fact]
    public void Club_members_see_each_others_messages_and_help_at_once()
    {
        var owl = _test.Connect();
        var client = _test.Connect();
        owl.Request("settings_update", ("username", "Ada"));
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        Assert.Equal(club, client.Request("club_list")["clubs"][0]["club_id"].Int);
        Assert.Equal(club, client.Request("club_join", ("club_id", club))["club_id"].Int);
        Assert.Equal(("join", client.UserId), (GetLastPush(owl)["chat_type"].Text, GetLastPush(owl)["user_id"].Text));

        owl.Request("club_chat", ("text", "Hello <b>you</b>\n"));
        Assert.Equal(("club_activity", "text", "Ada", "Hello <b>you</b>", 0),
            (GetLastPush(client)["response"].Text, GetLastPush(client)["chat_type"].Text, GetLastPush(client)["username"].Text,
            GetLastPush(client)["data"]["data"].Text, GetLastPush(client)["self"].Int));
        Assert.Equal(1, GetLastPush(owl)["self"].Int);

        client.Request("club_help_request");
        Assert.Equal("help", GetLastPush(owl)["chat_type"].Text);
        owl.Request("club_help", ("user_id", client.UserId));
        Assert.Equal(("help", 1), (GetLastPush(client)["chat_type"].Text, GetLastPush(client)["data"]["received"].Int));
        Assert.Equal("help_not_found", owl.Request("club_help", ("user_id", client.UserId))["error"].Text);
        Assert.Equal(1, owl.Request("user_reload")["coins"].Int);
        var chats = client.Request("club_chats");
        var request = chats["chats"].Single(line => line["chat_type"].Text == "help" && line["self"].Bool);
        Assert.Equal(1, request["data"]["received"].Int);
        Assert.Equal((2, 2, 14400), (chats["member_count"].Int, chats["online_count"].Int, chats["help_request_wait"].Int));
    }

    [Fact]
    public void Clubs_with_several_real_members_are_listed_before_those_with_a_single_one()
    {
        var club = FoundClub("Honest Tiles", players: 3);
        for (var i = 0; i < 60; i++, _test.Now += TimeSpan.FromSeconds(1))
            FoundClub($"Honest Tiles {i}", _test.Connect());
        var list = _test.Connect().Request("club_list")["clubs"];
        Assert.Equal((club, 20), (list[0]["club_id"].Int, list.Count));
        Assert.InRange(list.Count(static one => one["club_name"].Text.StartsWith("Honest Tiles ", StringComparison.Ordinal)), 1, 5);
        Assert.Equal(club, _test.Connect().Request("club_search", ("club_name", "honest tiles"))["clubs"][0]["club_id"].Int);
    }

    [Fact]
    public void Established_clubs_stay_on_top_of_the_list_despite_many_clubs_by_new_accounts()
    {
        var club = FoundClub("Honest Tiles", players: 3);
        _test.Now += TimeSpan.FromDays(13);
        _test.Connect().Request("club_join", ("club_id", club));
        Assert.NotEqual(club, TopClubAfterFoundingMany("young"));
        _test.Now += TimeSpan.FromDays(1);
        _test.World.Tick();
        Assert.Equal(club, TopClubAfterFoundingMany("old"));

        int TopClubAfterFoundingMany(string name)
        {
            for (var i = 0; i < 20; i++)
                FoundClub($"Crowd beside a {name} club", players: 5);
            var list = _test.Connect().Request("club_list")["clubs"];
            Assert.Equal(20, list.Count);
            return list[0]["club_id"].Int;
        }
    }

    private int FoundClub(string name, int players)
    {
        var club = FoundClub(name, _test.Connect());
        for (var i = 1; i < players; i++)
            _test.Connect().Request("club_join", ("club_id", club));
        return club;
    }

    private static int FoundClub(string name, TestClient founder) =>
        founder.Request("club_create", ("club_name", name), ("join_type", "anyone"), ("auto_leave", 7))["club_id"].Int;

    [Theory]
    [InlineData("Тихая Гавань", "тихая гавань")]
    [InlineData("İzmir Taşları", "izmir taşları")]
    [InlineData("Işık", "ışık")]
    [InlineData("ΦΙΛΟΙ ΤΟΥ ΚΗΠΟΥ", "φίλοι του κήπου")]
    [InlineData("Café Straße", "cafe strasse")]
    [InlineData("Łódź", "lodz")]
    [InlineData("a\uFFFEb", "AB")]
    public void The_club_search_ignores_case_and_accents(string name, string typed)
    {
        var club = FoundClub(name, _test.Connect());
        Assert.Equal(club, _test.Connect().Request("club_search", ("club_name", typed))["clubs"][0]["club_id"].Int);
    }

    [Fact]
    public void The_club_search_also_ignores_accents_in_names_of_simulated_clubs()
    {
        var client = _test.Connect();
        client.Request("settings_update", ("language", "es"));
        var clubs = client.Request("club_list")["clubs"].Select(static club => club["club_name"].Text).ToList();
        var name = clubs.First(static club => TextCleaner.NormalizeForSearch(club) != club.ToUpperInvariant());
        Assert.Equal(name, client.Request("club_search", ("club_name", TextCleaner.NormalizeForSearch(name).ToLowerInvariant()))["clubs"][0]["club_name"].Text);
    }

    [Fact]
    public void A_help_request_accepts_five_helps_and_rejects_further_ones()
    {
        var clients = Enumerable.Range(0, 7).Select(_ => _test.Connect()).ToList();
        var club = clients[0].Request("club_create", Rules)["club_id"].Int;
        foreach (var client in clients[1..])
            client.Request("club_join", ("club_id", club));
        clients[0].Request("club_help_request");
        Assert.Equal(["", "", "", "", "", "help_is_full"],
            clients[1..].Select(client => client.Request("club_help", ("user_id", clients[0].UserId))["error"].Text));
        Assert.Equal([1, 1, 1, 1, 1, 0], clients[1..].Select(client => client.Request("user_reload")["coins"].Int));
    }

    [Fact]
    public void A_help_request_is_accepted_if_the_countdown_in_the_game_ends_a_little_early()
    {
        var client = _test.Connect();
        client.Request("club_create", Rules);
        client.Request("club_help_request");
        _test.Now += TimeSpan.FromHours(4) - TimeSpan.FromSeconds(2);
        client.Request("club_help_request");
        var request = client.Request("club_chats")["chats"].Single(static line => line["chat_type"].Text == "help" && line["self"].Bool);
        Assert.Equal(0, request["time_ago"].Int);
    }

    [Theory]
    [InlineData(18)]
    [InlineData(8)]
    public void New_clubs_get_a_simulated_member_within_minutes_and_have_ten_members_in_two_days(int hour)
    {
        _test.Now = _test.Now.Date.AddHours(hour);
        var owl = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        AdvanceTime(TimeSpan.FromMinutes(2));
        Assert.Equal(["join", "text"], GetPushTypes(owl).Take(2));
        owl.Request("club_chat", ("text", ":)"));
        var before = owl.PushMessages.Count;
        AdvanceTime(TimeSpan.FromMinutes(2));
        Assert.True(owl.PushMessages.Count > before);
        _test.Now += TimeSpan.FromDays(2);
        var profile = owl.Request("club_profile", ("club_id", club));
        Assert.InRange(profile["member_count"].Int, 10, 20);
        Assert.Equal("leader", profile["members"].Single(member => member["self"].Int == 1)["role"].Text);
    }

    [Fact]
    public void New_clubs_have_ten_members_in_two_days_whatever_language_their_founder_speaks()
    {
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var founder = _test.Connect();
            founder.Request("settings_update", ("language", language.GetDescription()));
            var club = founder.Request("club_create", Rules)["club_id"].Int;
            var memberCount = ClubRepository.Find(_test.World, club)!.GetMembers(_test.Now.AddDays(2)).Count();
            Assert.True(memberCount >= 10, $"{language}: {memberCount}");
        }
    }

    [Theory]
    [InlineData("US", "es")]
    [InlineData("NL", "en")]
    [InlineData("IN", "en")]
    public void Clubmates_play_in_the_players_evening_even_if_their_language_is_rare_in_their_country(string countryCode, string languageCode)
    {
        var player = new Player { country = countryCode, settings = PlayerSettings.CreateDefault(languageCode) };
        var home = ClubRepository.GetHomeCountry(player);
        Assert.Equal(LocalizedTexts.ParseLanguage(languageCode), home.Language);
        Assert.InRange(Math.Abs(home.UtcOffsetMinutes - Country.Find(countryCode)!.UtcOffsetMinutes), 0, 120);
    }

    [Fact]
    public void Simulated_leaders_accept_applications_and_simulated_members_answer_help_requests()
    {
        var client = _test.Connect();
        var strict = client.Request("club_search", ("club_name", ""))["clubs"].First(club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20);
        client.Request("club_join", ("club_id", strict["club_id"].Int));
        Assert.Equal(0, client.Request("user_reload")["club_id"].Int);
        Assert.Equal(1, client.Request("club_search", ("club_name", strict["club_name"].Text))["clubs"][0]["pending"].Int);
        AdvanceTime(TimeSpan.FromMinutes(41));
        Assert.Contains(client.PushMessages,
            push => JsonData.TryParse(push, out var news) && news["chat_type"].Text == "join" && news["user_id"].Text == client.UserId);
        Assert.Equal(strict["club_id"].Int, client.Request("user_reload")["club_id"].Int);

        client.Request("club_help_request");
        client.Request("club_help_collect");
        Assert.Equal(0, client.Request("user_reload")["coins"].Int);
        _test.Now += TimeSpan.FromDays(1);
        Assert.Equal(5, client.Request("club_chats")["chats"].Single(line => line["self"].Bool && line["chat_type"].Text == "help")["data"]["received"].Int);
        client.Request("club_help_collect");
        client.Request("club_help_collect");
        Assert.Equal(50, client.Request("user_reload")["coins"].Int);
        Assert.InRange(client.Request("club_chats")["chats"].Count, 5, 60);
    }

    /// <summary>The weekly objective asks experienced players to help clubmates five times.</summary>
    [Fact]
    public void Members_of_large_clubs_who_visit_them_once_a_day_find_at_least_five_help_requests_a_week()
    {
        var client = _test.Connect();
        var club = client.Request("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone" && club["member_count"].Int > 40);
        client.Request("club_join", ("club_id", club["club_id"].Int));
        for (var week = 0; week < 4; week++)
        {
            var requestCount = 0;
            for (var day = 0; day < 7; day++)
            {
                _test.Now += TimeSpan.FromDays(1);
                requestCount += client.Request("club_chats")["chats"].Count(static entry => entry["chat_type"].Text == "help");
            }
            Assert.InRange(requestCount, 5, 60);
        }
    }

    [Fact]
    public void Simulated_clubs_stay_listed_after_a_player_has_applied_cancelled_or_left()
    {
        var client = _test.Connect();
        var before = Clubs(_test.Connect());
        foreach (var (club, i) in before.Select(static (club, i) => (club, i)))
        {
            client.Request("club_join", ("club_id", club.Id));
            if (club.ByRequest)
                Assert.Equal(1, client.Request("club_list")["clubs"][i]["pending"].Int);
            client.Request(club.ByRequest ? "club_cancel" : "club_leave", ("club_id", club.Id));
        }
        Assert.Equal(before, Clubs(client));
        var open = before.First(static club => !club.ByRequest);
        client.Request("club_join", ("club_id", open.Id));
        Assert.DoesNotContain(open, Clubs(client));
        // The player doesn't return.
        _test.Now += TimeSpan.FromDays(11);
        Assert.Contains(open, Clubs(_test.Connect()));

        static List<(int Id, bool ByRequest)> Clubs(TestClient client) =>
            [.. client.Request("club_list")["clubs"].Select(static club => (club["club_id"].Int, club["join_type"].Text == "by_request"))];
    }

    [Fact]
    public void Players_leave_their_club_when_they_join_another_or_delete_their_account()
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        var strict = mate.Request("club_search", ("club_name", ""))["clubs"].First(static club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20)["club_id"].Int;
        mate.Request("club_join", ("club_id", strict));
        Assert.Contains(mate.UserId, Members(club));
        _test.Now += TimeSpan.FromMinutes(41);
        Assert.Equal(strict, mate.Request("user_reload")["club_id"].Int);
        Assert.DoesNotContain(mate.UserId, Members(club));

        // The player continues with another account that was found on the device, which deletes this one.
        mate.Request("recoverable_account_used");
        Assert.DoesNotContain(mate.UserId, Members(strict));

        IEnumerable<string> Members(int club) => owl.Request("club_profile", ("club_id", club))["members"].Select(static member => member["user_id"].Text);
    }

    [Fact]
    public void Players_can_have_ten_club_applications_and_further_ones_replace_the_oldest()
    {
        var client = _test.Connect();
        List<JsonData> ClubsByRequest() => [.. "aeiou".SelectMany(letter => client.Request("club_search", ("club_name", letter))["clubs"])
            .Where(static club => club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0).DistinctBy(static club => club["club_id"].Int)];
        var clubs = ClubsByRequest().Take(12).ToList();
        clubs.ForEach(club => Assert.Equal(club["club_id"].Int, client.Request("club_join", ("club_id", club["club_id"].Int))["club_id"].Int));
        var pending = ClubsByRequest().Where(static club => club["pending"].Int == 1).Select(static club => club["club_id"].Int).ToHashSet();
        Assert.Equal(clubs.Skip(2).Select(static club => club["club_id"].Int).ToHashSet(), pending);
    }

    [Fact]
    public void The_leader_is_notified_once_of_an_application_whose_request_is_repeated()
    {
        var owl = _test.Connect();
        var applicant = _test.Connect();
        var club = owl.Request("club_create", [.. Rules.Where(rule => rule.Item1 != "join_type"), ("join_type", "by_request")])["club_id"].Int;
        for (var times = 0; times < 2; times++)
            Assert.Equal(club, applicant.Request("club_join", ("club_id", club))["club_id"].Int);
        Assert.Single(GetPushTypes(owl), "club_application");
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Simulated_members_only_welcome_new_players_who_have_not_left_again(bool stays)
    {
        var leader = _test.Connect();
        var newcomer = _test.Connect();
        var club = leader.Request("club_create", Rules)["club_id"].Int;
        _test.Now += TimeSpan.FromDays(3);
        newcomer.Request("club_join", ("club_id", club));
        var joinTime = _test.Now;
        _test.Now += TimeSpan.FromSeconds(5);
        if (!stays)
            leader.Request("club_kick", ("user_id", newcomer.UserId));
        _test.Now += TimeSpan.FromMinutes(5);
        var secondsSinceJoining = (_test.Now - joinTime).TotalSeconds;
        var welcomes = Enumerable.Range(1, 4).Select(way => _test.World.LocalizedTexts.GetText("en", $"talk_welcome_{way}")).ToList();
        var isWelcomed = leader.Request("club_chats")["chats"].Any(
            line => welcomes.Contains(line["data"]["data"].Text) && line["time_ago"].Int < secondsSinceJoining);
        Assert.Equal(stays, isWelcomed);
    }

    [Fact]
    public void Simulated_members_thank_players_for_their_help()
    {
        var client = _test.Connect();
        var request = client.Request("club_list")["clubs"].Where(static club => club["join_type"].Text == "anyone").Select(club =>
        {
            client.Request("club_join", ("club_id", club["club_id"].Int));
            return client.Request("club_chats")["chats"].FirstOrDefault(static line => line["chat_type"].Text == "help");
        }).First(static line => line.Exists);
        client.Request("club_help", ("user_id", request["user_id"].Text));
        _test.Now += TimeSpan.FromDays(1);
        var thanks = Enumerable.Range(1, 4).Select(way => _test.World.LocalizedTexts.GetText("en", $"talk_thanks_{way}"));
        Assert.Single(client.Request("club_chats")["chats"],
            line => line["user_id"].Text == request["user_id"].Text && thanks.Contains(line["data"]["data"].Text));
    }

    [Fact]
    public void Comments_on_a_help_request_stay_in_the_chat_when_its_reward_is_collected()
    {
        var client = _test.Connect();
        var club = client.Request("club_list")["clubs"].Where(static club => club["join_type"].Text == "anyone").MaxBy(static club => club["member_count"].Int);
        client.Request("club_join", ("club_id", club["club_id"].Int));
        client.Request("club_help_request");
        _test.Now += TimeSpan.FromDays(1);
        var comments = GetComments();
        Assert.NotEmpty(comments);
        client.Request("club_help_collect");
        Assert.Equal(50, client.Request("user_reload")["coins"].Int);
        Assert.Equal(comments, GetComments());

        List<string> GetComments() => [.. GetHelpGivenMessages(client).Select(static line => line["chat_id"].Text)];
    }

    /// <summary>Chat messages in which simulated members say that they have helped a player.</summary>
    private IEnumerable<JsonData> GetHelpGivenMessages(TestClient client)
    {
        var texts = Enumerable.Range(1, 3).Select(way => _test.World.LocalizedTexts.GetText("en", $"talk_helped_{way}")).ToList();
        return client.Request("club_chats")["chats"].Where(line => texts.Contains(line["data"]["data"].Text));
    }

    [Fact]
    public void Simulated_members_do_not_comment_on_a_help_request_after_its_reward_is_collected()
    {
        var clients = Enumerable.Range(0, 6).Select(_ => _test.Connect()).ToList();
        var club = clients[0].Request("club_create", Rules)["club_id"].Int;
        clients[0].Request("club_help_request");
        foreach (var helper in clients[1..])
        {
            helper.Request("club_join", ("club_id", club));
            helper.Request("club_help", ("user_id", clients[0].UserId));
        }
        clients[0].Request("club_help_collect");
        Assert.Equal(50, clients[0].Request("user_reload")["coins"].Int);
        _test.Now += TimeSpan.FromDays(1);
        Assert.Empty(GetHelpGivenMessages(clients[0]));
    }

    [Fact]
    public void Every_help_request_shown_in_the_club_chat_accepts_help()
    {
        var client = _test.Connect();
        var club = client.Request("club_list")["clubs"].Where(static club => club["join_type"].Text == "anyone").MaxBy(static club => club["member_count"].Int);
        client.Request("club_join", ("club_id", club["club_id"].Int));
        for (var look = 0; look < 200; look++, _test.Now += TimeSpan.FromHours(20))
            foreach (var asks in client.Request("club_chats")["chats"].Where(static line => line["chat_type"].Text == "help")
                .Select(static line => line["user_id"].Text).Distinct())
                Assert.Equal("", client.Request("club_help", ("user_id", asks))["error"].Text);
    }

    [Fact]
    public void Only_the_leader_can_edit_a_club_accept_applications_and_kick_members()
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var stranger = _test.Connect();
        var applicant = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        stranger.Request("club_create", Rules);
        owl.Request("club_edit", [.. Rules.Where(rule => rule.Item1 != "join_type"), ("join_type", "by_request")]);
        applicant.Request("club_join", ("club_id", club));
        Assert.Equal(("club_application", applicant.UserId), (GetLastPush(owl)["response"].Text, GetLastPush(owl)["user_id"].Text));
        Assert.DoesNotContain("club_application", GetPushTypes(mate));
        Assert.Equal(1, owl.Request("user_reload")["new_club_activity"].Int);
        Assert.Empty(mate.Request("club_chats")["pending"]);
        Assert.Equal(applicant.UserId, owl.Request("club_chats")["pending"][0]["user_id"].Text);

        foreach (var other in new[] { mate, stranger, applicant })
        {
            other.Request("club_kick", ("user_id", owl.UserId));
            other.Request("club_accept", ("user_id", applicant.UserId));
            other.Request("club_edit", [("club_name", "Mine")]);
        }
        Assert.Equal(("Owls", 2),
            (owl.Request("club_profile", ("club_id", club))["club_name"].Text, owl.Request("club_profile", ("club_id", club))["member_count"].Int));
        Assert.Equal("request_not_found", owl.Request("club_accept", ("user_id", 5))["error"].Text);

        owl.Request("club_accept", ("user_id", applicant.UserId));
        Assert.Equal(("join", club), (GetLastPush(applicant)["chat_type"].Text, applicant.Request("user_reload")["club_id"].Int));
        owl.Request("club_kick", ("user_id", mate.UserId));
        Assert.Equal(("kick", 0), (GetLastPush(mate)["chat_type"].Text, mate.Request("user_reload")["club_id"].Int));
        Assert.Equal(1, mate.Request("club_profile", ("club_id", club))["kicked_recently"].Int);
        mate.Request("club_join", ("club_id", club));
        Assert.Equal(0, mate.Request("user_reload")["club_id"].Int);

        owl.Request("club_leave");
        Assert.Equal("leader", applicant.Request("user_reload")["club_role"].Text);
        Assert.Equal("club_not_found", owl.Request("club_profile", ("club_id", 999))["error"].Text);
    }

    [Fact]
    public void Club_news_contain_the_current_number_of_online_members()
    {
        var owl = _test.Connect();
        owl.Request("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")]);
        _test.Now += TimeSpan.FromHours(9);
        var applicantIds = owl.Request("club_chats")["pending"].Select(static applicant => applicant["user_id"].Text).ToList();
        var onlineCounts = new HashSet<int>();
        foreach (var request in (string[])["club_accept", "club_kick"])
            foreach (var applicantId in applicantIds)
            {
                owl.Request(request, ("user_id", applicantId));
                var onlineCount = GetLastPush(owl)["online_count"].Int;
                Assert.Equal(owl.Request("club_chats")["online_count"].Int, onlineCount);
                onlineCounts.Add(onlineCount);
            }
        // The leader and some of the applicants were online, but not all of them.
        Assert.InRange(onlineCounts.Max(), 2, applicantIds.Count);
    }

    [Theory]
    [InlineData("refused")]
    [InlineData("deserted")]
    public void Club_applications_end_when_they_are_rejected_or_the_club_is_deleted(string how)
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        (string, object)[] strict = [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")];
        var owl = new TestClient(world);
        var applicant = new TestClient(world);
        var club = owl.Request("club_create", strict)["club_id"].Int;
        applicant.Request("club_join", ("club_id", club));
        Assert.Equal(1, applicant.Request("club_list")["clubs"][0]["pending"].Int);
        if (how == "refused")
            owl.Request("club_reject", ("user_id", applicant.UserId));
        else
        {
            owl.Request("club_leave");
            _test.Now += TimeSpan.FromDays(31);
            world.Tick();
            Assert.Equal(club, owl.Request("club_create", strict)["club_id"].Int);
            applicant.Request("user_reload");
        }
        Assert.Equal(0, applicant.Request("club_list")["clubs"][0]["pending"].Int);
    }

    [Fact]
    public void The_oldest_of_a_hundred_club_applications_can_be_replaced_after_three_days()
    {
        var owl = _test.Connect();
        var late = _test.Connect();
        var club = owl.Request("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")])["club_id"].Int;
        var crowd = Enumerable.Range(0, 100).Select(_ => _test.Connect()).ToList();
        foreach (var client in crowd)
        {
            Assert.Equal("", Join(client));
            _test.Now += TimeSpan.FromMinutes(1);
        }
        _test.Now += TimeSpan.FromDays(3) - TimeSpan.FromMinutes(101);
        // Players who withdraw their application and apply again keep their place in the queue.
        foreach (var client in crowd)
        {
            client.Request("club_cancel", ("club_id", club));
            Assert.Equal("", Join(client));
        }
        Assert.Equal("club_not_found", Join(late));
        Assert.Equal([1, 1, 0], Pending(crowd[0], crowd[1], late));
        _test.Now += TimeSpan.FromMinutes(1);
        Assert.Equal("", Join(late));
        Assert.Equal([0, 1, 1], Pending(crowd[0], crowd[1], late));
        Assert.DoesNotContain(owl.Request("club_chats")["pending"], applicant => applicant["user_id"].Text == crowd[0].UserId);
        _test.Now += TimeSpan.FromMinutes(1);
        Assert.Equal("", Join(crowd[0]));

        string Join(TestClient client) => client.Request("club_join", ("club_id", club))["error"].Text;

        IEnumerable<int> Pending(params TestClient[] clients) =>
            clients.Select(client => client.Request("club_list")["clubs"].Single(one => one["club_id"].Int == club)["pending"].Int);
    }

    [Fact]
    public void Club_members_are_notified_at_once_of_a_new_name_and_a_new_leader()
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var former = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        former.Request("club_join", ("club_id", club));
        former.Request("club_leave");
        owl.Request("club_edit", [.. Rules.Where(static rule => rule.Item1 != "club_name"), ("club_name", "Larks")]);
        Assert.Equal(("club_changed", club, "Larks"),
            (GetLastPush(mate)["response"].Text, GetLastPush(mate)["club_id"].Int, GetLastPush(mate)["club_name"].Text));
        owl.Request("club_chat", ("text", "Hello"));
        owl.Request("club_leave");
        Assert.Equal(["club_changed", "text", "leave", "club_changed"], GetPushTypes(mate).TakeLast(4));
        Assert.DoesNotContain("club_changed", GetPushTypes(former));
        // A former leader gets an error instead of a confirmation.
        Assert.Equal("club_not_found", owl.Request("club_edit", Rules)["error"].Text);
    }

    [Theory]
    [InlineData(true, 7)]
    [InlineData(false, 1)]
    public void Kicked_players_are_told_when_they_can_rejoin_the_club(bool people, int days)
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = people, Clock = () => _test.Now });
        var owl = new TestClient(world);
        var mate = new TestClient(world);
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        owl.Request("club_kick", ("user_id", mate.UserId));
        _test.Now += TimeSpan.FromDays(days) - TimeSpan.FromMinutes(1);
        Assert.Equal("club_not_found", mate.Request("club_join", ("club_id", club))["error"].Text);
        Assert.Equal((1, 60), (mate.Request("club_profile", ("club_id", club))["kicked_recently"].Int,
            mate.Request("club_profile", ("club_id", club))["kicked_wait"].Int));
        _test.Now += TimeSpan.FromMinutes(1);
        Assert.Equal(0, mate.Request("club_profile", ("club_id", club))["kicked_recently"].Int);
        Assert.Equal(club, mate.Request("club_join", ("club_id", club))["club_id"].Int);
    }

    [Fact]
    public void Leaderboards_profiles_and_clubs_show_the_same_data_about_a_player()
    {
        var client = _test.Connect();
        client.Request("level_complete", ("type", "normal"), ("level", 1), ("stars", 3));
        var boards = client.Request("leaderboards");
        foreach (var board in new[] { "month_world", "month_country", "alltime_world", "alltime_country" })
            Assert.True(boards[board].Count == 100, board);
        Assert.Equal(("2026-12", true), (boards["month"].Text, boards["month_wisdom"].Int > 0));
        foreach (var row in boards["alltime_world"].Take(10))
        {
            var profile = client.Request("player_profile", ("user_id", row["user_id"].Text));
            Assert.Equal((row["username"].Text, row["wisdom"].Int), (profile["username"].Text, profile["stats"]["wisdom"].Int));
            if (profile["club_id"].Int is > 0 and var club)
                Assert.Contains(client.Request("club_profile", ("club_id", club))["members"],
                    member => member["user_id"].Text == row["user_id"].Text);
        }
    }

    [Fact]
    public void Players_can_join_an_empty_club_without_approval_and_become_its_leader()
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        var founder = new TestClient(world);
        var client = new TestClient(world);
        var number = founder.Request("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")])["club_id"].Int;
        founder.Request("club_leave");
        Assert.Equal(0, client.Request("club_list")["clubs"].Count);
        // The join type tells the game that the player doesn't have to wait for an approval.
        Assert.Equal("anyone", client.Request("club_join", ("club_id", number))["join_type"].Text);
        Assert.Equal("leader", client.Request("user_reload")["club_role"].Text);
        // Now that the club has a leader, others have to apply. If the leader stays away, they are accepted without an answer.
        founder.Request("club_join", ("club_id", number));
        Assert.Equal("none", founder.Request("user_reload")["club_role"].Text);
        _test.Now += TimeSpan.FromDays(8);
        Assert.Equal("leader", founder.Request("user_reload")["club_role"].Text);
    }

    [Theory]
    [InlineData("club_accept")]
    [InlineData("club_reject")]
    public void Players_only_end_up_in_a_club_without_members_if_their_later_application_is_rejected(string answer)
    {
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        (string, object)[] strict = [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", "by_request")];
        var owl = new TestClient(world);
        var fox = new TestClient(world);
        var applicant = new TestClient(world);
        var emptyClub = owl.Request("club_create", strict)["club_id"].Int;
        var foxClub = fox.Request("club_create", strict)["club_id"].Int;
        applicant.Request("club_join", ("club_id", emptyClub));
        owl.Request("club_leave");
        applicant.Request("club_join", ("club_id", foxClub));
        Assert.Equal(0, applicant.Request("user_reload")["club_id"].Int);
        fox.Request(answer, ("user_id", applicant.UserId));
        Assert.Equal(answer == "club_accept" ? foxClub : emptyClub, applicant.Request("user_reload")["club_id"].Int);
    }

    [Fact]
    public void A_club_joined_by_many_players_on_its_first_day_never_exceeds_its_maximum_size()
    {
        var owl = _test.Connect();
        var club = owl.Request("club_create", [.. Rules.Where(static rule => rule.Item1 != "auto_leave"), ("auto_leave", 0)])["club_id"].Int;
        for (var client = 0; client < 52; client++, _test.Now += TimeSpan.FromMinutes(10))
            _test.Connect().Request("club_join", ("club_id", club));
        for (var day = 0; day < 40; day++, _test.Now += TimeSpan.FromDays(1))
            Assert.InRange(owl.Request("club_profile", ("club_id", club))["member_count"].Int, 45, 50);
    }

    [Fact]
    public void Club_members_who_never_close_the_game_do_not_count_as_absent()
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        for (var hour = 0; hour < 24 * 9; hour++, _test.Now += TimeSpan.FromHours(1))
            _test.World.Tick();
        mate = _test.Connect(@as: mate);
        Assert.Equal("member", mate.Request("user_reload")["club_role"].Text);
        Assert.Equal("leader", owl.Request("user_reload")["club_role"].Text);
    }

    /// <summary>The leader returns after seven and a half days. Another member is always online, so the club removes absent members at once.</summary>
    [Fact]
    public void Club_members_who_play_once_a_week_do_not_count_as_absent()
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        owl.Disconnect();
        for (var hour = 0; hour < 24 * 7 + 12; hour++, _test.Now += TimeSpan.FromHours(1))
            _test.World.Tick();
        Assert.Equal("leader", _test.Connect(@as: owl).Request("user_reload")["club_role"].Text);
    }

    /// <summary>
    /// A simulated leader accepts the player on the first day, but they only become a member when they return. Another member is always online, so the
    /// club removes absent members at once.
    /// </summary>
    [Fact]
    public void Players_who_return_long_after_a_club_has_accepted_them_do_not_count_as_absent()
    {
        var mate = _test.Connect();
        var newcomer = _test.Connect();
        var club = mate.Request("club_search", ("club_name", ""))["clubs"]
            .Where(static club => club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0).Select(static club => club["club_id"].Int)
            .First(id => mate.Request("club_profile", ("club_id", id))["auto_leave"].Int == 7);
        mate.Request("club_join", ("club_id", club));
        newcomer.Request("club_join", ("club_id", club));
        foreach (var daysAway in new[] { 10, 1 })
        {
            newcomer.Disconnect();
            for (var hour = 0; hour < 24 * daysAway; hour++, _test.Now += TimeSpan.FromHours(1))
                _test.World.Tick();
            newcomer = _test.Connect(@as: newcomer);
            Assert.Equal((daysAway, club), (daysAway, newcomer.Request("user_reload")["club_id"].Int));
        }
    }

    /// <param name="on">Days for which the server runs, before it is off for some days. This happens twice.</param>
    /// <param name="role">Role of the leader, who was away all the time. Another member has logged in after each downtime.</param>
    [Theory]
    [InlineData(3, 8, true, "leader")]
    [InlineData(3, 8, false, "leader")]
    [InlineData(5, 8, true, "none")]
    [InlineData(5, 0, true, "none")]
    public void Downtime_of_the_server_does_not_count_as_absence_of_the_club_leader(int on, int off, bool isRestarted, string role)
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var club = owl.Request("club_create", Rules)["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        owl.Disconnect();
        for (var time = 0; time < 2; time++)
        {
            for (var half = 0; half < 48 * on; half++, _test.Now += TimeSpan.FromMinutes(30))
                _test.World.Tick();
            _test.Now += TimeSpan.FromDays(off);
            if (isRestarted)
                _test.Restart();
            _test.World.Tick();
            mate = _test.Connect(@as: mate);
            mate.Request("user_reload");
        }
        Assert.Equal(role, _test.Connect(@as: owl).Request("user_reload")["club_role"].Text);
    }

    [Theory]
    [InlineData(false, "anyone")]
    [InlineData(true, "anyone")]
    [InlineData(true, "by_request")]
    public void Clubs_keep_enough_members_over_the_years_by_replacing_simulated_ones_who_stop(bool own, string joinType)
    {
        var client = _test.Connect();
        var club = own
            ? client.Request("club_create", [.. Rules.Where(static rule => rule.Item1 != "join_type"), ("join_type", joinType)])["club_id"].Int
            : client.Request("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone" && club["member_count"].Int > 20)["club_id"].Int;
        if (!own)
            client.Request("club_join", ("club_id", club));
        var start = _test.Now;
        var begun = _test.Now.AddDays(60);
        HashSet<string> met = [], entries = [];
        for (; _test.Now < start.AddYears(3); _test.Now += TimeSpan.FromDays(3))
        {
            _test.World.Tick();
            client.Request("user_reload");
            var chat = client.Request("club_chats");
            entries.UnionWith(chat["chats"].Select(static line => line["chat_type"].Text));
            foreach (var applicant in chat["pending"])
                client.Request("club_accept", ("user_id", applicant["user_id"].Text));
            if (_test.Now > begun)
                met.UnionWith(CheckMembers());
        }
        Assert.Contains("leave", entries);
        Assert.InRange(met.Count, 1.4 * CheckMembers().Count, 3 * CheckMembers().Count);

        // After years without any visit, other members have come, but the chat isn't flooded with news about them.
        _test.Now += TimeSpan.FromDays(1000);
        Assert.InRange(client.Request("club_chats")["chats"].Count(static line => line["chat_type"].Text is "join" or "leave"), 0, 4);
        if (joinType == "anyone")
            Assert.Empty(CheckMembers().Intersect(met).Skip(met.Count / 3));

        // The clock was wrong by all these years, and is corrected.
        for (_test.Now = start; _test.Now < start.AddDays(40); _test.Now += TimeSpan.FromDays(2))
            _test.World.Tick();
        if (joinType == "anyone")
            CheckMembers();

        List<string> CheckMembers()
        {
            var members = client.Request("club_profile", ("club_id", club))["members"].Where(static member => member["self"].Int == 0).ToList();
            Assert.InRange(members.Count, 12, 45);
            Assert.Equal(members.Count, members.Select(static member => member["username"].Text.ToUpperInvariant()).Distinct().Count());
            return [.. members.Select(static member => member["user_id"].Text)];
        }
    }

    [Fact]
    public void A_club_that_emptied_while_the_clock_was_years_ahead_is_full_again_a_week_after_the_correction()
    {
        var client = _test.Connect();
        var club = client.Request("club_list")["clubs"]
            .First(static club => club["join_type"].Text == "anyone" && club["member_count"].Int > 20)["club_id"].Int;
        client.Request("club_join", ("club_id", club));
        var before = Members();
        MembersAfter(3000);
        Assert.InRange(MembersAfter(-3000), 1, before / 4);
        Assert.InRange(MembersAfter(7), before * 3 / 4, before + 1);

        int Members() => client.Request("club_profile", ("club_id", club))["members"].Count;
        int MembersAfter(int days)
        {
            // Clubs are updated once a minute.
            _test.Now += TimeSpan.FromDays(days) + TimeSpan.FromMinutes(1);
            _test.World.Tick();
            return Members();
        }
    }

    [Fact]
    public void A_clock_that_was_ahead_does_not_remove_players_from_their_club()
    {
        using var test = new TestWorld(isBuiltInServer: true) { Now = _test.Now };
        var client = test.Connect(@as: _test.Connect());
        var club = client.Request("club_create", Rules)["club_id"].Int;
        client.Request("club_chat", ("text", "Hello"));
        test.Now -= TimeSpan.FromMinutes(10);
        test.Restart();
        client = test.Connect(@as: client);
        Assert.Equal((club, "leader"), (client.Request("user_reload")["club_id"].Int, client.Request("user_reload")["club_role"].Text));
        Assert.Contains(client.Request("club_chats")["chats"], static line => line["data"]["data"].Text == "Hello");
    }

    /// <summary>While the game is open, the computer is suspended for longer than the club tolerates absence. Later, the game is restarted.</summary>
    [Fact]
    public void Players_still_lead_their_club_on_the_built_in_server_after_the_computer_was_suspended()
    {
        using var test = new TestWorld(isBuiltInServer: true) { Now = _test.Now };
        var client = test.Connect();
        client.Request("club_create", Rules);
        test.World.Tick();
        test.Now += TimeSpan.FromDays(10);
        test.World.Tick();
        Assert.Equal("leader", client.Request("user_reload")["club_role"].Text);
        test.Now += TimeSpan.FromMinutes(40);
        test.Restart();
        Assert.Equal("leader", test.Connect(@as: client).Request("user_reload")["club_role"].Text);
    }

    [Fact]
    public void An_absent_leader_is_replaced_after_a_month_but_stays_a_member_if_the_club_never_removes_anybody()
    {
        var owl = _test.Connect();
        var mate = _test.Connect();
        var club = owl.Request("club_create", [.. Rules.Where(static rule => rule.Item1 != "auto_leave"), ("auto_leave", 0)])["club_id"].Int;
        mate.Request("club_join", ("club_id", club));
        owl.Disconnect();
        for (var day = 1; day <= 40; day++, _test.Now += TimeSpan.FromDays(1))
            Assert.Equal((day, day <= 30 ? "member" : "leader"), (day, mate.Request("user_reload")["club_role"].Text));
        Assert.Equal("leader", _test.Connect(@as: owl).Request("user_reload")["club_role"].Text);
        Assert.Equal("member", mate.Request("user_reload")["club_role"].Text);
    }

    [Theory]
    [InlineData(6, true)]
    [InlineData(8, false)]
    public void Former_members_can_read_earlier_messages_if_they_return_within_a_week(int daysAway, bool canRead)
    {
        // Without simulated players, messages are kept for a month.
        using var world = new GameWorld(
            new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        var leader = new TestClient(world, null);
        var member = new TestClient(world, null);
        var club = leader.Request("club_create", Rules)["club_id"].Int;
        member.Request("club_join", ("club_id", club));
        leader.Request("club_chat", ("text", "Good morning"));
        member.Request("club_leave");
        _test.Now += TimeSpan.FromDays(daysAway);
        member.Request("club_join", ("club_id", club));
        Assert.Equal(canRead, member.Request("club_chats")["chats"].Any(static line => line["data"]["data"].Text == "Good morning"));
    }

    /// <summary>The server runs for two hours each evening. After the second evening, the leader does nothing in the club.</summary>
    [Fact]
    public void Clubs_of_friends_replace_an_absent_leader_and_hide_old_messages_from_newcomers()
    {
        var world = Open();
        var friends = new List<TestClient>();
        var club = 0;
        for (var day = 0; day < 9; day++)
        {
            friends = [.. Enumerable.Range(0, 3).Select(i => new TestClient(world, friends.ElementAtOrDefault(i)))];
            if (day == 0)
            {
                club = friends[0].Request("club_create", Rules)["club_id"].Int;
                friends[1].Request("club_join", ("club_id", club));
            }
            friends[1].Request("user_reload");
            friends[1].Request("club_chat", ("text", $"{day}"));
            friends[1].Request("club_help_request");
            if (day is 0 or 1)
                Assert.False(friends[0].Request("club_help", ("user_id", friends[1].UserId))["error"].Exists);
            _test.Now += TimeSpan.FromHours(1);
            world.Tick();
            _test.Now += TimeSpan.FromHours(1);
            world.Tick();
            world.Dispose();
            _test.Now += TimeSpan.FromHours(22);
            world = Open();
        }
        var mate = new TestClient(world, friends[1]);
        var newcomer = new TestClient(world, friends[2]);
        Assert.Equal("leader", mate.Request("user_reload")["club_role"].Text);
        Assert.Equal(club, newcomer.Request("club_list")["clubs"].Single()["club_id"].Int);
        newcomer.Request("club_join", ("club_id", club));
        Assert.Equal(["0", "1", "2", "3", "4", "5", "6", "7", "8"], Texts(mate));
        Assert.Equal(["7", "8"], Texts(newcomer));
        // The leader returns, and leads again. Two weeks of downtime don't count as absence, so the first member who returns doesn't take over.
        Assert.Equal("leader", new TestClient(world, friends[0]).Request("user_reload")["club_role"].Text);
        world.Tick();
        world.Dispose();
        _test.Now += TimeSpan.FromDays(14);
        world = Open();
        Assert.Equal("member", new TestClient(world, newcomer).Request("user_reload")["club_role"].Text);
        Assert.Equal("member", new TestClient(world, mate).Request("user_reload")["club_role"].Text);
        world.Dispose();

        GameWorld Open() => new(new() { DataFile = _test.File + "2", SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now });
        static IEnumerable<string> Texts(TestClient client) => client.Request("club_chats")["chats"]
            .Where(static line => line["chat_type"].Text == "text").Select(static line => line["data"]["data"].Text);
    }

    [Fact]
    public void Clubs_with_simulated_members_still_work_after_simulated_players_are_switched_off()
    {
        var client = _test.Connect();
        var club = client.Request("club_list")["clubs"].First(static club => club["join_type"].Text == "anyone")["club_id"].Int;
        client.Request("club_join", ("club_id", club));
        client.Request("club_help_request");
        _test.World.Dispose();
        using var world = new GameWorld(new()
        {
            DataFile = _test.File, SignatureSalt = TestClient.Salt, HasSimulatedPlayers = false, Clock = () => _test.Now,
            ReportError = static error => throw new InvalidOperationException("A request failed", error),
        });
        world.Tick();
        client = new TestClient(world, client);
        Assert.Equal((club, "leader"), (client.Request("user_reload")["club_id"].Int, client.Request("user_reload")["club_role"].Text));
        Assert.Equal(1, client.Request("club_search", ("club_name", ""))["clubs"].Single()["member_count"].Int);
        foreach (var request in (string[])["club_chats", "club_profile", "club_list", "player_profile", "club_leave"])
            Assert.True(client.Request(request, ("club_id", club))["response"].Exists);
        Assert.Equal(0, client.Request("user_reload")["club_id"].Int);
    }

    /// <summary>The data of a single club may cause an error each time it is loaded, e.g. after an update of the server.</summary>
    [Fact]
    public void A_damaged_club_stops_neither_the_chats_nor_the_growth_of_other_clubs()
    {
        using var world = new GameWorld(new() { DataFile = $"{_test.File}2", SignatureSalt = TestClient.Salt, Clock = () => _test.Now });
        var clients = Enumerable.Range(0, 2).Select(_ => new TestClient(world)).ToList();
        var clubs = clients.ConvertAll(client => client.Request("club_create", Rules)["club_id"].Int);
        DamageClub(clubs[0]);
        for (var end = _test.Now.AddHours(12); _test.Now < end; _test.Now += TimeSpan.FromSeconds(30))
        {
            world.Tick();
            world.Commit();
        }
        Assert.InRange(GetPushTypes(clients[1]).Count(type => type == "join"), 3, ClubChoices.MaxMembers);
        Assert.InRange(world.Database.Clubs.FindSummary(clubs[1])!.MemberCount, 3, ClubChoices.MaxMembers);
    }

    /// <summary>Otherwise, the game would repeat the request for ever, and the server would never get the player's later requests.</summary>
    [Fact]
    public void A_request_that_always_fails_gets_a_response_the_third_time()
    {
        using var world = new GameWorld(new() { DataFile = $"{_test.File}2", SignatureSalt = TestClient.Salt, Clock = () => _test.Now });
        var client = new TestClient(world);
        DamageClub(client.Request("club_create", Rules)["club_id"].Int);
        client.Request("club_chat", ("text", "Hello"));
        var message = client.LastSent;
        Assert.True(client.IsDisconnected);
        Assert.False(new TestClient(world, client).Send(message).Exists);
        Assert.True(new TestClient(world, client).Send(message).Exists);
    }

    private void DamageClub(int club)
    {
        using var file = new SqliteConnection($"Data Source={_test.File}2;Pooling=false");
        file.Open();
        using var command = file.CreateCommand();
        command.CommandText = $"update club set state = 'is damaged', fresh = '' where id = {club}";
        command.ExecuteNonQuery();
    }

    [Fact]
    public void Players_join_the_club_that_has_accepted_them_once_a_locked_data_file_is_writable_again()
    {
        using var world = new GameWorld(new() { DataFile = $"{_test.File}2", SignatureSalt = TestClient.Salt, Clock = () => _test.Now });
        var client = new TestClient(world);
        var club = client.Request("club_list")["clubs"].First(static club =>
            club["join_type"].Text == "by_request" && club["wisdom_required"].Int == 0 && club["member_count"].Int > 20)["club_id"].Int;
        client.Request("club_join", ("club_id", club));
        world.Tick();
        world.Commit();
        using (var file = new SqliteConnection($"Data Source={_test.File}2;Pooling=false"))
        {
            file.Open();
            using var command = file.CreateCommand();
            command.CommandText = "begin immediate";
            command.ExecuteNonQuery();
            _test.Now += TimeSpan.FromMinutes(45);
            world.Tick();
        }
        _test.Now += TimeSpan.FromSeconds(1);
        world.Tick();
        world.Commit();
        Assert.Contains("join", GetPushTypes(client));
    }
}
