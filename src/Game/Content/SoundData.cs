using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>A sound and how it is played.</summary>
public sealed class SoundData
{
    public E_AudioClipType clipType;
    public AudioClip clip = null!;
    public bool loop;

    /// <summary>From 0 to 1.</summary>
    public float volume;

    /// <summary>All sounds that have a file, in the order of their types. Music goes round.</summary>
    public static List<SoundData> LoadAll(App app)
    {
        var volumes = Json.Read<Dictionary<string, float>>(File.ReadAllText(app.Content.Find("sounds/volumes.json")!));
        var sounds = new List<SoundData>();
        foreach (var type in Enum.GetValues<E_AudioClipType>())
        {
            var name = type.ToString().ToLowerInvariant();
            if (app.Content.Find($"sounds/{name}.ogg") is { } file)
                sounds.Add(new SoundData
                {
                    clipType = type,
                    clip = app.Audio.Load(file),
                    loop = name.StartsWith("music"),
                    volume = volumes.GetValueOrDefault(name, 0.8f),
                });
        }
        return sounds;
    }
}
