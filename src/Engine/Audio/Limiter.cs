namespace Morvane.Engine;

/// <summary>
/// Reduces the volume while many sounds together exceed the maximum level. Otherwise, they would be distorted. The output is delayed by one block of
/// samples, so that the volume is already lower when a peak is played. Afterwards, the volume rises slowly.
/// </summary>
internal sealed class Limiter(int samplesPerBlock)
{
    private const float MaxAmplitude = 0.97f;
    private const float MaxGainIncreasePerBlock = 0.01f;
    private readonly float[] _previousBlock = new float[samplesPerBlock];
    private float _gain = 1, _previousBlockMaxGain = 1;

    /// <summary>
    /// Delays the sound by one block: replaces a block of samples with the previous one, and reduces its volume if a peak is near.
    /// </summary>
    public void Apply(Span<float> block)
    {
        var peak = 0f;
        foreach (var sample in block)
            peak = Math.Max(peak, Math.Abs(sample));
        var maxGain = peak > MaxAmplitude ? MaxAmplitude / peak : 1;
        var nextGain = Math.Min(Math.Min(maxGain, _previousBlockMaxGain), _gain + MaxGainIncreasePerBlock);
        var slope = (nextGain - _gain) / block.Length;
        for (var i = 0; i < block.Length; i++)
            (block[i], _previousBlock[i]) = (_previousBlock[i] * (_gain + i * slope), block[i]);
        _gain = nextGain;
        _previousBlockMaxGain = maxGain;
    }
}
