using System.Numerics;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>Tweens that don't lead straight from one value to another.</summary>
/// <remarks>
/// Punches and shakes end where they started. If they start during another punch or shake of the same property, they replace it, and end where it would
/// have ended. Complete any other tween of the property first, otherwise the object would stay distorted.
/// </remarks>
public static class TweenEffects
{
    /// <summary>Shortest duration of one swing of a punch and of one shake. Faster movements would look like flickering.</summary>
    private const float MinSecondsPerSwing = 0.2f, MinSecondsPerShake = 0.1f;

    /// <summary>Swings the scale back and forth until it comes to rest, as if the object had been hit.</summary>
    /// <param name="vibrato">Maximum number of swings back and forth. There are fewer if the duration is too short for them.</param>
    /// <param name="elasticity">Size of the swings in the opposite direction, from 0 (none) to 1 (as large as the others).</param>
    public static Tween PunchScale(this SceneObject target, float strength, float seconds, int vibrato = 10, float elasticity = 1) =>
        target.ScaleTo(0, seconds).SetSwing(target, t => new Vector2(strength * GetSwing(t, seconds, vibrato, elasticity)));

    public static Tween PunchPosition(this SceneObject target, Vector2 strength, float seconds, int vibrato = 10, float elasticity = 1) =>
        target.MoveLocalTo(default, seconds).SetSwing(target, t => strength * GetSwing(t, seconds, vibrato, elasticity));

    public static Tween PunchRotation(this SceneObject target, float degrees, float seconds, int vibrato = 10, float elasticity = 1) =>
        target.RotateTo(0, seconds).SetSwing(target, t => degrees * GetSwing(t, seconds, vibrato, elasticity), ValueArithmetic.FloatArithmetic);

    /// <summary>Shakes the scale in random directions, with decreasing strength.</summary>
    /// <param name="vibrato">Maximum number of shakes. There are fewer if the duration is too short for them.</param>
    /// <param name="maxDeviationDegrees">Each shake goes in the opposite direction to the last one, plus or minus up to this many degrees.</param>
    public static Tween ShakeScale(this SceneObject target, float strength, float seconds, int vibrato = 10, float maxDeviationDegrees = 90)
    {
        var shakeCount = LimitCount(vibrato, seconds, MinSecondsPerShake);
        return target.ScaleTo(0, seconds).SetSwing(target, CreateShake(target.App.Random, strength, shakeCount, maxDeviationDegrees));
    }

    /// <summary>Moves to a local position in one or more jumps.</summary>
    /// <param name="height">Height of a jump in units. If negative, the jumps go down.</param>
    public static Tween<Vector2> JumpTo(this SceneObject target, Vector2 localPosition, float height, int jumpCount, float seconds) =>
        target.MoveLocalTo(localPosition, seconds).SetInterpolation((from, to, t) =>
        {
            var leap = t * jumpCount % 1;
            return ValueArithmetic.VectorArithmetic.Lerp(from, to, t) + new Vector2(0, height * 4 * leap * (1 - leap));
        });

    /// <summary>Moves along a smooth curve through points in local coordinates. Uneven distances between the points don't make the speed uneven.</summary>
    public static Tween<Vector2> FollowPath(this SceneObject target, IReadOnlyList<Vector2> points, float seconds)
    {
        SmoothPath? path = null;
        return target.MoveLocalTo(points[^1], seconds).SetInterpolation((from, _, t) =>
        {
            if (path is null || path.StartPoint != from)
                path = new SmoothPath([from, .. points]);
            return path.GetPointAt(t);
        }).SetEase(Ease.OutQuad);
    }

    private static Tween<T> SetInterpolation<T>(this Tween<T> tween, Interpolation<T> interpolation) where T : struct
    {
        tween.Interpolation = interpolation;
        return tween.SetEase(Ease.Linear);
    }

    private static Tween SetSwing(this Tween<Vector2> tween, SceneObject target, Func<float, Vector2> getOffset) =>
        tween.SetSwing(target, getOffset, ValueArithmetic.VectorArithmetic);

