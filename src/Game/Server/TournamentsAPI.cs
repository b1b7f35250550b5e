namespace Morvane.Game;

/// <summary>Asks the server for the rankings and results of the tournaments.</summary>
public sealed class TournamentsAPI : APIModule
{
    /// <param name="instantClaim">The results are paid without being shown.</param>
    public void GoldenTournamentResult(bool instantClaim) { }

    /// <param name="instantClaim">The results are paid without being shown.</param>
    public void ClubTournamentResult(bool instantClaim) { }
}
