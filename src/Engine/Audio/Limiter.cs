namespace Morvane.Engine;

/// <summary>
/// Keeps the sum of many sounds below the loudest that a device can play. It hears one piece ahead, so it turns the volume
/// down before a peak comes, without distorting it, and lets it rise slowly afterwards.
/// </summary>
internal sealed class Limiter(int size)
{
    private const float Loudest = 0.97f;
    private const float Rise = 0.01f;
    private readonly float[] _ahead = new float[size];
    private float _gain = 1, _allowed = 1;

    /// <summary>Takes the next piece and gives back the one before it.</summary>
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
