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

    /// <summary>Enlarges the button of the golden tile tournament while tiles arrive. Then shows the player's new position, if they have reached one.</summary>
    void IncreaseGoldenTileTournamentIcon(float animationDuration, bool playerReachedNewPosition, int playerNewPosition);

    /// <summary>Shows the player's new position on the button of the golden tile tournament, without enlarging the button first.</summary>
    void InstantlyIncreaseGoldenTileTournamentIcon(int playerNewPosition);

    /// <summary>Enlarges the button of the club tournament for a moment. Also shows the new position of the player's club, if it has reached one.</summary>
    void BounceClubTournamentIcon(bool playerReachedNewPosition, int playerNewPosition);

    /// <summary>Shows the new position of the player's club on the button of the club tournament.</summary>
    void ClubTournamentNewPositionReached(int newPosition);
}
