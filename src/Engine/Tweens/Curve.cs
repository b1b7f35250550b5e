namespace Morvane.Engine;

/// <summary>Custom ease: a smooth curve through points, which must be sorted by time. It never overshoots the points.</summary>
public sealed class Curve(params (float Time, float Value)[] points)
{
    private readonly float[] _slopes = [.. points.Select((_, i) => SlopeAt(points, i))];

    public float At(float time)
    {
        if (time <= points[0].Time)
            return points[0].Value;
        for (var i = 1; i < points.Length; i++)
            if (time < points[i].Time)
                return Between(i - 1, time);
        return points[^1].Value;
    }

    private float Between(int i, float time)
    {
        var (from, to) = (points[i], points[i + 1]);
        var length = to.Time - from.Time;
        var t = (time - from.Time) / length;
        var rest = 1 - t;
        return rest * rest * ((1 + 2 * t) * from.Value + t * length * _slopes[i])
            + t * t * ((1 + 2 * rest) * to.Value - rest * length * _slopes[i + 1]);
    }

    private static float SlopeAt((float Time, float Value)[] points, int i)
    {
        float Slope(int from) => (points[from + 1].Value - points[from].Value) / (points[from + 1].Time - points[from].Time);
        if (points.Length < 2)
            return 0;
        if (i == 0 || i == points.Length - 1)
            return Slope(Math.Max(i - 1, 0));
        var (before, after) = (Slope(i - 1), Slope(i));
        return before * after <= 0 ? 0 : 2 * before * after / (before + after);
    }
}
