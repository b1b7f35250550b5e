namespace Morvane.Engine;

/// <summary>One playback of a clip. The game can only stop it or change the settings of its source. Everything else is done by the mixer.</summary>
internal sealed class Voice(AudioSource source, AudioClip clip, float volume, double startPositionSeconds) : IDisposable
{
    public const float MaxPitch = 4;
    public const int MaxClipFramesPerOutputFrame = 16;

    /// <summary>Maximum change of the volume per mixed block of samples. Fading from silence to full volume takes about 10 ms.</summary>
    private const float MaxGainChangePerBlock = 0.25f;

    private readonly DecodingBuffer? _buffer = clip.IsStreamed ? new DecodingBuffer(clip) : null;
    private volatile bool _isStopRequested, _hasEnded;

    /// <summary>Playback position in frames. Keeps growing when the clip loops.</summary>
    private double _framePosition = Math.Clamp(startPositionSeconds * clip.SampleRate, 0, clip.FrameCount - 1);

    /// <summary>
    /// Current volume. If playback starts in the middle of the clip, the sound fades in from 0. Otherwise, this is -1 at first, and the sound starts
    /// at its full volume.
    /// </summary>
    private float _gain = startPositionSeconds > 0 ? 0 : -1;

    /// <summary>False as soon as the voice is stopped, even while it fades out.</summary>
    public bool IsPlaying => !_isStopRequested && !_hasEnded;
    public bool HasEnded => _hasEnded;
    public double PositionSeconds => Volatile.Read(ref _framePosition) % clip.FrameCount / clip.SampleRate;
    public bool IsStreamed => _buffer is not null;

    private double ClipFramesPerOutputFrame => Math.Min(clip.SampleRate / (double)Mixer.SampleRate * source.Speed, MaxClipFramesPerOutputFrame);

    public void Stop() => _isStopRequested = true;

    public void End() => _hasEnded = true;

    public void Dispose() => _buffer?.Dispose();

    /// <summary>Decodes the samples that will be played next. This can take a while.</summary>
    public void DecodeNextSamples()
    {
        if (_buffer is null)
            clip.Decode();
        else
            _buffer.Fill();
    }

    /// <summary>Advances the position without any output.</summary>
    public void Skip(int frameCount)
    {
        Advance(frameCount, ClipFramesPerOutputFrame);
        _gain = 0;
        _buffer?.DiscardBefore((long)_framePosition);
        if (_isStopRequested)
            _hasEnded = true;
    }

    /// <summary>Mixes the next samples of the clip into a block of interleaved stereo samples.</summary>
    /// <param name="scratch">Buffer for temporary data.</param>
    public void Mix(Span<float> output, Span<float> scratch)
    {
        var step = ClipFramesPerOutputFrame;
        var frameCount = output.Length / 2;
        if (!source.IsLooping && step > 0)
            frameCount = (int)Math.Min(frameCount, Math.Ceiling((clip.FrameCount - _framePosition % clip.FrameCount) / step));
        var first = (long)_framePosition;
        var offset = _framePosition - first;
        var input = scratch[..(((int)(offset + frameCount * step) + 4) * clip.ChannelCount)];
        if (!(_buffer?.TryRead(first, input) ?? clip.TryRead(first, input)))
        {
            // Never set _hasEnded to false, because another thread may just have set it to true after a decoding error.
            if (_isStopRequested)
                _hasEnded = true;
            return;
        }

        var target = _isStopRequested || step == 0 ? 0 : volume * source.Gain;
        if (_gain < 0)
            _gain = target;
        var gain = _gain;
        _gain += Math.Clamp(target - gain, -MaxGainChangePerBlock, MaxGainChangePerBlock);
        var slope = (_gain - gain) / frameCount;
        for (var i = 0; i < frameCount; i++, offset += step, gain += slope)
        {
            var frame = (int)offset;
            var fraction = (float)(offset - frame);
            var left = clip.ChannelCount == 1 ? Interpolate(input[frame..], 1, fraction) : Interpolate(input[(2 * frame)..], 2, fraction);
            var right = clip.ChannelCount == 1 ? left : Interpolate(input[(2 * frame + 1)..], 2, fraction);
            output[2 * i] += left * gain;
            output[2 * i + 1] += right * gain;
        }
        Advance(frameCount, step);
        if (_isStopRequested && _gain == 0)
            _hasEnded = true;
    }

    private void Advance(int frameCount, double clipFramesPerOutputFrame)
    {
        var next = _framePosition + frameCount * clipFramesPerOutputFrame;
        if (!source.IsLooping && Math.Floor(next / clip.FrameCount) > Math.Floor(_framePosition / clip.FrameCount))
            _hasEnded = true;
        Volatile.Write(ref _framePosition, next);
    }

    /// <summary>Cubic interpolation between the middle two of four samples. Linear interpolation would make the sound dull.</summary>
    private static float Interpolate(ReadOnlySpan<float> samples, int stride, float t)
    {
        var a = samples[0];
        var b = samples[stride];
        var c = samples[2 * stride];
        var d = samples[3 * stride];
        return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    }
}
