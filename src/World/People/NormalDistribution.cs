/*
 * Approximates the quantile with one ratio of polynomials for the lower tail and another for the
 * middle, and mirrors the upper tail onto the lower one.
 */
namespace Morvane.World.People;

/// <summary>The standard normal distribution.</summary>
internal static class NormalDistribution
{
    /// <summary>Returns the value below which a random value lies with this probability. Uses Acklam's approximation.</summary>
    public static double GetQuantile(double probability)
    {
        // At 0 or 1, the logarithm below would be infinite and the ratio NaN.
        probability = Math.Clamp(probability, 1e-6, 1 - 1e-6);
        // The curve is symmetric, so .99 gives the negated result for .01, about 2.33. The
        // recursion is one call deep.
        if (probability > 1 - .02425)
            return -GetQuantile(1 - probability);
        if (probability < .02425)
        {
            var q = Math.Sqrt(-2 * Math.Log(probability));
            return EvaluatePolynomial(q, -7.784894002430293e-03, -3.223964580411365e-01, -2.400758277161838,
                    -2.549732539343734, 4.374664141464968, 2.938163982698783)
                / EvaluatePolynomial(q, 7.784695709041462e-03, 3.224671290700398e-01, 2.445134137142996, 3.754408661907416, 1);
        }
        var r = probability - .5;
        var s = r * r;
        // The factor r makes the result exactly 0 at .5 and gives it its sign.
        return r
            * EvaluatePolynomial(s, -3.969683028665376e+01, 2.209460984245205e+02, -2.759285104469687e+02,
                1.383577518672690e+02, -3.066479806614716e+01, 2.506628277459239)
            / EvaluatePolynomial(s, -5.447609879822406e+01, 1.615858368580409e+02, -1.556989798598866e+02,
                6.680131188771972e+01, -1.328068155288572e+01, 1);
    }

    /// <summary>
    /// Horner's scheme, highest power first: coefficients 2, 3, 4 at x = 10 give 2, 23, then 234.
    /// </summary>
    private static double EvaluatePolynomial(double x, params ReadOnlySpan<double> coefficients)
    {
        var sum = 0.0;
        foreach (var factor in coefficients)
            sum = sum * x + factor;
        return sum;
    }
}
