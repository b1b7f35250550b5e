namespace Morvane.Engine;

/// <summary>Samples wait in 16 bits until they are mixed: that takes half the room, and nobody hears the difference.</summary>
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
