using System.Numerics;
using Morvane.Rules;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game.Tests.Dashboard;

public class SidebarTests
{
    private sealed class Place : ScreenBase
    {
        protected override void Build(UIRect page) => page.AddRibbon("PLACE").At(261, 140);
    }

    /// <summary>Starts only the bars around the dashboard. Simple screens replace most places that their buttons open.</summary>
    private static Pilot StartWithBars(int level, bool hasName = true)
    {
        var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        foreach (var screen in (E_ScreenName[])[E_ScreenName.Settings, E_ScreenName.ChapterOverview, E_ScreenName.WeeklyObjectives,
            E_ScreenName.PlayerProfile, E_ScreenName.ClubOverview, E_ScreenName.Leaderboards])
            ScreensManager.Instance!.Add(screen, E_ScreenType.BehindUI, new Place());
        Progress.LastAvailableLevel = level;
        if (hasName)
            TutorialSO.MarkSeen(TutorialSO.Leaderboard);
        return pilot;
    }

    /// <summary>The game states that lead to a place, in the order in which a player passes them.</summary>
    private static E_CurrentGameState[] GetStatesLeadingTo(E_CurrentGameState place) => place switch
    {
        dashboard => [game, dashboard],
        game => [dashboard, game],
        game_result_final => [dashboard, game, game_result, game_result_final],
        subchapterChange => [game, game_result, game_result_final, subchapterChange],
        _ => [dashboard, place],
    };

    private static string FindButtons(Pilot pilot) => string.Join(" ", new[] { "Settings", "Chapters", "Back", "LevelSettings", "Objectives", "Offer", "Coins",
        "ZenSilver", "Profile", "Club", "Leaderboards", "Play" }
        .Where(name => pilot.Screen.Find(name is "Coins" or "ZenSilver" ? name : $"{name}Button") is not null));

    [Theory]
    [InlineData(true, "ProfileButton")]
    [InlineData(false, "LeaderboardsButton")]
    public void A_new_crown_flies_to_the_profile_or_until_that_is_unlocked_to_the_leaderboards(bool isProfileUnlocked, string button)
    {
        using var pilot = StartWithBars(60, isProfileUnlocked);
        TestGame.GoTo(dashboard);
        pilot.Wait(2);
        var wonCrown = MasterCanvasManager.Instance!.canvasCenterTargetTransform.AddPicture(Picture.coin);
        SidebarsManager.Instance!.TriggerCrownToProfileAnimation(wonCrown);
        var crownX = 0f;
        while (pilot.Screen.Find("EarnedCrown") is { } crown)
        {
            crownX = crown.Position.X;
            pilot.RunFrame();
        }
        Assert.Equal(pilot.Screen.Find(button)!.Position.X, crownX, 0.05f);
    }

    [Fact]
    public void Zen_silver_is_only_counted_when_it_arrives_at_its_counter()
    {
        using var pilot = StartWithBars(60);
        TestGame.GoTo(dashboard);
        pilot.Wait(1);
        Inventory.IncreaseZenSilver(7, updateUI: false, save: true);
        Rewards.AnimateRewardAndUpdateBalance(E_RewardType.zen_silver, 7, MasterCanvasManager.Instance!.canvasCenterTargetTransform);
        pilot.Wait(0.5f);
        var counter = pilot.Screen.Find("ZenSilver")!.GetBehaviour<Counter>()!;
        Assert.Equal(0, counter.Amount);
        pilot.Wait(1.4f);
        Assert.Equal(7, counter.Amount);
    }

    [Fact]
    public void The_crown_of_an_ended_season_disappears_from_the_open_dashboard()
    {
        using var pilot = StartWithCrown(out var crown);
        Assert.True(crown.Object.Active);
        ReceivePlayerData(pilot, flowers: 0, season: "lagoon");
        Assert.False(crown.Object.Active);
    }

    [Fact]
    public void A_flying_crown_appears_on_the_profile_button_when_it_arrives_even_if_the_server_sends_data_before()
    {
        using var pilot = StartWithCrown(out var crown);
        SidebarsManager.Instance!.TriggerCrownToProfileAnimation(MasterCanvasManager.Instance!.canvasCenterTargetTransform.AddPicture(Picture.coin));
        ReceivePlayerData(pilot, flowers: 10, season: "ember");
        Assert.NotNull(pilot.Screen.Find("EarnedCrown"));
        Assert.False(crown.Object.Active);
        pilot.Wait(2);
        Assert.True(crown.Object.Active);
    }

