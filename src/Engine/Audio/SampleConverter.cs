namespace Morvane.Engine;

/// <summary>
/// Converts samples between 32-bit floats and 16-bit integers. Sounds are stored with 16 bits, which halves their memory without an audible
/// difference.
/// </summary>
internal static class SampleConverter
{
    private const float MaxAmplitude = short.MaxValue;

    public static void ToInt16(ReadOnlySpan<float> samples, Span<short> destination)
    {
        for (var i = 0; i < samples.Length; i++)
            destination[i] = (short)MathF.Round(Math.Clamp(samples[i], -1, 1) * MaxAmplitude);
    }

    public static void ToFloat(ReadOnlySpan<short> samples, Span<float> destination)
    {
        for (var i = 0; i < samples.Length; i++)
            destination[i] = samples[i] / MaxAmplitude;
    }
}
