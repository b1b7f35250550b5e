/*
 * Plays one-shot sounds through the "effects" audio group and looping background music through the
 * "music" group. The on/off state of each switch is read from the volume of its group, so there is
 * no separate flag to keep in step. Audio sources are created on first use and then kept for later
 * calls.
 */
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The music and the sounds of the game, and the player's switches for both.</summary>
public sealed class AudioManager : Behaviour
{
    private Dictionary<E_AudioClipType, AudioSource>? _sources;
    private AudioSource? _music;

    /// <summary>None outside of a running game.</summary>
    public static AudioManager? Instance { get; private set; }

    public bool IsMusicAllowed
    {
        get => App.Audio.Group("music").Volume > 0;
        // Writes only 0 or 1, so switching on again gives 1, whatever level the group had before.
        set => App.Audio.Group("music").Volume = value ? 1 : 0;
    }

    public bool IsSFXAllowed
    {
        get => App.Audio.Group("effects").Volume > 0;
        set => App.Audio.Group("effects").Volume = value ? 1 : 0;
    }

    public void SwitchMusicBehaviour() => IsMusicAllowed = !IsMusicAllowed;
    public void SwitchSFXBehaviour() => IsSFXAllowed = !IsSFXAllowed;

    protected override void OnCreated() => Instance = this;

    /// <param name="p_stopWhilePlaying">Does nothing while it still sounds.</param>
    public void PlaySound(E_AudioClipType p_audioClipType, bool p_stopWhilePlaying = false)
    {
        if (!IsSFXAllowed || p_audioClipType == E_AudioClipType.none)
            return;
        // Built by the first sound that passes the check above. ToDictionary throws if two
        // non-looping entries share a type, and the lookups below throw for a type without an
        // entry.
        _sources ??= SoundData.LoadAll(App).Where(sound => !sound.loop).ToDictionary(sound => sound.clipType, sound =>
        {
            var source = App.Audio.AddSource("effects");
            (source.Clip, source.Volume) = (sound.clip, sound.volume);
            return source;
        });
        if (!p_stopWhilePlaying || !_sources[p_audioClipType].Playing)
            _sources[p_audioClipType].Play();
    }

    /// <summary>The music of another place begins.</summary>
    public void PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType bgMusicBehaviourType)
    {
        var tracks = SoundData.LoadAll(App).Where(sound => sound.loop);
        var type = bgMusicBehaviourType == E_BgMusicBehaviourType.MoveToDashboard
            ? E_AudioClipType.music_background_dashboard
            : E_AudioClipType.music_background_level_random_1;
        // One source serves every track, so a new track replaces the previous clip.
        _music ??= App.Audio.AddSource("music");
        var track = tracks.First(sound => sound.clipType == type);
        (_music.Clip, _music.Loop, _music.Volume) = (track.clip, true, 0.25f * track.volume);
        _music.Play();
    }
}
