using System.Collections.Concurrent;

namespace Morvane.Engine;

/// <summary>
/// All that the game lets one hear. Without speakers nothing sounds, but time passes for every source as if it did, frame by
/// frame, so that a game can't tell the difference.
/// </summary>
public sealed class Audio : IDisposable
{
    private readonly Mixer _mixer = new();
    private readonly Dictionary<string, AudioGroup> _groups = [];
    private readonly ConcurrentQueue<AudioClip> _undecoded = new();
    private Speaker? _speaker;
    private Recording? _recording;
    private double _due;
    private float _decibels;
    private bool _decoding;

    internal Audio(App app) => App = app;

    public App App { get; }

    /// <summary>Set by a program with a window. The device opens with the first sound, and when one is plugged in later.</summary>
    public bool UseSpeakers { get; set; }

    /// <summary>The volume of everything: 0 leaves it as it is, -80 or less is mute.</summary>
    public float MasterDecibels
    {
        get => _decibels;
        set
        {
            _decibels = value;
            MasterGain = value <= -80 ? 0 : MathF.Pow(10, Math.Min(value, 0) / 20);
        }
    }

    internal float MasterGain { get; private set; } = 1;

    /// <summary>The group of that name, for example "music" or "effects".</summary>
    public AudioGroup Group(string name)
    {
        if (!_groups.TryGetValue(name, out var group))
            _groups.Add(name, group = new AudioGroup(name));
        return group;
    }

    public AudioSource AddSource(string group = "effects") => new(this, Group(group));

    /// <summary>An Ogg Vorbis file. Short sounds are decoded in the background after the first frame. Callable from any thread.</summary>
    public AudioClip Load(string path)
    {
        var clip = new AudioClip(Path.GetFileNameWithoutExtension(path), () => File.OpenRead(path));
        if (UseSpeakers && !clip.Streamed)
            _undecoded.Enqueue(clip);
        return clip;
    }

    /// <summary>Keeps what the game sounds like from now on; the speakers are silent meanwhile.</summary>
    public Recording Record()
    {
        if (_recording is not null)
            throw new InvalidOperationException("A recording runs already");
        _speaker?.Pause();
        _mixer.Hushed = false;
        return _recording = new Recording(this);
    }

    internal void StopRecording(Recording recording)
    {
        if (_recording != recording)
            return;
        _recording = null;
        if (!App.InBackground)
            _speaker?.Resume();
    }

    internal Voice Start(AudioSource source, AudioClip clip, float volume, double from)
    {
        var voice = new Voice(source, clip, volume, from);
        _mixer.Add(voice);
        if (UseSpeakers && !clip.Decoded)
            _ = Task.Run(() => KeepFetching(voice));
        return voice;
    }

    /// <summary>Decodes what a voice needs: all of a short sound, a little ahead of a long one until it ends.</summary>
    private async Task KeepFetching(Voice voice)
    {
        Fetch(voice);
        while (voice is { Streamed: true, Ended: false })
        {
            await Task.Delay(1000).ConfigureAwait(false);
            Fetch(voice);
        }
        voice.Dispose();
    }

    internal void Fetch(Voice voice)
    {
        try
        {
            voice.Fetch();
        }
        catch (Exception error)
        {
            voice.End();
            App.Jobs.Post(() => App.Report(error));
        }
    }

    /// <summary>The time since the last frame has passed.</summary>
    internal void Step(float seconds)
    {
        if (App.InBackground)
            return;
        if (UseSpeakers)
            Prepare();
        if (_speaker is { Present: true } && _recording is null)
        {
            _speaker.Watch(seconds);
            return;
        }
        _due += seconds * Mixer.Rate;
        var frames = (int)_due;
        _due -= frames;
        if (_recording is null)
            _mixer.Skip(frames);
        else
            _recording.Take(_mixer, frames);
    }

    private void Prepare()
    {
        if (_speaker is null && _mixer.Busy)
            _speaker = new Speaker(_mixer);
        if (_recording is null)
            _speaker?.Keep(App.Clock.Seconds);
        // One after the other, to leave the machine to the game.
        if (App.Clock.Frame == 0 || _decoding || !_undecoded.TryDequeue(out var clip))
            return;
        _decoding = true;
        App.Jobs.Run(clip.Decode, _ => _decoding = false, error =>
        {
            _decoding = false;
            App.Report(error);
        });
    }

    internal void SetBackground(bool background)
    {
        if (_recording is not null)
            return;
        if (background)
            _speaker?.Pause();
        else
            _speaker?.Resume();
    }

    public void Dispose()
    {
        _speaker?.Pause();
        _speaker?.Dispose();
        _speaker = null;
        _mixer.Clear();
    }
}
