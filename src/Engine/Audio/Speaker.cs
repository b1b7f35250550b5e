using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Plays the mixer's output on the system's default audio device, on a separate thread. If the device is unplugged, SDL switches to the next default
/// device. If there is none, the sounds continue silently at the same speed.
/// </summary>
internal sealed unsafe class Speaker : IDisposable
{
    /// <summary>Seconds between two checks of the device, and maximum seconds to wait for an unresponsive device when the program ends.</summary>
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

    /// <summary>
    /// Number of the next attempt to open a device, counted since a device last worked. 0 after <see cref="Pause"/>, when the device probably still
    /// works, and SDL's audio system needn't be restarted.
    /// </summary>
    private int _look = 1;

    public Speaker(Mixer mixer)
    {
        _mixer = mixer;
        _self = GCHandle.Alloc(this);
    }

    /// <summary>Whether a device is open or being opened. Otherwise, <see cref="Audio"/> must advance the mixer in each frame.</summary>
    public bool Present => _stream is not null || _opening is not null;

    /// <summary>
    /// Checks every few seconds whether there is a working device, and otherwise opens one. SDL only finds a restarted sound server if its own audio
    /// system is restarted, too. Opening a device can take long, so this is done on another thread.
    /// </summary>
    public void Keep(double now)
    {
        if (_opening is { IsCompleted: true })
        {
            _stream = (SDL_AudioStream*)_opening.Result;
            _opening = null;
            SDL_ResumeAudioStreamDevice(_stream);
            // Postpone the next check. A device that took long to open hasn't requested any data yet, and would be mistaken for one that hangs.
            _nextLook = now + Interval;
        }
        if (now < _nextLook || _opening is not null)
            return;
        _nextLook = now + Interval;
        // Some audio drivers report that the last device is gone, others just stop requesting data.
        if (_stream is not null && _quiet < Interval && HasDevices())
        {
            _look = 1;
            return;
        }
        // Restart SDL's audio system less and less often while no device works: if SDL handles an event during a restart, it can crash. Newly
        // connected devices are found without a restart.
        var anew = BitOperations.IsPow2(_look++);
        Leave();
        var left = _left;
        // Closing the previous device may take seconds. Don't open a new one if the game has been minimised again in the meantime.
        _opening = _closing.ContinueWith(_ => Volatile.Read(ref _left) == left ? Open(anew) : 0, TaskScheduler.Default);
    }

    /// <summary>Closes the device, even if it is still being opened. It no longer uses the mixer afterwards.</summary>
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

    /// <returns>A paused stream, or 0 if no device could be opened.</returns>
    private nint Open(bool anew)
    {
        if (anew)
        {
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
        AlsaErrors.Silence();
        // Use a small buffer, so that a sound is heard as soon as the player taps. PulseAudio gets a larger one, because it splits each buffer into
        // four requests, and each request wakes four threads.
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, SDL_GetCurrentAudioDriver() == "pulseaudio" ? "2048"u8 : "512"u8);
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &Feed, GCHandle.ToIntPtr(_self));
        if (stream is not null)
            // Don't let SDL choose another driver later. While the sound server restarts, that driver would take over the server's device, and all
            // other programs would stay silent.
            SDL_SetHint(SDL_HINT_AUDIO_DRIVER, SDL_GetCurrentAudioDriver());
        return (nint)stream;
    }

    /// <summary>Ends the pause. The next call of <see cref="Keep"/> opens a device again.</summary>
    public void Resume()
    {
        _mixer.Hushed = false;
        _nextLook = 0;
    }

    /// <summary>
    /// Fades out and closes the device. Afterwards, only the caller uses the mixer. Pausing the device wouldn't be enough: it would still wake the
    /// processor hundreds of times a second, and keep Windows and macOS from going to sleep.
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

    /// <summary>
    /// Must be called in each frame. If the device has requested no data for a second, it hangs, and this method advances the sounds instead.
    /// </summary>
    public void Watch(float seconds)
    {
        var asked = Volatile.Read(ref _asked);
        _quiet = asked == _seen ? _quiet + seconds : 0;
        _seen = asked;
        if (_quiet < 1)
            return;
        // SDL holds the same lock while the device's callback uses the mixer.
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
