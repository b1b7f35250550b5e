using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Triples with an additional effect: golden tiles earn coins, and art tiles clear another triple.
public sealed partial class MorvaneBoardManager
{
    private const int TournamentTilesPerTriple = 3;

    // Each sparkle uses a random easing from each list, and so flies mostly vertically at first, and then mostly horizontally.
    private static readonly Ease[]
        _horizontalEasings = [Ease.InSine, Ease.InQuad, Ease.InCubic, Ease.InQuart, Ease.InQuint, Ease.InExpo, Ease.InCirc, Ease.InBack],
        _verticalEasings = [Ease.OutSine, Ease.OutQuad, Ease.OutCubic, Ease.OutQuart, Ease.OutQuint, Ease.OutExpo, Ease.OutCirc, Ease.OutBack];

    private ParticleSystemPool _sparklesPool = null!;

    private void AwardGoldenTriple(MorvaneTile lastTile)
    {
        CreditGoldenTriple();
        ShowFlyingCoins(lastTile);
    }

    private static bool DoesLevelCountForTournament => Tournaments.IsTournamentActiveAndCurrentLevelParticipates;

    private static void CreditGoldenTriple()
    {
        ObjectivesRegistry.IncreaseGoldenTilesCounter();
        APIManager.GameplayAPI.GoldenMatch();
        // Credit the coins now, but update the displayed balance only when the flying coins have reached it.
        Inventory.IncreaseCoins(CoinRewards.GoldenMatch, updateUI: false, save: true);
        if (DoesLevelCountForTournament)
            Gameplay.GoldenTilesCounter += TournamentTilesPerTriple;
    }

    /// <summary>Shows the coins flying to the balance. The animation continues if the player leaves the level.</summary>
    private void ShowFlyingCoins(MorvaneTile lastTile) => App.Tasks.Run(C_GoldenTilesFlyingCoins(lastTile));

    private static IEnumerator<Wait> C_GoldenTilesFlyingCoins(MorvaneTile lastTile)
    {
        var countsForTournament = DoesLevelCountForTournament;
        yield return Wait.Seconds(0.4f);
        if (MasterCanvasManager.Instance is { } canvas)
            canvas.ShowFlyingItems(E_RewardType.coin, CoinRewards.GoldenMatch, lastTile.spritesContainer, canvas.coinsIconRectTransform);
        if (countsForTournament && GoldenTileCounter.Instance is { IsActive: true } counter)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(
                E_RewardType.golden_tile, TournamentTilesPerTriple, lastTile.spritesContainer, counter.goldenTileIconRT);
            lastTile.App.Tasks.RunDelayed(0.8f, () => GoldenTilesUpdated.Raise());
        }
        else if (countsForTournament)
            GoldenTilesUpdated.Raise();
        Inventory.RunDelayedCoinsUpdate(0.8f);
    }

    /// <summary>
    /// True from the completion of a triple of art tiles until the game clears another triple as a bonus. Saved with the level.
    /// </summary>
    private bool _isBonusTripleDue;

    /// <summary>Clears another triple, as a bonus for a triple of art tiles.</summary>
    private void ClearBonusTriple()
    {
        var tiles = levelLoader.matchableControl;
        var chosen = TileCount == 3 && tiles.GetAllBoardTiles() is [{ Type: E_TileType.ai_art }, ..] all ? all : tiles.GetUpToATripleExcept(E_TileType.ai_art);
        _isBonusTripleDue = chosen.Count > 0;
        if (_isBonusTripleDue)
            Run(C_AIArtTileAutomaticTriple(chosen));
    }

    private IEnumerator<Wait> C_AIArtTileAutomaticTriple(List<MorvaneTile> tiles)
    {
        Gameplay.boosterSequenceActive = true;
        using var hold = ButtonLock.Hold("art triple");
        // Wait until the caller has added the last art tile to the queue bar.
        yield return Wait.NextFrame;
        List<Vector2> from = [.. QueueBar.GetTiles().Where(tile => tile.Type == E_TileType.ai_art).Select(tile => tile.Object.Position)];
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_magic_wand);
        foreach (var (i, tile) in tiles.Index())
        {
            var sparkle = _sparklesPool.GetObject();
            sparkle.Object.Position = from.Count == 0 ? QueueBar.Object.Position : from[Math.Min(i, from.Count - 1)];
            sparkle.Play();
            var to = _sparklesPool.Object.WorldToLocal(tile.Object.Position);
            sparkle.Object.MoveXTo(to.X, 0.25f).SetEase(_horizontalEasings[App.Random.Range(0, _horizontalEasings.Length)]);
            sparkle.Object.MoveYTo(to.Y, 0.25f).SetEase(_verticalEasings[App.Random.Range(0, _verticalEasings.Length)]);
            App.Tasks.RunDelayed(1.2f, sparkle.Stop, Object);
            App.Tasks.RunDelayed(2.2f, () => _sparklesPool.RecycleObject(sparkle), Object);
        }
        yield return Wait.Seconds(0.5f);
        Gameplay.boosterSequenceActive = _isBonusTripleDue = false;
        PickTilesAutomatically(tiles);
        QueueBar.GlowEffectForAutomaticAIArtTiles(tiles);
        yield return Wait.Seconds(0.5f);
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.45f);
    }
}
