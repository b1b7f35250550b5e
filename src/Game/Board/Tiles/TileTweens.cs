using System.Numerics;

namespace Morvane.Game;

/// <summary>Movements of a tile's sprites on the board. <see cref="AnimableTile"/> has those between board and queue bar.</summary>
internal static class TileTweens
{
    /// <summary>Moment at which the tile first touches the board during its intro, as a fraction of the intro's duration.</summary>
    public const float IntroFractionAtLanding = 0.55f;

    private static readonly Curve _bounceCurve = new((0, 0), (IntroFractionAtLanding, 1), (0.75f, 1.05f), (1, 1));

    /// <summary>Lets the tile fall onto the board.</summary>
    public static Tween StartFall(SceneObject sprites, float duration)
    {
        sprites.LocalPosition = new Vector2(0, 10);
        sprites.LocalScale = Vector2.One;
        return sprites.MoveYTo(0, duration).SetEase(_bounceCurve);
    }

    /// <summary>Lets the tile grow at its place.</summary>
    public static Tween StartGrowth(SceneObject sprites, float duration)
    {
        sprites.LocalPosition = Vector2.Zero;
        sprites.LocalScale = Vector2.Zero;
        return sprites.ScaleTo(1, duration).SetEase(_bounceCurve);
    }

    public static Tween StartOutro(SceneObject sprites, MorvaneTile.E_StoneOutroType type, float duration)
    {
        sprites.LocalScale = Vector2.One;
        return type switch
        {
            MorvaneTile.E_StoneOutroType.up => sprites.MoveYTo(15, duration).SetEase(Ease.OutBounce),
            MorvaneTile.E_StoneOutroType.down => sprites.MoveYTo(-15, duration).SetEase(Ease.OutBounce),
            _ => sprites.ScaleTo(0, duration).SetEase(Ease.InSine),
        };
    }

    public static Tween StartShaking(SceneObject sprites)
    {
        sprites.LocalPosition = new Vector2(-0.1f, 0);
        return sprites.MoveXTo(0, 1).SetEase(Ease.OutElastic);
    }

    /// <summary>Moves the tile away from the centre of the view and back. Takes a bit less than twice the duration.</summary>
    /// <param name="layer">Index of the tile's layer.</param>
    /// <param name="duration">Seconds until the tile is furthest away.</param>
    public static void StartShuffle(SceneObject sprites, int layer, float duration)
    {
        // Imitate perspective: lower layers are further away, and therefore move less.
        var position = sprites.Position;
        var depth = 30 - 2 * layer;
        var direction = position / MathF.Sqrt(position.LengthSquared() + MathF.Pow(depth, 2));
        sprites.App.Tweens.CreateSequence()
            .Append(sprites.MoveLocalTo(10 * direction, duration).SetEase(Ease.OutQuad))
            .Join(sprites.ScaleTo(1.2f, duration).SetEase(Ease.OutQuad))
            .Append(sprites.MoveLocalTo(Vector2.Zero, duration / 2).SetEase(Ease.InQuad))
            .Join(sprites.ScaleTo(1, duration / 2).SetEase(Ease.InQuad))
            .Append(sprites.PunchPosition(-0.2f * direction, 0.2f, 1, 0.5f)).Join(sprites.PunchScale(-0.2f, 0.2f, 1, 0.5f));
    }
}
