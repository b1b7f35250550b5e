using System.Collections.Concurrent;

namespace Morvane.Engine;

/// <summary>
/// Loads and plays sounds. Without an audio device, sounds are silent, but still take the same time, so that the game behaves the same.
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

    /// <summary>
    /// Whether to play sounds on the computer's audio device, as programs with a window do. The device is opened for the first sound. If there is
    /// none, the program uses the next device that is connected.
    /// </summary>
    public bool UseSpeakers { get; set; }

    /// <summary>Master volume in decibels. 0 is full volume, -80 or less is silence.</summary>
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

    /// <summary>Returns the group with this name, e.g. "music" or "effects". The group is created on first use.</summary>
    public AudioGroup Group(string name)
    {
        if (!_groups.TryGetValue(name, out var group))
            _groups.Add(name, group = new AudioGroup(name));
        return group;
    }

    public AudioSource AddSource(string group = "effects") => new(this, Group(group));

    /// <summary>Loads an Ogg Vorbis file. Short sounds are decoded in the background after the first frame. Can be called from any thread.</summary>
    public AudioClip Load(string path)
    {
        var clip = new AudioClip(Path.GetFileNameWithoutExtension(path), () => File.OpenRead(path));
        if (UseSpeakers && !clip.Streamed)
            _undecoded.Enqueue(clip);
        return clip;
    }

    /// <summary>Records all sounds until the recording is disposed. The speakers are silent meanwhile.</summary>
    public Recording Record()
    {
        if (_recording is not null)
            throw new InvalidOperationException("Dispose the current recording before starting another one");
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

    /// <summary>
    /// Decodes the sound that a voice plays. A short sound is decoded completely, a long one step by step until the voice has ended.
    /// </summary>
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

    /// <summary>Must be called in each frame. Advances the sounds if no device plays them, or adds them to the recording.</summary>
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
        // Decode only one clip at a time, to leave enough processor time for the game.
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
