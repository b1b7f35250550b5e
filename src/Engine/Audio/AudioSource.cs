namespace Morvane.Engine;

/// <summary>Plays one clip, and any number of one-shot sounds at the same time.</summary>
public sealed class AudioSource
{
    private readonly Audio _audio;
    private readonly List<Voice> _oneShotVoices = [];
    private Voice? _clipVoice;
    private double _startPositionSeconds;
    private float _volume = 1, _pitch = 1;

    internal AudioSource(Audio audio, AudioGroup group)
    {
        _audio = audio;
        Group = group;
    }

    public App App => _audio.App;

    /// <summary>The clip for <see cref="Play()"/>. A change doesn't affect what is already playing.</summary>
    public AudioClip? Clip { get; set; }
    public AudioGroup Group { get; set; }
    public bool IsLooping { get; set; }

    /// <summary>Volume from 0 to 1. Also affects sounds that are already playing.</summary>
    public float Volume
    {
        get => _volume;
        set => _volume = Math.Clamp(value, 0, 1);
    }

    /// <summary>Factor for the playback speed, from 0 (paused) to 4. The pitch changes with the speed.</summary>
    public float Pitch
    {
        get => _pitch;
        set => _pitch = Math.Clamp(value, 0, Voice.MaxPitch);
    }

    /// <summary>Playback position in seconds. While the clip isn't playing, this is the position from which it will start.</summary>
    public double PositionSeconds
    {
        get => _clipVoice is { IsPlaying: true } ? _clipVoice.PositionSeconds : _startPositionSeconds;
        set
        {
            if (_clipVoice is { IsPlaying: true })
                Play(value);
            else
                _startPositionSeconds = value;
        }
    }

    /// <summary>Whether the clip or a one-shot sound is playing.</summary>
    public bool IsPlaying
    {
        get
        {
            foreach (var shot in _oneShotVoices)
                if (shot.IsPlaying)
                    return true;
            return _clipVoice is { IsPlaying: true };
        }
    }

    /// <summary>Playback speed; 0 while the group is paused.</summary>
    internal float Speed => Group.Paused ? 0 : _pitch;

    internal float Gain => _volume * Group.Volume * _audio.MasterGain;

    /// <summary>Plays the clip. Restarts it if it is already playing.</summary>
    public void Play() => Play(_clipVoice is { IsPlaying: true } ? 0 : _startPositionSeconds);

    /// <summary>Plays the clip from a position in seconds. Stops the clip first if it is already playing.</summary>
    public void Play(double startPositionSeconds)
    {
        _clipVoice?.Stop();
        _startPositionSeconds = 0;
        _clipVoice = Clip is null ? null : _audio.StartVoice(this, Clip, 1, startPositionSeconds);
    }

    /// <summary>Plays a clip in addition to everything that is already playing.</summary>
    public void PlayOneShot(AudioClip clip, float volume = 1)
    {
        _oneShotVoices.RemoveAll(static shot => !shot.IsPlaying);
        _oneShotVoices.Add(_audio.StartVoice(this, clip, volume, 0));
    }

    public void Stop()
    {
        _clipVoice?.Stop();
        foreach (var shot in _oneShotVoices)
            shot.Stop();
        _oneShotVoices.Clear();
        _startPositionSeconds = 0;
    }
}

/// <summary>A group of audio sources whose volume can be changed together.</summary>
public sealed class AudioGroup(string name)
{
    private float _volume = 1;

    public string Name { get; } = name;

    /// <summary>Whether all sounds of the group are paused.</summary>
    public bool Paused { get; set; }

    public float Volume
    {
        get => _volume;
        set => _volume = Math.Clamp(value, 0, 1);
    }
}
