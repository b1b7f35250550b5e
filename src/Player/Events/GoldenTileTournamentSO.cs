using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The tournament in which players are ranked by their golden tiles.</summary>
public sealed partial class GoldenTileTournamentSO : Tournament
{
    public const string GOLDEN_TILE_TOURNAMENT_FILENAME = "golden_tile_tournament_data.qdrz";

    /// <summary>
    /// True while the game loads. If the season has ended since the last start, the pending reward is credited without showing the results.
    /// </summary>
    public bool IsInLoadingScene;

    private readonly StoredRecord<GoldenTileTournamentData> _file = new(GOLDEN_TILE_TOURNAMENT_FILENAME);

    public GoldenTileTournamentSO() => Reset();

    public static Signal TournamentStarted { get; } = new();
    public static Signal TournamentTicked { get; } = new();
    public static Signal TournamentFinished { get; } = new();

    /// <summary>Raised when the player has received the results of a tournament, and can take part in the next one.</summary>
    public static Signal PlayerParticipationCompleted { get; } = new();

    private GoldenTileTournamentData Record => _file.Record;
    private protected override ITournamentParticipation Participation => Record;

    public int CurrentPlayerPosition => Position;
    public List<GoldenTileTournamentRankingsItem> RankingList => Record.rankingsList;
    public DateTime TournamentStartDate => LocalTime.Parse(Record.tournamentStartDate);
    public DateTime TournamentEndDate => LocalTime.Parse(Record.tournamentEndDate);
    public override DateTime EndDate => TournamentEndDate;

    /// <summary>Whole seconds until the tournament ends; -1 if it has ended.</summary>
    public int TournamentEndTimeLeft { get; private set; }

    public bool HasPurchasedBoltsOffer
    {
        get => Record.hasPurchasedSpecialBoltsOffer;
        set => Record.hasPurchasedSpecialBoltsOffer = value;
    }

    /// <summary>Golden tiles collected in the current tournament, or in the last one while its results are pending.</summary>
    public int CollectedTiles => PlayerIsParticipating || HasPendingRewards ? Record.collectedTiles : 0;

    public void AddCollectedTiles(int tiles)
    {
        if (tiles == 0)
            return;
        Record.collectedTiles = CollectedTiles + tiles;
        SaveGoldenTileTournamentData();
    }

    public void SetPosition(int position) => UpdatePosition(position);

    public void HasStartedParticipating()
    {
        Record.playerIsParticipating = true;
        SaveGoldenTileTournamentData();
    }

    /// <summary>Called when the reward is credited. Afterwards, the player can take part in the next tournament.</summary>
    public void MarkCurrentTournamentAsCompleted()
    {
        if (PlayerHasCompletedTournament)
            return;
        (Record.hasPurchasedSpecialBoltsOffer, Record.playerIsParticipating, Record.tournamentHasFinished) = (false, false, false);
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
        Record.collectedTiles = 0;
        if (NextDates is { } dates)
            (Record.tournamentStartDate, Record.tournamentEndDate) = dates;
    }

    public void StartTimer() => GameManager.TimerTicked.Add(OnGameTimerTick);

    public void OnGameTimerTick()
    {
        TournamentEndTimeLeft = Math.Max(LocalTime.SecondsUntil(TournamentEndDate), -1);
        if (Record.eventStarted && TournamentEndDate <= LocalTime.Now)
        {
            FinishTournament();
            return;
        }
        if (!Record.eventStarted && TournamentStartDate <= LocalTime.Now && TournamentEndDate > LocalTime.Now)
        {
            Record.eventStarted = true;
            SaveGoldenTileTournamentData();
            TournamentStarted.Raise();
        }
        TournamentTicked.Raise();
    }

    private void FinishTournament()
    {
        Record.eventStarted = false;
        if (PlayerIsParticipating)
            (Record.tournamentHasFinished, Record.hasPurchasedSpecialBoltsOffer) = (true, false);
        ClubTournament.SetTournamentHasFinished();
        SaveGoldenTileTournamentData();
        GameManager.TimerTicked.Remove(OnGameTimerTick);
        Log.Debug("[GoldenTileTournamentSO][OnGameTimerTick] Tournament has finished");
        TournamentFinished.Raise();
    }

    public IEnumerator<Wait> LoadTournamentData()
    {
        yield return Wait.For(_file.Load("[GoldenTileTournamentSO][LoadTournamentData] golden tile tournament file is Null or Empty"));
        if (!_file.WasFound)
            yield break;
        var now = LocalTime.Now;
        if (LocalTime.TryParse(Record.tournamentEndDate, out var end))
        {
            Record.tournamentHasFinished |= PlayerIsParticipating && end < now;
            if (LocalTime.TryParse(Record.tournamentStartDate, out var start) && start < now && end > now)
            {
                Record.eventStarted = true;
                SaveGoldenTileTournamentData();
            }
        }
        StartTimer();
    }

    public void SaveGoldenTileTournamentData() => _file.Save();

    public void DeleteAllData()
    {
        _file.Delete();
        Reset();
    }

    public void Reset()
    {
        _file.Replace(new GoldenTileTournamentData());
        PlayerHasReachedNewPosition = false;
    }
}
