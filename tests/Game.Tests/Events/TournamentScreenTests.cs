namespace Morvane.Game.Tests.Events;

/// <summary>A weekend's tournament by taps, at home and alone with the world there.</summary>
public sealed class TournamentScreenTests
{
    private static GTTAndClubButtonsController Buttons => (GTTAndClubButtonsController)SidebarsManager.Instance!.sidebarMiddleLeftController.TournamentButtons!;

    private static void Win(Pilot pilot, int levels)
    {
        for (; levels > 0; levels--)
            pilot.WinLevel(goldenTiles: 9);
        pilot.GoHome();
    }

    [Fact]
    public void Golden_tiles_lead_into_a_tournament_and_its_results_are_paid_once_wherever_the_game_is_killed()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        var button = Buttons.goldenTileTournamentButtonController;
        Assert.Equal((SocialEventState.NotInEvent, "..."), (button.SocialEventState, button.Place));
        // First to the introduction of the season.
        pilot.Do("tap GoldenTileTournament", "wait for GoldenTileIntroPopup 3", "wait 1", "key escape", "wait 0.5");
        Win(pilot, 2);
        Assert.True(TutorialSO.IsSeen(TutorialSO.TournamentRank), "Its tutorial comes when there is a place to look at");
        Assert.Equal((SocialEventState.InEvent, $"{GoldenTileTournament.CurrentPlayerPosition}"), (button.SocialEventState, button.Place));

