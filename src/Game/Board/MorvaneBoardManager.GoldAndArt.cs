using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Two kinds of triples do more than vanish: golden tiles pay, and art tiles fetch another triple.
public sealed partial class MorvaneBoardManager
{
    private const int TilesForTournament = 3;

    // Sparkles bend to the side at first, and upwards later.
    private static readonly Ease[] _sideways = [Ease.InSine, Ease.InQuad, Ease.InCubic, Ease.InQuart, Ease.InQuint, Ease.InExpo, Ease.InCirc, Ease.InBack],
        _upwards = [Ease.OutSine, Ease.OutQuad, Ease.OutCubic, Ease.OutQuart, Ease.OutQuint, Ease.OutExpo, Ease.OutCirc, Ease.OutBack];

    private ParticleSystemPool _sparklesPool = null!;

    private void TakeGold(MorvaneTile last)
    {
        ObjectivesRegister.IncreaseGoldenTilesCounter();
        APIManager.GameplayAPI.GoldenMatch();
        // The wallet has them now, and only shows them when they arrive.
        Inventory.IncreaseCoins(CoinsFor.GoldenMatch, updateUI: false, save: true);
        // Also when the player leaves at once: the tiles count.
        App.Tasks.Run(C_GoldenTilesFlyingCoins(last));
    }

    private IEnumerator<Wait> C_GoldenTilesFlyingCoins(MorvaneTile last)
    {
        var counts = Tournaments.IsTournamentActiveAndCurrentLevelParticipates;
        if (counts)
            Gameplay.GoldenTilesCounter += TilesForTournament;
        yield return Wait.Seconds(0.4f);
        if (MasterCanvasManager.Instance is { } canvas)
            canvas.ShowFlyingItems(E_RewardType.coin, CoinsFor.GoldenMatch, last.spritesContainer, canvas.coinsIconRectTransform);
        if (counts && GoldenTileCounter.Instance is { IsActive: true } counter)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.golden_tile, TilesForTournament, last.spritesContainer, counter.goldenTileIconRT);
            App.Tasks.Call(0.8f, () => GoldenTilesUpdated.Raise());
        }
        else if (counts)
            GoldenTilesUpdated.Raise();
        Inventory.RunDelayedCoinsUpdate(0.8f);
    }

    private void MatchAnotherTriple()
    {
        var tiles = levelLoader.matchableControl;
        var chosen = TileCount == 3 && tiles.GetAllBoardTiles() is [{ Type: E_TileType.ai_art }, ..] all ? all : tiles.GetUpToATripleExcept(E_TileType.ai_art);
        if (chosen.Count > 0)
            Run(C_AIArtTileAutomaticTriple(chosen));
    }

    private IEnumerator<Wait> C_AIArtTileAutomaticTriple(List<MorvaneTile> tiles)
    {
        Gameplay.boosterSequenceActive = true;
        using var hold = Gate.Hold("art triple");
        // The triple that called for it is about to land.
        yield return Wait.Frame;
        List<Vector2> from = [.. QueueBar.GetTiles().Where(tile => tile.Type == E_TileType.ai_art).Select(tile => tile.Object.Position)];
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_magic_wand);
        foreach (var (i, tile) in tiles.Index())
        {
            var sparkle = _sparklesPool.GetObject();
            sparkle.Object.Position = from.Count == 0 ? QueueBar.Object.Position : from[Math.Min(i, from.Count - 1)];
            sparkle.Play();
            var to = _sparklesPool.Object.ToLocal(tile.Object.Position);
            sparkle.Object.MoveXTo(to.X, 0.25f).Ease(_sideways[App.Random.Range(0, _sideways.Length)]);
            sparkle.Object.MoveYTo(to.Y, 0.25f).Ease(_upwards[App.Random.Range(0, _upwards.Length)]);
            App.Tasks.Call(1.2f, sparkle.Stop, Object);
            App.Tasks.Call(2.2f, () => _sparklesPool.RecycleObject(sparkle), Object);
        }
        yield return Wait.Seconds(0.5f);
        Gameplay.boosterSequenceActive = false;
        TakeByItself(tiles);
        QueueBar.GlowEffectForAutomaticAIArtTiles(tiles);
        yield return Wait.Seconds(0.5f);
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.45f);
    }
}