    /// <summary>Opens the dashboard of a player who has won a crown this season.</summary>
    private static Pilot StartWithCrown(out Image crown)
    {
        var pilot = StartWithBars(60);
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        TestGame.GoTo(dashboard);
        pilot.Wait(2);
        crown = pilot.Screen.Find("ProfileButton")!.GetBehavioursInTree<ProfileAvatarSetter>().Single().avatarCrown;
        ReceivePlayerData(pilot, flowers: 10, season: "ember");
        // The picture of the crown is loaded now.
        pilot.Wait(2);
        return pilot;
    }

    private static void ReceivePlayerData(Pilot pilot, int flowers, string season)
    {
        APIManager.MessageReceivedHandler($$"""{"response":"user_reload","flowers":{{flowers}},"golden_tournament":{"season":"{{season}}"} }""");
        pilot.Wait(0.5f);
    }

    [Theory]
    [InlineData(1, dashboard, "Settings Chapters Offer Profile Play")]
    [InlineData(5, dashboard, "Settings Chapters Offer Coins Profile Play")]
    [InlineData(60, dashboard, "Settings Chapters Objectives Offer Coins Profile Club Leaderboards Play")]
    [InlineData(1, game, "Back")]
    [InlineData(2, game, "Back LevelSettings")]
    [InlineData(4, game, "Back LevelSettings Coins")]
    [InlineData(60, game_result_final, "Settings Chapters Objectives Coins Profile Club Leaderboards")]
    [InlineData(60, settings, "Back")]
    [InlineData(60, chapter_overview, "Back")]
    [InlineData(60, edit_tileset, "Back ZenSilver Profile Club Leaderboards")]
    [InlineData(60, subchapterChange, "Coins")]
    public void The_bars_show_the_right_buttons_for_each_level_and_game_state(int level, E_CurrentGameState state, string buttons)
    {
        using var pilot = StartWithBars(level);
        foreach (var step in GetStatesLeadingTo(state))
        {
            TestGame.GoTo(step);
            pilot.Execute("wait 0.25");
        }
        pilot.Execute("wait 1.2");
        Assert.Equal(buttons, FindButtons(pilot));
    }

    [Fact]
    public void Dashboard_buttons_do_not_appear_over_a_place_that_was_opened_meanwhile()
    {
        using var pilot = StartWithBars(60);
        foreach (var state in (E_CurrentGameState[])[dashboard, game, dashboard, settings])
        {
            TestGame.GoTo(state);
            pilot.Execute("wait 0.2");
        }
        pilot.Execute("wait 2");
        Assert.Equal("Back", FindButtons(pilot));
    }

    [Fact]
    public void The_feedback_question_after_a_level_sends_the_answer_and_disappears()
    {
        using var pilot = StartWithBars(60);
        Progress.JustCompletedLevel = 59;
        SidebarsManager.Instance!.sidebarBottomGroupController.EnableFeedbackButtons(true);
        TestGame.GoTo(game_result_final);
        pilot.Execute("wait 0.5", "wait for Did you like the last level? 0");
        Assert.Null(pilot.Screen.Find("ClubButton"));
        pilot.Execute("tap ThumbsUp", "wait for Thank you. 1", "wait for ClubButton 3");
        Assert.Equal("level_feedback level=59 rating=1", Requests.LastQueued);
        Assert.Null(pilot.Screen.Find("ThumbsUp"));
    }

    [Fact]
    public void Without_profile_and_club_the_feedback_question_and_the_leaderboards_are_centred()
    {
        using var pilot = StartWithBars(30, hasName: false);
        SidebarsManager.Instance!.sidebarBottomGroupController.EnableFeedbackButtons(true);
        TestGame.GoTo(game_result_final);
        pilot.Wait(1);
        var question = GetXFromCentre("FeedbackText");
        var rankings = GetXFromCentre("LeaderboardsButton");
        Assert.True(question < rankings);
        Assert.Equal(0, question + rankings, 0.1f);
        Assert.Equal(question, (GetXFromCentre("ThumbsUp") + GetXFromCentre("ThumbsDown")) / 2, 0.1f);
        pilot.Execute("tap ThumbsUp", "wait 3");
        Assert.Equal(0, GetXFromCentre("LeaderboardsButton"), 0.1f);

        float GetXFromCentre(string name) => pilot.Screen.Find(name)!.Position.X - pilot.App.Camera.ScreenToWorld(pilot.App.Camera.ScreenSize / 2).X;
    }

