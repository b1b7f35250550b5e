namespace Morvane.Game.DevTools;

/// <summary>The stage's sounds: each type has a source of its own.</summary>
public sealed class StageSounds
{
    private static readonly float[] Scale = [1, 9 / 8f, 5 / 4f, 3 / 2f, 5 / 3f];
    private readonly Dictionary<E_AudioClipType, AudioSource> _sources;

    public StageSounds(App app)
    {
        _sources = SoundData.LoadAll(app).ToDictionary(sound => sound.clipType, sound => sound.source);
        _sources[E_AudioClipType.music_background_dashboard].Volume *= 0.25f;
    }

    /// <param name="height">A step of a scale on which all notes sound well together.</param>
    public void Play(E_AudioClipType type, int height = 0)
    {
        var source = _sources[type];
        source.Pitch = Scale[height % Scale.Length];
        source.Play();
    }
}
