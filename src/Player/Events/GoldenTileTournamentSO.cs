using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The tournament in which players are ranked by their golden tiles.</summary>
public sealed partial class GoldenTileTournamentSO : Tournament
{
    public const string GOLDEN_TILE_TOURNAMENT_FILENAME = "golden_tile_tournament_data.qdrz";

    /// <summary>
    /// From this level on, the season's pictures are downloaded as soon as the server sends the tournament. Below it, the download starts when the player
    /// wins a new level, see <see cref="CanStartDownloadingSeasons"/>.
    /// </summary>
    private const int MinLevelForSeasonDownload = 50;

    /// <summary>True while the game loads. A pending reward from a finished season is then credited without showing the results.</summary>
    public bool IsInLoadingScene;

    private readonly StoredRecord<GoldenTileTournamentData> _storedTournament = new(GOLDEN_TILE_TOURNAMENT_FILENAME);

    public static Signal TournamentStarted { get; } = new();
    public static Signal TournamentTicked { get; } = new();
    public static Signal TournamentFinished { get; } = new();

    /// <summary>Raised when the player has received the results of a tournament, and can take part in the next one.</summary>
    public static Signal PlayerParticipationCompleted { get; } = new();

    private GoldenTileTournamentData SavedState => _storedTournament.Record;
    private protected override ITournamentParticipation Participation => SavedState;

    public int CurrentPlayerPosition => Position;
    public List<GoldenTileTournamentRankingsItem> RankingList => SavedState.rankingsList;
    public DateTime TournamentStartDate => LocalTime.Parse(SavedState.tournamentStartDate);
    public DateTime TournamentEndDate => LocalTime.Parse(SavedState.tournamentEndDate);
    public override DateTime EndDate => TournamentEndDate;

    /// <summary>The player's reward in the last tournament. Already credited.</summary>
    public TournamentReward EndTournamentReward { get; private set; } = new();
    public int EndOfTournamentPosition { get; private set; }

    /// <summary>Whole seconds until the tournament ends; -1 if it has ended.</summary>
    public int TournamentEndTimeLeft { get; private set; }

    internal bool IsRunning => IsNowBetween(SavedState.tournamentStartDate, SavedState.tournamentEndDate);

    /// <summary>
    /// Whether a later tournament has ended while the results of an earlier one are still pending. The stored dates are then still those of the earlier
    /// one. Without this check, the club tournament wouldn't end on time, as it has no timer of its own.
    /// </summary>
    private bool HasLaterTournamentEnded => HasPendingRewards && NextDates is not null && LocalTime.Parse(NextDates.Value.EndDate) <= LocalTime.Now;

    public bool HasPurchasedBoltsOffer
    {
        get => SavedState.hasPurchasedSpecialBoltsOffer;
        set => SavedState.hasPurchasedSpecialBoltsOffer = value;
    }

    /// <summary>Golden tiles collected in the current tournament, or in the last one while its results are pending.</summary>
    public int CollectedTiles => PlayerIsParticipating || HasPendingRewards ? SavedState.collectedTiles : 0;

    public GoldenTileTournamentSO() => Reset();

    /// <summary>Updates the tournament and its season from the server, which sends dates as seconds from now.</summary>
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
        UpdateNextDates(tournament, tournament["event_length"].Int);
        UpdateParticipation(position, keepsPendingResults);
        if (!keepsPendingResults)
            ReplaceDatesWithNextOnes();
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

    /// <summary>Saves the rankings, the season and the player's flowers from the response to "golden_tournament".</summary>
    public void UpdateRankings(JsonData response)
    {
        UpdateSeasonDates(response);
        UpdateSeason(response);
        SavedState.currentFlowers = response["flowers"].Int;
        SavedState.previousFlowers = SavedState.currentFlowers;
        SavedState.rankingsList = [.. response["rankings"].Select(static row =>
            GoldenTileTournamentRankingsItem.Read(row, isSelf: row["user_id"].Text == DataManager.Instance.UserId))];
        SaveGoldenTileTournamentData();
    }

    public void SetTournamentResult(JsonData response) => StoreResults(response);

