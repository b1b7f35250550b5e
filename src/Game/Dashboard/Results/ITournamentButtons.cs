namespace Morvane.Game;

/// <summary>Buttons of both tournaments, which result screens use to animate the player's progress.</summary>
public interface ITournamentButtons
{
    /// <summary>Button of the golden tile tournament, to which the tiles fly.</summary>
    UIRect goldenTilesTournamentRT { get; }

    /// <summary>Button of the club tournament. Null while it isn't displayed.</summary>
    UIRect? clubTournamentRT { get; }

    /// <param name="goldenTileTournamentSunRay">Whether to show light behind the button of the golden tile tournament.</param>
    /// <param name="clubTournamentSunRay">Whether to show light behind the button of the club tournament.</param>
    void ShowTournamentIcons(bool goldenTileTournamentSunRay, bool clubTournamentSunRay);

    /// <summary>Enlarges the button while golden tiles arrive, and then shows the player's new position.</summary>
    void IncreaseGoldenTileTournamentIcon(float animationDuration, bool playerReachedNewPosition, int playerNewPosition);

    void InstantlyIncreaseGoldenTileTournamentIcon(int playerNewPosition);
    void BounceClubTournamentIcon(bool playerReachedNewPosition, int playerNewPosition);
    void ClubTournamentNewPositionReached(int newPosition);
}
