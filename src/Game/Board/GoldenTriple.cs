using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Reward for a triple of golden tiles: coins, and three more tiles on the counter of a tournament.</summary>
internal static class GoldenTriple
{
    private const int TournamentTilesPerTriple = 3;

    /// <summary>Seconds until flying coins or golden tiles have reached their counter.</summary>
    private const float FlightToCounterDuration = 0.8f;

    public static void CreditReward()
    {
        ObjectivesRegistry.IncreaseGoldenTilesCounter();
        APIManager.GameplayAPI.GoldenMatch();
        // Credit the coins now, but update the displayed balance only when the flying coins have reached it.
        Inventory.IncreaseCoins(CoinRewards.GoldenMatch, updateUI: false, save: true);
        if (Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            Gameplay.GoldenTilesCounter += TournamentTilesPerTriple;
    }

    /// <summary>Shows the coins flying to the balance. The animation continues if the player leaves the level.</summary>
    public static void ShowFlyingCoins(MorvaneTile lastTile) => lastTile.App.Tasks.Run(C_GoldenTilesFlyingCoins(lastTile));

    private static IEnumerator<Wait> C_GoldenTilesFlyingCoins(MorvaneTile lastTile)
    {
        // Check this before the wait, as the tournament may end in the meantime.
        var countsForTournament = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        yield return Wait.Seconds(0.4f);
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(E_RewardType.coin, CoinRewards.GoldenMatch, lastTile.spritesContainer, canvas.coinsIconRectTransform);
        if (countsForTournament)
            UpdateTournamentCounter(lastTile);
        Inventory.RunDelayedCoinsUpdate(FlightToCounterDuration);
    }

    /// <summary>Updates the tournament's counter of golden tiles. If the counter is active, golden tiles fly to it first.</summary>
    private static void UpdateTournamentCounter(MorvaneTile lastTile)
    {
        if (GoldenTileCounter.Instance is { IsActive: true } counter)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(
                E_RewardType.golden_tile, TournamentTilesPerTriple, lastTile.spritesContainer, counter.goldenTileIconRT);
            lastTile.App.Tasks.RunDelayed(FlightToCounterDuration, () => MorvaneBoardManager.GoldenTilesUpdated.Raise());
        }
        else
            MorvaneBoardManager.GoldenTilesUpdated.Raise();
    }
}
