namespace Morvane.Player;

public static class FloatFunctions
{
    private const double SmallestNormal = 2.2250738585072014e-308;

    /// <summary>Whether two numbers differ by less than a share of their sum. Beside 0 only 0 itself is near.</summary>
    public static bool NearlyEqual(float a, float b, float epsilon)
    {
        if (a.Equals(b) || a == b)
            return true;
        var difference = Math.Abs((double)a - b);
        var sum = Math.Abs((double)a) + Math.Abs((double)b);
        return a == 0 || b == 0 || sum < SmallestNormal
            ? difference < epsilon * SmallestNormal
            : difference / sum < epsilon;
    }
}
