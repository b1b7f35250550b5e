namespace Morvane.Engine;

/// <summary>
/// Prevents distortion when many sounds together exceed the maximum level, by reducing their volume. The output is delayed by one block of samples,
/// so that the volume is already lower when a peak is played. Afterwards, the volume rises slowly.
/// </summary>
internal sealed class Limiter(int size)
{
    private const float Loudest = 0.97f;
    private const float Rise = 0.01f;
    private readonly float[] _ahead = new float[size];
    private float _gain = 1, _allowed = 1;

    /// <summary>Replaces a block of samples with the previous block, at reduced volume if necessary.</summary>
    public void Apply(Span<float> piece)
    {
        var peak = 0f;
        foreach (var sample in piece)
            peak = Math.Max(peak, Math.Abs(sample));
        var allowed = peak > Loudest ? Loudest / peak : 1;
        var next = Math.Min(Math.Min(allowed, _allowed), _gain + Rise);
        var slope = (next - _gain) / piece.Length;
        for (var i = 0; i < piece.Length; i++)
            (piece[i], _ahead[i]) = (_ahead[i] * (_gain + i * slope), piece[i]);
        (_gain, _allowed) = (next, allowed);
    }
}
