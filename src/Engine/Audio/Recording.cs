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
        const int channelCount = 2, bytesPerSample = sizeof(short), bytesPerFrame = channelCount * bytesPerSample;
        const int formatLength = 16, headerLength = 44;
        const short uncompressed = 1;
        var dataLength = _sampleCount * bytesPerSample;
        using var writer = new BinaryWriter(File.Create(path));
        writer.Write("RIFF"u8);
        // Length of the file without its first 8 bytes, i.e. without "RIFF" and this number.
        writer.Write(headerLength - 8 + dataLength);
        writer.Write("WAVEfmt "u8);
        writer.Write(formatLength);
        writer.Write(uncompressed);
        writer.Write((short)channelCount);
        writer.Write(Mixer.SampleRate);
        writer.Write(Mixer.SampleRate * bytesPerFrame);
        writer.Write((short)bytesPerFrame);
        writer.Write((short)(8 * bytesPerSample));
        writer.Write("data"u8);
        writer.Write(dataLength);
        foreach (var sample in Samples)
            writer.Write((short)(Math.Clamp(sample, -1, 1) * short.MaxValue));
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
