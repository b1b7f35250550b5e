using Morvane.Base;
using Morvane.Game.Tests.Events;
using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game.Tests.Dashboard;

/// <summary>Tests what the player finds on the dashboard: side buttons, gifts, announcements and offers.</summary>
public class DashboardTests
{
    private static Pilot StartWithLevel(int level)
    {
        var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        Progress.LastAvailableLevel = level;
        return pilot;
    }

    [Theory]
    [InlineData(3, false, dashboard, "")]
    [InlineData(4, false, dashboard, "DailyGift")]
    [InlineData(24, false, dashboard, "PiggyBank DailyGift")]
    [InlineData(24, false, game_result_final, "PiggyBank")]
    [InlineData(24, true, game_result_final, "PiggyBank DailyGift")]
    [InlineData(24, true, settings, "")]
    public void The_right_column_shows_gift_and_piggy_bank_when_they_are_due(int level, bool tutorialSeen, E_CurrentGameState state, string buttons)
    {
        using var pilot = StartWithLevel(level);
        if (tutorialSeen)
            TutorialSO.MarkSeen(TutorialSO.DailyGift);
        TestGame.GoTo(state);
        pilot.Wait(1.5f);
        string[] all = ["HolidayGift", "PiggyBank", "DailyGift", "BoltsForAd", "CoinsForAd"];
        Assert.Equal(buttons, string.Join(" ", all.Where(name => pilot.Screen.Find(name) is not null)));
    }

    [Fact]
    public void The_daily_gift_button_appears_in_step_with_the_piggy_bank()
    {
        using var pilot = StartWithLevel(24);
        var column = SidebarsManager.Instance!.sidebarMiddleRightController;
        TestGame.GoTo(dashboard);
        for (var frame = 0; frame < 60; frame++)
        {
            pilot.RunFrame();
            Assert.Equal(column.Button<PiggyBankButtonController>().Rect.LocalScale, column.Button<DailyRewardButtonController>().Rect.LocalScale);
        }
        Assert.NotNull(pilot.Screen.Find("DailyGift"));
    }

    /// <summary>The column is often updated several times in a row, e.g. while ads are loading.</summary>
    [Fact]
    public void Side_buttons_do_not_jump_when_the_column_is_updated_during_their_animations()
    {
        using var pilot = StartWithLevel(4);
        // No tutorial may postpone the updates.
        TutorialSO.MarkSeen(TutorialSO.DailyGift);
        TutorialSO.MarkSeen(TutorialSO.PiggyBank);
        TestGame.GoTo(dashboard);
        pilot.Wait(1.5f);
        var column = SidebarsManager.Instance!.sidebarMiddleRightController;
        var gift = column.Button<DailyRewardButtonController>().Rect;
        var y = gift.AnchoredPosition.Y;
        var size = gift.LocalScale.X;
        // The piggy bank appears above the gift, which moves down.
        Progress.LastAvailableLevel = 24;
        for (var frame = 0; frame < 60; frame++)
        {
            if (frame % 6 == 0)
                column.ButtonControllersDisplayedListChanged();
            pilot.RunFrame();
            Assert.InRange(gift.LocalScale.X, size - 0.4f, size + 0.4f);
            if (gift.AnchoredPosition.Y != y)
                Assert.InRange(size, 0, 0.1f);
            size = gift.LocalScale.X;
            y = gift.AnchoredPosition.Y;
        }
        Assert.Equal((1, SideColumn.GetButtonY(1, 2)), (size, y));
    }

    [Fact]
    public void The_holiday_gift_grows_when_it_appears()
    {
        using var pilot = StartWithLevel(24);
        var gift = SidebarsManager.Instance!.sidebarMiddleRightController.Button<HolidayGiftButtonController>();
        gift.ShowButton(true);
        pilot.RunFrame();
        Assert.InRange(gift.Rect.LocalScale.X, 0, 0.5f);
        pilot.Wait(0.5f);
        Assert.Equal(1, gift.Rect.LocalScale.X);
    }

