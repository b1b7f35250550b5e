using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// The machine's default sound device, which asks the mixer for more on a thread of its own. If it is unplugged, the system's
/// next default takes over; as long as there is none, the thread goes on at the same pace, unheard.
/// </summary>
internal sealed unsafe class Speaker : IDisposable
{
    /// <summary>Seconds between two looks whether there is a device, and how long a closing program waits for one that hangs.</summary>
    private const int Interval = 5, Patience = 1;

    private readonly Mixer _mixer;
    private readonly float[] _buffer = GC.AllocateUninitializedArray<float>(2048, pinned: true);
    private readonly GCHandle _self;
    private SDL_AudioStream* _stream;
    private Task<nint>? _opening;
    private Task _closing = Task.CompletedTask;
    private double _nextLook;
    private int _asked, _seen, _left;
    private float _quiet;

    /// <summary>The number of the next look for a device since one was in use. It is 0 if that was only given back, and may be there still.</summary>
    private int _look = 1;

    public Speaker(Mixer mixer)
    {
        _mixer = mixer;
        _self = GCHandle.Alloc(this);
    }

    /// <summary>Whether the mixer is left to it: there is a device, or there may be one in a moment.</summary>
    public bool Present => _stream is not null || _opening is not null;

    /// <summary>
    /// Looks now and then for a device where there is none: another program may have held it until now, and a sound server that was
    /// started anew is found only by who begins anew. The system may take its time for that, so another thread asks it.
    /// </summary>
    public void Keep(double now)
    {
        if (_opening is { IsCompleted: true })
        {
            _stream = (SDL_AudioStream*)_opening.Result;
            _opening = null;
            SDL_ResumeAudioStreamDevice(_stream);
            // One that took long to open has not asked for anything yet, and would pass for one that hangs.
            _nextLook = now + Interval;
        }
        if (now < _nextLook || _opening is not null)
            return;
        _nextLook = now + Interval;
        // Some tell that the last device is gone, others only ask no more.
        if (_stream is not null && _quiet < Interval && HasDevices())
        {
            _look = 1;
            return;
        }
        // SDL looks at its list of devices with each event, and may stumble while that is made or thrown away. So it is made anew ever more seldom
        // where no device is of use: what is plugged in stands in the old one, too.
        var anew = BitOperations.IsPow2(_look++);
        Leave();
        var left = _left;
        // Closing may take seconds. Who was minimised again meanwhile would wait for a device that nobody needs any more.
        _opening = _closing.ContinueWith(_ => Volatile.Read(ref _left) == left ? Open(anew) : 0, TaskScheduler.Default);
    }

    /// <summary>Gives the device back, also one that is just opening. Afterwards it asks the mixer for nothing more.</summary>
    private void Leave()
    {
        if (!Present)
            return;
        SDL_SetAudioStreamGetCallback(_stream, null, 0);
        _closing = (_opening ?? Task.FromResult((nint)_stream)).ContinueWith(
            static last => SDL_DestroyAudioStream((SDL_AudioStream*)last.Result), TaskScheduler.Default);
        _stream = null;
        _opening = null;
        Volatile.Write(ref _left, _left + 1);
    }

    private static bool HasDevices()
    {
        int count;
        SDL_free(SDL_GetAudioPlaybackDevices(&count));
        return count > 0;
    }

    /// <returns>A stream that is silent until it is resumed, or 0.</returns>
    private nint Open(bool anew)
    {
        if (anew)
        {
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
        AlsaErrors.Silence();
        // Small pieces: a tap must be heard at once. PulseAudio asks for each in four parts, and each of those wakes four threads.
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, SDL_GetCurrentAudioDriver() == "pulseaudio" ? "2048"u8 : "512"u8);
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &Feed, GCHandle.ToIntPtr(_self));
        if (stream is not null)
            // While a sound server is away, nobody may take its device from it: all other programs would stay silent.
            SDL_SetHint(SDL_HINT_AUDIO_DRIVER, SDL_GetCurrentAudioDriver());
        return (nint)stream;
    }

    /// <summary>The next <see cref="Keep"/> finds a device again.</summary>
    public void Resume()
    {
        _mixer.Hushed = false;
        _nextLook = 0;
    }

    /// <summary>
    /// Afterwards nobody but the caller uses the mixer. A device that is only paused would go on asking: it would wake the processor hundreds of
    /// times a second, and Windows and Macs don't go to sleep while one is in use.
    /// </summary>
    public void Pause()
    {
        if (_stream is not null)
        {
            _look = 0;
            _mixer.Hushed = true;
            Thread.Sleep(TimeSpan.FromSeconds(2 * Mixer.HushSeconds));
        }
        Leave();
    }

    /// <summary>A device that hangs must not hang the game: after a second without a call from it, time goes on without it.</summary>
    public void Watch(float seconds)
    {
        var asked = Volatile.Read(ref _asked);
        _quiet = asked == _seen ? _quiet + seconds : 0;
        _seen = asked;
        if (_quiet < 1)
            return;
        // The device calls with the same lock held.
        SDL_LockAudioStream(_stream);
        _mixer.Skip((int)(seconds * Mixer.Rate));
        SDL_UnlockAudioStream(_stream);
    }

    public void Dispose()
    {
        Leave();
        var ending = _closing.ContinueWith(static _ => SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO), TaskScheduler.Default);
        if (ending.Wait(TimeSpan.FromSeconds(Patience)))
            _self.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Feed(IntPtr self, SDL_AudioStream* stream, int bytes, int total)
    {
        var speaker = (Speaker)GCHandle.FromIntPtr(self).Target!;
        Volatile.Write(ref speaker._asked, speaker._asked + 1);
        for (var left = bytes / sizeof(float); left > 0;)
        {
            var part = speaker._buffer.AsSpan(0, Math.Min(left, speaker._buffer.Length));
            speaker._mixer.Mix(part);
            SDL_PutAudioStreamData(stream, (IntPtr)Unsafe.AsPointer(ref part[0]), part.Length * sizeof(float));
            left -= part.Length;
        }
    }
}