    /// <summary>Nothing moves by itself beside a board, so that an idle level uses hardly any processor time.</summary>
    [Theory]
    [InlineData(dashboard, true)]
    [InlineData(game, false)]
    public void The_sale_ribbon_only_swings_on_the_dashboard(E_CurrentGameState place, bool swings)
    {
        using var pilot = StartWithBars(60);
        foreach (var step in GetStatesLeadingTo(place))
            TestGame.GoTo(step);
        pilot.Wait(1);
        var ribbon = SidebarTopController.Instance!.saleRibbonObject;
        ribbon.Active = true;
        var angles = new HashSet<float>();
        for (var i = 0; i < 10; i++, pilot.Wait(0.2f))
            angles.Add(ribbon.LocalRotation);
        Assert.Equal(swings, angles.Count > 1);
    }

    [Fact]
    public void The_sale_ribbon_does_not_jump_when_a_level_begins_or_ends()
    {
        using var pilot = StartWithBars(60);
        TestGame.GoTo(dashboard);
        pilot.Wait(1);
        var ribbon = SidebarTopController.Instance!.saleRibbonObject;
        ribbon.Active = true;
        pilot.Wait(1);
        var (angle, y) = (ribbon.LocalRotation, ribbon.AnchoredPosition.Y);
        foreach (var place in (E_CurrentGameState[])[game, dashboard])
        {
            TestGame.GoTo(place);
            for (var frame = 0; frame < 90; frame++)
            {
                pilot.RunFrame();
                Assert.InRange(ribbon.LocalRotation, angle - 5, angle + 5);
                Assert.InRange(ribbon.AnchoredPosition.Y, y - 5, y + 5);
                (angle, y) = (ribbon.LocalRotation, ribbon.AnchoredPosition.Y);
            }
            Assert.Equal(place == game, angle == 0);
        }
    }

    [Theory]
    [InlineData("621x1344")]
    [InlineData("540x960")]
    [InlineData("900x960")]
    [InlineData("1280x1024")]
    public void The_coin_counter_does_not_cover_the_title_of_a_page_when_coins_fly_there(string window)
    {
        using var pilot = StartWithBars(60);
        pilot.Execute($"size {window}");
        TestGame.GoTo(weekly_objectives);
        pilot.Wait(1);
        SidebarTopController.Instance!.ShowShopButtonTimed(2);
        pilot.Wait(1);
        var coins = (UIRect)pilot.Screen.Find("Coins")!;
        var heading = (UIRect)pilot.Screen.Find("ribbon_violet")!;
        Assert.True(coins.WorldBounds.Intersect(heading.WorldBounds).IsEmpty);
    }

    [Theory]
    [InlineData(shop, true)]
    [InlineData(subchapterChange, true)]
    [InlineData(settings, false)]
    public void Coins_stay_visible_where_they_belong_if_the_player_goes_there_while_a_reward_arrives(E_CurrentGameState place, bool areVisible)
    {
        using var pilot = StartWithBars(60);
        var states = GetStatesLeadingTo(place);
        foreach (var state in states[..^1])
            TestGame.GoTo(state);
        pilot.Wait(1);
        SidebarTopController.Instance!.ShowShopButtonTimed(2);
        pilot.Wait(1);
        TestGame.GoTo(place);
        pilot.Wait(3);
        Assert.Equal(areVisible, pilot.Screen.Find("Coins") is not null);
    }

    [Theory]
    [InlineData(E_RewardType.coin, "Coins")]
    [InlineData(E_RewardType.zen_silver, "ZenSilver")]
    [InlineData(E_RewardType.shuffle, "ProfileButton")]
    public void Rewards_of_a_window_fly_to_a_target_in_front_of_it(E_RewardType reward, string targetName)
    {
        using var pilot = StartWithBars(60);
        TestGame.GoTo(dashboard);
        var screens = ScreensManager.Instance!;
        screens.Add(E_ScreenName.DailyReward, E_ScreenType.AboveUI, new Place());
        screens.Add(E_ScreenName.PiggyBank, E_ScreenType.AboveUI, new Place());
        screens.ShowScreen(E_ScreenName.DailyReward);
        ShowReward();
        var target = pilot.Screen.Find(targetName)!;
        Assert.True(IsInFrontOfWindow());
        pilot.Wait(3);
        Assert.False(IsInFrontOfWindow());

        ShowReward();
        Assert.True(IsInFrontOfWindow());
        screens.ShowScreen(E_ScreenName.PiggyBank);
        Assert.False(IsInFrontOfWindow());

        void ShowReward()
        {
            Rewards.ShowFlyingReward(reward, 1, screens.CurrentScreen!.Object);
            pilot.Wait(0.5f);
        }

        bool IsInFrontOfWindow() => GetSortingOrder(target) > GetSortingOrder(screens.CurrentScreen!.Object);
        static int GetSortingOrder(SceneObject element) => element.GetBehaviourInParents<SortingGroup>()!.SortingOrder;
    }

