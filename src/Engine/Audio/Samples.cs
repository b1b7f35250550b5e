namespace Morvane.Engine;

/// <summary>
/// Converts samples between 32-bit floats and 16-bit integers. Sounds are stored with 16 bits, which halves their memory without an audible
/// difference.
/// </summary>
internal static class Samples
{
    private const float Full = short.MaxValue;

    public static void Keep(ReadOnlySpan<float> samples, Span<short> into)
    {
        for (var i = 0; i < samples.Length; i++)
            into[i] = (short)MathF.Round(Math.Clamp(samples[i], -1, 1) * Full);
    }

    public static void Read(ReadOnlySpan<short> kept, Span<float> into)
    {
        for (var i = 0; i < kept.Length; i++)
            into[i] = kept[i] / Full;
    }
}
