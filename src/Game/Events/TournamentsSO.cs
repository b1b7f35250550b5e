using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The two tournaments that run side by side: players collect golden tiles, for themselves and for their clubs.</summary>
public sealed class TournamentsSO
{
    /// <summary>The answer to "level_start" is there.</summary>
    public bool ServerRespondedLevelStart;

    /// <summary>The next answer to "level_complete" may bring the player into a tournament.</summary>
    public bool UpdatePlayersParticipationWhenServerResponds;

    public GoldenTileTournamentSO GoldenTileTournament { get; } = new();
    public ClubTournamentSO ClubTournament { get; } = new();
    public bool IsTournamentActiveAndCurrentLevelParticipates => false;
    public void UpdateTournamentsPositionsOnLevelComplete(Data answer) { }
    public void PlayerJoinOrLeftClub() { }
    public IEnumerator<Wait> LoadTournaments() { yield break; }
    public void DeleteAllData() { }
}
