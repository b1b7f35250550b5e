using NVorbis;

namespace Morvane.Engine;

/// <summary>
/// Decodes a long sound a little ahead of where it plays, round and round, and keeps no more than that: all of it would take ten megabytes a minute,
/// while decoding it anew takes a five-hundredth of a core. One thread fills, the mixer reads.
/// </summary>
internal sealed class ReadAhead(AudioClip clip) : IDisposable
{
    /// <summary>Frames: six seconds, decoded three at a time. Quarters of a second would cost half as much again.</summary>
    private const int Lead = 1 << 18;

    /// <summary>What is decoded can be heard after so many frames, not only when all is there.</summary>
    private const int Piece = 1 << 13;

    private const int Room = Lead + Piece;

    private readonly Lock _filling = new();
    private short[]? _samples;
    private float[]? _piece;
    private VorbisReader? _reader;
    private bool _disposed;

    /// <summary>Frames from the one to the other are there, each at its number's rest by <see cref="Room"/>. A loop goes on counting.</summary>
    private long _needed, _filled;

    /// <summary>False if these frames are not there yet. The next call must not ask for earlier ones.</summary>
    public bool TryRead(long first, Span<float> into)
    {
        Skip(first);
        if (Volatile.Read(ref _filled) < first + into.Length / clip.Channels || _samples is not { } samples)
            return false;
        for (var at = (int)(first % Room) * clip.Channels; into.Length > 0; at = 0)
        {
            var part = samples.AsSpan(at, Math.Min(into.Length, samples.Length - at));
            Samples.Read(part, into);
            into = into[part.Length..];
        }
        return true;
    }

    /// <summary>Nothing before this frame will be asked for.</summary>
    public void Skip(long to) => Volatile.Write(ref _needed, to);

    public void Fill()
    {
        lock (_filling)
        {
            if (_disposed)
                return;
            var needed = Volatile.Read(ref _needed);
            if (_samples is null || needed > _filled)
            {
                _samples ??= new short[Room * clip.Channels];
                _piece ??= new float[Piece * clip.Channels];
                Open(needed % clip.Frames);
                Volatile.Write(ref _filled, needed);
            }
            if (_filled - needed > Lead / 2)
                return;
            while (_filled - needed < Lead)
                Decode();
        }
    }

    private void Decode()
    {
        var (end, at) = (clip.Frames - _filled % clip.Frames, (int)(_filled % Room));
        var part = _piece.AsSpan(0, (int)Math.Min(Math.Min(Piece, end), Room - at) * clip.Channels);
        var got = _reader!.ReadSamples(part);
        if (got == 0)
        {
            // Shorter than it says: the rest is silent.
            part.Clear();
            got = part.Length;
        }
        Samples.Keep(part[..got], _samples.AsSpan(at * clip.Channels));
        var filled = _filled + got / clip.Channels;
        if (filled % clip.Frames == 0)
            Open(0);
        Volatile.Write(ref _filled, filled);
    }

    /// <summary>Reads up to the place: the decoder's own search misses it or fails near both ends of a file.</summary>
    private void Open(long frame)
    {
        _reader?.Dispose();
        _reader = clip.OpenReader();
        for (var got = 1; frame > 0 && got > 0; frame -= got)
            got = _reader.ReadSamples(_piece.AsSpan(0, (int)Math.Min(frame, Piece) * clip.Channels)) / clip.Channels;
    }

    public void Dispose()
    {
        lock (_filling)
        {
            _disposed = true;
            _reader?.Dispose();
            // Whoever played it may live on.
            (_samples, _piece, _reader) = (null, null, null);
        }
    }
}