    [Fact]
    public void Gifts_pulse_after_they_have_appeared()
    {
        using var pilot = StartWithLevel(24);
        var column = SidebarsManager.Instance!.sidebarMiddleRightController;
        foreach (var gift in (DashboardButtonController[])[column.Button<HolidayGiftButtonController>(), column.Button<DailyRewardButtonController>()])
        {
            gift.ShowButton(true);
            pilot.Wait(1);
            var maxSize = 0f;
            for (var frame = 0; frame < 8 * 60; frame++, pilot.RunFrame())
                maxSize = MathF.Max(maxSize, gift.Rect.LocalScale.X);
            Assert.Equal(1.1f, maxSize, 0.01f);
        }
    }

    [Fact]
    public void A_side_button_that_is_hidden_twice_does_not_disappear_at_once()
    {
        using var pilot = StartWithLevel(24);
        var gift = SidebarsManager.Instance!.sidebarMiddleRightController.Button<DailyRewardButtonController>();
        gift.ShowButton(true);
        pilot.Wait(0.5f);
        gift.ShowButton(false);
        pilot.RunFrame();
        gift.ShowButton(false);
        Assert.True(gift.Object.Active);
        pilot.Wait(0.5f);
        Assert.False(gift.Object.Active);
    }

    [Fact]
    public void A_deactivated_holiday_gift_appears_in_its_new_place()
    {
        using var pilot = StartWithLevel(24);
        var gift = SidebarsManager.Instance!.sidebarMiddleRightController.Button<HolidayGiftButtonController>();
        gift.ShowButton(true, yPos: 100);
        pilot.Wait(0.5f);
        gift.Object.Active = false;
        gift.ShowButton(true, yPos: 200);
        Assert.Equal(200, gift.Rect.AnchoredPosition.Y);
    }

    [Fact]
    public void The_play_button_is_animated_in_after_a_level()
    {
        using var pilot = StartWithLevel(24);
        foreach (var state in (E_CurrentGameState[])[dashboard, game])
        {
            TestGame.GoTo(state);
            pilot.Wait(1.5f);
        }
        TestGame.GoTo(dashboard);
        var sizes = Enumerable.Range(0, 90).Select(_ =>
        {
            pilot.RunFrame();
            return pilot.Screen.Find("PlayButton")?.LocalScale.X ?? 0;
        }).ToList();
        Assert.InRange(sizes.First(static size => size > 0), 0, 0.5f);
        Assert.Equal(1, sizes[^1]);
    }

    [Fact]
    public void The_zen_event_appears_on_the_dashboard_as_soon_as_its_level_is_reached()
    {
        using var pilot = Veterans.Start(79, "2026-12-22 12:00");
        Assert.Null(pilot.Screen.Find("zenEvent"));
        pilot.WinLevel();
        pilot.GoHome();
        Assert.NotNull(pilot.Screen.Find("zenEvent"));
    }

