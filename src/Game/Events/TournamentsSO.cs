using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The two tournaments that run side by side: players collect golden tiles, for themselves and for their clubs.</summary>
public sealed class TournamentsSO
{
    public const int LEVEL_TO_UNLOCK_TOURNAMENTS = 60;

    /// <summary>The answer to "level_start" is there.</summary>
    public bool ServerRespondedLevelStart;

    /// <summary>The next answer to "level_complete" may bring the player into a tournament.</summary>
    public bool UpdatePlayersParticipationWhenServerResponds;

    public GoldenTileTournamentSO GoldenTileTournament { get; } = new();
    public ClubTournamentSO ClubTournament { get; } = new();

    private static DataManager Data => DataManager.Instance;

    public bool PlayerUnlockedTournament => Data.Progress.LastAvailableLevel > LEVEL_TO_UNLOCK_TOURNAMENTS;

    public bool GoldenTileTournamentActive => PlayerUnlockedTournament
        && GoldenTileTournament.TournamentStartDate <= LocalTime.Now && GoldenTileTournament.TournamentEndDate > LocalTime.Now;

    public bool ClubTournamentActive => PlayerUnlockedTournament && ClubTournament.TheresATournamentInProgress;

    public bool GoldenTournamentShouldBeDisplayed => PlayerUnlockedTournament
        && (GoldenTileTournamentActive || GoldenTileTournament.HasPendingRewards) && CanBeDisplayed;

    public bool ClubTournamentShouldBeDisplayed => PlayerUnlockedTournament
        && (ClubTournamentActive || ClubTournament.HasPendingRewards) && CanBeDisplayed;

    /// <summary>The crowns of the season are there to be shown, and no reward of the zen event waits.</summary>
    private bool CanBeDisplayed =>
        URLSpritesDatabase.Instance.IsSeasonDownloaded(GoldenTileTournament.CurrentSeason) && !Data.ZenEventSO.HasPendingRewards;

    public bool IsTournamentActiveAndCurrentLevelParticipates => (ClubTournamentActive || GoldenTileTournamentActive)
        && TutorialSO.IsSeen(TutorialSO.GoldenTileTournament) && !Data.ZenEventSO.HasPendingRewards && CurrentLevelIsNew;

    private static bool CurrentLevelIsNew =>
        !(Data.GameplaySO.selectedLevelType == E_LevelType.Regular ? Data.Progress.DidReplayLevel : Data.DailyChallengeSO.DidReplayLevel);

    /// <summary>The first answer after the flag was set may bring the player in; positions come with every one.</summary>
    public void UpdateTournamentsPositionsOnLevelComplete(Data answer)
    {
        if (!IsTournamentActiveAndCurrentLevelParticipates)
            return;
        var (players, clubs) = (answer["golden_tournament"], answer["club_tournament"]);
        if (UpdatePlayersParticipationWhenServerResponds)
        {
            if (players.Exists && !GoldenTileTournament.PlayerIsParticipating)
                GoldenTileTournament.HasStartedParticipating();
            if (clubs.Exists && !ClubTournament.PlayerIsParticipating)
                ClubTournament.HasStartedParticipating();
            UpdatePlayersParticipationWhenServerResponds = false;
        }
        if (players.Exists)
            GoldenTileTournament.SetPosition(players["position"].Int);
        if (clubs.Exists)
            ClubTournament.SetNewPosition(clubs["position"].Int);
    }

    public void PlayerJoinOrLeftClub()
    {
        if (ClubTournamentActive)
            ClubTournament.RemovePlayerParticipationAndCantParticipate();
    }

    public IEnumerator<Wait> LoadTournaments()
    {
        yield return Wait.For(GoldenTileTournament.LoadTournamentData());
        yield return Wait.For(ClubTournament.LoadTournamentData());
    }

    public void DeleteAllData()
    {
        GoldenTileTournament.DeleteAllData();
        ClubTournament.DeleteAllData();
    }
}
