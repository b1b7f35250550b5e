namespace Morvane.Game;

/// <summary>The buttons of the two tournaments, as a result needs them: golden tiles fly to the first, and both tell new places.</summary>
public interface ITournamentButtons
{
    /// <summary>Golden tiles fly there.</summary>
    UIRect goldenTilesTournamentRT { get; }

    /// <summary>None while there is no tournament of the clubs.</summary>
    UIRect? clubTournamentRT { get; }

    /// <param name="goldenTileTournamentSunRay">Light behind the players' tournament.</param>
    /// <param name="clubTournamentSunRay">The same for that of the clubs.</param>
    void ShowTournamentIcons(bool goldenTileTournamentSunRay, bool clubTournamentSunRay);

    /// <summary>The tiles have arrived.</summary>
    void IncreaseGoldenTileTournamentIcon(float animationDuration, bool playerReachedNewPosition, int playerNewPosition);

    void InstantlyIncreaseGoldenTileTournamentIcon(int playerNewPosition);
    void BounceClubTournamentIcon(bool playerReachedNewPosition, int playerNewPosition);
    void ClubTournamentNewPositionReached(int newPosition);
}
