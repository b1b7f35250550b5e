namespace Morvane.Game;

/// <summary>Buttons of the golden tile tournament and the club tournament. Result screens animate the player's progress on them.</summary>
public interface ITournamentButtons
{
    /// <summary>Button of the golden tile tournament, to which the tiles fly.</summary>
    UIRect goldenTilesTournamentRT { get; }

    /// <summary>Button of the club tournament. Null while it isn't displayed.</summary>
    UIRect? clubTournamentRT { get; }

    /// <param name="goldenTileTournamentSunRay">Whether to show light behind the button of the golden tile tournament.</param>
    /// <param name="clubTournamentSunRay">Whether to show light behind the button of the club tournament.</param>
    void ShowTournamentIcons(bool goldenTileTournamentSunRay, bool clubTournamentSunRay);

    /// <summary>Enlarges the button of the golden tile tournament while tiles arrive. Then shows the player's new rank, if it has improved.</summary>
    void IncreaseGoldenTileTournamentIcon(float animationDuration, bool playerReachedNewPosition, int playerNewPosition);

    /// <summary>Shows the player's new rank on the button of the golden tile tournament, without enlarging the button first.</summary>
    void InstantlyIncreaseGoldenTileTournamentIcon(int playerNewPosition);

    /// <summary>Enlarges the button of the club tournament for a moment. Also shows the new rank of the player's club, if it has improved.</summary>
    void BounceClubTournamentIcon(bool playerReachedNewPosition, int playerNewPosition);

    /// <summary>Shows the new rank of the player's club on the button of the club tournament.</summary>
    void ClubTournamentNewPositionReached(int newPosition);
}
