using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The tournament in which players are ranked by their golden tiles.</summary>
public sealed partial class GoldenTileTournamentSO : Tournament
{
    public const string GOLDEN_TILE_TOURNAMENT_FILENAME = "golden_tile_tournament_data.qdrz";

    /// <summary>Set by the first loading; results of a season that ended before it are paid at once.</summary>
    public bool IsInLoadingScene;

    private readonly StoredRecord<GoldenTileTournamentData> _file = new(GOLDEN_TILE_TOURNAMENT_FILENAME);

    public GoldenTileTournamentSO() => Reset();

    public static Signal TournamentStarted { get; } = new();
    public static Signal TournamentTicked { get; } = new();
    public static Signal TournamentFinished { get; } = new();

    /// <summary>The results were seen.</summary>
    public static Signal PlayerParticipationCompleted { get; } = new();

    private GoldenTileTournamentData Record => _file.Record;
    private protected override IPartInTournament Part => Record;

    public int CurrentPlayerPosition => Position;
    public List<GoldenTileTournamentRankingsItem> RankingList => Record.rankingsList;
    public DateTime TournamentStartDate => LocalTime.Read(Record.tournamentStartDate);
    public DateTime TournamentEndDate => LocalTime.Read(Record.tournamentEndDate);
    public override DateTime End => TournamentEndDate;

    /// <summary>Whole seconds; -1 once the end has passed.</summary>
    public int TournamentEndTimeLeft { get; private set; }

    public bool HasPurchasedBoltsOffer
    {
        get => Record.hasPurchasedSpecialBoltsOffer;
        set => Record.hasPurchasedSpecialBoltsOffer = value;
    }

    /// <summary>Golden tiles in the tournament that runs, or whose results are still to be seen.</summary>
    public int CollectedTiles => PlayerIsParticipating || HasPendingRewards ? Record.collectedTiles : 0;

    public void CollectTiles(int tiles)
    {
        if (tiles == 0)
            return;
        Record.collectedTiles = CollectedTiles + tiles;
        SaveGoldenTileTournamentData();
    }

    public void SetPosition(int position) => MoveTo(position);

    public void HasStartedParticipating()
    {
        Record.playerIsParticipating = true;
        SaveGoldenTileTournamentData();
    }

    /// <summary>The results were seen: the player is free for the next tournament.</summary>
    public void MarkCurrentTournamentAsCompleted()
    {
        if (PlayerHasCompletedTournament)
            return;
        (Record.hasPurchasedSpecialBoltsOffer, Record.playerIsParticipating, Record.tournamentHasFinished) = (false, false, false);
        GoOn();
        SaveGoldenTileTournamentData();
        PlayerParticipationCompleted.Raise();
        ClubTournament.CheckCompletion();
    }

    /// <summary>With the next tournament: the world at home goes by its dates, should more results wait.</summary>
    private void GoOn()
    {
        Record.collectedTiles = 0;
        if (Next is { } dates)
            (Record.tournamentStartDate, Record.tournamentEndDate) = dates;
    }

    public void StartTimer() => GameManager.TimerTicked.Add(OnGameTimerTick);

    public void OnGameTimerTick()
    {
        TournamentEndTimeLeft = Math.Max(LocalTime.SecondsUntil(TournamentEndDate), -1);
        if (Record.eventStarted && TournamentEndDate <= LocalTime.Now)
        {
            Finish();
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

    private void Finish()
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
        if (LocalTime.TryRead(Record.tournamentEndDate, out var end))
        {
            Record.tournamentHasFinished |= PlayerIsParticipating && end < now;
            if (LocalTime.TryRead(Record.tournamentStartDate, out var start) && start < now && end > now)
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
