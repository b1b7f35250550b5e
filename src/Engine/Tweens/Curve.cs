/*
 * Evaluates a cubic Hermite spline whose slopes are computed once, on construction, from
 * neighbouring points. Evaluate finds the segment that contains the time, and Interpolate blends
 * the values and slopes at its two ends. Outside the points, the first or last value is held.
 */
namespace Morvane.Engine;

/// <summary>
/// Custom ease: a smooth curve through points, which must be sorted by time. Between two points, the curve never leaves the range of their values.
/// </summary>
public sealed class Curve(params (float Time, float Value)[] points)
{
    private readonly float[] _slopes = [.. points.Select((_, i) => GetSlope(points, i))];

    public float Evaluate(float time)
    {
        if (time <= points[0].Time)
            return points[0].Value;
        for (var i = 1; i < points.Length; i++)
            if (time < points[i].Time)
                return Interpolate(i - 1, time);
        return points[^1].Value;
    }

    private float Interpolate(int segmentIndex, float time)
    {
        var from = points[segmentIndex];
        var to = points[segmentIndex + 1];
        var length = to.Time - from.Time;
        var t = (time - from.Time) / length;
        var rest = 1 - t;
        // The slopes are per unit of time but t runs from 0 to 1, hence the factor length.
        return rest * rest * ((1 + 2 * t) * from.Value + t * length * _slopes[segmentIndex])
            + t * t * ((1 + 2 * rest) * to.Value - rest * length * _slopes[segmentIndex + 1]);
    }

    private static float GetSlope((float Time, float Value)[] points, int index)
    {
        float Slope(int from) => (points[from + 1].Value - points[from].Value) / (points[from + 1].Time - points[from].Time);
        if (points.Length < 2)
            return 0;
        if (index == 0 || index == points.Length - 1)
            return Slope(Math.Max(index - 1, 0));
        var before = Slope(index - 1);
        var after = Slope(index);
        // The harmonic mean stays near the flatter side: slopes 1 and 3 give 1.5. At a peak, a dip
        // or a flat part the slope is 0, which prevents overshooting and a division by zero.
        return before * after <= 0 ? 0 : 2 * before * after / (before + after);
    }
}
