using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The two tournaments that run side by side: players collect golden tiles, for themselves and for their clubs.</summary>
public sealed class TournamentsSO
{
    public const int LEVEL_TO_UNLOCK_TOURNAMENTS = FirstLevels.Tournaments - 1;

    /// <summary>The answer to "level_start" is there.</summary>
    public bool ServerRespondedLevelStart;

    /// <summary>The next answer to "level_complete" may bring the player into a tournament.</summary>
    public bool UpdatePlayersParticipationWhenServerResponds;

    /// <summary>How long the check for golden tiles may take, with a new login.</summary>
    private const float LongestCheck = 10;

    public GoldenTileTournamentSO GoldenTileTournament { get; } = new();
    public ClubTournamentSO ClubTournament { get; } = new();

    public bool PlayerUnlockedTournament => Progress.LastAvailableLevel > LEVEL_TO_UNLOCK_TOURNAMENTS;

    public bool GoldenTileTournamentActive => PlayerUnlockedTournament
        && GoldenTileTournament.TournamentStartDate <= LocalTime.Now && GoldenTileTournament.TournamentEndDate > LocalTime.Now;

    public bool ClubTournamentActive => PlayerUnlockedTournament && ClubTournament.TheresATournamentInProgress;

    public bool GoldenTournamentShouldBeDisplayed => PlayerUnlockedTournament
        && (GoldenTileTournamentActive || GoldenTileTournament.HasPendingRewards) && CanBeDisplayed;

    public bool ClubTournamentShouldBeDisplayed => PlayerUnlockedTournament
        && (ClubTournamentActive || ClubTournament.HasPendingRewards) && CanBeDisplayed;

    /// <summary>The crowns of the season are there to be shown, and no reward of the zen event waits.</summary>
    private bool CanBeDisplayed =>
        URLSpritesDatabase.Instance.IsSeasonDownloaded(GoldenTileTournament.CurrentSeason) && !ZenEvent.HasPendingRewards;

    public bool IsTournamentActiveAndCurrentLevelParticipates => (ClubTournamentActive || GoldenTileTournamentActive)
        && TutorialSO.IsSeen(TutorialSO.GoldenTileTournament) && !ZenEvent.HasPendingRewards && CurrentLevelIsNew;

    /// <summary>Golden tiles count only for who has a connection, so the server is asked before they are reported.</summary>
    /// <param name="report">Gets those that count.</param>
    public IEnumerator<Wait> AskForConnection(int goldenTiles, Action<int> report)
    {
        bool? reachable = null;
        APIManager.InternetChecker(_ => reachable = true, () => reachable = false, showNoInternetPopup: false, disableCanvasInteraction: false);
        var end = MorvaneGame.App.Clock.Seconds + LongestCheck;
        yield return Wait.Until(() => reachable is not null || MorvaneGame.App.Clock.Seconds > end);
        if (!(reachable ?? APIManager.playerUpdated))
            goldenTiles = 0;
        UpdatePlayersParticipationWhenServerResponds |= goldenTiles > 0;
        GoldenTileTournament.CollectTiles(goldenTiles);
        report(goldenTiles);
    }

    private static bool CurrentLevelIsNew =>
        !(Gameplay.selectedLevelType == E_LevelType.Regular ? Progress.DidReplayLevel : DailyChallenges.DidReplayLevel);

    /// <summary>The first answer after the flag was set may bring the player in; positions come with every one.</summary>
    public void UpdateTournamentsPositionsOnLevelComplete(JsonData answer)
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
