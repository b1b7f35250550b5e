using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The tournament in which players are ranked by their golden tiles.</summary>
public sealed partial class GoldenTileTournamentSO : Tournament
{
    public const string GOLDEN_TILE_TOURNAMENT_FILENAME = "golden_tile_tournament_data.qdrz";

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

    /// <summary>Whole seconds until the tournament ends; -1 if it has ended.</summary>
    public int TournamentEndTimeLeft { get; private set; }

    internal bool IsRunning => IsNowBetween(SavedState.tournamentStartDate, SavedState.tournamentEndDate);

    public bool HasPurchasedBoltsOffer
    {
        get => SavedState.hasPurchasedSpecialBoltsOffer;
        set => SavedState.hasPurchasedSpecialBoltsOffer = value;
    }

    /// <summary>Golden tiles collected in the current tournament, or in the last one while its results are pending.</summary>
    public int CollectedTiles => PlayerIsParticipating || HasPendingRewards ? SavedState.collectedTiles : 0;

    public GoldenTileTournamentSO() => Reset();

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
        if (PlayerHasCompletedTournament)
            return;
        SavedState.hasPurchasedSpecialBoltsOffer = false;
        SavedState.playerIsParticipating = false;
        SavedState.tournamentHasFinished = false;
        MoveToNextTournament();
        SaveGoldenTileTournamentData();
        PlayerParticipationCompleted.Raise();
        ClubTournament.CheckCompletion();
    }

    /// <summary>
    /// Replaces the stored dates with those of the next tournament. The stored dates are also sent to the built-in server, which uses them to find
    /// pending results.
    /// </summary>
    private void MoveToNextTournament()
    {
        SavedState.collectedTiles = 0;
        if (NextDates is not null)
            (SavedState.tournamentStartDate, SavedState.tournamentEndDate) = NextDates.Value;
    }

    public void StartTimer() => GameManager.TimerTicked.Add(OnGameTimerTick);

    public void OnGameTimerTick()
    {
        TournamentEndTimeLeft = Math.Max(LocalTime.GetSecondsUntil(TournamentEndDate), -1);
        if (SavedState.eventStarted && TournamentEndDate <= LocalTime.Now)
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
        // This also resets PlayerPreviousPosition.
        PlayerHasReachedNewPosition = false;
    }
}
