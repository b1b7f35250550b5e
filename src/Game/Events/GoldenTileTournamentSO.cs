using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The tournament in which players are ranked by their golden tiles.</summary>
public sealed partial class GoldenTileTournamentSO
{
    public const string GOLDEN_TILE_TOURNAMENT_FILENAME = "golden_tile_tournament_data.qdrz";

    /// <summary>Set by the first loading; results of a season that ended before it are paid at once.</summary>
    public bool IsInLoadingScene;

    private GoldenTileTournamentData _data = new();
    private bool _playerHasReachedNewPosition;

    public GoldenTileTournamentSO()
    {
        (TournamentStarted, TournamentTicked, TournamentFinished, PlayerParticipationCompleted) = (null, null, null, null);
        Reset();
    }

    public static event Action? TournamentStarted;
    public static event Action? TournamentTicked;
    public static event Action? TournamentFinished;

    /// <summary>The results were seen.</summary>
    public static event Action? PlayerParticipationCompleted;

    private static ClubTournamentSO ClubTournament => DataManager.Instance.TournamentsSO.ClubTournament;

    public bool PlayerIsParticipating => _data.playerIsParticipating;
    public bool PlayerHasCompletedTournament => _data.playerHasCompletedTournament;
    public bool HasPendingRewards => _data.tournamentHasFinished;
    public int CurrentPlayerPosition => _data.currentPosition;
    public List<GoldenTileTournamentRankingsItem> RankingList => _data.rankingsList;
    public DateTime TournamentStartDate => LocalTime.Read(_data.tournamentStartDate);
    public DateTime TournamentEndDate => LocalTime.Read(_data.tournamentEndDate);

    /// <summary>Whole seconds; -1 once the end has passed.</summary>
    public int TournamentEndTimeLeft { get; private set; }

    public bool HasPurchasedBoltsOffer
    {
        get => _data.hasPurchasedSpecialBoltsOffer;
        set => _data.hasPurchasedSpecialBoltsOffer = value;
    }

    public int PlayerPreviousPosition { get; set; }

    /// <summary>The last change of position was one for the better, and is still to be shown.</summary>
    public bool PlayerHasReachedNewPosition
    {
        get => _playerHasReachedNewPosition;
        set
        {
            _playerHasReachedNewPosition = value;
            if (!value)
                PlayerPreviousPosition = CurrentPlayerPosition;
        }
    }

    public void SetPosition(int position)
    {
        _playerHasReachedNewPosition = position < CurrentPlayerPosition;
        PlayerPreviousPosition = CurrentPlayerPosition;
        _data.currentPosition = position;
    }

    public void HasStartedParticipating()
    {
        _data.playerIsParticipating = true;
        SaveGoldenTileTournamentData();
    }

    /// <summary>The results were seen: the player is free for the next tournament.</summary>
    public void MarkCurrentTournamentAsCompleted()
    {
        if (PlayerHasCompletedTournament)
            return;
        (_data.hasPurchasedSpecialBoltsOffer, _data.playerIsParticipating, _data.tournamentHasFinished) = (false, false, false);
        SaveGoldenTileTournamentData();
        PlayerParticipationCompleted?.Invoke();
        ClubTournament.CheckCompletion();
    }

    public void StartTimer()
    {
        GameManager.TimerTicked -= OnGameTimerTick;
        GameManager.TimerTicked += OnGameTimerTick;
    }

    public void OnGameTimerTick()
    {
        TournamentEndTimeLeft = Math.Max(LocalTime.SecondsUntil(TournamentEndDate), -1);
        if (_data.eventStarted && TournamentEndDate <= LocalTime.Now)
        {
            Finish();
            return;
        }
        if (!_data.eventStarted && TournamentStartDate <= LocalTime.Now)
        {
            _data.eventStarted = true;
            TournamentStarted?.Invoke();
            SaveGoldenTileTournamentData();
        }
        TournamentTicked?.Invoke();
    }

    private void Finish()
    {
        _data.eventStarted = false;
        if (PlayerIsParticipating)
            (_data.tournamentHasFinished, _data.hasPurchasedSpecialBoltsOffer) = (true, false);
        ClubTournament.SetTournamentHasFinished();
        SaveGoldenTileTournamentData();
        GameManager.TimerTicked -= OnGameTimerTick;
        Log.Debug("[GoldenTileTournamentSO][OnGameTimerTick] Tournament has finished");
        TournamentFinished?.Invoke();
    }

    public IEnumerator<Wait> LoadTournamentData()
    {
        var text = SaveLoadManager.LoadFile(GOLDEN_TILE_TOURNAMENT_FILENAME, "Data");
        yield return Wait.Frame;
        if (!Json.TryRead<GoldenTileTournamentData>(text, out var saved))
        {
            Log.Debug("[GoldenTileTournamentSO][LoadTournamentData] golden tile tournament file is Null or Empty");
            _data = new GoldenTileTournamentData();
            SaveGoldenTileTournamentData();
            yield break;
        }
        _data = saved;
        var now = LocalTime.Now;
        if (LocalTime.TryRead(_data.tournamentEndDate, out var end))
        {
            _data.tournamentHasFinished |= PlayerIsParticipating && end < now;
            if (LocalTime.TryRead(_data.tournamentStartDate, out var start) && start < now && end > now)
            {
                _data.eventStarted = true;
                SaveGoldenTileTournamentData();
            }
        }
        StartTimer();
    }

    public void SaveGoldenTileTournamentData() =>
        SaveLoadManager.SaveFile(Json.Write(_data), GOLDEN_TILE_TOURNAMENT_FILENAME, "Data");

    public void DeleteAllData()
    {
        SaveLoadManager.DeleteFile(GOLDEN_TILE_TOURNAMENT_FILENAME, "Data");
        Reset();
    }

    public void Reset()
    {
        _data = new GoldenTileTournamentData();
        PlayerHasReachedNewPosition = false;
    }
}
