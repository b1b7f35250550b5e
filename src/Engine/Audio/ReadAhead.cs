using NVorbis;

namespace Morvane.Engine;

/// <summary>
/// Decodes a long sound a little ahead of where it plays, and keeps what it has decoded: ten megabytes a minute, but from the second
/// round on a loop costs nothing. One thread fills, the mixer reads.
/// </summary>
internal sealed class ReadAhead(AudioClip clip) : IDisposable
{
    /// <summary>Frames: six seconds at first, decoded three at a time. Quarters of a second would cost half as much again.</summary>
    private const int Lead = 1 << 18;

    /// <summary>What is decoded can be heard after so many frames, not only when all is there.</summary>
    private const int Piece = 1 << 13;

    private const float Full = short.MaxValue;

    private readonly Lock _filling = new();
    private short[]? _samples;
    private float[]? _piece;
    private VorbisReader? _reader;
    private bool _disposed;

    /// <summary>Frames between these two are there, in a loop that goes on counting. Once it has come round there is no end.</summary>
    private long _first, _filled;
    private long _needed;

    /// <summary>False if these frames are not there yet. The next call must not ask for earlier ones.</summary>
    public bool TryRead(long first, Span<float> into)
    {
        Skip(first);
        if (Volatile.Read(ref _filled) < first + into.Length / clip.Channels || _samples is not { } samples)
            return false;
        for (var at = (int)(first % clip.Frames) * clip.Channels; into.Length > 0; at = 0)
        {
            var part = samples.AsSpan(at, Math.Min(into.Length, samples.Length - at));
            for (var i = 0; i < part.Length; i++)
                into[i] = part[i] / Full;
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
                _samples ??= new short[clip.Frames * clip.Channels];
                _piece ??= new float[Piece * clip.Channels];
                Open(needed % clip.Frames);
                _first = needed;
                Volatile.Write(ref _filled, needed);
            }
            // What has played for long will go on: the rest comes sooner, and the machine can rest.
            var lead = Math.Max(Lead, 2 * (needed - _first));
            if (_filled - needed > lead / 2)
                return;
            while (_filled - needed < lead)
                Decode();
        }
    }

    private void Decode()
    {
        var at = _filled % clip.Frames;
        var part = _piece.AsSpan(0, (int)Math.Min(Piece, clip.Frames - at) * clip.Channels);
        var got = _reader!.ReadSamples(part);
        if (got == 0)
        {
            // Shorter than it says: the rest is silent.
            part.Clear();
            got = part.Length;
        }
        var samples = _samples.AsSpan((int)at * clip.Channels, got);
        for (var i = 0; i < got; i++)
            samples[i] = (short)MathF.Round(part[i] * Full);
        var filled = _filled + got / clip.Channels;
        if (filled - _first >= clip.Frames)
            filled = long.MaxValue;
        else if (filled % clip.Frames == 0)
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
