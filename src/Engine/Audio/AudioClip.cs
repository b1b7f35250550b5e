using System.Buffers.Binary;
using NVorbis;

namespace Morvane.Engine;

/// <summary>A sound. Short ones are decoded once and kept, long ones are decoded anew while they play.</summary>
public sealed class AudioClip
{
    private const float LongestKept = 10;

    /// <summary>Samples that are decoded at once.</summary>
    private const int Piece = 1 << 13;

    private readonly Func<Stream>? _open;
    private readonly Lock _decoding = new();
    private volatile short[]? _samples;

    /// <summary>A sound made of samples from -1 to 1, those of one moment side by side.</summary>
    public AudioClip(string name, float[] samples, int channels = 1, int rate = Mixer.Rate)
    {
        (Name, Channels, Rate, Frames) = (name, channels, rate, samples.Length / channels);
        var kept = new short[samples.Length];
        Samples.Keep(samples, kept);
        _samples = kept;
        Check();
    }

    /// <summary>An Ogg Vorbis sound with one or two channels. Reads only its head and end now.</summary>
    /// <param name="open">Opens a stream that can seek; called again for each decoding, from other threads too.</param>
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

    /// <summary>Whether it can be heard at once.</summary>
    internal bool Decoded => _samples is not null;

    internal VorbisReader OpenReader() => new(_open!(), true);

    /// <summary>Decodes a short sound, unless that was done. Callable from any thread.</summary>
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
                // What can't be decoded is silent, so that nobody waits for it.
                _samples = samples;
            }
            return samples;
        }
    }

    /// <summary>Copies frames from any place on, round and round; false if it is not decoded yet.</summary>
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
            throw new InvalidDataException($"{Name} is no sound with one or two channels");
    }

    /// <summary>The first page tells the format, the last one how many frames there are.</summary>
    private (int Channels, int Rate, long Frames) ReadFormat(Stream stream)
    {
        Span<byte> head = stackalloc byte[44];
        if (stream.ReadAtLeast(head, head.Length, false) < head.Length || !head.StartsWith("OggS"u8) || !head[28..].StartsWith("\u0001vorbis"u8))
            throw new InvalidDataException($"{Name} is no Ogg Vorbis sound");
        var end = new byte[Math.Min(stream.Length, 1 << 16)];
        stream.Position = stream.Length - end.Length;
        stream.ReadExactly(end);
        var page = end.AsSpan(end.AsSpan().LastIndexOf("OggS"u8));
        return (head[39], BinaryPrimitives.ReadInt32LittleEndian(head[40..]), BinaryPrimitives.ReadInt64LittleEndian(page[6..]));
    }
}
