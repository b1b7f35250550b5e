using NVorbis;

namespace Morvane.Engine;

/// <summary>
/// Ring buffer that decodes a long sound a few seconds ahead of its playback. Keeping the whole decoded sound would take 10 MB per minute, while
/// decoding it during playback takes only 0.2% of a processor core. <see cref="Fill"/> and <see cref="TryRead"/> can run on different threads.
/// </summary>
internal sealed class ReadAhead(AudioClip clip) : IDisposable
{
    /// <summary>
    /// Number of frames to decode ahead, about six seconds. The buffer is refilled when half of them have been played. Refilling it every quarter of
    /// a second would take 50% more processor time.
    /// </summary>
    private const int Lead = 1 << 18;

    /// <summary>Number of frames decoded at a time. They can be played while the next ones are being decoded.</summary>
    private const int Piece = 1 << 13;

    private const int Room = Lead + Piece;

    private readonly Lock _filling = new();
    private short[]? _samples;
    private float[]? _piece;
    private VorbisReader? _reader;
    private bool _disposed;

    /// <summary>
    /// First frame that is still needed, and end of the decoded frames. Frame n is stored at index n modulo <see cref="Room"/>. Both numbers keep
    /// growing when the sound loops.
    /// </summary>
    private long _needed, _filled;

    /// <summary>Reads decoded frames. Returns false if some aren't decoded yet. Later calls must not request earlier frames.</summary>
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

    /// <summary>Frees the space of all frames before this one. They can't be read any more.</summary>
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
            // The file contains less sound than it claims to. Fill the rest with silence.
            part.Clear();
            got = part.Length;
        }
        Samples.Keep(part[..got], _samples.AsSpan(at * clip.Channels));
        var filled = _filled + got / clip.Channels;
        if (filled % clip.Frames == 0)
            Open(0);
        Volatile.Write(ref _filled, filled);
    }

    /// <summary>
    /// Opens the file and decodes it up to a frame. The decoder's own seek function isn't used: near both ends of a file, it fails or finds the
    /// wrong frame.
    /// </summary>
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
            // Free the memory now: the voice that owns this buffer may stay referenced for a long time.
            (_samples, _piece, _reader) = (null, null, null);
        }
    }
}