    /// <param name="getOffset">Returns the offset from the resting value at the given progress.</param>
    private static Tween SetSwing<T>(this Tween<T> tween, SceneObject target, Func<float, T> getOffset, Arithmetic<T> arithmetic) where T : struct
    {
        tween.LastSwings = target.LastSwings;
        return tween.SetInterpolation((from, restingValue, t) =>
        {
            // These values only differ if the swing has replaced another one. Don't jump to the resting value in this case.
            var centre = arithmetic.Lerp(from, restingValue, Ease.OutCubic.Evaluate(t));
            return arithmetic.Add(centre, getOffset(t));
        });
    }

    private static int LimitCount(int count, float seconds, float minSecondsEach) =>
        Math.Clamp(count, 1, Math.Max(1, (int)MathF.Round(seconds / minSecondsEach)));

    private static float GetSwing(float progress, float seconds, int vibrato, float elasticity)
    {
        var halves = 2 * LimitCount(vibrato, seconds, MinSecondsPerSwing);
        var half = (int)(progress * halves);
        if (half >= halves)
            return 0;
        var size = 1 - (float)half / halves;
        return MathF.Sin((progress * halves - half) * MathF.PI) * size * (half % 2 == 0 ? 1 : -elasticity);
    }

    private static Func<float, Vector2> CreateShake(RandomSource random, float strength, int shakeCount, float maxDeviationDegrees)
    {
        // The first and the last stop are the resting position, with the shakes between them.
        var stops = new Vector2[shakeCount + 2];
        var angle = random.Range(0f, 360f);
        for (var i = 1; i < stops.Length - 1; i++)
        {
            var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
            stops[i] = new Vector2(cos, sin) * strength * (1 - (i - 1f) / shakeCount);
            angle += 180 + random.Range(-maxDeviationDegrees, maxDeviationDegrees);
        }
        return t =>
        {
            var stopPosition = t * (stops.Length - 1);
            var i = Math.Min((int)stopPosition, stops.Length - 2);
            return Vector2.Lerp(stops[i], stops[i + 1], Ease.InOutSine.Evaluate(stopPosition - i));
        };
    }
}

/// <summary>Smooth curve through points (Catmull-Rom spline). Its length is measured, so that it can be followed at constant speed.</summary>
internal sealed class SmoothPath
{
    private const int StepsPerSegment = 16;
    private readonly Vector2[] _curvePoints;
    private readonly float[] _distancesFromStart;

    public SmoothPath(Vector2[] points)
    {
        _curvePoints = new Vector2[(points.Length - 1) * StepsPerSegment + 1];
        _distancesFromStart = new float[_curvePoints.Length];
        _curvePoints[0] = points[0];
        for (var i = 1; i < _curvePoints.Length; i++)
        {
            _curvePoints[i] = Interpolate(points, (i - 1) / StepsPerSegment, ((i - 1) % StepsPerSegment + 1f) / StepsPerSegment);
            _distancesFromStart[i] = _distancesFromStart[i - 1] + Vector2.Distance(_curvePoints[i - 1], _curvePoints[i]);
        }
    }

    public Vector2 StartPoint => _curvePoints[0];

    /// <summary>Returns the point at a fraction of the curve's length, from 0 to 1.</summary>
    public Vector2 GetPointAt(float lengthFraction)
    {
        var distance = lengthFraction * _distancesFromStart[^1];
        var next = Array.BinarySearch(_distancesFromStart, distance);
        if (next >= 0)
            return _curvePoints[next];
        next = ~next;
        if (next == 0 || next == _curvePoints.Length)
            return next == 0 ? _curvePoints[0] : _curvePoints[^1];
        return Vector2.Lerp(_curvePoints[next - 1], _curvePoints[next],
            (distance - _distancesFromStart[next - 1]) / (_distancesFromStart[next] - _distancesFromStart[next - 1]));
    }

    private static Vector2 Interpolate(Vector2[] points, int segmentIndex, float t)
    {
        if (t == 1)
            return points[segmentIndex + 1];
        var b = points[segmentIndex];
        var c = points[segmentIndex + 1];
        var a = segmentIndex > 0 ? points[segmentIndex - 1] : b;
        var d = segmentIndex + 2 < points.Length ? points[segmentIndex + 2] : c;
        return 0.5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
    }
}
