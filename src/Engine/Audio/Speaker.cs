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
    private const int DeviceCheckIntervalSeconds = 5;

    /// <summary>Maximum seconds to wait for an unresponsive device when the program ends.</summary>
    private const int CloseTimeoutSeconds = 1;

    private readonly Mixer _mixer;
    private readonly float[] _buffer = GC.AllocateUninitializedArray<float>(2048, pinned: true);
    private readonly GCHandle _selfHandle;
    private SDL_AudioStream* _stream;
    private Task<nint>? _openTask;
    private Task _closeTask = Task.CompletedTask;
    private double _nextDeviceCheckTime;
    private int _dataRequestCount, _lastDataRequestCount, _deviceReleaseCount;
    private float _secondsWithoutDataRequest;

    /// <summary>
    /// Number of the next attempt to open a device, counted from the last device that worked. SDL's audio system is restarted for the attempts 1, 2, 4,
    /// 8 and so on. <see cref="Pause"/> sets the number to 0, because the device probably still works without a restart.
    /// </summary>
    private int _nextOpenAttemptNumber = 1;

    public Speaker(Mixer mixer)
    {
        _mixer = mixer;
        _selfHandle = GCHandle.Alloc(this);
    }

    /// <summary>Whether a device is open or being opened. If not, <see cref="Audio"/> must advance the mixer in each frame.</summary>
    public bool HasDevice => _stream is not null || _openTask is not null;

    /// <summary>
    /// Opens a device if none is open, or if the open one has failed. Checks this only every few seconds. The device is opened on another thread,
    /// because that can take a long time.
    /// </summary>
    public void OpenDeviceIfNeeded(double nowSeconds)
    {
        if (_openTask is { IsCompleted: true })
        {
            _stream = (SDL_AudioStream*)_openTask.Result;
            _openTask = null;
            SDL_ResumeAudioStreamDevice(_stream);
            // Postpone the next check. A device that took long to open hasn't requested any data yet, and would be mistaken for one that hangs.
            _nextDeviceCheckTime = nowSeconds + DeviceCheckIntervalSeconds;
        }
        if (nowSeconds < _nextDeviceCheckTime || _openTask is not null)
            return;
        _nextDeviceCheckTime = nowSeconds + DeviceCheckIntervalSeconds;
        // Some audio drivers report that the last device is gone, others just stop requesting data.
        if (_stream is not null && _secondsWithoutDataRequest < DeviceCheckIntervalSeconds && HasPlaybackDevices())
        {
            _nextOpenAttemptNumber = 1;
            return;
        }
        // SDL only finds a restarted sound server if SDL's own audio system is restarted, too. Do this less and less often while no device works: if
        // SDL handles an event during the restart, it can crash. Newly connected devices are found without a restart.
        var mustRestartAudio = BitOperations.IsPow2(_nextOpenAttemptNumber++);
        ReleaseDevice();
        var releaseCount = _deviceReleaseCount;
        // Closing the previous device may take seconds. Don't open a new one if the game has been minimised in the meantime.
        _openTask = _closeTask.ContinueWith(
            _ => Volatile.Read(ref _deviceReleaseCount) == releaseCount ? OpenDevice(mustRestartAudio) : 0, TaskScheduler.Default);
    }

    /// <summary>Closes the device, even if it is still being opened. Afterwards, the device no longer uses the mixer.</summary>
    private void ReleaseDevice()
    {
        if (!HasDevice)
            return;
        SDL_SetAudioStreamGetCallback(_stream, null, 0);
        _closeTask = (_openTask ?? Task.FromResult((nint)_stream)).ContinueWith(
            static last => SDL_DestroyAudioStream((SDL_AudioStream*)last.Result), TaskScheduler.Default);
        _stream = null;
        _openTask = null;
        Volatile.Write(ref _deviceReleaseCount, _deviceReleaseCount + 1);
    }

    private static bool HasPlaybackDevices()
    {
        int count;
        SDL_free(SDL_GetAudioPlaybackDevices(&count));
        return count > 0;
    }

    /// <returns>A paused stream, or 0 if no device could be opened.</returns>
    private nint OpenDevice(bool mustRestartAudio)
    {
        if (mustRestartAudio)
        {
            SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
            SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
        }
        AlsaErrors.Silence();
        // Use a small buffer, so that a sound is heard as soon as the player taps. PulseAudio gets a larger one, because it splits each buffer into
        // four requests, and each request wakes four threads.
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, SDL_GetCurrentAudioDriver() == "pulseaudio" ? "2048"u8 : "512"u8);
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.SampleRate };
        var stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &OnSamplesRequested, GCHandle.ToIntPtr(_selfHandle));
        if (stream is not null)
            // Don't let SDL choose another driver later. While the sound server restarts, that driver would take over the server's device, and all
            // other programs would stay silent.
            SDL_SetHint(SDL_HINT_AUDIO_DRIVER, SDL_GetCurrentAudioDriver());
        return (nint)stream;
    }

    /// <summary>Ends the pause. The next call of <see cref="OpenDeviceIfNeeded"/> opens a device again.</summary>
    public void Resume()
    {
        _mixer.Paused = false;
        _nextDeviceCheckTime = 0;
    }

    /// <summary>
    /// Fades out and closes the device, so that no other thread uses the mixer any more. Pausing the device wouldn't be enough: it would still wake the
    /// processor hundreds of times a second, and keep Windows and macOS from going to sleep.
    /// </summary>
    public void Pause()
    {
        if (_stream is not null)
        {
            _nextOpenAttemptNumber = 0;
            _mixer.Paused = true;
            Thread.Sleep(TimeSpan.FromSeconds(2 * Mixer.FadeSeconds));
        }
        ReleaseDevice();
    }

    /// <summary>
    /// Advances the sounds while the device hangs, i.e. has requested no data for a second. Must be called in each frame.
    /// </summary>
    public void AdvanceIfStalled(float seconds)
    {
        var requests = Volatile.Read(ref _dataRequestCount);
        _secondsWithoutDataRequest = requests == _lastDataRequestCount ? _secondsWithoutDataRequest + seconds : 0;
        _lastDataRequestCount = requests;
        if (_secondsWithoutDataRequest < 1)
            return;
        // SDL's audio thread holds this lock while it uses the mixer.
        SDL_LockAudioStream(_stream);
        _mixer.Skip((int)(seconds * Mixer.SampleRate));
        SDL_UnlockAudioStream(_stream);
    }

    public void Dispose()
    {
        ReleaseDevice();
        var ending = _closeTask.ContinueWith(static _ => SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO), TaskScheduler.Default);
        if (ending.Wait(TimeSpan.FromSeconds(CloseTimeoutSeconds)))
            _selfHandle.Free();
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void OnSamplesRequested(IntPtr self, SDL_AudioStream* stream, int byteCount, int totalByteCount)
    {
        var speaker = (Speaker)GCHandle.FromIntPtr(self).Target!;
        Volatile.Write(ref speaker._dataRequestCount, speaker._dataRequestCount + 1);
        for (var remaining = byteCount / sizeof(float); remaining > 0;)
        {
            var part = speaker._buffer.AsSpan(0, Math.Min(remaining, speaker._buffer.Length));
            speaker._mixer.Mix(part);
            SDL_PutAudioStreamData(stream, (IntPtr)Unsafe.AsPointer(ref part[0]), part.Length * sizeof(float));
            remaining -= part.Length;
        }
    }
}
