using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Triples with an additional effect: golden tiles earn coins, and art tiles clear another triple.
public sealed partial class MorvaneBoardManager
{
    private const int TournamentTilesPerTriple = 3;

    /// <summary>Seconds until flying coins or golden tiles have reached their counter.</summary>
    private const float FlightToCounterDuration = 0.8f;

    private const float SparkleFlightDuration = 0.25f;

    // Each sparkle uses a random easing from each list, and so flies mostly vertically at first, and then mostly horizontally.
    private static readonly Ease[] _horizontalEasings =
        [Ease.InSine, Ease.InQuad, Ease.InCubic, Ease.InQuart, Ease.InQuint, Ease.InExpo, Ease.InCirc, Ease.InBack];
    private static readonly Ease[] _verticalEasings =
        [Ease.OutSine, Ease.OutQuad, Ease.OutCubic, Ease.OutQuart, Ease.OutQuint, Ease.OutExpo, Ease.OutCirc, Ease.OutBack];

    private ParticleSystemPool _sparklesPool = null!;

    /// <summary>
    /// True from the completion of a triple of art tiles until the game clears another triple as a bonus. Saved with the level.
    /// </summary>
    private bool _isBonusTripleDue;

    private void AwardGoldenTriple(MorvaneTile lastTile)
    {
        CreditGoldenTriple();
        ShowFlyingCoins(lastTile);
    }

    private static void CreditGoldenTriple()
    {
        ObjectivesRegistry.IncreaseGoldenTilesCounter();
        APIManager.GameplayAPI.GoldenMatch();
        // Credit the coins now, but update the displayed balance only when the flying coins have reached it.
        Inventory.IncreaseCoins(CoinRewards.GoldenMatch, updateUI: false, save: true);
        if (Tournaments.IsTournamentActiveAndCurrentLevelParticipates)
            Gameplay.GoldenTilesCounter += TournamentTilesPerTriple;
    }

    /// <summary>Shows the coins flying to the balance. The animation continues if the player leaves the level.</summary>
    private void ShowFlyingCoins(MorvaneTile lastTile) => App.Tasks.Run(C_GoldenTilesFlyingCoins(lastTile));

    private static IEnumerator<Wait> C_GoldenTilesFlyingCoins(MorvaneTile lastTile)
    {
        // Check this before the wait, as the tournament may end in the meantime.
        var countsForTournament = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        yield return Wait.Seconds(0.4f);
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(E_RewardType.coin, CoinRewards.GoldenMatch, lastTile.spritesContainer, canvas.coinsIconRectTransform);
        if (countsForTournament)
            UpdateGoldenTileCounter(lastTile);
        Inventory.RunDelayedCoinsUpdate(FlightToCounterDuration);
    }

    /// <summary>Updates the tournament's counter of golden tiles. If the counter is active, golden tiles fly to it first.</summary>
    private static void UpdateGoldenTileCounter(MorvaneTile lastTile)
    {
        if (GoldenTileCounter.Instance is { IsActive: true } counter)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(
                E_RewardType.golden_tile, TournamentTilesPerTriple, lastTile.spritesContainer, counter.goldenTileIconRT);
            lastTile.App.Tasks.RunDelayed(FlightToCounterDuration, () => GoldenTilesUpdated.Raise());
        }
        else
            GoldenTilesUpdated.Raise();
    }

    /// <summary>Clears another triple, as a bonus for a triple of art tiles.</summary>
    private void ClearBonusTriple()
    {
        var tiles = SelectBonusTriple();
        _isBonusTripleDue = tiles.Count > 0;
        if (_isBonusTripleDue)
            Run(C_AIArtTileAutomaticTriple(tiles));
    }

    /// <summary>Selects up to three tiles of the same type. Art tiles are only selected if no others are left.</summary>
    private List<MorvaneTile> SelectBonusTriple()
    {
        var boardTiles = levelLoader.matchableControl.GetAllBoardTiles();
        // After a triple of art tiles, the queue contains none of them. So if one of the last three tiles is an art tile, all of them are.
        var areOnlyArtTilesLeft = boardTiles.Count == 3 && boardTiles[0].Type == E_TileType.ai_art;
        return areOnlyArtTilesLeft ? boardTiles : levelLoader.matchableControl.GetUpToATripleExcept(E_TileType.ai_art);
    }

    private IEnumerator<Wait> C_AIArtTileAutomaticTriple(List<MorvaneTile> tiles)
    {
        Gameplay.boosterSequenceActive = true;
        using var hold = ButtonLock.Hold("art triple");
        // Wait until the caller has added the last art tile to the queue bar.
        yield return Wait.NextFrame;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_magic_wand);
        ShowSparkles(tiles);
        yield return Wait.Seconds(0.5f);
        Gameplay.boosterSequenceActive = false;
        // Reset this before picking the tiles, because that saves the level.
        _isBonusTripleDue = false;
        PickTilesAutomatically(tiles);
        QueueBar.GlowEffectForAutomaticAIArtTiles(tiles);
        yield return Wait.Seconds(0.5f);
        QueueBar.UpdateTilesPosition();
        // Keep the buttons disabled until the tiles have reached their slots.
        yield return Wait.Seconds(0.45f);
    }

    /// <summary>Shows a sparkle flying to each of the given tiles, from the art tiles in the queue bar.</summary>
    private void ShowSparkles(List<MorvaneTile> targets)
    {
        List<Vector2> origins = [.. QueueBar.GetTiles().Where(tile => tile.Type == E_TileType.ai_art).Select(tile => tile.Object.Position)];
        // In a resumed level, the queue bar no longer contains the art tiles.
        if (origins.Count == 0)
            origins.Add(QueueBar.Object.Position);
        foreach (var (i, target) in targets.Index())
        {
            var origin = origins[Math.Min(i, origins.Count - 1)];
            ShowSparkle(origin, target.Object.Position);
        }
    }

    private void ShowSparkle(Vector2 from, Vector2 to)
    {
        var sparkle = _sparklesPool.GetObject();
        sparkle.Object.Position = from;
        sparkle.Play();

        var localTarget = _sparklesPool.Object.WorldToLocal(to);
        var horizontalEasing = _horizontalEasings[App.Random.Range(0, _horizontalEasings.Length)];
        var verticalEasing = _verticalEasings[App.Random.Range(0, _verticalEasings.Length)];
        sparkle.Object.MoveXTo(localTarget.X, SparkleFlightDuration).SetEase(horizontalEasing);
        sparkle.Object.MoveYTo(localTarget.Y, SparkleFlightDuration).SetEase(verticalEasing);

        App.Tasks.RunDelayed(1.2f, sparkle.Stop, Object);
        // Wait another second for the last particles to vanish.
        App.Tasks.RunDelayed(2.2f, () => _sparklesPool.RecycleObject(sparkle), Object);
    }
}
