namespace Morvane.Engine;

/// <summary>One playback of a clip. The game can only stop it or change the settings of its source. Everything else is done by the mixer.</summary>
internal sealed class Voice(AudioSource source, AudioClip clip, float volume, double from) : IDisposable
{
    public const float MaxPitch = 4;
    public const int MaxStep = 16;

    /// <summary>Maximum change of the volume per mixed block of samples. Fading from silence to full volume takes about 10 ms.</summary>
    private const float Ramp = 0.25f;

    private readonly ReadAhead? _ahead = clip.Streamed ? new ReadAhead(clip) : null;
    private volatile bool _stopped, _ended;

    /// <summary>Playback position in frames. Keeps growing when the clip loops.</summary>
    private double _at = Math.Clamp(from * clip.Rate, 0, clip.Frames - 1);

    /// <summary>
    /// Current volume. The initial value -1 means that there is no fade-in, which is only needed if playback starts in the middle of the clip.
    /// </summary>
    private float _gain = from > 0 ? 0 : -1;

    /// <summary>False as soon as the voice is stopped, even while it fades out.</summary>
    public bool Playing => !_stopped && !_ended;
    public bool Ended => _ended;
    public double Position => Volatile.Read(ref _at) % clip.Frames / clip.Rate;
    public bool Streamed => _ahead is not null;

    private double Step => Math.Min(clip.Rate / (double)Mixer.Rate * source.Speed, MaxStep);

    public void Stop() => _stopped = true;

    public void End() => _ended = true;

    public void Dispose() => _ahead?.Dispose();

    /// <summary>Decodes the samples that will be played next. This can take a while.</summary>
    public void Fetch()
    {
        if (_ahead is null)
            clip.Decode();
        else
            _ahead.Fill();
    }

    /// <summary>Advances the position without any output.</summary>
    public void Skip(int frames)
    {
        Advance(frames, Step);
        _gain = 0;
        _ahead?.Skip((long)_at);
        if (_stopped)
            _ended = true;
    }

    public void Mix(Span<float> bus, Span<float> scratch)
    {
        var (step, frames) = (Step, bus.Length / 2);
        if (!source.Loop && step > 0)
            frames = (int)Math.Min(frames, Math.Ceiling((clip.Frames - _at % clip.Frames) / step));
        var first = (long)_at;
        var at = _at - first;
        var window = scratch[..(((int)(at + frames * step) + 4) * clip.Channels)];
        if (!(_ahead?.TryRead(first, window) ?? clip.TryRead(first, window)))
        {
            // Never set _ended to false here: another thread sets it to true if decoding fails.
            if (_stopped)
                _ended = true;
            return;
        }

        var target = _stopped || step == 0 ? 0 : volume * source.Gain;
        if (_gain < 0)
            _gain = target;
        var gain = _gain;
        _gain += Math.Clamp(target - gain, -Ramp, Ramp);
        var slope = (_gain - gain) / frames;
        for (var i = 0; i < frames; i++, at += step, gain += slope)
        {
            var k = (int)at;
            var t = (float)(at - k);
            var left = clip.Channels == 1 ? Curve(window[k..], 1, t) : Curve(window[(2 * k)..], 2, t);
            var right = clip.Channels == 1 ? left : Curve(window[(2 * k + 1)..], 2, t);
            bus[2 * i] += left * gain;
            bus[2 * i + 1] += right * gain;
        }
        Advance(frames, step);
        if (_stopped && _gain == 0)
            _ended = true;
    }

    private void Advance(int frames, double step)
    {
        var next = _at + frames * step;
        if (!source.Loop && Math.Floor(next / clip.Frames) > Math.Floor(_at / clip.Frames))
            _ended = true;
        Volatile.Write(ref _at, next);
    }

    /// <summary>Cubic interpolation between the middle two of four samples. Linear interpolation would make the sound dull.</summary>
    private static float Curve(ReadOnlySpan<float> samples, int stride, float t)
    {
        var (a, b, c, d) = (samples[0], samples[stride], samples[2 * stride], samples[3 * stride]);
        return b + 0.5f * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
    }
}
