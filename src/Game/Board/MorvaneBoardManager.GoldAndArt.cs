using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Triples with an extra effect: golden tiles earn coins, and art tiles clear another triple.
public sealed partial class MorvaneBoardManager
{
    private const int TilesForTournament = 3;

    // Easings for the flight of the sparkles, which is mostly vertical at first, and sideways later.
    private static readonly Ease[] _sideways = [Ease.InSine, Ease.InQuad, Ease.InCubic, Ease.InQuart, Ease.InQuint, Ease.InExpo, Ease.InCirc, Ease.InBack],
        _upwards = [Ease.OutSine, Ease.OutQuad, Ease.OutCubic, Ease.OutQuart, Ease.OutQuint, Ease.OutExpo, Ease.OutCirc, Ease.OutBack];

    private ParticleSystemPool _sparklesPool = null!;

    private void TakeGold(MorvaneTile last)
    {
        CreditGold();
        ShowGold(last);
    }

    private static bool GoldCounts => Tournaments.IsTournamentActiveAndCurrentLevelParticipates;

    private static void CreditGold()
    {
        ObjectivesRegister.IncreaseGoldenTilesCounter();
        APIManager.GameplayAPI.GoldenMatch();
        // Credit the coins now, but update the displayed balance only when the flying coins have reached it.
        Inventory.IncreaseCoins(CoinsFor.GoldenMatch, updateUI: false, save: true);
        if (GoldCounts)
            Gameplay.GoldenTilesCounter += TilesForTournament;
    }

    /// <summary>Shows the coins flying to the balance. The animation continues if the player leaves the level.</summary>
    private void ShowGold(MorvaneTile last) => App.Tasks.Run(C_GoldenTilesFlyingCoins(last));

    private static IEnumerator<Wait> C_GoldenTilesFlyingCoins(MorvaneTile last)
    {
        var counts = GoldCounts;
        yield return Wait.Seconds(0.4f);
        if (MasterCanvasManager.Instance is { } canvas)
            canvas.ShowFlyingItems(E_RewardType.coin, CoinsFor.GoldenMatch, last.spritesContainer, canvas.coinsIconRectTransform);
        if (counts && GoldenTileCounter.Instance is { IsActive: true } counter)
        {
            MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.golden_tile, TilesForTournament, last.spritesContainer, counter.goldenTileIconRT);
            last.App.Tasks.Call(0.8f, () => GoldenTilesUpdated.Raise());
        }
        else if (counts)
            GoldenTilesUpdated.Raise();
        Inventory.RunDelayedCoinsUpdate(0.8f);
    }

    /// <summary>True while a completed triple of art tiles still has to clear another triple. Saved with the level.</summary>
    private bool _artTripleIsDue;

    private void MatchAnotherTriple()
    {
        var tiles = levelLoader.matchableControl;
        var chosen = TileCount == 3 && tiles.GetAllBoardTiles() is [{ Type: E_TileType.ai_art }, ..] all ? all : tiles.GetUpToATripleExcept(E_TileType.ai_art);
        _artTripleIsDue = chosen.Count > 0;
        if (_artTripleIsDue)
            Run(C_AIArtTileAutomaticTriple(chosen));
    }

    private IEnumerator<Wait> C_AIArtTileAutomaticTriple(List<MorvaneTile> tiles)
    {
        Gameplay.boosterSequenceActive = true;
        using var hold = Gate.Hold("art triple");
        // Wait until the caller has added the last art tile to the queue bar.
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
        Gameplay.boosterSequenceActive = _artTripleIsDue = false;
        TakeByItself(tiles);
        QueueBar.GlowEffectForAutomaticAIArtTiles(tiles);
        yield return Wait.Seconds(0.5f);
        QueueBar.UpdateTilesPosition();
        yield return Wait.Seconds(0.45f);
    }
}
