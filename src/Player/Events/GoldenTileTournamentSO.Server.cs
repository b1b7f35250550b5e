using Morvane.Base;

namespace Morvane.Player;

// Processes the tournament data from the server, which sends dates as seconds from now.
public sealed partial class GoldenTileTournamentSO
{
    /// <summary>
    /// From this level on, the season's pictures are downloaded as soon as the server sends the tournament. Below it, the download starts when the player
    /// wins a new level, see <see cref="CanStartDownloadingSeasons"/>.
    /// </summary>
    private const int MinLevelForSeasonDownload = 50;

    /// <summary>The player's reward in the last tournament. Already credited.</summary>
    public TournamentReward EndTournamentReward { get; private set; } = new();
    public int EndOfTournamentPosition { get; private set; }

    /// <summary>Whether the season of the last tournament has ended, according to the server.</summary>
    public bool SeasonFinished { get; set; }

    /// <param name="tournament">Data from the response to "user_reload".</param>
    /// <param name="accountRestored">Whether the account was just recovered.</param>
    public void SetServerTournamentData(JsonData tournament, bool accountRestored)
    {
        var position = tournament["position"].Int;
        SavedState.tournamentHasFinished = tournament["tournament_has_finished"].Int == 1;
        SeasonFinished = tournament["season_has_finished"].Int == 1;
        SavedState.hasPurchasedSpecialBoltsOffer = tournament["pack_tournament_thunder_available"].Int == 0;
        // While results are pending, the stored dates are those of the finished tournament. Don't mark that tournament as started. Otherwise, the timer would
        // end it again after each response, and the game would send another request each time.
        var hasStarted = tournament["tournament_starts"].Int <= 0;
        SavedState.eventStarted = hasStarted && !HasPendingRewards;
        UpdateSeasonDates(tournament);

        var hasParticipatedBefore = position > 0 || HasPendingRewards || SavedState.currentFlowers > 0;
        if (accountRestored && hasParticipatedBefore)
            TutorialSO.MarkSeen(TutorialSO.GoldenTileTournament);

        var claimsInstantly = HasPendingRewards && accountRestored;
        var keepsPendingResults = HasPendingRewards && !claimsInstantly;
        var newDates = UpdateParticipationAndGetDates(tournament, keepsPendingResults, tournament["event_length"].Int);
        if (newDates is not null)
            (SavedState.tournamentStartDate, SavedState.tournamentEndDate) = newDates.Value;
        else if (SeasonFinished && IsInLoadingScene)
        {
            claimsInstantly = true;
            Profile.LastClaimedCrownLevel = -1;
            Profile.SavePlayerProfile();
        }

        UpdateSeason(tournament);
        SavedState.currentPosition = position;
        SaveGoldenTileTournamentData();
        StartTimer();
        if (Progress.LastAvailableLevel >= MinLevelForSeasonDownload)
            URLSpritesDatabase.Instance.TryToDownloadGTTSeasonSprites(CurrentSeason);
        if (claimsInstantly)
            APIManager.TournamentAPI.GoldenTournamentResult(instantClaim: true);
    }

    private void UpdateSeason(JsonData response)
    {
        if (response["season"].Text is { Length: > 0 } season)
            SavedState.season = season;
    }

    /// <summary>Saves the rankings, the season and the player's flowers from the response to "golden_tournament".</summary>
    public void UpdateRankings(JsonData response)
    {
        UpdateSeasonDates(response);
        UpdateSeason(response);
        SavedState.currentFlowers = response["flowers"].Int;
        SavedState.previousFlowers = SavedState.currentFlowers;
        SavedState.rankingsList = [.. response["rankings"].Select(static row =>
            ReadRankingsItem(row, isSelf: row["user_id"].Text == DataManager.Instance.UserId))];
        SaveGoldenTileTournamentData();
    }

    public void SetTournamentResult(JsonData response) => StoreResults(response);

    /// <summary>Credits the reward and closes the tournament in the same frame, so that both changes are saved together.</summary>
    /// <returns>False if no results were received.</returns>
    public bool TryClaimTournamentResult()
    {
        if (!TryTakeResults(out var response))
            return false;
        SavedState.rankingsList = [.. response["rankings"].Select(static row => ReadRankingsItem(row, isSelf: row["is_self"].Int == 1))];
        var ownRow = RankingList.FindLast(static row => row.is_self || row.user_id == DataManager.Instance.UserId);
        if (ownRow is not null)
            EndOfTournamentPosition = ownRow.position;
        EndTournamentReward = ReadReward(response);
        SavedState.previousFlowers = SavedState.currentFlowers;
        SavedState.currentFlowers += EndTournamentReward.Flowers;
        // The results screen needs the dates of the finished season. The stored dates may already be those of the next season.
        if (response["season_start"].Exists)
            UpdateSeasonDates(response);
        HandleEndOfSeason(response);
        if (EndOfTournamentPosition == 1)
            ObjectivesRegistry.PlayerRankFirstOnGoldenTournament();
        Profile.LastClaimedCrownLevel = EndOfTournamentEarnedCrown;
        Profile.LastClaimedCrownSeason = EndedSeason;
        Profile.SavePlayerProfile();
        MarkCurrentTournamentAsCompleted();
        // The displayed balance is updated later, when the flying coins reach it.
        Inventory.IncreaseCoins(EndTournamentReward.Coins, updateUI: false, save: true);
        return true;
    }

    /// <summary>Credits the reward without showing the results.</summary>
    public void SetTournamentInstantClaimResult(JsonData response)
    {
        if (!HasPendingRewards)
            return;
        var reward = ReadReward(response);
        Inventory.IncreaseCoins(reward.Coins, updateUI: true, save: true);
        UpdateFlowers(reward.Flowers);
        var hasWonTournament = response["rankings"].Any(static row => row["is_self"].Int == 1 && row["position"].Int == 1);
        if (hasWonTournament)
            ObjectivesRegistry.PlayerRankFirstOnGoldenTournament();
        HandleEndOfSeason(response);
        SavedState.tournamentHasFinished = false;
        // A position above 0 means that the player is already taking part in the next tournament.
        SavedState.playerIsParticipating = SavedState.currentPosition > 0;
        MoveToNextTournament();
        SaveGoldenTileTournamentData();
        PlayerParticipationCompleted.Raise();
        ClubTournament.CheckCompletion();
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
    }

    private void HandleEndOfSeason(JsonData response)
    {
        SeasonFinished = response["season_finished"].Int == 1;
        EndedSeason = response["season"].Text;
        SetTournamentEndCrown(response);
    }

    private static TournamentReward ReadReward(JsonData response) => new(response["reward"]["coins"].Int, response["reward"]["flowers"].Int);

    private static GoldenTileTournamentRankingsItem ReadRankingsItem(JsonData row, bool isSelf)
    {
        var reward = ReadReward(row);
        return new GoldenTileTournamentRankingsItem
        {
            user_id = row["user_id"].Text,
            username = row["username"].Text,
            avatar = row["avatar"].Int,
            flowers = row["flowers"].Int,
            avatar_url = row["avatar_url"].Text,
            score = row["score"].Int,
            position = row["position"].Int,
            reward_coins = reward.Coins,
            reward_flowers = reward.Flowers,
            crown_level = row["crown_level"].Int,
            is_self = isSelf,
            avatarData = new AvatarData(isSelf, row["avatar"].Int, row["user_id"].Text, row["avatar_url"].Text, row["crown_level"].Int),
        };
    }
}
