using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// The golden tile tournament and the club tournament, which run at the same time. The golden tiles that a player collects count for both.
/// </summary>
public sealed class TournamentsSO
{
    /// <summary>The player unlocks the tournaments by winning this level.</summary>
    public const int LEVEL_TO_UNLOCK_TOURNAMENTS = UnlockLevels.Tournaments - 1;

    /// <summary>Maximum seconds for <see cref="AddGoldenTilesIfOnline"/>, which may include a new login.</summary>
    private const float ConnectionCheckTimeoutSeconds = 10;

    /// <summary>Raised when the server has sent new positions after a won level.</summary>
    public static Signal PositionsReceived { get; } = new();

    /// <summary>Whether the server has responded to "level_start" for the current level.</summary>
    public bool ServerRespondedLevelStart;

    /// <summary>Whether the player joins the tournaments that are listed in the next response to "level_complete".</summary>
    public bool UpdatePlayersParticipationWhenServerResponds;

    /// <summary>Whether the golden tiles of the last won level don't count, because the player was offline. False while this is being checked.</summary>
    public bool WereGoldenTilesIgnored { get; private set; }

    public GoldenTileTournamentSO GoldenTileTournament { get; } = new();
    public ClubTournamentSO ClubTournament { get; } = new();

    public bool PlayerUnlockedTournament => Progress.LastAvailableLevel > LEVEL_TO_UNLOCK_TOURNAMENTS;

    public bool GoldenTileTournamentActive => PlayerUnlockedTournament && GoldenTileTournament.IsRunning;
    public bool ClubTournamentActive => PlayerUnlockedTournament && ClubTournament.TheresATournamentInProgress;

    public bool GoldenTournamentShouldBeDisplayed => PlayerUnlockedTournament
        && (GoldenTileTournamentActive || GoldenTileTournament.HasPendingRewards) && CanShowTournaments;

    public bool ClubTournamentShouldBeDisplayed => PlayerUnlockedTournament
        && (ClubTournamentActive || ClubTournament.HasPendingRewards) && CanShowTournaments;

    /// <summary>Tournaments can only be shown if the season's crowns are downloaded, and no rewards of the zen event are pending.</summary>
    private bool CanShowTournaments =>
        URLSpritesDatabase.Instance.IsSeasonDownloaded(GoldenTileTournament.DisplayedSeason) && !ZenEvent.HasPendingRewards;

    /// <summary>Whether the golden tiles of the current level count for a tournament.</summary>
    public bool IsTournamentActiveAndCurrentLevelParticipates
    {
        get
        {
            var isTournamentActive = ClubTournamentActive || GoldenTileTournamentActive;
            var knowsTournaments = TutorialSO.IsSeen(TutorialSO.GoldenTileTournament);
            return isTournamentActive && knowsTournaments && !ZenEvent.HasPendingRewards && IsCurrentLevelNewToPlayer;
        }
    }

    /// <summary>False if the player is replaying a level or daily challenge that they have already won.</summary>
    private static bool IsCurrentLevelNewToPlayer =>
        Gameplay.selectedLevelType == E_LevelType.Regular ? !Progress.DidReplayLevel : !DailyChallenges.DidReplayLevel;

    /// <summary>Counts the golden tiles of a won level for the tournaments, but only if the player is online.</summary>
    /// <param name="onChecked">Called with the number of golden tiles that count: all or 0.</param>
    public IEnumerator<Wait> AddGoldenTilesIfOnline(int goldenTiles, Action<int> onChecked)
    {
        WereGoldenTilesIgnored = false;
        // Null until the check has ended.
        bool? isReachable = null;
        APIManager.InternetChecker(_ => isReachable = true, () => isReachable = false, showNoInternetPopup: false, disableCanvasInteraction: false);
        var deadline = MorvaneGame.App.Clock.ElapsedSeconds + ConnectionCheckTimeoutSeconds;
        yield return Wait.Until(() => isReachable is not null || MorvaneGame.App.Clock.ElapsedSeconds > deadline);
        // If the check takes too long, the player counts as online if the game has received their data.
        var isOnline = isReachable ?? APIManager.playerUpdated;
        WereGoldenTilesIgnored = !isOnline;
        var countedTiles = isOnline ? goldenTiles : 0;
        if (countedTiles > 0)
            UpdatePlayersParticipationWhenServerResponds = true;
        GoldenTileTournament.AddCollectedTiles(countedTiles);
        onChecked(countedTiles);
    }

    /// <summary>
    /// Updates the player's position and that of their club. Also enters the player in the tournaments if
    /// <see cref="UpdatePlayersParticipationWhenServerResponds"/> is set, and then resets that field.
    /// </summary>
    /// <param name="response">The response to "level_complete".</param>
    public void UpdateTournamentsPositionsOnLevelComplete(JsonData response)
    {
        if (!IsTournamentActiveAndCurrentLevelParticipates)
            return;
        var players = response["golden_tournament"];
        var clubs = response["club_tournament"];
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
        PositionsReceived.Raise();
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
