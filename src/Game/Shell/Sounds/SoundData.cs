using Morvane.Base;

namespace Morvane.Game;

/// <summary>A sound effect or music track, and how it is played.</summary>
public sealed class SoundData
{
    /// <summary>Name of the audio group for music.</summary>
    public const string MusicGroup = "music";

    public E_AudioClipType clipType;
    public AudioClip clip = null!;
    public bool loop;

    /// <summary>Volume from 0 to 1.</summary>
    public float volume;

    /// <summary>Audio source that only plays this sound.</summary>
    public AudioSource source = null!;

    /// <summary>Additional sources, for a sound that can overlap with itself.</summary>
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
        if (clipType == E_AudioClipType.sfx_flyingStones_v2)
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
