namespace Morvane.Game.Tests.Events;

/// <summary>Plays the tournament of a weekend by taps, on the built-in server.</summary>
public sealed class TournamentScreenTests
{
    private static GTTAndClubButtonsController Buttons => (GTTAndClubButtonsController)SidebarsManager.Instance!.sidebarMiddleLeftController.TournamentButtons!;

    private static void WinLevels(Pilot pilot, int levelCount)
    {
        for (; levelCount > 0; levelCount--)
            pilot.WinLevel(goldenTiles: 9);
        pilot.GoHome();
    }

    private static Morvane.Base.JsonData Parse(string text) => Morvane.Base.JsonData.TryParse(text, out var response) ? response : default;

    [Fact]
    public void Tournament_rewards_are_credited_once_even_if_the_game_restarts_at_the_results()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        var button = Buttons.goldenTileTournamentButtonController;
        Assert.Equal((SocialEventState.NotInEvent, "..."), (button.SocialEventState, button.PositionText));
        // The first tap opens the introduction of the season.
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileIntroPopup 3", "wait 1", "key escape", "wait 0.5");
        WinLevels(pilot, 2);
        Assert.True(TutorialSO.IsSeen(TutorialSO.TournamentRank), "The tutorial about the rank opens as soon as the player has one");
        Assert.Equal((SocialEventState.InEvent, $"{GoldenTileTournament.CurrentPlayerPosition}"), (button.SocialEventState, button.PositionText));

