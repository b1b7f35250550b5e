using System.Runtime.CompilerServices;

namespace Morvane.Game.Tests.Events;

public class TournamentTests : StoreTest
{
    private const int Week = 604800;

    private static void ReceiveData(int startsIn = -60, int endsIn = 3600, int position = 0, int finished = 0, int clubPosition = 0, int canParticipate = 0,
        bool restored = false)
    {
        var dates = $"\"tournament_starts\":{startsIn},\"tournament_ends\":{endsIn},\"tournament_has_finished\":{finished}";
        GoldenTileTournament.SetServerTournamentData(Parse($$"""{ {{dates}},"event_length":{{Week}},"position":{{position}},"season":"sakura"}"""), restored);
        ClubTournament.SetServerTournamentData(Parse($$"""{ {{dates}},"position":{{clubPosition}},"can_participate":{{canParticipate}} }"""), restored, Week);
    }

    [Theory]
    [InlineData(-60, 3600, -60, 3600)]
    [InlineData(60, 0, 60, Week + 60)]
    [InlineData(0, 3600, 3600 - Week, 3600)]
    public void Tournament_dates_are_calculated_from_the_relative_seconds_of_the_server(int startsIn, int endsIn, int start, int end)
    {
        ReceiveData(startsIn, endsIn);
        Assert.Equal((Noon.AddSeconds(start), Noon.AddSeconds(end)), (GoldenTileTournament.TournamentStartDate, GoldenTileTournament.TournamentEndDate));
        Assert.Equal((Noon.AddSeconds(start), Noon.AddSeconds(end)), (ClubTournament.StartOfTournamentDate, ClubTournament.EndOfTournamentDate));
        Assert.Equal((100, false, ""),
            (new GoldenTileTournamentData().currentPosition, GoldenTileTournament.PlayerIsParticipating, GoldenTileTournament.EndedSeason));
    }

    [Fact]
    public void Without_a_saved_tournament_none_is_in_progress()
    {
        // Like the real clock, and unlike that of other tests, this one advances between two readings.
        var now = Noon;
        GetTimeSource(Clock) = () => now = now.AddTicks(1);
        Assert.Equal((false, false), (ClubTournament.TheresATournamentInProgress, GoldenTileTournament.IsRunning));
    }

    [UnsafeAccessor(UnsafeAccessorKind.Field, Name = "_getUtcNow")]
    private static extern ref Func<DateTime> GetTimeSource(Clock clock);

    [Fact]
    public void Participants_have_pending_rewards_after_the_end_of_a_tournament()
    {
        var events = new List<string>();
        GoldenTileTournamentSO.TournamentStarted.Add(() => events.Add("start"));
        GoldenTileTournamentSO.TournamentTicked.Add(() => events.Add("tick"));
        GoldenTileTournamentSO.TournamentFinished.Add(() => events.Add("end"));
        GoldenTileTournamentSO.PlayerParticipationCompleted.Add(() => events.Add("seen"));
        ReceiveData(startsIn: 60, endsIn: 3600, position: 7, clubPosition: 2);
        GoldenTileTournament.HasPurchasedBoltsOffer = true;
        TickAt(Noon.AddSeconds(60));
        TickAt(Noon.AddSeconds(3600));
        Pilot.Wait(2);
        Assert.Equal((true, true, false),
            (GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards, GoldenTileTournament.HasPurchasedBoltsOffer));
        GoldenTileTournament.MarkCurrentTournamentAsCompleted();
        Assert.Equal((false, false), (GoldenTileTournament.HasPendingRewards, GoldenTileTournament.PlayerIsParticipating));
        Assert.Equal(["start", "tick", "end", "seen"], events);
    }

