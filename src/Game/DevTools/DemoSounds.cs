namespace Morvane.Game.DevTools;

/// <summary>Sounds of the <see cref="EngineDemo"/>, with one audio source for each.</summary>
public sealed class DemoSounds
{
    private static readonly float[] NotePitches = [1, 9 / 8f, 5 / 4f, 3 / 2f, 5 / 3f];
    private readonly Dictionary<E_AudioClipType, AudioSource> _sources;

    public DemoSounds(App app)
    {
        _sources = SoundData.LoadAll(app).ToDictionary(sound => sound.clipType, sound => sound.source);
        _sources[E_AudioClipType.music_background_dashboard].Volume *= 0.25f;
    }

    /// <param name="note">Step on a pentatonic scale, starting with 0. Null keeps the current pitch.</param>
    public void Play(E_AudioClipType type, int? note = null)
    {
        var source = _sources[type];
        if (note is { } step)
            source.Pitch = NotePitches[step % NotePitches.Length];
        source.Play();
    }
}
