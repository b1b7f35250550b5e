using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Clears another triple as a bonus for a triple of art tiles. Sparkles fly from the art tiles to the tiles of the other triple.</summary>
internal sealed class ArtTripleBonus(MorvaneBoardManager board)
{
    private const float SparkleFlightDuration = 0.25f;

    // Each sparkle uses a random easing from each list, and so flies mostly vertically at first, and then mostly horizontally.
    private static readonly Ease[] _horizontalEasings =
        [Ease.InSine, Ease.InQuad, Ease.InCubic, Ease.InQuart, Ease.InQuint, Ease.InExpo, Ease.InCirc, Ease.InBack];
    private static readonly Ease[] _verticalEasings =
        [Ease.OutSine, Ease.OutQuad, Ease.OutCubic, Ease.OutQuart, Ease.OutQuint, Ease.OutExpo, Ease.OutCirc, Ease.OutBack];

    private readonly ParticleSystemPool _sparklesPool = board.Object.AddChild("Sparkles").Add(new ParticleSystemPool(CreateSparkles));

    /// <summary>
    /// True from the completion of a triple of art tiles until the game picks the other triple. Saved with the level.
    /// </summary>
    public bool IsDue { get; private set; }

    private static Particles CreateSparkles(SceneObject parent) => parent.Add(new Particles
    {
        Settings = BoardEmissions.FlyingSparkle, SortingLayer = "UI", SortingOrder = MorvaneTile.SortOrderInFlight + 1,
    });

    public void ClearTriple()
    {
        var tiles = SelectTriple();
        IsDue = tiles.Count > 0;
        if (IsDue)
            board.App.Tasks.Run(C_AIArtTileAutomaticTriple(tiles), board.Object);
    }

    /// <summary>Selects up to three tiles of the same type. Art tiles are only selected if no others are left.</summary>
    private List<MorvaneTile> SelectTriple()
    {
        var boardTiles = board.levelLoader.matchableControl.GetAllBoardTiles();
        // Once a triple of art tiles is complete, the queue contains no art tiles. So if one of the last three tiles on the board is an art tile, all
        // three are.
        var areOnlyArtTilesLeft = boardTiles.Count == 3 && boardTiles[0].Type == E_TileType.ai_art;
        return areOnlyArtTilesLeft ? boardTiles : board.levelLoader.matchableControl.GetUpToATripleExcept(E_TileType.ai_art);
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
        IsDue = false;
        board.PickTilesAutomatically(tiles);
        MorvaneBoardManager.QueueBar.GlowEffectForAutomaticAIArtTiles(tiles);
        yield return Wait.Seconds(0.5f);
        MorvaneBoardManager.QueueBar.UpdateTilesPosition();
        // Keep the buttons disabled until the tiles have reached their slots.
        yield return Wait.Seconds(0.45f);
    }

    /// <summary>Shows a sparkle flying to each of the given tiles, from the art tiles in the queue bar.</summary>
    private void ShowSparkles(List<MorvaneTile> targets)
    {
        var queueBar = MorvaneBoardManager.QueueBar;
        List<Vector2> origins = [.. queueBar.GetTiles().Where(tile => tile.Type == E_TileType.ai_art).Select(tile => tile.Object.Position)];
        // In a resumed level, the queue bar no longer contains the art tiles.
        if (origins.Count == 0)
            origins.Add(queueBar.Object.Position);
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

        var random = board.App.Random;
        var localTarget = _sparklesPool.Object.WorldToLocal(to);
        var horizontalEasing = _horizontalEasings[random.Range(0, _horizontalEasings.Length)];
        var verticalEasing = _verticalEasings[random.Range(0, _verticalEasings.Length)];
        sparkle.Object.MoveXTo(localTarget.X, SparkleFlightDuration).SetEase(horizontalEasing);
        sparkle.Object.MoveYTo(localTarget.Y, SparkleFlightDuration).SetEase(verticalEasing);

        board.App.Tasks.RunDelayed(1.2f, sparkle.Stop, board.Object);
        // Wait another second for the last particles to vanish.
        board.App.Tasks.RunDelayed(2.2f, () => _sparklesPool.RecycleObject(sparkle), board.Object);
    }
}