    [Theory]
    [InlineData("621x1344")]
    [InlineData("1920x1080")]
    public void Buttons_beside_a_result_do_not_move_while_they_disappear(string window)
    {
        using var pilot = StartWithBars(60);
        pilot.Execute($"size {window}");
        SidebarsManager.Instance!.sidebarBottomGroupController.EnableFeedbackButtons(true);
        TestGame.GoTo(game_result_final);
        pilot.Wait(1);
        var button = pilot.Screen.Find("LeaderboardsButton")!;
        var place = button.Position;
        TestGame.GoTo(game);
        for (; pilot.Screen.Find("LeaderboardsButton") is not null; pilot.RunFrame())
            Assert.Equal(place, button.Position);
    }

    [Fact]
    public void Coins_that_fall_into_the_piggy_bank_do_not_pass_behind_the_coin_counter()
    {
        using var pilot = TestGame.StartOnDashboard();
        // In this window, the piggy bank is very close to the sale ribbon below the counter.
        pilot.Execute("size 540x960", "level 30", "wait for playing 8");
        var topBar = SidebarTopController.Instance!;
        topBar.saleRibbonObject.Active = true;
        pilot.Execute("win", "wait for PiggyBank 15");
        var coins = pilot.Screen.Find("PiggyBank")!.Find("Coins")!.Children;
        Assert.True(pilot.WaitFor(() => coins.Any(static coin => coin.Active), 1));
        for (; coins.Any(static coin => coin.Active); pilot.RunFrame())
            foreach (var coin in coins.Cast<UIRect>().Where(static coin => coin.Active))
            {
                Assert.True(coin.WorldBounds.Intersect(topBar.shopAnimationElement.Rect.WorldBounds).IsEmpty);
                Assert.True(coin.WorldBounds.Intersect(topBar.saleRibbonObject.WorldBounds).IsEmpty);
            }
    }

    [Fact]
    public void The_icon_of_a_tournament_button_is_grey_while_the_game_is_offline()
    {
        TournamentButtonController button = null!;
        using var pilot = TestGame.StartPart(page =>
            button = page.AddRect("Tournament").Add(new TournamentButtonController(E_TournamentType.GoldenTilesTournament, Picture.coin, static () => { })));
        button.SetOnlineStatus(false);
        // The stone below the icon has the same name.
        var icon = button.Object.Find("coin")!.Find("coin")!.GetBehaviour<Image>()!;
        Assert.True(icon.IsGrey);
        button.SetOnlineStatus(true);
        Assert.False(icon.IsGrey);
    }

    [Fact]
    public void A_tournament_button_shows_a_new_rank_once_if_its_animation_is_skipped()
    {
        TournamentButtonController button = null!;
        using var pilot = TestGame.StartPart(page =>
            button = page.AddRect("Tournament").Add(new TournamentButtonController(E_TournamentType.GoldenTilesTournament, Picture.coin, static () => { })));
        button.Animation.Show(true);
        button.TriggerIncreaseAnimation(0.2f, p_playerReachedNewPosition: true, p_newPosition: 7);
        button.NewPositionReached(5);
        pilot.Wait(1);
        Assert.Equal("5", button.PositionText);
    }

