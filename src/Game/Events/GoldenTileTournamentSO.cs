using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The tournament in which players are ranked by their golden tiles.</summary>
public sealed partial class GoldenTileTournamentSO
{
    public int EndOfTournamentEarnedCrown;
    public bool IsInLoadingScene;
    public bool PlayerIsParticipating => false;
    public bool HasPurchasedBoltsOffer { get; set; }
    public int CurrentFlowers { get; set; }
    public int GetNextCrownIndexAccordingToFlowersAmount(int flowers) => -1;
    public void SetServerTournamentData(Data tournament, bool accountRestored) { }
    public void UpdateRankings(Data answer) { }
    public void SetTournamentResult(Data answer) { }
    public void SetTournamentInstantClaimResult(Data answer) { }
    public IEnumerator<Wait> LoadTournamentData() { yield break; }
    public void SaveGoldenTileTournamentData() { }
    public void DeleteAllData() { }
}