    [Fact]
    public void After_only_the_club_results_were_viewed_TournamentFinished_is_not_raised_again()
    {
        ReceiveData(endsIn: 60, position: 7, clubPosition: 2);
        TickAt(Noon.AddSeconds(60));
        // Both tournaments have pending results, and the next ones are running.
        ReceiveData(position: 7, clubPosition: 3, finished: 1);
        ClubTournament.TournamentResult(Parse("""{"rankings":[]}"""));
        Assert.True(ClubTournament.TryClaimTournamentResult());
        ClubTournament.CheckIfTheresAnewTournamentToStart();
        var raiseCount = 0;
        GoldenTileTournamentSO.TournamentFinished.Add(() => raiseCount++);
        Pilot.Wait(3);
        Assert.Equal((0, true, false, true),
            (raiseCount, GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards, ClubTournament.TheresATournamentInProgress));
    }

    [Fact]
    public void The_club_tournament_ends_on_time_while_older_golden_tile_results_are_pending()
    {
        ReceiveData(endsIn: 3600, position: 7, clubPosition: 3, finished: 1);
        ClubTournament.TournamentResult(Parse("""{"rankings":[]}"""));
        Assert.True(ClubTournament.TryClaimTournamentResult());
        ClubTournament.CheckIfTheresAnewTournamentToStart();
        var raiseCount = 0;
        GoldenTileTournamentSO.TournamentFinished.Add(() => raiseCount++);
        TickAt(Noon.AddSeconds(3599));
        Assert.Equal((0, false), (raiseCount, ClubTournament.HasPendingRewards));
        TickAt(Noon.AddSeconds(3600));
        Pilot.Wait(3);
        Assert.Equal((1, true, true), (raiseCount, GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards));
    }

    [Theory]
    [InlineData(7, true)]
    [InlineData(0, false)]
    public void A_tournament_that_ended_while_the_game_was_closed_has_results_at_the_next_start(int position, bool hasResults)
    {
        ReceiveData(position: position, clubPosition: position);
        Restart(TimeSpan.FromHours(2));
        Assert.Equal((hasResults, hasResults), (GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards));
    }

    [Theory]
    [InlineData(12, 5, true, 12)]
    [InlineData(12, 20, false, 12)]
    [InlineData(100, 100, false, 100)]
    public void A_better_position_is_reported_as_new_until_the_player_has_seen_it(int before, int now, bool isNew, int previous)
    {
        GoldenTileTournament.SetPosition(before);
        ClubTournament.SetCurrentPosition(before);
        GoldenTileTournament.SetPosition(now);
        ClubTournament.SetNewPosition(now);
        Assert.Equal((isNew, previous), (GoldenTileTournament.PlayerHasReachedNewPosition, GoldenTileTournament.PlayerPreviousPosition));
        Assert.Equal((isNew, previous), (ClubTournament.PlayerHasReachedNewPosition, ClubTournament.PlayerPreviousPosition));
        GoldenTileTournament.PlayerHasReachedNewPosition = false;
        Assert.Equal(now, GoldenTileTournament.PlayerPreviousPosition);
    }

