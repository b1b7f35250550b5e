using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>
/// The tournament in which clubs are ranked by the golden tiles of their members. It has no clock of its own: it begins and ends
/// with the tournament of the players.
/// </summary>
public sealed partial class ClubTournamentSO
{
    public const string CLUB_TOURNAMENT_FILENAME = "club_tournament_data.qdrz";

    /// <summary>The screen tells the player once that the score doesn't count.</summary>
    public bool PlayersScoreWontCount;

    /// <summary>Where the list of clubs stands.</summary>
    public float ClubRankingsNormalizedPosition;

    private ClubTournamentData _data = new();
    private bool _playerHasReachedNewPosition;

    public ClubTournamentSO() => PlayerParticipationCompleted = null;

    /// <summary>The results were seen.</summary>
    public static event Action? PlayerParticipationCompleted;

    public E_ClubTournamentScreenTab CurrentScreenTab { get; set; }
    public bool PlayerIsParticipating => _data.playerIsParticipating;
    public bool PlayerHasCompletedTournament => _data.playerHasCompletedTournament;
    public bool HasPendingRewards => _data.tournamentHasFinished;
    public int CurrentPlayersClubPosition => _data.currentPosition;
    public List<ClubTournamentRankingsItem> RankingsList => _data.rankingsList;
    public List<ClubTournamentClubmateItem> ClubmatesList => _data.clubmatesList;

    /// <summary>The player was in the club when the tournament began: the score counts.</summary>
    public bool WasInAClubBefore { get; set; } = true;

    public DateTime StartOfTournamentDate => DateOrNow(_data.startDate);
    public DateTime EndOfTournamentDate => DateOrNow(_data.endDate);
    public bool TheresATournamentInProgress => StartOfTournamentDate <= LocalTime.Now && LocalTime.Now < EndOfTournamentDate;

    private static DateTime DateOrNow(string text) => LocalTime.TryRead(text, out var date) ? date : LocalTime.Now;

    public int PlayerPreviousPosition { get; set; }

    /// <summary>The last change of position was one for the better, and is still to be shown.</summary>
    public bool PlayerHasReachedNewPosition
    {
        get => _playerHasReachedNewPosition;
        set
        {
            _playerHasReachedNewPosition = value;
            if (!value)
                PlayerPreviousPosition = CurrentPlayersClubPosition;
        }
    }

    public void SetNewPosition(int position)
    {
        _playerHasReachedNewPosition = position < CurrentPlayersClubPosition;
        PlayerPreviousPosition = CurrentPlayersClubPosition;
        _data.currentPosition = position;
    }

    /// <summary>Only corrects it: nothing new to show.</summary>
    public void SetCurrentPosition(int position) => _data.currentPosition = position;

    public void HasStartedParticipating()
    {
        _data.playerIsParticipating = true;
        SaveClubTournameData();
    }

    /// <summary>Whoever changes the club during a tournament is out of it.</summary>
    public void RemovePlayerParticipationAndCantParticipate()
    {
        WasInAClubBefore = false;
        _data.playerIsParticipating = false;
        SaveClubTournameData();
    }

    /// <summary>The results are on the screen; the next tournament may have begun already.</summary>
    public void MarkPlayerHasCompleteTheirParticipation()
    {
        if (PlayerHasCompletedTournament)
            return;
        _data.playerHasCompletedTournament = true;
        _data.playerIsParticipating = _data.newPosition > 0;
        if (PlayerIsParticipating)
            (_data.currentPosition, _data.newPosition) = (_data.newPosition, 0);
        SaveClubTournameData();
    }

    /// <summary>The player leaves the results, and is free for the next tournament.</summary>
    public void CheckIfTheresAnewTournamentToStart()
    {
        (_data.tournamentHasFinished, _data.playerHasCompletedTournament) = (false, false);
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        SaveClubTournameData();
        PlayerParticipationCompleted?.Invoke();
    }

    /// <summary>The tournament of the players has just ended, and with it this one.</summary>
    public void SetTournamentHasFinished()
    {
        Log.Debug($"[ClubTournamentSO][SetTournamentHasFinished] WasInAClubBefore {WasInAClubBefore}, PlayerIsParticipating {PlayerIsParticipating}");
        if (WasInAClubBefore)
            _data.tournamentHasFinished |= PlayerIsParticipating;
        else
        {
            (_data.playerIsParticipating, _data.tournamentHasFinished, _data.playerHasCompletedTournament) = (false, false, false);
            WasInAClubBefore = true;
        }
        SaveClubTournameData();
    }

    public void CheckCompletion() => _data.playerHasCompletedTournament &= PlayerIsParticipating || HasPendingRewards;

    public IEnumerator<Wait> LoadTournamentData()
    {
        var text = SaveLoadManager.LoadFile(CLUB_TOURNAMENT_FILENAME, "Data");
        yield return Wait.Frame;
        if (Json.TryRead<ClubTournamentData>(text, out var saved))
        {
            _data = saved;
            _data.tournamentHasFinished |= PlayerIsParticipating && LocalTime.TryRead(_data.endDate, out var end) && end < LocalTime.Now;
            yield break;
        }
        Log.Debug("[ClubTournamentSO][LoadTournamentData] club tournament file is Null or Empty");
        _data = new ClubTournamentData();
        SaveClubTournameData();
    }

    public void SaveClubTournameData() => SaveLoadManager.SaveFile(Json.Write(_data), CLUB_TOURNAMENT_FILENAME, "Data");

    public void DeleteAllData()
    {
        SaveLoadManager.DeleteFile(CLUB_TOURNAMENT_FILENAME, "Data");
        Reset();
    }

    public void Reset()
    {
        _data = new ClubTournamentData();
        PlayerHasReachedNewPosition = false;
    }
}
