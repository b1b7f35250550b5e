using Morvane.Base;
using static Morvane.Game.E_AudioClipType;

namespace Morvane.Game;

/// <summary>A sound effect or music track, and how it is played.</summary>
public sealed class SoundData
{
    /// <summary>Name of the audio group for music.</summary>
    public const string MusicGroup = "music";

    public E_AudioClipType clipType;
    public AudioClip clip = null!;
    public bool loop;

    /// <summary>
    /// Whether the sound can overlap with itself. Otherwise, it starts again from its beginning. Set for frequent sounds, e.g. of selected tiles.
    /// </summary>
    public bool canOverlap;

    /// <summary>Volume from 0 to 1.</summary>
    public float volume;

    /// <summary>Audio source that only plays this sound.</summary>
    public AudioSource source = null!;

    /// <summary>Additional sources of <c>sfx_flyingStones_v2</c>, one for each layer of a board.</summary>
    public List<AudioSource> sources = [];

    /// <summary>Loads all sounds that have a file, in the order of their types. Music is looped.</summary>
    public static List<SoundData> LoadAll(App app)
    {
        var volumes = Json.Read<Dictionary<string, float>>(File.ReadAllText(app.Content.FindFile("sounds/volumes.json")!));
        var sounds = new List<SoundData>();
        foreach (var type in Enum.GetValues<E_AudioClipType>())
        {
            var name = type.ToString().ToLowerInvariant();
            var file = app.Content.FindFile($"sounds/{name}.ogg");
            if (file is null)
                continue;
            var sound = new SoundData
            {
                clipType = type,
                clip = app.Audio.Load(file),
                loop = name.StartsWith("music"),
                canOverlap = type is sfx_selectStone or sfx_selectStone_Alt1 or sfx_selectStone_Alt2 or sfx_mergeStone or sfx_mergeStone_Alt1
                    or sfx_voice_good or sfx_bell_tones,
                volume = volumes.GetValueOrDefault(name, 0.8f),
            };
            sound.AddSources(app);
            sounds.Add(sound);
        }
        return sounds;
    }

    private void AddSources(App app)
    {
        source = CreateSource(app);
        // The file is lower and slower by this factor, so that the bells are in tune with the music.
        if (clipType == sfx_bell_tones)
            source.Pitch = 1.15f;
        if (clipType == sfx_flyingStones_v2)
            for (var layer = 0; layer < AudioManager.MAX_AMOUNT_OF_LAYERS; layer++)
                sources.Add(CreateSource(app));
    }

    private AudioSource CreateSource(App app)
    {
        var audioSource = app.Audio.CreateSource(loop ? MusicGroup : "effects");
        audioSource.Clip = clip;
        audioSource.IsLooping = loop;
        audioSource.Volume = volume;
        return audioSource;
    }
}