    [Fact]
    public void The_result_of_a_daily_challenge_does_not_reappear_when_the_calendar_closes()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("clock 2026-06-12 10:00", "reach 30", "daily 2026-06-12", "wait for playing 9", "win", "wait for game_result_final 20", "wait 1",
            "tap ProceedButton", "wait 4", "tap BackButton");
        Assert.Equal(dashboard, GameManager.CurrentGameState);
        for (var frame = 0; frame < 10; frame++)
        {
            Assert.Null(pilot.Screen.Find("DailyChallengeResult"));
            pilot.RunFrame();
        }
    }

    [Theory]
    [InlineData("ObjectivesButton", "ObjectiveCellview")]
    [InlineData("ChaptersButton", "ChapterCellview")]
    [InlineData("Coins", "Buy")]
    public void The_content_of_a_page_stays_visible_until_the_page_has_closed(string button, string content)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "restart", "home", $"tap {button}", $"wait for {content} 3", "wait 1", "tap BackButton", "wait 0.1", $"wait for {content} 0",
            "wait 0.3");
        Assert.Null(pilot.Screen.Find(content));
    }

    [Fact]
    public void A_tap_on_the_label_of_a_side_button_presses_the_button()
    {
        using var pilot = StartWithLevel(4);
        TutorialSO.MarkSeen(TutorialSO.DailyGift);
        GameManager.Instance.MoveToGameState(dashboard);
        pilot.Execute("wait 1.5", "tap FREE", "wait 0.5");
        Assert.Equal(E_ScreenName.DailyReward, ScreensManager.Instance!.currentScreenName);
    }

    [Fact]
    public void Daily_gifts_only_sparkle_after_they_have_appeared_also_on_the_second_visit()
    {
        using var pilot = TestGame.StartOnDashboard();
        for (var visit = 0; visit < 2; visit++)
        {
            pilot.Execute("open DailyReward", "wait 0.5");
            var effects = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<Particles>();
            Assert.DoesNotContain(effects, static effect => effect.Count > 0);
            pilot.Wait(1);
            Assert.Contains(effects, static effect => effect.Count > 0);
            pilot.Execute("key escape", "wait 0.5");
        }
    }

    [Fact]
    public void A_new_day_brings_a_gift_and_a_daily_challenge_without_a_restart()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("clock 2027-03-02 21:00", "reach 30", "restart", "wait for dashboard 9", "wait 1");
        DailyReward.ReceiveDailyReward(E_RewardType.coin, 10, 1);
        pilot.Wait(2);
        Assert.Null(pilot.Screen.Find("DailyGift"));
        pilot.Execute("clock +1d", "wait 3");
        Assert.All((string[])["DailyGift", "DailyChallengeButton"], button => Assert.NotNull(pilot.Screen.Find(button)));
    }

    [Fact]
    public void The_holiday_gift_follows_the_holidays_while_the_dashboard_is_open()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("clock 2026-11-24 10:00", "reach 30", "restart", "wait for dashboard 9", "ads on", "home", "wait 1");
        Assert.Null(pilot.Screen.Find("HolidayGift"));
        pilot.Execute("clock 2026-11-26 10:00", "wait 3");
        AssertPicture("black_friday");
        // Meanwhile, the server sends the date of the next holiday.
        pilot.Execute("wait 5", "clock 2026-11-30 10:00", "wait 3");
        AssertPicture("cyber_monday");
        GameManager.Instance.LastHolidayGiftClaimDate = pilot.App.Clock.Now;
        pilot.Wait(3);
        Assert.Null(pilot.Screen.Find("HolidayGift"));
        pilot.Execute("clock +1d1m", "wait 3");
        AssertPicture("cyber_monday");

        void AssertPicture(string holiday)
        {
            var picture = pilot.Screen.Find("HolidayGift")?.Find("Image")?.GetBehaviour<Image>()!.Sprite;
            Assert.NotNull(picture);
            Assert.Same(URLSpritesDatabase.Instance.GetSprite(holiday), picture);
        }
    }

    [Theory]
    [InlineData(1, 0, "")]
    [InlineData(2, 4.9, "")]
    [InlineData(2, 5, "MoreGames SignInWithAppleOrGoogle")]
    [InlineData(2, 5, "MoreGames", true)]
    public void Offers_open_from_the_second_session_on_at_least_five_hours_apart(int sessions, double hoursSinceLast, string offers,
        bool signedIn = false)
    {
        using var pilot = StartWithLevel(60);
        Accounts.LoginRewarded = signedIn;
        pilot.App.Preferences.Set("GameSessions", sessions);
        pilot.App.Preferences.Set("PopupManagerDateTime", LocalTime.Format(pilot.App.Clock.Now.AddHours(-hoursSinceLast)));
        var manager = pilot.App.Scenes.Active!.AddObject("Popups").Add<DashboardPopupManager>();
        var chosen = Enumerable.Range(0, 400).Select(_ => manager.SelectPopup()).ToList();
        Assert.Equal(offers, string.Join(" ", chosen.Distinct().Where(screen => screen != E_ScreenName.None).Select(screen => $"{screen}").Order()));
        if (offers.Length > 0)
            Assert.InRange(chosen.Count(screen => screen == E_ScreenName.None), 150, 250);
    }

    [Fact]
    public void Friends_can_only_be_invited_after_the_server_has_sent_the_code_for_the_invitation()
    {
        using var pilot = StartWithLevel(60);
        MorvaneGame.Settings.LiveServer = "wss://games.example.org";
        Assert.False(DashboardOffers.IsAvailable(E_ScreenName.InviteFriends));
        Assert.True(JsonData.TryParse("""{"friend_code":"ABC234"}""", out var response));
        DataStores.InviteFriends.UpdateInfoOnUserReload(response);
        Assert.True(DashboardOffers.IsAvailable(E_ScreenName.InviteFriends));
    }

    [Theory]
    [InlineData("", E_ScreenName.None)]
    [InlineData("https://example.org/tessivar", E_ScreenName.MoreGames)]
    public void The_offer_of_other_games_counts_as_shown_even_if_there_are_none(string gamesPage, E_ScreenName openedScreen)
    {
        using var pilot = StartWithLevel(60);
        MorvaneGame.Settings.TessivarPage = gamesPage;
        Accounts.LoginRewarded = true;
        DashboardPopupManager.ArePopupsEnabled = true;
        pilot.App.Preferences.Set("GameSessions", 2);
        pilot.App.Scenes.Active!.AddObject("Popups").Add<DashboardPopupManager>();
        for (var visit = 0; visit < 20 && !pilot.App.Preferences.HasKey("PopupManagerDateTime"); visit++)
        {
            TestGame.GoTo(settings);
            TestGame.GoTo(dashboard);
            pilot.Wait(2);
        }
        Assert.Equal((true, openedScreen), (pilot.App.Preferences.HasKey("PopupManagerDateTime"), ScreensManager.Instance!.currentScreenName));
    }

    [Fact]
    public void At_most_one_popup_opens_each_time_the_player_returns_to_the_dashboard()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "restart", "wait for dashboard 9", "wait 2", "news on");
        ReturnToDashboard();
        Assert.Equal(E_ScreenName.AnnouncementPopup, ScreensManager.Instance!.currentScreenName);
        pilot.Execute("key escape", "wait 1");

        // A season has ended meanwhile, but the tutorial about the daily gift comes first.
        (GoldenTileTournament.EndedSeason, GoldenTileTournament.EndOfTournamentEarnedCrown) = ("sakura", 3);
        GoldenTileTournament.TriggerEndOfSeasonOnDashboard = true;
        foreach (var secondsUntilTutorialIsClosed in (float[])[4, 0.9f])
        {
            pilot.Execute("pref delete Tutorial_Level_-8_completed");
            ReturnToDashboard(secondsUntilTutorialIsClosed);
            Assert.Equal(E_ScreenName.Tutorial, ScreensManager.Instance.currentScreenName);
            pilot.Execute("key escape", "wait 5");
            Assert.True(ScreensManager.Instance.AreAllScreensClosed);
        }
        ReturnToDashboard();
        Assert.Equal(E_ScreenName.EndOfSeasonPopup, ScreensManager.Instance.currentScreenName);
        pilot.Execute("key escape", "wait 1");

        // The tournament opens the same window when the player leaves its results. It must not be followed by another popup either.
        ReturnToDashboard(secondsToWait: 0);
        ScreensManager.Instance.ShowScreen(E_ScreenName.EndOfSeasonPopup);
        GoldenTileTournament.TriggerEndOfSeasonOnDashboard = true;
        pilot.Execute("wait 2", "key escape", "wait 5");
        Assert.True(ScreensManager.Instance.AreAllScreensClosed);

        // During a season, a new crown flies to the portrait without a window.
        ReturnToDashboard(secondsToWait: 0);
        SidebarsManager.Instance!.TriggerCrownToProfileAnimation(pilot.Screen.Find("wisdom")!.GetBehaviour<Image>()!);
        pilot.Wait(5);
        Assert.True(ScreensManager.Instance.AreAllScreensClosed);

        void ReturnToDashboard(float secondsToWait = 4)
        {
            pilot.Execute("tap SettingsButton", "wait 1", "tap BackButton");
            pilot.Wait(secondsToWait);
        }
    }

    [Fact]
    public void The_settings_open_at_the_top_but_keep_their_position_when_the_player_returns_from_a_setting()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 60", "restart", "wait for dashboard 9", "wait 2", "size 1280x720", "tap SettingsButton", "wait 1");
        var scrollView = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ScrollView>()[0];
        scrollView.Offset = 300;
        pilot.Execute("tap Stars and time", "wait for ChangeScoreSystem 3", "wait 1", "key escape", "wait 1");
        Assert.Equal(300, scrollView.Offset);
        pilot.Execute("tap Tilesets", "wait 1", "tap BackButton", "wait 1");
        Assert.Equal(300, scrollView.Offset);
        pilot.Execute("tap BackButton", "wait 1", "tap SettingsButton", "wait 1");
        Assert.Equal(0, scrollView.Offset);
    }

    [Fact]
    public void Another_offer_opens_on_the_dashboard_if_the_player_has_seen_the_featured_one_in_the_last_five_hours()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("clock 2027-01-02 10:00", "reach 51", "restart", "wait for dashboard 9", "wait 2", "news on",
            "tap SettingsButton", "wait 1", "tap BackButton", "wait 4", "key escape", "wait 1");
        MorvaneGame.Settings.TessivarPage = "https://example.org/tessivar";
        Assert.True(DataStores.Shop.IsFeaturedPackActive);
        pilot.Execute("tap Coins", "wait 2", "tap BackButton", "wait 1.5", "tap close", "wait 3");
        Assert.Contains(VisitSettingsUntilOfferOpens(), (E_ScreenName[])[E_ScreenName.MoreGames, E_ScreenName.SignInWithAppleOrGoogle]);
        pilot.Execute("key escape", "wait 1", "clock +5h1m", "wait 1");
        Assert.Equal(E_ScreenName.FeaturedOffer, VisitSettingsUntilOfferOpens());

        E_ScreenName VisitSettingsUntilOfferOpens()
        {
            for (var visit = 0; visit < 12 && ScreensManager.Instance!.AreAllScreensClosed; visit++)
                pilot.Execute("tap SettingsButton", "wait 1", "tap BackButton", "wait 3");
            return ScreensManager.Instance!.currentScreenName;
        }
    }

    [Fact]
    public void Announcements_with_the_same_id_are_shown_only_once_per_account()
    {
        using var pilot = TestGame.StartWithEmptyPage();
        ReceiveAnnouncements("a coins 50", "b none 0");
        Assert.Equal(("a", E_RewardType.coin, 50),
            (DataStores.Announcements.NextToShow!.id, DataStores.Announcements.NextToShow.gift_type, DataStores.Announcements.NextToShow.gift_amount));
        DataStores.Announcements.MarkAnnouncementAsShown("a");
        ReceiveAnnouncements("a coins 70", "b booster_thunder 2");
        Assert.Equal(("b", E_AnnouncementType.Gift), (DataStores.Announcements.NextToShow!.id, DataStores.Announcements.NextToShow.annType));
        ReceiveAnnouncements("b booster_thunder 2");
        DataStores.Announcements.MarkAnnouncementAsShown("a");
        pilot.App.Tasks.Run(DataStores.Announcements.LoadAnnouncementsData());
        Assert.Equal("b", DataStores.Announcements.NextToShow!.id);
        ReceiveAnnouncements("a coins 50");
        Assert.Equal("a", DataStores.Announcements.NextToShow!.id);
        ReceiveAnnouncements();
        Assert.False(DataStores.Announcements.HasNotShownAnns);

        // The player changes to another account, which hasn't received the gift yet.
        ReceiveAnnouncements("a coins 50", "b none 0");
        DataStores.Announcements.MarkAnnouncementAsShown("a");
        DataStores.Announcements.MarkAnnouncementAsShown("b");
        DataManager.Instance.ReplaceAccount("88", "token", default, default);
        ReceiveAnnouncements("b none 0", "a coins 50");
        Assert.Equal("a", DataStores.Announcements.NextToShow!.id);

        void ReceiveAnnouncements(params string[] entries)
        {
            var list = entries.Select(static entry => entry.Split(' ')).Select(static entry =>
                $$"""{"id":"{{entry[0]}}","title":"t","description":"d","gift_type":"{{entry[1]}}","gift_amount":{{entry[2]}},"force_offline":false}""");
            Assert.True(JsonData.TryParse($"[{string.Join(",", list)}]", out var data));
            DataStores.Announcements.UpdateAnnouncements(data);
        }
    }

    [Fact]
    public void Announcements_without_a_description_show_only_their_title()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("""server push {"response":"user_reload","announcements":[{"id":"a","title":"announcement_news_title","description":""}]}""",
            "wait 0.5", "open AnnouncementPopup", "wait 1");
        Assert.NotNull(pilot.Screen.Find("News from the garden"));
        Assert.Null(pilot.Screen.Find("{}"));
    }

    [Theory]
    [InlineData("540x1170")]
    [InlineData("1000x1000")]
    [InlineData("1600x900")]
    public void The_button_of_a_long_announcement_is_inside_the_window(string windowSize)
    {
        using var pilot = TestGame.StartOnDashboard();
        var description = string.Concat(Enumerable.Repeat("Everybody is invited to celebrate spring with us. ", 40));
        pilot.Execute($"size {windowSize}",
            $$"""server push {"response":"user_reload","announcements":[{"id":"a","title":"t","description":"{{description}}","gift_type":"coins","gift_amount":50}]}""",
            "wait 0.5", "open AnnouncementPopup", "wait 1");
        var button = pilot.Screen.Find("COLLECT GIFT")!.GetBehaviourInParents<Button>()!.Rect.WorldBounds;
        Assert.Equal(button, button.Intersect(pilot.App.Camera.ViewBounds));
    }

    [Theory]
    [InlineData("tap COLLECT GIFT")]
    [InlineData("key escape")]
    [InlineData("restart")]
    public void The_gift_of_an_announcement_is_credited_once_however_its_window_is_closed(string closeCommand)
    {
        using var pilot = TestGame.StartOnDashboard();
        DailyReward.AccountRecovered();
        var coins = Inventory.Coins;
        pilot.Execute("""server push {"response":"user_reload","announcements":[{"id":"a","title":"announcement_gift_title","description":"announcement_gift_desc","gift_type":"coins","gift_amount":50}]}""",
            "wait 0.5", "open AnnouncementPopup", "wait 1", closeCommand, "wait 3");
        Assert.Equal((coins + 50, false), (Inventory.Coins, DataStores.Announcements.HasNotShownAnns));
    }

    [Fact]
    public void The_daily_gift_varies_and_can_be_collected_once_a_day()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("clock 2026-12-21 09:00", "reach 30", "restart", "wait for dashboard 9", "wait 2");
        var gifts = new List<string>();
        for (var day = 0; day < 5; day++)
        {
            var wallet = Inventory.Inventory;
            var before = Json.Write(wallet);
            pilot.Execute("tap DailyGift", "wait 1.2", "tap Choice blue", "wait 3");
            // The gift stays the same if the player leaves before collecting it.
            var gift = DescribeGift();
            pilot.Execute("key escape", "wait 1", "tap DailyGift", "wait 1.2", "tap Choice gold", "wait 3");
            Assert.Equal(gift, DescribeGift());
            pilot.Execute("tap COLLECT", "key escape", "wait 2");
            Assert.Null(pilot.Screen.Find("DailyGift"));
            Assert.NotEqual(before, Json.Write(Inventory.Inventory));
            Assert.True(ScreensManager.Instance!.AreAllScreensClosed);
            gifts.Add(gift);
            pilot.Execute("clock +1d", "tap SettingsButton", "wait 1", "tap BackButton", "wait 1.5");
        }
        Assert.True(gifts.Distinct().Count() > 1, string.Join(", ", gifts));

        static string DescribeGift()
        {
            var gift = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<GiftContents>()[0];
            return $"{gift.PictureObject.GetBehaviour<PictureLoader>()!.Picture!.Name} {gift.Object.GetBehavioursInTree<Label>()[0].Text}";
        }
    }

    [Fact]
    public void The_reward_of_an_objective_is_credited_once_even_after_an_immediate_restart()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 30");
        ObjectivesRegistry.UsernameUpdated();
        ObjectivesRegistry.AvatarWasUpdated();
        var coins = Inventory.Coins;
        pilot.Execute("open WeeklyObjectives", "wait 2");
        var claims = ScreensManager.Instance!.CurrentScreen!.Object.GetBehavioursInTree<ObjectiveCellview>()
            .Count(static cell => cell.IsActiveAndEnabled && cell.Rect.GetBehavioursInTree<Button>()[0].Object.ActiveInTree);
        Assert.Equal(2, claims);
        pilot.Execute("tap CLAIM", "wait 0.1", "restart", "wait for dashboard 9");
        Assert.Equal((coins + 25, 1), (Inventory.Coins, Objectives.AllTimeCompletedAndUnclaimedObjectives.Count));
    }
}
