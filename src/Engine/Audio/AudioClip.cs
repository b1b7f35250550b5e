using System.Buffers.Binary;
using NVorbis;

namespace Morvane.Engine;

/// <summary>A sound. Short sounds are decoded once and kept in memory, long sounds are decoded each time they are played.</summary>
public sealed class AudioClip
{
    private const float MaxInMemoryClipSeconds = 10;

    /// <summary>Number of samples decoded at a time.</summary>
    private const int SamplesPerBlock = 1 << 13;

    private readonly Func<Stream>? _openStream;
    private readonly Lock _decodingLock = new();
    private volatile short[]? _samples;

    /// <summary>Creates a sound from interleaved samples between -1 and 1.</summary>
    public AudioClip(string name, float[] samples, int channelCount = 1, int sampleRate = Mixer.SampleRate)
    {
        Name = name;
        ChannelCount = channelCount;
        SampleRate = sampleRate;
        FrameCount = samples.Length / channelCount;
        var converted = new short[samples.Length];
        SampleConverter.ToInt16(samples, converted);
        _samples = converted;
        ValidateFormat();
    }

    /// <summary>Creates a sound from an Ogg Vorbis file with one or two channels. Only the format and the length are read now.</summary>
    /// <param name="openStream">Opens the file as a seekable stream. Called now, and each time the sound is decoded, possibly on another thread.</param>
    public AudioClip(string name, Func<Stream> openStream)
    {
        Name = name;
        _openStream = openStream;
        using var stream = openStream();
        (ChannelCount, SampleRate, FrameCount) = ReadFormat(stream);
        IsStreamed = DurationSeconds > MaxInMemoryClipSeconds;
        ValidateFormat();
    }

    public string Name { get; }
    public float DurationSeconds => FrameCount / (float)SampleRate;
    internal int ChannelCount { get; }
    internal int SampleRate { get; }
    internal long FrameCount { get; }

    internal bool IsStreamed { get; init; }

    /// <summary>Whether the whole sound is in memory, so that it can start without delay.</summary>
    internal bool IsDecoded => _samples is not null;

    internal VorbisReader OpenReader() => new(_openStream!(), true);

    /// <summary>Returns the samples of a short sound. The first call decodes them. Can be called from any thread.</summary>
    internal short[] Decode()
    {
        lock (_decodingLock)
        {
            if (_samples is { } done)
                return done;
            var samples = new short[FrameCount * ChannelCount];
            var block = new float[SamplesPerBlock];
            try
            {
                using var reader = OpenReader();
                for (int offset = 0, readCount = -1; readCount != 0; offset += readCount)
                {
                    readCount = reader.ReadSamples(block, 0, Math.Min(SamplesPerBlock, samples.Length - offset));
                    SampleConverter.ToInt16(block.AsSpan(0, readCount), samples.AsSpan(offset));
                }
            }
            finally
            {
                // Store the samples even after an error, so that no voice keeps waiting for them. The missing part is silent.
                _samples = samples;
            }
            return samples;
        }
    }

    /// <summary>
    /// Copies frames, and starts again from the beginning when the end of the clip is reached. Returns false if the clip isn't decoded yet.
    /// </summary>
    internal bool TryRead(long firstFrame, Span<float> destination)
    {
        if (_samples is not { } samples)
            return false;
        for (var offset = (int)(firstFrame % FrameCount) * ChannelCount; destination.Length > 0; offset = 0)
        {
            var count = Math.Min(destination.Length, (int)FrameCount * ChannelCount - offset);
            SampleConverter.ToFloat(samples.AsSpan(offset, count), destination);
            destination = destination[count..];
        }
        return true;
    }

    private void ValidateFormat()
    {
        if (ChannelCount is not (1 or 2) || SampleRate <= 0 || FrameCount <= 0)
            throw new InvalidDataException($"{Name} must be a sound with one or two channels");
    }

    /// <summary>Reads the format from the first Ogg page, and the number of frames from the last one.</summary>
    private (int ChannelCount, int SampleRate, long FrameCount) ReadFormat(Stream stream)
    {
        Span<byte> header = stackalloc byte[44];
        if (stream.ReadAtLeast(header, header.Length, false) < header.Length || !header.StartsWith("OggS"u8) || !header[28..].StartsWith("\u0001vorbis"u8))
            throw new InvalidDataException($"{Name} isn't an Ogg Vorbis file");
        var end = new byte[Math.Min(stream.Length, 1 << 16)];
        stream.Position = stream.Length - end.Length;
        stream.ReadExactly(end);
        var page = end.AsSpan(end.AsSpan().LastIndexOf("OggS"u8));
        return (header[39], BinaryPrimitives.ReadInt32LittleEndian(header[40..]), BinaryPrimitives.ReadInt64LittleEndian(page[6..]));
    }
}
