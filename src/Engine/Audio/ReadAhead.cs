using NVorbis;

namespace Morvane.Engine;

/// <summary>Decodes a long sound a little ahead of where it plays, round and round. One thread fills, the mixer reads.</summary>
internal sealed class ReadAhead(AudioClip clip) : IDisposable
{
    /// <summary>Frames: six seconds, decoded three at a time. Quarters of a second would cost half as much again.</summary>
    private const int Capacity = 1 << 18;

    /// <summary>What is decoded can be heard after so many frames, not only when all is there.</summary>
    private const int Piece = 1 << 13;

    private readonly Lock _filling = new();
    private float[]? _ring;
    private VorbisReader? _reader;
    private bool _disposed;
    private long _filled;
    private long _needed;

    /// <summary>False if these frames are not there yet. The next call must not ask for earlier ones.</summary>
    public bool TryRead(long first, Span<float> into)
    {
        Skip(first);
        if (Volatile.Read(ref _filled) < first + into.Length / clip.Channels)
            return false;
        var at = (int)(first % Capacity) * clip.Channels;
        var count = Math.Min(into.Length, _ring!.Length - at);
        _ring.AsSpan(at, count).CopyTo(into);
        _ring.AsSpan(0, into.Length - count).CopyTo(into[count..]);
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
            if (_reader is null || needed > _filled)
            {
                _ring ??= new float[Capacity * clip.Channels];
                Open(needed % clip.Frames);
                Volatile.Write(ref _filled, needed);
            }
            if (_filled - needed > Capacity / 2)
                return;
            while (_filled - needed < Capacity)
            {
                var at = (int)(_filled % Capacity);
                var left = clip.Frames - _filled % clip.Frames;
                var count = (int)Math.Min(Math.Min(left, Piece), Math.Min(Capacity - at, Capacity - (_filled - needed)));
                var part = _ring.AsSpan(at * clip.Channels, count * clip.Channels);
                var got = _reader!.ReadSamples(part) / clip.Channels;
                if (got == 0)
                {
                    // Shorter than it says: the rest is silent.
                    part.Clear();
                    got = count;
                }
                if (got == left)
                    Open(0);
                Volatile.Write(ref _filled, _filled + got);
            }
        }
    }

    /// <summary>Reads up to the place: the decoder's own search misses it or fails near both ends of a file.</summary>
    private void Open(long frame)
    {
        _reader?.Dispose();
        _reader = clip.OpenReader();
        for (var got = 1; frame > 0 && got > 0; frame -= got)
            got = _reader.ReadSamples(_ring.AsSpan(0, (int)Math.Min(frame, Capacity) * clip.Channels)) / clip.Channels;
    }

    public void Dispose()
    {
        lock (_filling)
        {
            _disposed = true;
            _reader?.Dispose();
        }
    }
}
