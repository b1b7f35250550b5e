using System.Buffers.Binary;
using NVorbis;

namespace Morvane.Engine;

/// <summary>A sound. Short sounds are decoded once and kept in memory, long sounds are decoded each time they are played.</summary>
public sealed class AudioClip
{
    private const float LongestKept = 10;

    /// <summary>Number of samples decoded at a time.</summary>
    private const int Piece = 1 << 13;

    private readonly Func<Stream>? _open;
    private readonly Lock _decoding = new();
    private volatile short[]? _samples;

    /// <summary>Creates a sound from interleaved samples between -1 and 1.</summary>
    public AudioClip(string name, float[] samples, int channels = 1, int rate = Mixer.Rate)
    {
        (Name, Channels, Rate, Frames) = (name, channels, rate, samples.Length / channels);
        var kept = new short[samples.Length];
        Samples.Keep(samples, kept);
        _samples = kept;
        Check();
    }

    /// <summary>Creates a sound from an Ogg Vorbis file with one or two channels. Only the format and the length are read now.</summary>
    /// <param name="open">Opens the file as a seekable stream. Called each time the sound is decoded, also on other threads.</param>
    public AudioClip(string name, Func<Stream> open)
    {
        (Name, _open) = (name, open);
        using var stream = open();
        (Channels, Rate, Frames) = ReadFormat(stream);
        Streamed = Length > LongestKept;
        Check();
    }

    public string Name { get; }
    public float Length => Frames / (float)Rate;
    internal int Channels { get; }
    internal int Rate { get; }
    internal long Frames { get; }

    internal bool Streamed { get; init; }

    /// <summary>Whether the whole sound is in memory, so that it can start without delay.</summary>
    internal bool Decoded => _samples is not null;

    internal VorbisReader OpenReader() => new(_open!(), true);

    /// <summary>Decodes a short sound, unless that has already been done. Can be called from any thread.</summary>
    internal short[] Decode()
    {
        lock (_decoding)
        {
            if (_samples is { } done)
                return done;
            var samples = new short[Frames * Channels];
            var piece = new float[Piece];
            try
            {
                using var reader = OpenReader();
                for (int at = 0, got = -1; got != 0; at += got)
                {
                    got = reader.ReadSamples(piece, 0, Math.Min(Piece, samples.Length - at));
                    Samples.Keep(piece.AsSpan(0, got), samples.AsSpan(at));
                }
            }
            finally
            {
                // Store the samples even after an error. The missing part is then silent, but no voice waits for it.
                _samples = samples;
            }
            return samples;
        }
    }

    /// <summary>
    /// Copies frames, and starts again from the beginning when the end of the clip is reached. Returns false if the clip isn't decoded yet.
    /// </summary>
    internal bool TryRead(long first, Span<float> into)
    {
        if (_samples is not { } samples)
            return false;
        for (var at = (int)(first % Frames) * Channels; into.Length > 0; at = 0)
        {
            var count = Math.Min(into.Length, (int)Frames * Channels - at);
            Samples.Read(samples.AsSpan(at, count), into);
            into = into[count..];
        }
        return true;
    }

    private void Check()
    {
        if (Channels is not (1 or 2) || Rate <= 0 || Frames <= 0)
            throw new InvalidDataException($"{Name} must be a sound with one or two channels");
    }

    /// <summary>Reads the format from the first Ogg page, and the number of frames from the last one.</summary>
    private (int Channels, int Rate, long Frames) ReadFormat(Stream stream)
    {
        Span<byte> head = stackalloc byte[44];
        if (stream.ReadAtLeast(head, head.Length, false) < head.Length || !head.StartsWith("OggS"u8) || !head[28..].StartsWith("\u0001vorbis"u8))
            throw new InvalidDataException($"{Name} isn't an Ogg Vorbis file");
        var end = new byte[Math.Min(stream.Length, 1 << 16)];
        stream.Position = stream.Length - end.Length;
        stream.ReadExactly(end);
        var page = end.AsSpan(end.AsSpan().LastIndexOf("OggS"u8));
        return (head[39], BinaryPrimitives.ReadInt32LittleEndian(head[40..]), BinaryPrimitives.ReadInt64LittleEndian(page[6..]));
    }
}