    /// <summary>Credits the reward and closes the tournament in the same frame, so that both changes are saved together.</summary>
    /// <returns>False if no results were received.</returns>
    public bool TryClaimTournamentResult()
    {
        if (!TryTakeResults(out var response))
            return false;
        SavedState.rankingsList = [.. response["rankings"].Select(static row => GoldenTileTournamentRankingsItem.Read(row, isSelf: row["is_self"].Int == 1))];
        var ownRow = RankingList.FindLast(static row => row.is_self || row.user_id == DataManager.Instance.UserId);
        if (ownRow is not null)
            EndOfTournamentPosition = ownRow.position;
        EndTournamentReward = TournamentReward.Read(response);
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
        var reward = TournamentReward.Read(response);
        Inventory.IncreaseCoins(reward.Coins, updateUI: true, save: true);
        UpdateFlowers(reward.Flowers);
        var hasWonTournament = response["rankings"].Any(static row => row["is_self"].Int == 1 && row["position"].Int == 1);
        if (hasWonTournament)
            ObjectivesRegistry.PlayerRankFirstOnGoldenTournament();
        HandleEndOfSeason(response);
        // A position above 0 means that the player is already taking part in the next tournament.
        SavedState.playerIsParticipating = SavedState.currentPosition > 0;
        MoveToNextTournament();
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
    }

    public void AddCollectedTiles(int tileCount)
    {
        if (tileCount == 0)
            return;
        SavedState.collectedTiles = CollectedTiles + tileCount;
        SaveGoldenTileTournamentData();
    }

    public void SetPosition(int position) => UpdatePosition(position);

    public void HasStartedParticipating()
    {
        SavedState.playerIsParticipating = true;
        SaveGoldenTileTournamentData();
    }

    /// <summary>Called when the reward is credited. Afterwards, the player can take part in the next tournament.</summary>
    public void MarkCurrentTournamentAsCompleted()
    {
        SavedState.hasPurchasedSpecialBoltsOffer = false;
        SavedState.playerIsParticipating = false;
        MoveToNextTournament();
    }

    private void MoveToNextTournament()
    {
        SavedState.tournamentHasFinished = false;
        SavedState.collectedTiles = 0;
        ReplaceDatesWithNextOnes();
        SaveGoldenTileTournamentData();
        PlayerParticipationCompleted.Raise();
        ClubTournament.CheckCompletion();
    }

    /// <summary>
    /// Replaces the stored dates with those of the current or next tournament, if the server has already sent them. The stored dates are also sent to the
    /// built-in server, which uses them to find pending results.
    /// </summary>
    private void ReplaceDatesWithNextOnes()
    {
        if (NextDates is not null)
            (SavedState.tournamentStartDate, SavedState.tournamentEndDate) = NextDates.Value;
    }

    public void StartTimer() => GameManager.TimerTicked.Add(OnGameTimerTick);

    public void OnGameTimerTick()
    {
        TournamentEndTimeLeft = Math.Max(LocalTime.GetSecondsUntil(TournamentEndDate), -1);
        var hasEnded = SavedState.eventStarted && TournamentEndDate <= LocalTime.Now;
        if (hasEnded || HasLaterTournamentEnded)
        {
            FinishTournament();
            return;
        }
        if (!SavedState.eventStarted && IsRunning)
        {
            SavedState.eventStarted = true;
            SaveGoldenTileTournamentData();
            TournamentStarted.Raise();
        }
        TournamentTicked.Raise();
    }

    private void FinishTournament()
    {
        SavedState.eventStarted = false;
        if (PlayerIsParticipating)
        {
            SavedState.tournamentHasFinished = true;
            SavedState.hasPurchasedSpecialBoltsOffer = false;
        }
        ClubTournament.SetTournamentHasFinished();
        SaveGoldenTileTournamentData();
        GameManager.TimerTicked.Remove(OnGameTimerTick);
        Log.Debug("[GoldenTileTournamentSO][OnGameTimerTick] Tournament has finished");
        TournamentFinished.Raise();
    }

    public IEnumerator<Wait> LoadTournamentData()
    {
        yield return Wait.For(_storedTournament.Load("[GoldenTileTournamentSO][LoadTournamentData] golden tile tournament file is Null or Empty"));
        if (!_storedTournament.WasFound)
            yield break;
        if (LocalTime.TryParse(SavedState.tournamentEndDate, out var endDate))
            CatchUp(endDate);
        StartTimer();
    }

    /// <summary>Updates the saved state if the tournament has started or ended while the game was closed.</summary>
    private void CatchUp(DateTime endDate)
    {
        var now = LocalTime.Now;
        if (PlayerIsParticipating && endDate < now)
            SavedState.tournamentHasFinished = true;
        var hasStarted = LocalTime.TryParse(SavedState.tournamentStartDate, out var startDate) && startDate < now;
        if (hasStarted && now < endDate)
        {
            SavedState.eventStarted = true;
            SaveGoldenTileTournamentData();
        }
    }

    public void SaveGoldenTileTournamentData() => _storedTournament.Save();

    public void DeleteAllData()
    {
        _storedTournament.Delete();
        Reset();
    }

    public void Reset()
    {
        _storedTournament.Replace(new GoldenTileTournamentData());
        _seasonBeforeCurrent = "";
        ResetUnsavedState();
    }
}
