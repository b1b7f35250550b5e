using System.Collections.Concurrent;

namespace Morvane.Engine;

/// <summary>
/// Loads and plays sounds. Without an audio device, sounds are silent, but still take the same time, so that the game behaves the same.
/// </summary>
public sealed class Audio : IDisposable
{
    private readonly Mixer _mixer = new();
    private readonly Dictionary<string, AudioGroup> _groups = [];
    private readonly ConcurrentQueue<AudioClip> _clipsToDecode = new();
    private Speaker? _speaker;
    private Recording? _recording;
    private double _pendingSampleFrames;
    private float _masterDecibels;
    private bool _isDecoding;

    internal Audio(App app) => App = app;

    public App App { get; }

    /// <summary>
    /// Whether to play sounds on the computer's audio device. True for programs with a window. The device is opened for the first sound. If none is
    /// connected, the sounds are silent until one is.
    /// </summary>
    public bool UsesAudioDevice { get; set; }

    /// <summary>Master volume in decibels. 0 is full volume, -80 or less is silence.</summary>
    public float MasterDecibels
    {
        get => _masterDecibels;
        set
        {
            _masterDecibels = value;
            MasterGain = value <= -80 ? 0 : MathF.Pow(10, Math.Min(value, 0) / 20);
        }
    }

    internal float MasterGain { get; private set; } = 1;

    /// <summary>Returns the group with this name, e.g. "music" or "effects". The group is created on first use.</summary>
    public AudioGroup GetGroup(string name)
    {
        if (!_groups.TryGetValue(name, out var group))
            _groups.Add(name, group = new AudioGroup(name));
        return group;
    }

    public AudioSource CreateSource(string groupName = "effects") => new(this, GetGroup(groupName));

    /// <summary>Loads an Ogg Vorbis file. Short sounds are decoded on another thread, after the program's first frame. Can be called from any thread.</summary>
    public AudioClip Load(string path)
    {
        var clip = new AudioClip(Path.GetFileNameWithoutExtension(path), () => File.OpenRead(path));
        if (UsesAudioDevice && !clip.IsStreamed)
            _clipsToDecode.Enqueue(clip);
        return clip;
    }

    /// <summary>Records all sounds until the recording is disposed. The speakers are silent meanwhile.</summary>
    public Recording StartRecording()
    {
        if (_recording is not null)
            throw new InvalidOperationException("Dispose the current recording before starting another one");
        _speaker?.Pause();
        _mixer.Paused = false;
        return _recording = new Recording(this);
    }

    internal void StopRecording(Recording recording)
    {
        if (_recording != recording)
            return;
        _recording = null;
        if (!App.IsInBackground)
            _speaker?.Resume();
    }

    internal Voice StartVoice(AudioSource source, AudioClip clip, float volume, double startPositionSeconds)
    {
        var voice = new Voice(source, clip, volume, startPositionSeconds);
        _mixer.Add(voice);
        if (UsesAudioDevice && !clip.IsDecoded)
            _ = Task.Run(() => DecodeUntilEnded(voice));
        return voice;
    }

    /// <summary>
    /// Decodes the sound that a voice plays. A short sound is decoded completely, a long one step by step until the voice has ended.
    /// </summary>
    private async Task DecodeUntilEnded(Voice voice)
    {
        DecodeNextSamples(voice);
        while (voice is { IsStreamed: true, HasEnded: false })
        {
            await Task.Delay(1000).ConfigureAwait(false);
            DecodeNextSamples(voice);
        }
        voice.Dispose();
    }

    internal void DecodeNextSamples(Voice voice)
    {
        try
        {
            voice.DecodeNextSamples();
        }
        catch (Exception error)
        {
            voice.End();
            App.Jobs.Post(() => App.ReportError(error));
        }
    }

    /// <summary>
    /// Must be called in each frame. During a recording, mixes the sounds into it. Without an audio device, advances the sounds silently.
    /// </summary>
    internal void Step(float seconds)
    {
        if (App.IsInBackground)
            return;
        if (UsesAudioDevice)
            PreparePlayback();
        if (_speaker is { HasDevice: true } && _recording is null)
        {
            _speaker.AdvanceIfStalled(seconds);
            return;
        }
        _pendingSampleFrames += seconds * Mixer.SampleRate;
        var sampleFrameCount = (int)_pendingSampleFrames;
        _pendingSampleFrames -= sampleFrameCount;
        if (_recording is null)
            _mixer.Skip(sampleFrameCount);
        else
            _recording.Append(_mixer, sampleFrameCount);
    }

    private void PreparePlayback()
    {
        if (_speaker is null && _mixer.HasVoices)
            _speaker = new Speaker(_mixer);
        if (_recording is null)
            _speaker?.OpenDeviceIfNeeded(App.Clock.ElapsedSeconds);
        // Decode only one clip at a time, to leave enough processor time for the game.
        if (App.Clock.FrameCount == 0 || _isDecoding || !_clipsToDecode.TryDequeue(out var clip))
            return;
        _isDecoding = true;
        App.Jobs.Run(clip.Decode, _ => _isDecoding = false, error =>
        {
            _isDecoding = false;
            App.ReportError(error);
        });
    }

    /// <summary>Must be called when the program goes to the background, and when it returns. In the background, the audio device is released.</summary>
    internal void SetBackground(bool isInBackground)
    {
        if (_recording is not null)
            return;
        if (isInBackground)
            _speaker?.Pause();
        else
            _speaker?.Resume();
    }

    public void Dispose()
    {
        _speaker?.Pause();
        _speaker?.Dispose();
        _speaker = null;
        _mixer.EndAllVoices();
    }
}