    [Theory]
    [InlineData(9, 0)]
    [InlineData(10, 1)]
    [InlineData(239, 12)]
    [InlineData(240, 13)]
    [InlineData(279, 13)]
    [InlineData(280, 14)]
    [InlineData(339, 14)]
    [InlineData(340, 15)]
    [InlineData(1000, 15)]
    public void The_number_of_flowers_determines_the_crown(int flowers, int crown)
    {
        Assert.Equal(crown, GoldenTileTournament.GetNextCrownIndexAccordingToFlowersAmount(flowers) + 1);
        Assert.True(GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown - 1) <= flowers);
        Assert.True(crown == 15 || GoldenTileTournament.GetNeededFlowersToUnlockCrownIndex(crown) > flowers);
        GoldenTileTournament.CurrentFlowers = flowers;
        Assert.Equal(Math.Min(flowers, 340), GoldenTileTournament.CurrentFlowers);
    }

    /// <summary>The last season of the player, who returns after some weeks, was "sakura". The names of seasons recur after nine months.</summary>
    [Theory]
    [InlineData(8, "sakura", false)]
    [InlineData(8, "lagoon", true)]
    [InlineData(40, "sakura", true)]
    public void Players_who_missed_the_end_of_a_season_see_their_crown(int weeks, string season, bool isCrownShown)
    {
        GoldenTileTournament.CurrentFlowers = 85;
        ReceiveData();
        Restart(TimeSpan.FromDays(7 * weeks));
        GoldenTileTournament.CheckForEndedSeason(Parse($$"""{"season":"{{season}}"}"""));
        Assert.Equal(isCrownShown, GoldenTileTournament.TriggerEndOfSeasonOnDashboard);
    }

    /// <summary>The player has 85 flowers before the results, and 105 after them.</summary>
    [Theory]
    [InlineData("""{"rankings":[],"reward":{"coins":50,"flowers":20}}""", 6, false)]
    [InlineData("""{"rankings":[],"reward":{"coins":50,"flowers":20},"season_finished":1}""", 6, true)]
    [InlineData("""{"rankings":[],"reward":{"coins":50,"flowers":20},"season_finished":1,"season_crown":"sakura_9"}""", 9, true)]
    [InlineData("""{"rankings":[],"reward":{"coins":50,"flowers":20},"season_finished":1,"season_crown":"sakura"}""", 6, true)]
    [InlineData("""{"rankings":[],"reward":{"coins":50,"flowers":20,"crown":7},"season_finished":1,"season_crown":"sakura_9"}""", 7, true)]
    [InlineData("""{"rankings":[],"reward":{"coins":50,"flowers":20,"crown":0},"season_finished":1}""", 0, false)]
    public void Tournament_results_contain_a_crown_and_a_reward_that_is_credited_once(string results, int crown, bool endOfSeason)
    {
        ReceiveData(startsIn: 500, finished: 1);
        GoldenTileTournament.CurrentFlowers = 85;
        var coins = Inventory.Coins;
        // Nothing is credited before the player views the results.
        GoldenTileTournament.SetTournamentResult(Parse(results));
        Assert.Equal((85, true), (GoldenTileTournament.CurrentFlowers, GoldenTileTournament.HasPendingRewards));
        Assert.True(GoldenTileTournament.TryClaimTournamentResult());
        Assert.Equal((105, 85, crown, endOfSeason),
            (GoldenTileTournament.CurrentFlowers, GoldenTileTournament.PreviousFlowersValue,
                GoldenTileTournament.EndOfTournamentEarnedCrown, GoldenTileTournament.TriggerEndOfSeasonOnDashboard));
        GoldenTileTournament.SetTournamentResult(Parse(results));
        Assert.False(GoldenTileTournament.TryClaimTournamentResult());
        Restart();
        Assert.Equal((false, coins + 50, 105), (GoldenTileTournament.HasPendingRewards, Inventory.Coins, GoldenTileTournament.CurrentFlowers));
        Assert.Equal((crown, endOfSeason), (GoldenTileTournament.EndOfTournamentEarnedCrown, GoldenTileTournament.TriggerEndOfSeasonOnDashboard));
    }

    [Fact]
    public void Results_of_a_deleted_account_are_not_credited_to_the_next_one()
    {
        ReceiveData(startsIn: 500, finished: 1);
        GoldenTileTournament.SetTournamentResult(Parse("""{"rankings":[],"reward":{"coins":50}}"""));
        ClubTournament.TournamentResult(Parse("""{"rankings":[],"reward":{"coins":50}}"""));
        Tournaments.DeleteAllData();
        ReceiveData(startsIn: 500, finished: 1);
        Assert.Equal((false, false), (GoldenTileTournament.TryClaimTournamentResult(), ClubTournament.TryClaimTournamentResult()));
    }

    [Fact]
    public void The_results_of_a_season_show_its_own_dates_and_not_those_of_the_next()
    {
        ReceiveData(startsIn: 500, finished: 1);
        GoldenTileTournament.SetTournamentResult(Parse("""{"rankings":[],"season_start":"2026-04-03","season_end":"2026-06-15"}"""));
        Assert.True(GoldenTileTournament.TryClaimTournamentResult());
        Assert.Equal((new DateTime(2026, 4, 3), new DateTime(2026, 6, 15)), (GoldenTileTournament.SeasonStartDate, GoldenTileTournament.SeasonEndDate));
    }

    /// <summary>When a player recovers an account by signing in, pending rewards are credited without showing the results.</summary>
    [Fact]
    public void Rewards_claimed_during_an_account_recovery_are_credited_once()
    {
        ReceiveData(startsIn: 500, finished: 1);
        GoldenTileTournament.CurrentFlowers = 85;
        var coins = Inventory.Coins;
        for (var times = 0; times < 2; times++)
        {
            GoldenTileTournament.SetTournamentInstantClaimResult(Parse("""{"reward":{"coins":50,"flowers":20}}"""));
            ClubTournament.SetTournamentInstantClaimResult(Parse("""{"reward":{"coins":30}}"""));
        }
        Restart();
        Assert.Equal((coins + 80, 105), (Inventory.Coins, GoldenTileTournament.CurrentFlowers));
        Assert.Equal((false, false), (GoldenTileTournament.HasPendingRewards, ClubTournament.HasPendingRewards));
    }

    [Fact]
    public void Rankings_mark_the_player_and_are_kept_after_a_restart()
    {
        DataManager.Instance.SavePlayerCredentials("77", "token");
        var rankings = """
            {"season":"winter","flowers":400,"season_start":"2026-06-01","season_end":"soon","rankings":[
                {"user_id":"5","username":"Moss","score":90,"position":1,"reward":{"coins":500,"flowers":40},"is_self":0},
                {"user_id":"77","username":"Fern","avatar":3,"score":50,"position":2,"crown_level":4,"is_self":1}]}
            """;
        GoldenTileTournament.UpdateRankings(Parse(rankings));
        Assert.Equal(("winter", 340, new DateTime(2026, 6, 1), Noon),
            (GoldenTileTournament.CurrentSeason, GoldenTileTournament.CurrentFlowers, GoldenTileTournament.SeasonStartDate,
                GoldenTileTournament.SeasonEndDate));
        Assert.Equal([(false, 500, 0), (true, 0, 4)], GoldenTileTournament.RankingList.Select(row => (row.is_self, row.reward_coins, row.avatarData.crown)));
        Restart();
        Assert.Equal(["Moss", "Fern"], GoldenTileTournament.RankingList.Select(row => row.username));
        ReceiveData(startsIn: 500, finished: 1);
        GoldenTileTournament.SetTournamentResult(Parse(rankings));
        GoldenTileTournament.TryClaimTournamentResult();
        Assert.Equal(2, GoldenTileTournament.EndOfTournamentPosition);
    }

    [Theory]
    [InlineData(false, 3600)]
    [InlineData(true, 7200)]
    public void Club_results_that_arrive_after_viewed_ones_belong_to_another_tournament(bool areResultsViewed, int secondsToEnd)
    {
        ReceiveData(clubPosition: 8);
        ReceiveData(startsIn: 500, finished: 1);
        if (areResultsViewed)
        {
            ClubTournament.TournamentResult(Parse("""{"rankings":[]}"""));
            Assert.True(ClubTournament.TryClaimTournamentResult());
        }
        ReceiveData(startsIn: 500, endsIn: 7200, finished: 1);
        Assert.Equal((true, false, Noon.AddSeconds(secondsToEnd)),
            (ClubTournament.HasPendingRewards, ClubTournament.PlayerHasCompletedTournament, ClubTournament.EndDate));
    }

    [Fact]
    public void A_level_won_before_the_old_club_results_are_seen_enters_the_player_in_the_current_tournament()
    {
        ReceiveData(clubPosition: 8);
        ReceiveData(finished: 1);
        ClubTournament.SetNewPosition(3);
        ClubTournament.TournamentResult(Parse("""{"rankings":[]}"""));
        Assert.True(ClubTournament.TryClaimTournamentResult());
        ClubTournament.CheckIfTheresAnewTournamentToStart();
        Assert.Equal((true, 3), (ClubTournament.PlayerIsParticipating, ClubTournament.CurrentPlayersClubPosition));
    }

    [Fact]
    public void Club_rewards_are_credited_once_and_the_next_club_tournament_follows()
    {
        ReceiveData(clubPosition: 8);
        ReceiveData(startsIn: 500, finished: 1, clubPosition: 3);
        Assert.Equal((true, Noon.AddSeconds(3600)), (ClubTournament.HasPendingRewards, ClubTournament.EndOfTournamentDate));
        var coins = Inventory.Coins;
        var results = """{"season":"ember","rankings":[{"is_self":1,"position":8,"reward":{"coins":90}},{"position":9}],"reward":{"coins":30}}""";
        for (var times = 0; times < 2; times++)
        {
            ClubTournament.TournamentResult(Parse(results));
            Assert.Equal(times == 0, ClubTournament.TryClaimTournamentResult());
            Assert.Equal((8, 90, coins + 30), (ClubTournament.EndOfTournamentPosition, ClubTournament.EndOfTournamentClubReward, Inventory.Coins));
        }
        Assert.Equal(("sakura", "ember"), (GoldenTileTournament.CurrentSeason, ClubTournament.EndOfTournamentSeason));
        ClubTournament.CheckIfTheresAnewTournamentToStart();
        Assert.Equal((true, 3, false, false),
            (ClubTournament.PlayerIsParticipating, ClubTournament.CurrentPlayersClubPosition,
                ClubTournament.HasPendingRewards, ClubTournament.PlayerHasCompletedTournament));
    }

    [Theory]
    [InlineData("stay", true)]
    [InlineData("leave", false)]
    [InlineData("kick", false)]
    public void Leaving_the_club_during_a_tournament_forfeits_its_results(string action, bool hasResults)
    {
        Progress.LastAvailableLevel = 61;
        ReceiveData(clubPosition: 4, canParticipate: 1);
        if (action == "leave")
            APIManager.ClubsAPI.ClubLeave();
        else if (action == "kick")
            APIManager.MessageReceivedHandler(
                $$"""{"response":"club_activity","chat_id":"1","chat_type":"kick","user_id":"{{DataManager.Instance.UserId}}"}""");
        Assert.Equal((hasResults, hasResults), (ClubTournament.PlayerIsParticipating, ClubTournament.WasInAClubBefore));
        TickAt(Noon.AddSeconds(3600));
        Assert.Equal((hasResults, true), (ClubTournament.HasPendingRewards, ClubTournament.WasInAClubBefore));
        Restart();
        Assert.Equal(hasResults, ClubTournament.HasPendingRewards);
    }

    /// <summary>The last two values are expected after the response to a won level.</summary>
    [Theory]
    [InlineData(61, false, true, true, 12)]
    [InlineData(60, false, true, false, 15)]
    [InlineData(61, true, true, false, 15)]
    [InlineData(61, false, false, false, 15)]
    public void Only_new_levels_of_eligible_players_count_for_the_tournament(int lastAvailableLevel, bool isReplay, bool hasSeenTutorial, bool participates,
        int position)
    {
        Progress.LastAvailableLevel = lastAvailableLevel;
        Progress.DidReplayLevel = isReplay;
        if (hasSeenTutorial)
            TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);
        ReceiveData();
        GoldenTileTournament.SetPosition(15);
        Tournaments.UpdatePlayersParticipationWhenServerResponds = true;
        Tournaments.UpdateTournamentsPositionsOnLevelComplete(Parse("""{"golden_tournament":{"position":12}}"""));
        Assert.Equal((participates, position, false),
            (GoldenTileTournament.PlayerIsParticipating, GoldenTileTournament.CurrentPlayerPosition, ClubTournament.PlayerIsParticipating));
        Assert.Equal(!participates, Tournaments.UpdatePlayersParticipationWhenServerResponds);
    }
}
