using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The tournament in which clubs are ranked by the golden tiles of their members. It has no clock of its own: it begins and ends
/// with the tournament of the players.
/// </summary>
public sealed partial class ClubTournamentSO : Tournament
{
    public const string CLUB_TOURNAMENT_FILENAME = "club_tournament_data.qdrz";

    /// <summary>The screen tells the player once that the score doesn't count.</summary>
    public bool PlayersScoreWontCount;

    /// <summary>Where the list of clubs stands.</summary>
    public float ClubRankingsNormalizedPosition;

    private readonly StoredRecord<ClubTournamentData> _file = new(CLUB_TOURNAMENT_FILENAME);

    /// <summary>The results were seen.</summary>
    public static Signal PlayerParticipationCompleted { get; } = new();

    private ClubTournamentData Record => _file.Record;
    private protected override IPartInTournament Part => Record;

    public E_ClubTournamentScreenTab CurrentScreenTab { get; set; }
    public int CurrentPlayersClubPosition => Position;
    public List<ClubTournamentRankingsItem> RankingsList => Record.rankingsList;
    public List<ClubTournamentClubmateItem> ClubmatesList => Record.clubmatesList;

    /// <summary>The player was in the club when the tournament began: the score counts.</summary>
    public bool WasInAClubBefore { get; set; } = true;

    public DateTime StartOfTournamentDate => DateOrNow(Record.startDate);
    public DateTime EndOfTournamentDate => DateOrNow(Record.endDate);
    public override DateTime End => EndOfTournamentDate;
    public bool TheresATournamentInProgress => StartOfTournamentDate <= LocalTime.Now && LocalTime.Now < EndOfTournamentDate;

    private static DateTime DateOrNow(string text) => LocalTime.TryRead(text, out var date) ? date : LocalTime.Now;

    public void SetNewPosition(int position) => MoveTo(position);

    /// <summary>Only corrects it: nothing new to show.</summary>
    public void SetCurrentPosition(int position) => Record.currentPosition = position;

    public void HasStartedParticipating()
    {
        Record.playerIsParticipating = true;
        SaveClubTournameData();
    }

    /// <summary>Whoever changes the club during a tournament is out of it.</summary>
    public void RemovePlayerParticipationAndCantParticipate()
    {
        WasInAClubBefore = false;
        Record.playerIsParticipating = false;
        SaveClubTournameData();
    }

    /// <summary>The results are on the screen; the next tournament may have begun already.</summary>
    public void MarkPlayerHasCompleteTheirParticipation()
    {
        if (PlayerHasCompletedTournament)
            return;
        Record.playerHasCompletedTournament = true;
        Record.playerIsParticipating = Record.newPosition > 0;
        if (PlayerIsParticipating)
            (Record.currentPosition, Record.newPosition) = (Record.newPosition, 0);
        SaveClubTournameData();
    }

    /// <summary>The player leaves the results, and is free for the next tournament.</summary>
    public void CheckIfTheresAnewTournamentToStart()
    {
        (Record.tournamentHasFinished, Record.playerHasCompletedTournament) = (false, false);
        // The next one may run already. By the old dates it would be over, and these results would be paid again at the next start.
        if (Next is { } dates)
            (Record.startDate, Record.endDate) = dates;
        SocialEventsManager.Instance.UpdateSocialEventsToDisplay();
        SaveClubTournameData();
        PlayerParticipationCompleted.Raise();
    }

    /// <summary>The tournament of the players has just ended, and with it this one.</summary>
    public void SetTournamentHasFinished()
    {
        Log.Debug($"WasInAClubBefore {WasInAClubBefore}, PlayerIsParticipating {PlayerIsParticipating}");
        if (WasInAClubBefore)
            Record.tournamentHasFinished |= PlayerIsParticipating;
        else
        {
            (Record.playerIsParticipating, Record.tournamentHasFinished, Record.playerHasCompletedTournament) = (false, false, false);
            WasInAClubBefore = true;
        }
        SaveClubTournameData();
    }

    public void CheckCompletion() => Record.playerHasCompletedTournament &= PlayerIsParticipating || HasPendingRewards;

    public IEnumerator<Wait> LoadTournamentData()
    {
        yield return Wait.For(_file.Load("[ClubTournamentSO][LoadTournamentData] club tournament file is Null or Empty"));
        Record.tournamentHasFinished |= PlayerIsParticipating && LocalTime.TryRead(Record.endDate, out var end) && end < LocalTime.Now;
    }

    public void SaveClubTournameData() => _file.Save();

    public void DeleteAllData()
    {
        _file.Delete();
        Reset();
    }

    public void Reset()
    {
        _file.Replace(new ClubTournamentData());
        PlayerHasReachedNewPosition = false;
    }
}