        pilot.Do("clock 2026-12-21 09:59:58", "wait 4");
        Assert.Equal((SocialEventState.Ended, "!", true), (button.SocialEventState, button.Place, GoldenTileTournament.HasPendingRewards));
        // The server has booked the results, but its answer never arrives.
        var coins = Inventory.Coins;
        pilot.Do("server slow 1", "tap GoldenTileTournament", "wait 1.6");
        pilot.ComeBack();
        Assert.Equal((coins, true), (Inventory.Coins, GoldenTileTournament.HasPendingRewards));
        // A second passes before the answer: the tournament that has ended has no time left, but its results are still to be seen.
        pilot.Do("server slow 0.9", "tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1");
        var reward = GoldenTileTournament.EndTournamentReward;
        Assert.Equal((coins + reward.Coins, reward.Flowers, false),
            (Inventory.Coins, GoldenTileTournament.CurrentFlowers, GoldenTileTournament.HasPendingRewards));
        // Killed before he has collected them, and then for good.
        pilot.ComeBack();
        Assert.Equal((coins + reward.Coins, reward.Flowers, false),
            (Inventory.Coins, GoldenTileTournament.CurrentFlowers, GoldenTileTournament.HasPendingRewards));
    }

    [Fact]
    public void A_tournament_whose_crowns_come_late_stands_and_explains_itself_as_soon_as_they_are_there()
    {
        using var pilot = Play.Game();
        pilot.Do("clock 2026-12-18 12:00", "reach 127", "restart", "wait for dashboard 9", "wait 3", "restart", "wait for dashboard 9",
            $"pref delete Tutorial_Level_{TutorialSO.GoldenTileTournament}_completed");
        SaveLoadManager.DeleteDirectory(URLSpritesDatabase.URL_SPRITES_DIRECTORY);
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        Assert.False(SocialEventsManager.Instance.IsEventDisplaying(E_SocialEvent.goldenTileTournament));
        pilot.Wait(3);
        Assert.Equal((true, true), (SocialEventsManager.Instance.IsEventDisplaying(E_SocialEvent.goldenTileTournament),
            TutorialSO.IsSeen(TutorialSO.GoldenTileTournament)));
    }

    [Fact]
    public void A_kill_right_after_the_win_costs_no_golden_tile()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        pilot.Do($"level {Progress.LastAvailableLevel}", "wait for playing 10", "win 3 9");
        Assert.False(GoldenTileTournament.PlayerIsParticipating);
        pilot.ComeBack();
        Assert.True(GoldenTileTournament.PlayerIsParticipating);
        pilot.Do("tap GoldenTileTournament", "wait for GoldenTileTournament 5", "wait 2");
        Assert.Equal(9, GoldenTileTournament.RankingList.Single(static row => row.is_self).score);
    }

    [Fact]
    public void A_tournament_that_ends_while_its_rankings_are_on_their_way_leaves_no_dead_buttons()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        Win(pilot, 1);
        pilot.Do("open GoldenTileTournament", "wait 2", "tap BackButton", "wait 1", "clock 2026-12-21 09:59:50");
        pilot.Do("server slow 1.5", "open GoldenTileTournament", "wait 0.3", "clock 2026-12-21 10:00", "wait 4");
        Assert.Equal((E_CurrentGameState.dashboard, true), (GameManager.CurrentGameState, Gate.IsOpen));
    }

    [Fact]
    public void The_button_of_the_clubs_leaves_from_where_it_is_not_from_above_that_of_the_players()
    {
        using var pilot = Veterans.Start(128, "2026-12-18 12:00");
        TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        Win(pilot, 1);
        pilot.Do("clock 2026-12-21 09:59:58");
        var (clubs, places) = (Buttons.clubTournamentButtonController, new HashSet<float>());
        while (clubs.Object.ActiveInTree)
        {
            places.Add(clubs.Rect.AnchoredPosition.Y);
            pilot.Wait(0.1f);
        }
        Assert.Single(places);
        pilot.Wait(0.3f);
        Assert.Equal(0, Buttons.goldenTileTournamentButtonController.Rect.AnchoredPosition.Y);
    }

    [Fact]
    public void A_season_ends_with_the_crown_that_its_flowers_earned()
    {
        using var pilot = Veterans.Start(128, "2026-12-25 12:00");
        Win(pilot, 2);
        pilot.Do("clock 2026-12-28 09:59:58", "wait 4", "tap GoldenTileTournament", "wait for GoldenTileTournamentEnd 5", "wait 1",
            "key escape", "wait 6");
        var crown = GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(GoldenTileTournament.CurrentFlowers) + 1;
        Assert.Equal((crown, GoldenTileTournament.CurrentFlowers),
            (GoldenTileTournament.EndOfTournamentEarnedCrown, GoldenTileTournament.PreviousFlowersValue));
        pilot.Do("tap CONTINUE", "wait for EndOfSeasonPopup 3", "wait 1");
        pilot.Do("tap CLAIM", "wait for PlayerProfile 5", "wait 2", "key escape", "wait 1");
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.Equal([(crown, "lagoon")], Profile.selfPlayerProfileData.earnedGoldenTileTournamentCrowns.Select(own => (own.level, own.season)));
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
    public void Flowers_reach_from_crown_to_crown(int flowers, float width)
    {
        using var pilot = Play.Unseen();
        Assert.Equal(width, CrownStrip.WidthAt(flowers), 0.1f);
    }

    /// <param name="asked">Others than 1 to 15 stop at the ends.</param>
    [Theory]
    [InlineData("1080x2340", 1, 1)]
    [InlineData("1080x2340", 8, 8)]
    [InlineData("1536x2048", 8, 8)]
    [InlineData("1280x1024", 1, 1)]
    [InlineData("1920x1080", 8, 8)]
    [InlineData("3440x1440", 15, 15)]
    [InlineData("621x1344", 0, 1)]
    [InlineData("621x1344", 16, 15)]
    public void The_next_crown_stands_in_the_light_in_any_window(string size, int asked, int seen)
    {
        CrownStrip strip = null!;
        using var pilot = Play.Part(page => strip = page.AddRect("Strip").Add(new CrownStrip(380)));
        pilot.Do($"size {size}");
        strip.ScrollToCrown(asked, 0);
        pilot.Wait(0.1f);
        var crowns = strip.Rect.GetAll<GoldenTileTournamentCrown>();
        var camera = pilot.App.Camera;
        // In the middle of an upright window; a broad one shows the whole row, with as much room on its left as on its right.
        if (camera.Aspect < 1)
            Assert.Equal(camera.Position.X, crowns[seen - 1].Rect.Position.X, 0.01f);
        else
            Assert.Equal(camera.WorldToView(strip.FlowersIcon.Position).X, 1 - camera.WorldToView(crowns[^1].Rect.Position).X, 0.001f);
        // It alone is large and bright, and the flowers that earn it stand below it.
        Assert.Equal([1f], crowns.Select(static crown => crown.Closeness).Where(static closeness => closeness > 0.01f)
            .Select(static closeness => MathF.Round(closeness)));
        strip.SetFlowers(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(seen - 1));
        Assert.Equal(crowns[seen - 1].Rect.Position.X, strip.FlowersIcon.Position.X, 0.05f);
    }

    [Theory]
    [InlineData(1, E_EnOfTournamentProceedMode.CollectFlowersAndCoins)]
    [InlineData(10, E_EnOfTournamentProceedMode.CollectFlowersAndCoins)]
    [InlineData(11, E_EnOfTournamentProceedMode.CollectFlowers)]
    [InlineData(65, E_EnOfTournamentProceedMode.CollectFlowers)]
    [InlineData(66, E_EnOfTournamentProceedMode.JustContinue)]
    [InlineData(100, E_EnOfTournamentProceedMode.JustContinue)]
    [InlineData(101, E_EnOfTournamentProceedMode.CollectFlowersAndCoins)]
    public void Places_earn_flowers_and_coins(int place, E_EnOfTournamentProceedMode mode) =>
        Assert.Equal(mode, GoldenTileTournamentEndPopupScreen.ModeAt(place));
}
