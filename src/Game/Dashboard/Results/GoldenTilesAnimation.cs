using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Animates the golden tiles won in a level: they fly from their counter to the tournament button.</summary>
public static class GoldenTilesAnimation
{
    /// <summary>Seconds between the starts of two flying tiles.</summary>
    private const float GOLDEN_TILES_ANIMATION_WAIT_TIME = 0.08f;

    private static int CollectedTileCount => Gameplay.GoldenTilesCounter;

    /// <summary>Buttons of the tournaments. Null if there are no tiles, no tournament that counts them, or no connection.</summary>
    private static GTTAndClubButtonsController? TournamentButtons
    {
        get
        {
            var countsForTournament = APIManager.IsConnected && Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
            // The game may have connected again since it ignored the tiles.
            if (CollectedTileCount <= 0 || !countsForTournament || Tournaments.WereGoldenTilesIgnored)
                return null;
            return SidebarsManager.Instance?.sidebarMiddleLeftController.TournamentButtons;
        }
    }

    public static IEnumerator<Wait> C_TriggerGoldenTilesAnimation()
    {
        if (TournamentButtons is not { } buttons || GoldenTileCounter.Instance is not { } counter)
            yield break;
        var playerButton = buttons.goldenTileTournamentButtonController;
        var clubButton = buttons.clubTournamentButtonController;
        var duration = GOLDEN_TILES_ANIMATION_WAIT_TIME * CollectedTileCount;
        buttons.ShowTournamentIcons();
        yield return Wait.Seconds(0.5f);

        counter.AnimateCounter(duration + 0.5f);
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.golden_tile, CollectedTileCount, counter.goldenTileIconRT, playerButton.Rect,
            GOLDEN_TILES_ANIMATION_WAIT_TIME, FlyingItemAnimationType.UpperCurve);
        yield return Wait.Seconds(duration);

        playerButton.TriggerIncreaseAnimation(duration, GoldenTileTournament.PlayerHasReachedNewPosition, GoldenTileTournament.CurrentPlayerPosition);
        yield return Wait.Seconds(0.75f);
        counter.HideGoldenTileCounter();
        if (GoldenTileTournament.PlayerHasReachedNewPosition)
            yield return Wait.Seconds(1);
        clubButton.Bounce();
        if (ClubTournament.PlayerHasReachedNewPosition)
            clubButton.NewPositionReached(ClubTournament.CurrentPlayersClubPosition);
        MarkNewPositionsAsShown();
    }

    /// <summary>Skips the animation: updates the counter and the buttons immediately.</summary>
    public static void InstantTriggerGoldenTiles()
    {
        if (TournamentButtons is not { } buttons || GoldenTileCounter.Instance is not { } counter)
            return;
        var playerButton = buttons.goldenTileTournamentButtonController;
        buttons.ShowTournamentIcons();
        MasterCanvasManager.Instance?.flyingItemsManager.EndFlightsTo(playerButton.Rect);
        counter.InstantlySetCounterToZero();
        counter.HideGoldenTileCounter();
        ShowNewPositions(buttons);
    }

    /// <summary>Immediately shows the improved ranks of the player and their club, if any.</summary>
    internal static void ShowNewPositions(GTTAndClubButtonsController buttons)
    {
        if (GoldenTileTournament.PlayerHasReachedNewPosition)
            buttons.goldenTileTournamentButtonController.NewPositionReached(GoldenTileTournament.CurrentPlayerPosition);
        if (ClubTournament.PlayerHasReachedNewPosition)
            buttons.clubTournamentButtonController.NewPositionReached(ClubTournament.CurrentPlayersClubPosition);
        MarkNewPositionsAsShown();
    }

    private static void MarkNewPositionsAsShown()
    {
        GoldenTileTournament.PlayerHasReachedNewPosition = false;
        ClubTournament.PlayerHasReachedNewPosition = false;
    }
}
