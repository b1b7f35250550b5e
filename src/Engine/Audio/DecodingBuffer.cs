using NVorbis;

namespace Morvane.Engine;

/// <summary>
/// Ring buffer that decodes a long sound a few seconds ahead of its playback. Keeping the whole decoded sound would take 10 MB per minute, while
/// decoding it during playback takes only 0.2% of a processor core. <see cref="Fill"/> and <see cref="TryRead"/> can run on different threads.
/// </summary>
internal sealed class DecodingBuffer(AudioClip clip) : IDisposable
{
    /// <summary>
    /// Number of frames to decode ahead, about six seconds. The buffer is refilled when half of them have been played. Refilling it every quarter of
    /// a second would take 50% more processor time.
    /// </summary>
    private const int FramesAhead = 1 << 18;

    /// <summary>Number of frames decoded at a time. They can be played while the next ones are being decoded.</summary>
    private const int FramesPerBlock = 1 << 13;

    private const int CapacityInFrames = FramesAhead + FramesPerBlock;

    private readonly Lock _fillLock = new();

    /// <summary>Decoded frames, each of which consists of one sample per channel. Frame n is stored in slot n modulo <see cref="CapacityInFrames"/>.</summary>
    private short[]? _samples;
    private float[]? _decodedBlock;
    private VorbisReader? _reader;
    private bool _isDisposed;

    /// <summary>Number of the first frame that is still needed. Frame numbers keep growing when the sound loops.</summary>
    private long _firstNeededFrame;

    /// <summary>Number of the first frame that isn't decoded yet.</summary>
    private long _firstUndecodedFrame;

    /// <summary>Reads decoded frames. Returns false if some aren't decoded yet. Later calls must not request earlier frames.</summary>
    public bool TryRead(long firstFrame, Span<float> destination)
    {
        DiscardBefore(firstFrame);
        if (Volatile.Read(ref _firstUndecodedFrame) < firstFrame + destination.Length / clip.ChannelCount || _samples is not { } samples)
            return false;
        for (var sampleIndex = (int)(firstFrame % CapacityInFrames) * clip.ChannelCount; destination.Length > 0; sampleIndex = 0)
        {
            var part = samples.AsSpan(sampleIndex, Math.Min(destination.Length, samples.Length - sampleIndex));
            SampleConverter.ToFloat(part, destination);
            destination = destination[part.Length..];
        }
        return true;
    }

    /// <summary>Frees the space of all frames before this one. They can't be read any more.</summary>
    public void DiscardBefore(long frame) => Volatile.Write(ref _firstNeededFrame, frame);

    public void Fill()
    {
        lock (_fillLock)
        {
            if (_isDisposed)
                return;
            var firstNeededFrame = Volatile.Read(ref _firstNeededFrame);
            if (_samples is null || firstNeededFrame > _firstUndecodedFrame)
            {
                _samples ??= new short[CapacityInFrames * clip.ChannelCount];
                _decodedBlock ??= new float[FramesPerBlock * clip.ChannelCount];
                OpenReaderAtFrame(firstNeededFrame % clip.FrameCount);
                Volatile.Write(ref _firstUndecodedFrame, firstNeededFrame);
            }
            if (_firstUndecodedFrame - firstNeededFrame > FramesAhead / 2)
                return;
            while (_firstUndecodedFrame - firstNeededFrame < FramesAhead)
                DecodeBlock();
        }
    }

    private void DecodeBlock()
    {
        var framesToClipEnd = clip.FrameCount - _firstUndecodedFrame % clip.FrameCount;
        var frameIndex = (int)(_firstUndecodedFrame % CapacityInFrames);
        var part = _decodedBlock.AsSpan(0, (int)Math.Min(Math.Min(FramesPerBlock, framesToClipEnd), CapacityInFrames - frameIndex) * clip.ChannelCount);
        var readCount = _reader!.ReadSamples(part);
        if (readCount == 0)
        {
            // The file contains fewer frames than it declares. Fill the rest with silence.
            part.Clear();
            readCount = part.Length;
        }
        SampleConverter.ToInt16(part[..readCount], _samples.AsSpan(frameIndex * clip.ChannelCount));
        var firstUndecodedFrame = _firstUndecodedFrame + readCount / clip.ChannelCount;
        if (firstUndecodedFrame % clip.FrameCount == 0)
            OpenReaderAtFrame(0);
        Volatile.Write(ref _firstUndecodedFrame, firstUndecodedFrame);
    }

    /// <summary>
    /// Opens the file and decodes it up to a frame. The decoder's own seek function isn't used: near both ends of a file, it fails or finds the
    /// wrong frame.
    /// </summary>
    private void OpenReaderAtFrame(long frame)
    {
        _reader?.Dispose();
        _reader = clip.OpenReader();
        for (var readCount = 1; frame > 0 && readCount > 0; frame -= readCount)
            readCount = _reader.ReadSamples(_decodedBlock.AsSpan(0, (int)Math.Min(frame, FramesPerBlock) * clip.ChannelCount)) / clip.ChannelCount;
    }

    public void Dispose()
    {
        lock (_fillLock)
        {
            _isDisposed = true;
            _reader?.Dispose();
            // Free the memory now: the voice that owns this buffer may stay referenced for a long time.
            _samples = null;
            _decodedBlock = null;
            _reader = null;
        }
    }
}
