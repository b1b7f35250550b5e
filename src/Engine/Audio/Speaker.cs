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
    private readonly Mixer _mixer;
    private readonly float[] _buffer = GC.AllocateUninitializedArray<float>(2048, pinned: true);
    private readonly GCHandle _self;
    private SDL_AudioStream* _stream;
    private int _devices;
    private int _asked, _seen;
    private float _quiet;

    public Speaker(Mixer mixer)
    {
        _mixer = mixer;
        _self = GCHandle.Alloc(this);
        SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
    }

    /// <summary>Whether there is a device. It is silent until <see cref="Resume"/>.</summary>
    public bool Opened => _stream is not null;

    /// <summary>Does nothing if the machine has the same devices as at the last failure.</summary>
    public void TryOpen()
    {
        int devices;
        SDL_free(SDL_GetAudioPlaybackDevices(&devices));
        if (Opened || devices == _devices)
            return;
        _devices = devices;
        // Small pieces: a tap must be heard at once.
        SDL_SetHint(SDL_HINT_AUDIO_DEVICE_SAMPLE_FRAMES, "512"u8);
        var spec = new SDL_AudioSpec { format = SDL_AUDIO_F32, channels = 2, freq = Mixer.Rate };
        _stream = SDL_OpenAudioDeviceStream(SDL_AUDIO_DEVICE_DEFAULT_PLAYBACK, &spec, &Feed, GCHandle.ToIntPtr(_self));
    }

    public void Resume()
    {
        _mixer.Hushed = false;
        if (Opened)
            SDL_ResumeAudioStreamDevice(_stream);
    }

    /// <summary>Afterwards nobody but the caller uses the mixer.</summary>
    public void Pause()
    {
        if (!Opened)
            return;
        _mixer.Hushed = true;
        Thread.Sleep(TimeSpan.FromSeconds(2 * Mixer.HushSeconds));
        SDL_PauseAudioStreamDevice(_stream);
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
        if (Opened)
            SDL_DestroyAudioStream(_stream);
        _stream = null;
        _self.Free();
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_AUDIO);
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
