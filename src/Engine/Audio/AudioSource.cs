namespace Morvane.Engine;

/// <summary>A place that sounds come from: plays one clip, and any number of short ones over it.</summary>
public sealed class AudioSource
{
    private readonly Audio _audio;
    private readonly List<Voice> _shots = [];
    private Voice? _voice;
    private double _from;
    private float _volume = 1, _pitch = 1;

    internal AudioSource(Audio audio, AudioGroup group) => (_audio, Group) = (audio, group);

    public App App => _audio.App;

    /// <summary>What <see cref="Play()"/> plays; a change is heard from the next play on.</summary>
    public AudioClip? Clip { get; set; }
    public AudioGroup Group { get; set; }
    public bool Loop { get; set; }

    /// <summary>From 0 to 1; holds for all that it plays, also for what sounds already.</summary>
    public float Volume
    {
        get => _volume;
        set => _volume = Math.Clamp(value, 0, 1);
    }

    /// <summary>Speed and height of the sound, from 0 (stands still) to 4.</summary>
    public float Pitch
    {
        get => _pitch;
        set => _pitch = Math.Clamp(value, 0, Voice.MaxPitch);
    }

    /// <summary>Seconds from the clip's beginning. While nothing plays, where the next play begins.</summary>
    public double Position
    {
        get => _voice is { Playing: true } ? _voice.Position : _from;
        set
        {
            if (_voice is { Playing: true })
                Play(value);
            else
                _from = value;
        }
    }

    /// <summary>Whether its clip or one of the short ones over it can still be heard.</summary>
    public bool Playing
    {
        get
        {
            foreach (var shot in _shots)
                if (shot.Playing)
                    return true;
            return _voice is { Playing: true };
        }
    }

    /// <summary>What its voices go by.</summary>
    internal float Speed => Group.Rests ? 0 : _pitch;

    internal float Gain => _volume * Group.Volume * _audio.MasterGain;

    /// <summary>Plays the clip; from its beginning again if it plays already.</summary>
    public void Play() => Play(_voice is { Playing: true } ? 0 : _from);

    public void Play(double from)
    {
        _voice?.Stop();
        _from = 0;
        _voice = Clip is null ? null : _audio.Start(this, Clip, 1, from);
    }

    /// <summary>Plays a clip over all that this source plays already.</summary>
    public void PlayOneShot(AudioClip clip, float volume = 1)
    {
        _shots.RemoveAll(static shot => !shot.Playing);
        _shots.Add(_audio.Start(this, clip, volume, 0));
    }

    public void Stop()
    {
        _voice?.Stop();
        foreach (var shot in _shots)
            shot.Stop();
        _shots.Clear();
        _from = 0;
    }
}

/// <summary>Sources that are turned up and down together.</summary>
public sealed class AudioGroup(string name)
{
    private float _volume = 1;

    public string Name { get; } = name;

    /// <summary>All of it is silent, and goes on later where it was.</summary>
    public bool Rests { get; set; }

    public float Volume
    {
        get => _volume;
        set => _volume = Math.Clamp(value, 0, 1);
    }
}