    [Fact]
    public void The_rank_on_a_tournament_button_keeps_its_size_if_its_animation_is_interrupted()
    {
        TournamentButtonController button = null!;
        using var pilot = TestGame.StartPart(page =>
            button = page.AddRect("Tournament").Add(new TournamentButtonController(E_TournamentType.GoldenTilesTournament, Picture.coin, static () => { })));
        button.Animation.Show(true);
        button.NewPositionReached(5);
        pilot.Wait(1);
        var size = GetRankSize();

        // The player skips the rest of the result.
        button.NewPositionReached(5);
        pilot.Wait(0.15f);
        button.NewPositionReached(5);
        pilot.Wait(1);
        Assert.Equal(size, GetRankSize());

        // The player starts the next level, which hides the button.
        button.NewPositionReached(5);
        pilot.Wait(0.15f);
        button.Object.Active = false;
        pilot.Wait(1);
        button.Object.Active = true;
        Assert.Equal(size, GetRankSize());
        // Stars that were still flying don't reappear.
        Assert.DoesNotContain(button.Object.GetBehavioursInTree<Particles>(), static effect => effect.Count > 0);

        Vector2 GetRankSize()
        {
            var screen = pilot.Screen;
            return screen.GetBounds(screen.Find("5")!).Size;
        }
    }

    /// <summary>Wins a level, whose result offers coins for watching an ad.</summary>
    private static Pilot StartWithCoinsForAd()
    {
        var pilot = TestGame.StartOnDashboard();
        // A daily gift would be offered instead of the ad.
        DailyReward.AccountRecovered();
        pilot.Execute("level 12", "wait for playing 8", "win", "wait for CoinsForAd 15", "wait 0.5");
        return pilot;
    }

    [Fact]
    public void Watching_an_ad_after_a_level_earns_coins_once()
    {
        using var pilot = StartWithCoinsForAd();
        var coins = Inventory.Coins;
        pilot.Execute("tap CoinsForAd", "wait 9");
        Assert.Equal(coins + CoinsForAdButtonController.COINS_FOR_AD, Inventory.Coins);
        Assert.Null(pilot.Screen.Find("CoinsForAd"));
    }

    [Theory]
    [InlineData(game_result_final, true)]
    [InlineData(settings, false)]
    public void A_requested_ad_opens_as_soon_as_one_has_loaded_unless_the_player_has_gone_elsewhere(E_CurrentGameState place, bool opens)
    {
        using var pilot = StartWithCoinsForAd();
        var ads = AdsMediatorManager.Instance;
        ads.AdNetwork.HasAds = false;
        pilot.Execute("tap CoinsForAd", "wait 1.5");
        Assert.False(ads.IsAdBeingShown);
        if (place != GameManager.CurrentGameState)
            TestGame.GoTo(place);
        ads.AdNetwork.HasAds = true;
        AdsMediatorManager.RewardedAdLoaded.Raise();
        pilot.Wait(2);
        Assert.Equal(opens, ads.IsAdBeingShown);
    }

    [Fact]
    public void A_requested_ad_does_not_open_over_a_window_that_was_opened_meanwhile()
    {
        using var pilot = StartWithCoinsForAd();
        var ads = AdsMediatorManager.Instance;
        ads.AdNetwork.HasAds = false;
        pilot.Execute("tap CoinsForAd", "wait 0.5", "open RemoveAdsScreen", "wait 1");
        ads.AdNetwork.HasAds = true;
        AdsMediatorManager.RewardedAdLoaded.Raise();
        pilot.Wait(2);
        Assert.False(ads.IsAdBeingShown);
    }

    [Fact]
    public void A_second_tap_while_an_ad_loads_gives_no_second_reward()
    {
        using var pilot = StartWithCoinsForAd();
        var coins = Inventory.Coins;
        var ads = AdsMediatorManager.Instance;
        ads.AdNetwork.HasAds = false;
        pilot.Execute("tap CoinsForAd", "wait 0.3");
        ads.AdNetwork.HasAds = true;
        pilot.Execute("tap CoinsForAd", "wait 20");
        Assert.Equal(coins + CoinsForAdButtonController.COINS_FOR_AD, Inventory.Coins);
    }

    [Fact]
    public void Coins_for_an_ad_are_hidden_for_20_checks_after_5_ignored_offers()
    {
        using var pilot = StartWithBars(60);
        AdsMediatorManager.Instance.StartManager();
        pilot.Execute("wait 2");
        Progress.JustCompletedLevel = 59;
        var offers = "";
        for (var check = 0; check < 27; check++)
        {
            var offered = SidebarsManager.Instance!.sidebarMiddleRightController.Button<CoinsForAdButtonController>().CoinsForAdButtonShouldBeShown();
            offers += offered ? "+" : "-";
            if (offered)
                CoinsForAdButtonController.LevelsWithoutClaimingCoins++;
        }
        Assert.Equal("+++++--------------------++", offers);
    }
}
