using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The tournament in which clubs are ranked by the golden tiles of their members.</summary>
public sealed partial class ClubTournamentSO
{
    public bool PlayerIsParticipating => false;
    public bool PlayerHasCompletedTournament => false;
    public void SetServerTournamentData(Data tournament, bool accountRestored, int eventLength) { }
    public void UpdateRankings(Data answer) { }
    public void TournamentResult(Data answer) { }
    public IEnumerator<Wait> LoadTournamentData() { yield break; }
    public void DeleteAllData() { }
}
