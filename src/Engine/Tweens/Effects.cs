using System.Numerics;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Tweens that don't lead straight from one value to another. Punches and shakes end where they started.</summary>
public static class Effects
{
    /// <summary>Swings the scale back and forth until it comes to rest, as if the object had been hit.</summary>
    /// <param name="vibrato">Number of swings back and forth.</param>
    /// <param name="elasticity">Size of the swings in the opposite direction, from 0 (none) to 1 (as large as the others).</param>
    public static Tween<Vector2> PunchScale(this SceneObject thing, Vector2 by, float seconds, int vibrato = 10, float elasticity = 1) =>
        thing.ScaleTo(default(Vector2), seconds).Along(Punch(by, vibrato, elasticity));

    public static Tween<Vector2> PunchScale(this SceneObject thing, float by, float seconds, int vibrato = 10, float elasticity = 1) =>
        thing.PunchScale(new Vector2(by), seconds, vibrato, elasticity);

    public static Tween<Vector2> PunchPosition(this SceneObject thing, Vector2 by, float seconds, int vibrato = 10, float elasticity = 1) =>
        thing.MoveLocalTo(default, seconds).Along(Punch(by, vibrato, elasticity));

    public static Tween<float> PunchRotation(this SceneObject thing, float degrees, float seconds, int vibrato = 10, float elasticity = 1) =>
        thing.RotateTo(0, seconds).Along((from, _, t) => from + degrees * Swing(t, vibrato, elasticity));

    /// <summary>Shakes the scale in random directions, with decreasing strength.</summary>
    /// <param name="vibrato">Number of shakes.</param>
    /// <param name="randomness">Each shake goes in the opposite direction to the last one, plus or minus up to this many degrees.</param>
    public static Tween<Vector2> ShakeScale(this SceneObject thing, float strength, float seconds, int vibrato = 10, float randomness = 90) =>
        thing.ScaleTo(default(Vector2), seconds).Along(Shake(thing.App.Random, strength, vibrato, randomness));

    /// <summary>Moves to a local position in one or more jumps.</summary>
    /// <param name="power">Height of a jump in units. If negative, the jumps go down.</param>
    public static Tween<Vector2> JumpTo(this SceneObject thing, Vector2 local, float power, int jumps, float seconds) =>
        thing.MoveLocalTo(local, seconds).Along((from, to, t) =>
        {
            var leap = t * jumps % 1;
            return Spaces.Vector.Straight(from, to, t) + new Vector2(0, power * 4 * leap * (1 - leap));
        });

    /// <summary>Moves from the current position along a smooth curve through local points. The speed doesn't depend on their distance.</summary>
    public static Tween<Vector2> FollowPath(this SceneObject thing, IReadOnlyList<Vector2> points, float seconds)
    {
        SmoothPath? path = null;
        return thing.MoveLocalTo(points[^1], seconds).Along((from, _, t) =>
        {
            if (path is null || path.Start != from)
                path = new SmoothPath([from, .. points]);
            return path.At(t);
        }).Ease(Ease.OutQuad);
    }

    private static Tween<T> Along<T>(this Tween<T> tween, Way<T> way) where T : struct
    {
        tween.Way = way;
        return tween.Ease(Ease.Linear);
    }

    private static Way<Vector2> Punch(Vector2 by, int vibrato, float elasticity) =>
        (from, _, t) => from + by * Swing(t, vibrato, elasticity);

    private static float Swing(float time, int vibrato, float elasticity)
    {
        var halves = 2 * Math.Max(vibrato, 1);
        var half = (int)(time * halves);
        if (half >= halves)
            return 0;
        var size = 1 - (float)half / halves;
        return MathF.Sin((time * halves - half) * MathF.PI) * size * (half % 2 == 0 ? 1 : -elasticity);
    }

    private static Way<Vector2> Shake(RandomSource random, float strength, int vibrato, float randomness)
    {
        // The first and the last stop are the resting position, with the shakes between them.
        var stops = new Vector2[Math.Max(vibrato, 1) + 2];
        var angle = random.Range(0f, 360f);
        for (var i = 1; i < stops.Length - 1; i++)
        {
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            stops[i] = new Vector2(cos, sin) * strength * (1 - (i - 1f) / (stops.Length - 2));
            angle += 180 + random.Range(-randomness, randomness);
        }
        return (from, _, t) =>
        {
            var at = t * (stops.Length - 1);
            var i = Math.Min((int)at, stops.Length - 2);
            return from + Vector2.Lerp(stops[i], stops[i + 1], Ease.InOutSine.At(at - i));
        };
    }
}

/// <summary>Smooth curve through points (Catmull-Rom), with measured length so that it can be followed at constant speed.</summary>
internal sealed class SmoothPath
{
    private const int StepsPerPart = 16;
    private readonly Vector2[] _places;
    private readonly float[] _walked;

    public SmoothPath(Vector2[] points)
    {
        _places = new Vector2[(points.Length - 1) * StepsPerPart + 1];
        _walked = new float[_places.Length];
        _places[0] = points[0];
        for (var i = 1; i < _places.Length; i++)
        {
            _places[i] = Bend(points, (i - 1) / StepsPerPart, ((i - 1) % StepsPerPart + 1f) / StepsPerPart);
            _walked[i] = _walked[i - 1] + Vector2.Distance(_places[i - 1], _places[i]);
        }
    }

    public Vector2 Start => _places[0];

    /// <summary>Position at a fraction of the curve's length.</summary>
    public Vector2 At(float part)
    {
        var way = part * _walked[^1];
        var next = Array.BinarySearch(_walked, way);
        if (next >= 0)
            return _places[next];
        next = ~next;
        if (next == 0 || next == _places.Length)
            return next == 0 ? _places[0] : _places[^1];
        return Vector2.Lerp(_places[next - 1], _places[next], (way - _walked[next - 1]) / (_walked[next] - _walked[next - 1]));
    }

    private static Vector2 Bend(Vector2[] points, int part, float t)
    {
        if (t == 1)
            return points[part + 1];
        var (b, c) = (points[part], points[part + 1]);
        var a = part > 0 ? points[part - 1] : b;
        var d = part + 2 < points.Length ? points[part + 2] : c;
        return 0.5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
    }
}