        pilot.Execute("clock 2026-12-21 09:59:58", "wait 4");
        Assert.Equal((SocialEventState.Ended, "!", true), (button.SocialEventState, button.PositionText, GoldenTileTournament.HasPendingRewards));
        // The game restarts after the server has credited the rewards, but before its response arrives.
        var coins = Inventory.Coins;
        pilot.Execute("server slow 1", "tap GoldenTileTournament", "wait 1.6");
        pilot.RestartToDashboard();
        Assert.Equal((coins, true), (Inventory.Coins, GoldenTileTournament.HasPendingRewards));
        // The countdown on the screen is over before the response arrives. The screen must stay open for the results.
        pilot.Execute("server slow 0.9", "tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1");
        var reward = GoldenTileTournament.EndTournamentReward;
        Assert.Equal((coins + reward.Coins, reward.Flowers, false),
            (Inventory.Coins, GoldenTileTournament.CurrentFlowers, GoldenTileTournament.HasPendingRewards));
        // If the game restarts before the player has collected the rewards, they aren't credited again.
        pilot.RestartToDashboard();
        Assert.Equal((coins + reward.Coins, reward.Flowers, false),
            (Inventory.Coins, GoldenTileTournament.CurrentFlowers, GoldenTileTournament.HasPendingRewards));
    }

    [Fact]
    public void A_tournament_and_its_tutorial_appear_as_soon_as_the_crowns_are_downloaded()
    {
        using var pilot = TestGame.Start();
        pilot.Execute("clock 2026-12-18 12:00", "reach 127", "restart", "wait for dashboard 9", "wait 3", "restart", "wait for dashboard 9",
            $"pref delete Tutorial_Level_{TutorialSO.GoldenTileTournament}_completed");
        SaveLoadManager.DeleteDirectory(URLSpritesDatabase.URL_SPRITES_DIRECTORY);
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        Assert.False(SocialEventsManager.Instance.IsEventDisplaying(E_SocialEvent.goldenTileTournament));
        pilot.Wait(3);
        Assert.Equal((true, true), (SocialEventsManager.Instance.IsEventDisplaying(E_SocialEvent.goldenTileTournament),
            TutorialSO.IsSeen(TutorialSO.GoldenTileTournament)));
    }

    [Fact]
    public void The_new_rank_is_shown_even_if_it_arrives_after_the_player_has_skipped_the_result()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        // Let others overtake the player.
        pilot.Execute("clock +1d12h", "wait 1", "tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2", "key escape", "wait 1");
        var previousRank = GoldenTileTournament.CurrentPlayerPosition;
        pilot.Execute($"level {Progress.LastAvailableLevel}", "wait for playing 10", "server slow 0.8", "win 3 9", "wait 0.3", "tap 621,1300", "wait 0.3",
            "tap 621,1300", "wait for game_result_final 1");
        Assert.Equal(previousRank, GoldenTileTournament.CurrentPlayerPosition);
        pilot.Wait(2);
        Assert.True(GoldenTileTournament.CurrentPlayerPosition < previousRank);
        Assert.Equal($"{GoldenTileTournament.CurrentPlayerPosition}", Buttons.goldenTileTournamentButtonController.PositionText);
    }

    [Fact]
    public void A_dashboard_that_stays_open_shows_that_others_have_overtaken_the_player()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        var previousRank = GoldenTileTournament.CurrentPlayerPosition;
        pilot.Execute("clock +1d12h", "wait 3");
        var displayedRank = Buttons.goldenTileTournamentButtonController.PositionText;
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2");
        var rank = GoldenTileTournament.RankingList.Single(static row => row.is_self).position;
        Assert.True(rank > previousRank);
        Assert.Equal($"{rank}", displayedRank);
    }

    [Fact]
    public void The_dashboard_does_not_request_ranks_before_a_slow_login_has_ended()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        pilot.Execute("restart", "server slow 8", "server frames", "wait for dashboard 9");
        Assert.False(APIManager.IsPlayerAuthed);
        pilot.Wait(20);
        Assert.True(APIManager.playerUpdated);
        Assert.Single(Requests.Sent, static request => request.StartsWith("user_reload", StringComparison.Ordinal));
    }

    [Fact]
    public void A_late_rank_does_not_hide_the_mark_for_pending_club_results()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        ClubTournament.SetServerTournamentData(Parse("""{"tournament_has_finished":1,"position":20}"""), accountRestored: false, eventLengthSeconds: 1);
        Tournaments.UpdateTournamentsPositionsOnLevelComplete(Parse("""{"club_tournament":{"position":12}}"""));
        Assert.Equal("!", Buttons.clubTournamentButtonController.PositionText);
    }

    /// <summary>For example, the player has joined another club since the tournament.</summary>
    [Fact]
    public void The_dashboard_stops_offering_club_results_that_the_server_does_not_have()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        ClubTournament.SetServerTournamentData(Parse("""{"tournament_has_finished":1}"""), accountRestored: false, eventLengthSeconds: 1);
        pilot.GoHome();
        Places.Enter(E_CurrentGameState.club_tournament);
        pilot.Execute("wait for OK 5", "wait 1", "tap OK", "wait 2");
        Assert.Equal(SocialEventState.NotInEvent, Buttons.clubTournamentButtonController.SocialEventState);
    }

    [Fact]
    public void Golden_tiles_are_not_lost_if_the_game_restarts_right_after_a_win()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        pilot.Execute($"level {Progress.LastAvailableLevel}", "wait for playing 10", "win 3 9");
        Assert.False(GoldenTileTournament.PlayerIsParticipating);
        pilot.RestartToDashboard();
        Assert.True(GoldenTileTournament.PlayerIsParticipating);
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2");
        Assert.Equal(9, GoldenTileTournament.RankingList.Single(static row => row.is_self).score);
    }

    [Theory]
    [InlineData(0.5f, 9)]
    [InlineData(2, 0)]
    public void Golden_tiles_only_fly_to_the_tournament_if_they_count(float responseSeconds, int countedTiles)
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        pilot.Execute($"level {Progress.LastAvailableLevel}", "wait for playing 10", FormattableString.Invariant($"server slow {responseSeconds}"),
            "win 3 9", "wait 1.5", "server on");
        var flyingTiles = MasterCanvasManager.Instance!.flyingItemsManager.flyingItemsPool.UsedObjects;
        var haveTilesFlown = false;
        for (var i = 0; i < 80; i++)
        {
            pilot.Wait(0.1f);
            haveTilesFlown |= flyingTiles.Exists(static tile => tile.Target == Buttons.goldenTileTournamentButtonController.Rect);
        }
        Assert.Equal((countedTiles, countedTiles > 0), (GoldenTileTournament.CollectedTiles, haveTilesFlown));
    }

    [Fact]
    public void The_background_of_the_season_is_visible_while_the_first_rankings_are_loading()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileIntroPopup 3", "wait 1", "key escape", "wait 0.5");
        WinLevels(pilot, 1);
        pilot.Execute("server silent", "open GoldenTileTournament", "wait 0.6");
        var background = Assert.IsType<Image>(GoldenTileTournamentScreen.Instance!.darkUnderlayImage);
        Assert.NotNull(background.Sprite);
    }

    [Fact]
    public void Buttons_still_work_after_a_tournament_has_ended_while_its_rankings_were_loading()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        pilot.Execute("open GoldenTileTournament", "wait 2", "tap BackButton", "wait 1", "clock 2026-12-21 09:59:50");
        pilot.Execute("server slow 1.5", "open GoldenTileTournament", "wait 0.3", "clock 2026-12-21 10:00", "wait 4");
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, ButtonLock.IsOpen));
    }

    [Fact]
    public void The_results_appear_if_the_tournament_has_ended_while_the_profile_of_a_rival_was_open()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2", "tap 621,1100", "wait for PlayerProfile 5", "wait 1",
            "clock 2026-12-21 10:00:05", "wait 2", "tap BackButton", "wait for GoldenTileTournamentEnd 5");
    }

    /// <summary>The column is also updated when the server sends new events, e.g. right after the player has opened another page.</summary>
    [Fact]
    public void The_tournament_button_finishes_disappearing_if_the_column_is_updated_meanwhile()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        var button = Buttons.goldenTileTournamentButtonController;
        Places.Enter(E_CurrentGameState.settings);
        pilot.Wait(0.1f);
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        Assert.True(button.Object.Active);
        pilot.Wait(0.5f);
        Assert.False(button.Object.Active);
    }

    [Fact]
    public void The_offer_of_thunderbolts_disappears_when_the_server_grants_them_late()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        pilot.Execute("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2", "tap SHOP", "wait 2", "server silent",
            "tap tournament_thunder", "wait 1", "tap BUY", "wait 0.5", "home", "open GoldenTileTournament",
            $"wait for {Text("dialog_purchase_waiting")} 10", "wait 0.5", "tap OK", "wait 1");
        Assert.NotNull(pilot.Screen.Find("SHOP"));
        pilot.Execute("server on", "wait for OK 30", "wait 1", "tap OK", "wait 1");
        Assert.Equal((true, E_CurrentGameState.golden_tile_tournament), (GoldenTileTournament.HasPurchasedBoltsOffer, GameManager.CurrentGameState));
        Assert.Null(pilot.Screen.Find("SHOP"));
    }

    [Fact]
    public void The_club_tournament_button_does_not_move_while_it_disappears()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 1);
        pilot.Execute("clock 2026-12-21 09:59:58");
        var clubButton = Buttons.clubTournamentButtonController;
        var positions = new HashSet<float>();
        while (clubButton.Object.ActiveInTree)
        {
            positions.Add(clubButton.Rect.AnchoredPosition.Y);
            pilot.Wait(0.1f);
        }
        Assert.Single(positions);
        pilot.Wait(0.3f);
        Assert.Equal(0, Buttons.goldenTileTournamentButtonController.Rect.AnchoredPosition.Y);
    }

    [Fact]
    public void The_introduction_of_a_club_tournament_shows_its_time_left_while_older_results_are_pending()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        WinLevels(pilot, 1);
        pilot.Execute("tap ClubButton", "wait 2", "tap JoinClubButton", "wait 2", "tap JoinButton", "wait 4", "clock 2026-12-25 12:00");
        pilot.RestartToDashboard();
        Assert.True(GoldenTileTournament.HasPendingRewards);
        pilot.Execute("open ClubTournamentIntroPopup", "wait for 2d 21h 3");
    }

    [Fact]
    public void At_the_end_of_a_season_the_player_gets_the_crown_for_their_flowers_once()
    {
        using var pilot = Veterans.Start(128, "2026-12-25 12:00");
        WinLevels(pilot, 2);
        pilot.Execute("clock 2026-12-28 09:59:58", "wait 4", "tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1",
            "key escape", "wait 6");
        var crown = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(GoldenTileTournament.CurrentFlowers) + 1;
        Assert.Equal((crown, GoldenTileTournament.CurrentFlowers),
            (GoldenTileTournament.EndOfTournamentEarnedCrown, GoldenTileTournament.PreviousFlowersValue));
        pilot.Execute("tap CONTINUE", "wait for EndOfSeasonPopup 3", "wait 1");
        pilot.Execute("tap CLAIM", "wait for PlayerProfile 5", "wait 2", "key escape", "wait 1");
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.Equal([(crown, "lagoon")], Profile.selfPlayerProfileData.earnedGoldenTileTournamentCrowns.Select(own => (own.level, own.season)));
        Assert.NotEqual("lagoon", GoldenTileTournament.CurrentSeason);
        Assert.False(GoldenTileTournament.TriggerEndOfSeasonOnDashboard);
    }

    [Fact]
    public void A_won_crown_starts_to_fly_from_the_centre_even_if_the_flowers_are_still_being_counted()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        WinLevels(pilot, 2);
        pilot.Execute("clock 2026-12-21 09:59:58", "wait 4", "tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1");
        // The player continues shortly before the next crown would be highlighted.
        pilot.Execute("tap Collect", "wait 5.5", "tap CONTINUE", "wait 0.85");
        var crowns = GoldenTileTournamentScreen.Instance!.Rect.GetBehavioursInTree<GoldenTileTournamentCrown>();
        var wonCrown = crowns[GoldenTileTournament.EndOfTournamentEarnedCrown - 1];
        Assert.Equal(pilot.App.Camera.Position.X, wonCrown.Rect.Position.X, 0.01f);
    }

    [Theory]
    [InlineData("540x1170")]
    [InlineData("1600x900")]
    public void Confetti_of_a_result_falls_over_the_whole_width_of_the_window(string windowSize)
    {
        UIRect page = null!;
        using var pilot = TestGame.StartPart(emptyPage => page = emptyPage);
        pilot.Execute($"size {windowSize}");
        page.AddConfetti();
        Assert.Equal(pilot.App.Camera.CanvasSize.X, page.GetBehavioursInTree<Particles>().Single().Rect.Width, 1f);
    }

    [Theory]
    [InlineData(0, 0)]
    [InlineData(5, 258.9)]
    [InlineData(10, 517.8)]
    [InlineData(15, 776.7)]
    [InlineData(30, 1294.5)]
    [InlineData(240, 6731.4)]
    [InlineData(260, 6990.3)]
    [InlineData(300, 7421.8)]
    [InlineData(340, 7757.6)]
    [InlineData(900, 7757.6)]
    public void The_length_of_the_flower_bar_matches_the_positions_of_the_crowns(int flowers, float width)
    {
        using var pilot = TestGame.StartWithEmptyPage();
        Assert.Equal(width, FlowerBar.GetWidth(flowers), 0.1f);
    }

    [Fact]
    public void The_number_below_each_crown_turns_golden_as_soon_as_there_are_enough_flowers()
    {
        CrownStrip strip = null!;
        using var pilot = TestGame.StartPart(page => strip = page.AddRect("Strip").Add(new CrownStrip(380)));
        for (var crown = 1; crown <= GoldenTileTournamentSO.TOTAL_CROWNS_PER_SEASON; crown++)
        {
            var neededFlowers = GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown - 1);
            Assert.Equal((crown - 1, crown), (CountGoldenNumbers(neededFlowers - 1), CountGoldenNumbers(neededFlowers)));
        }

        int CountGoldenNumbers(int flowerCount)
        {
            strip.SetFlowerCount(flowerCount);
            return strip.Rect.GetBehavioursInTree<Image>().Count(static image => image.Color == Theme.Gold.MainColor);
        }
    }

    /// <param name="requestedCrown">Number of the crown to scroll to. Clamped to the range from 1 to 15.</param>
    [Theory]
    [InlineData("1080x2340", 1, 1)]
    [InlineData("1080x2340", 8, 8)]
    [InlineData("1536x2048", 8, 8)]
    [InlineData("1280x1024", 1, 1)]
    [InlineData("1920x1080", 8, 8)]
    [InlineData("3440x1440", 15, 15)]
    [InlineData("621x1344", 0, 1)]
    [InlineData("621x1344", 16, 15)]
    public void The_next_crown_is_highlighted_and_centred_in_any_window_size(string size, int requestedCrown, int highlightedCrown)
    {
        CrownStrip strip = null!;
        using var pilot = TestGame.StartPart(page => strip = page.AddRect("Strip").Add(new CrownStrip(380)));
        pilot.Execute($"size {size}");
        strip.ScrollToCrown(requestedCrown, 0);
        pilot.Wait(0.1f);
        var crowns = strip.Rect.GetBehavioursInTree<GoldenTileTournamentCrown>();
        var camera = pilot.App.Camera;
        // Portrait windows show the crown in the centre. Wide ones show the whole row, with equal margins.
        if (camera.AspectRatio < 1)
            Assert.Equal(camera.Position.X, crowns[highlightedCrown - 1].Rect.Position.X, 0.01f);
        else
            Assert.Equal(camera.WorldToView(strip.FlowersIcon.Position).X, 1 - camera.WorldToView(crowns[^1].Rect.Position).X, 0.001f);
        // Only this crown is highlighted. With just enough flowers for it, the bar ends exactly below it.
        Assert.Equal([1f], crowns.Select(static crown => crown.HighlightStrength).Where(static closeness => closeness > 0.01f)
            .Select(static closeness => MathF.Round(closeness)));
        strip.SetFlowerCount(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(highlightedCrown - 1));
        Assert.Equal(crowns[highlightedCrown - 1].Rect.Position.X, strip.FlowersIcon.Position.X, 0.05f);
    }

    [Theory]
    [InlineData("1080x2340", "1100x2340")]
    [InlineData("1080x2340", "1920x1080")]
    [InlineData("1920x1080", "1080x2340")]
    public void The_next_crown_is_highlighted_even_if_the_window_changes_its_size_meanwhile(string oldSize, string newSize)
    {
        CrownStrip strip = null!;
        using var pilot = TestGame.StartPart(page => strip = page.AddRect("Strip").Add(new CrownStrip(380)));
        pilot.Execute($"size {oldSize}");
        strip.ScrollToCrown(3, 1);
        pilot.Execute("wait 0.4", $"size {newSize}", "wait 1");
        var crowns = strip.Rect.GetBehavioursInTree<GoldenTileTournamentCrown>();
        Assert.Equal(1, crowns[2].HighlightStrength, 0.001f);
    }

    [Theory]
    [InlineData(1, E_EnOfTournamentProceedMode.CollectFlowersAndCoins)]
    [InlineData(10, E_EnOfTournamentProceedMode.CollectFlowersAndCoins)]
    [InlineData(11, E_EnOfTournamentProceedMode.CollectFlowers)]
    [InlineData(65, E_EnOfTournamentProceedMode.CollectFlowers)]
    [InlineData(66, E_EnOfTournamentProceedMode.JustContinue)]
    [InlineData(100, E_EnOfTournamentProceedMode.JustContinue)]
    [InlineData(101, E_EnOfTournamentProceedMode.CollectFlowersAndCoins)]
    public void The_final_rank_decides_whether_flowers_and_coins_are_collected(int rank, E_EnOfTournamentProceedMode mode) =>
        Assert.Equal(mode, GoldenTileTournamentEndPopupScreen.GetResultButtonAction(rank));
}
