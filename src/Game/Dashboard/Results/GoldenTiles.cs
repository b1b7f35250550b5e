using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Brings the golden tiles of a won level from their counter to the button of their tournament.</summary>
public static class GoldenTiles
{
    /// <summary>Seconds for each tile.</summary>
    private const float GOLDEN_TILES_ANIMATION_WAIT_TIME = 0.08f;

    private static int Collected => DataManager.Instance.GameplaySO.GoldenTilesCounter;
    private static GoldenTileTournamentSO Players => DataManager.Instance.TournamentsSO.GoldenTileTournament;
    private static ClubTournamentSO Clubs => DataManager.Instance.TournamentsSO.ClubTournament;

    /// <summary>Where they go; none while no tournament counts them, or nobody can be told.</summary>
    private static ITournamentButtons? Target =>
        Collected > 0 && APIManager.IsConnected && DataManager.Instance.TournamentsSO.IsTournamentActiveAndCurrentLevelParticipates
            ? SidebarsManager.Instance?.sidebarMiddleLeftController.TournamentButtons
            : null;

    public static IEnumerator<Wait> C_TriggerGoldenTilesAnimation()
    {
        if (Target is not { } buttons || MasterCanvasManager.Instance is not { goldenTileCounter: { } counter } canvas)
            yield break;
        var duration = GOLDEN_TILES_ANIMATION_WAIT_TIME * Collected;
        buttons.ShowTournamentIcons(Players.PlayerHasReachedNewPosition, Clubs.PlayerHasReachedNewPosition);
        yield return Wait.Seconds(0.5f);

        counter.AnimateCounter(duration + 0.5f);
        canvas.ShowFlyingItems(E_RewardType.golden_tile, Collected, counter.goldenTileIconRT, buttons.goldenTilesTournamentRT,
            GOLDEN_TILES_ANIMATION_WAIT_TIME, FlyingItemAnimationType.UpperCurve);
        yield return Wait.Seconds(duration);

        buttons.IncreaseGoldenTileTournamentIcon(duration, Players.PlayerHasReachedNewPosition, Players.CurrentPlayerPosition);
        yield return Wait.Seconds(0.75f);
        counter.HideGoldenTileCounter();
        if (Players.PlayerHasReachedNewPosition)
            yield return Wait.Seconds(1);
        buttons.BounceClubTournamentIcon(Clubs.PlayerHasReachedNewPosition, Clubs.CurrentPlayersClubPosition);
        ForgetNewPositions();
    }

    public static void InstantTriggerGoldenTiles()
    {
        if (Target is not { } buttons || MasterCanvasManager.Instance is not { goldenTileCounter: { } counter })
            return;
        buttons.ShowTournamentIcons(Players.PlayerHasReachedNewPosition, Clubs.PlayerHasReachedNewPosition);
        counter.InstantlySetCounterToZero();
        if (Players.PlayerHasReachedNewPosition)
            buttons.InstantlyIncreaseGoldenTileTournamentIcon(Players.CurrentPlayerPosition);
        counter.HideGoldenTileCounter();
        if (Clubs.PlayerHasReachedNewPosition)
            buttons.ClubTournamentNewPositionReached(Clubs.CurrentPlayersClubPosition);
        ForgetNewPositions();
    }

    private static void ForgetNewPositions() => Players.PlayerHasReachedNewPosition = Clubs.PlayerHasReachedNewPosition = false;
}
