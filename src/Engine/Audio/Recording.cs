using System.Buffers.Binary;

namespace Morvane.Engine;

/// <summary>Records all sounds of the game, from <see cref="Audio.StartRecording"/> until the recording is disposed.</summary>
public sealed class Recording : IDisposable
{
    private readonly Audio _audio;
    private float[] _samples = new float[Mixer.SampleRate];
    private int _sampleCount;

    internal Recording(Audio audio) => _audio = audio;

    /// <summary>Interleaved stereo samples at 48 kHz.</summary>
    public ReadOnlySpan<float> Samples => _samples.AsSpan(0, _sampleCount);
    public double DurationSeconds => _sampleCount / 2 / (double)Mixer.SampleRate;

    /// <summary>RMS level between two times in seconds; 0 is silence.</summary>
    public float GetLoudness(double fromSeconds, double toSeconds)
    {
        var part = Samples[GetSampleIndex(fromSeconds)..GetSampleIndex(toSeconds)];
        var sum = 0.0;
        foreach (var sample in part)
            sum += sample * sample;
        return part.Length == 0 ? 0 : (float)Math.Sqrt(sum / part.Length);
    }

    private int GetSampleIndex(double seconds) => Math.Clamp((int)(seconds * Mixer.SampleRate) * 2, 0, _sampleCount);

    /// <summary>Writes a 16-bit WAV file.</summary>
    public void SaveWav(string path)
    {
        var bytes = new byte[44 + _sampleCount * 2];
        "RIFF----WAVEfmt ----"u8.CopyTo(bytes);
        Write32(4, bytes.Length - 8);
        Write32(16, 16);
        Write32(20, 1 | 2 << 16);
        Write32(24, Mixer.SampleRate);
        Write32(28, Mixer.SampleRate * 4);
        Write32(32, 4 | 16 << 16);
        "data"u8.CopyTo(bytes.AsSpan(36));
        Write32(40, _sampleCount * 2);
        for (var i = 0; i < _sampleCount; i++)
            BinaryPrimitives.WriteInt16LittleEndian(bytes.AsSpan(44 + i * 2), (short)(Math.Clamp(_samples[i], -1, 1) * short.MaxValue));
        File.WriteAllBytes(path, bytes);

        void Write32(int offset, int value) => BinaryPrimitives.WriteInt32LittleEndian(bytes.AsSpan(offset), value);
    }

    internal void Append(Mixer mixer, int frameCount)
    {
        var end = _sampleCount + frameCount * 2;
        if (end > _samples.Length)
            Array.Resize(ref _samples, Math.Max(end, _samples.Length * 2));
        mixer.Mix(_samples.AsSpan(_sampleCount, frameCount * 2), _audio.DecodeNextSamples);
        _sampleCount = end;
    }

    public void Dispose() => _audio.StopRecording(this);
}
