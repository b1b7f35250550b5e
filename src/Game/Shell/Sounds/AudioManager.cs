using static Morvane.Game.E_AudioClipType;
using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

public enum E_FadeSoundType { FadeIn, FadeOut }

/// <summary>Plays sound effects and background music. The player can turn off each of them.</summary>
public sealed partial class AudioManager : Behaviour, IUpdate, IAppEvents
{
    /// <summary>Maximum number of board layers that have their own sound when they appear.</summary>
    public const int MAX_AMOUNT_OF_LAYERS = 12;

    private readonly SoundFades _fades = new();
    private BackgroundMusic _music = null!;

    /// <summary>The last requested music, which is played when music is turned on again.</summary>
    private E_BgMusicBehaviourType _lastBgMusicPlaying;

    /// <summary>Null before the game has started.</summary>
    public static AudioManager? Instance { get; private set; }

    /// <summary>All sounds except music.</summary>
    public List<SoundData> sfxList { get; private set; } = [];
    public List<SoundData> thunderSfxList { get; private set; } = [];

    public List<SoundData> backgroundMusicList => _music.RegularTracks;
    public BackgroundMusicSelectorSO backgroundMusicSelectorSO => _music.AlternativeTracks;

    /// <summary>Whether music may be played. Setting this doesn't stop or start any music: use <see cref="SwitchMusicBehaviour"/> for that.</summary>
    public bool IsMusicAllowed { get; set; } = true;

    /// <summary>Whether sound effects may be played. Setting this doesn't stop any sound: use <see cref="SwitchSFXBehaviour"/> for that.</summary>
    public bool IsSFXAllowed { get; set; } = true;

    protected override void OnCreated()
    {
        Instance = this;
        // Only music is looped.
        var sounds = SoundData.LoadAll(App).ToLookup(sound => sound.loop);
        sfxList = [.. sounds[false]];
        thunderSfxList = sfxList.FindAll(sound => sound.clipType is >= sfx_boosters_thunder_1 and <= sfx_boosters_thunder_4);
        _music = new BackgroundMusic(App, _fades, tracks: [.. sounds[true]]);
        Log.Breadcrumb("Set up");
    }

    protected override void OnEnabled()
    {
        Listen(PlayerSettingsSO.AudioSettingsApplied, ApplySettings);
        Listen(DataManager.AllLocalDataDeleted, CleanAlternativeSources);
    }

    private void ApplySettings(bool isMusicOn, bool isSfxOn)
    {
        if (IsMusicAllowed != isMusicOn)
            SwitchMusicBehaviour();
        if (IsSFXAllowed != isSfxOn)
            SwitchSFXBehaviour();
    }

    public void Update(float seconds) => _fades.Update(seconds);

    /// <param name="p_skipIfPlaying">Whether to do nothing if the sound is still playing.</param>
    /// <param name="p_fadeDuration">Duration of the fade-in in seconds; -1 for none.</param>
    /// <param name="p_newVolume">Volume from 0 to 1; -1 for the sound's own volume.</param>
    /// <param name="p_flyingTileCount">
    /// Number of flying tiles, which determines the length of <c>sfx_flyingStones</c>. Ignored for other sounds.
    /// </param>
    /// <param name="p_startSeconds">Seconds of the sound to skip. Ignored for <c>sfx_flyingStones</c>, and for sounds that fade in or can overlap.</param>
    public void PlaySound(E_AudioClipType p_audioClipType, bool p_skipIfPlaying = false, float p_fadeDuration = -1,
        float p_newVolume = -1, int p_flyingTileCount = 100, float p_startSeconds = 0)
    {
        if (!IsSFXAllowed || p_audioClipType == none)
            return;
        if (Find(p_audioClipType) is not { } sound)
        {
            Log.Error($"Sound not found: {p_audioClipType}");
            return;
        }
        if (p_skipIfPlaying && sound.source.IsPlaying)
            return;
        if (p_fadeDuration >= 0)
        {
            FadeSound(E_FadeSoundType.FadeIn, sound, p_fadeDuration, p_newVolume);
            return;
        }
        _fades.CancelFade(sound);
        sound.source.Volume = p_newVolume < 0 ? sound.volume : p_newVolume;
        if (p_audioClipType == sfx_flyingStones)
            PlayFlyingTilesSound(sound, p_flyingTileCount);
        else if (sound.canOverlap)
            sound.source.PlayOneShot(sound.clip);
        else
            sound.source.Play(p_startSeconds);
    }

    /// <summary>Plays the last part of the sound of flying tiles. With fewer tiles, this part is shorter and fades out earlier.</summary>
    private void PlayFlyingTilesSound(SoundData sound, int flyingTileCount)
    {
        var length = sound.clip.DurationSeconds;
        var playedPart = Math.Clamp(flyingTileCount, 1, 100) / 100f;
        var startTime = length - playedPart * length - 1;
        sound.source.Play(Math.Clamp(startTime, 0, length));
        var (fadeDelay, fadeSeconds) = flyingTileCount switch
        {
            < 50 => (0.5f, 0.25f),
            < 100 => (0.75f, 0.5f),
            _ => (1, 0.5f),
        };
        _fades.StartFade(sound, targetVolume: 0, fadeSeconds, fadeDelay);
    }

    /// <param name="p_fadeDuration">Duration of the fade-out in seconds; -1 for none.</param>
    public void StopSound(E_AudioClipType p_audioClipType, float p_fadeDuration = -1)
    {
        if (!IsSFXAllowed || Find(p_audioClipType) is not { } sound)
            return;
        if (p_fadeDuration < 0)
            sound.source.Stop();
        else
            FadeSound(E_FadeSoundType.FadeOut, sound, p_fadeDuration);
    }

    /// <param name="p_fadeTargetVolumeValue">
    /// Final volume of a fade-in, or initial volume of a fade-out, from 0 to 1. -1 for the sound's own volume.
    /// </param>
    public void FadeSound(E_FadeSoundType p_fadeSoundType, SoundData p_sound, float p_fadeDuration, float p_fadeTargetVolumeValue = -1)
    {
        var volume = p_fadeTargetVolumeValue < 0 ? p_sound.volume : p_fadeTargetVolumeValue;
        if (p_fadeSoundType == E_FadeSoundType.FadeIn)
            _fades.PlayFadingIn(p_sound, volume, p_fadeDuration);
        else
        {
            p_sound.source.Volume = volume;
            _fades.StartFade(p_sound, 0, p_fadeDuration);
        }
    }

    private SoundData? Find(E_AudioClipType type) => sfxList.Find(sound => sound.clipType == type);

    /// <summary>Turns all sounds except music off or on again.</summary>
    public void SwitchSFXBehaviour()
    {
        IsSFXAllowed = !IsSFXAllowed;
        if (!IsSFXAllowed)
            foreach (var sound in sfxList)
                sound.source.Stop();
    }

    /// <summary>
    /// Changes the music when the player enters another part of the game. If music is turned off, the new track starts when it is turned on again.
    /// </summary>
    public void PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType bgMusicBehaviourType)
    {
        Log.Debug($"[AB166][Manager][Dashboard] {bgMusicBehaviourType}");
        _lastBgMusicPlaying = bgMusicBehaviourType;
        if (IsMusicAllowed)
            _music.ChangeTo(bgMusicBehaviourType);
        else
            Log.Debug("[AB166][Manager][Dashboard] Music is switched off");
        UpdateSubchapterMelody();
    }

    /// <summary>
    /// Plays a melody during the transition to the next subchapter, and fades it out as soon as any other music is requested. The melody is a sound effect:
    /// it is also played if music is turned off.
    /// </summary>
    private void UpdateSubchapterMelody()
    {
        if (_lastBgMusicPlaying == MoveToNextSubchapter)
            App.Tasks.RunDelayed(0.8f, PlayUnlessMusicHasChanged, Object);
        else if (Find(sfx_chapter_switch) is { } melody)
            _fades.FadeOut(melody, seconds: 0.3f);

        void PlayUnlessMusicHasChanged()
        {
            if (_lastBgMusicPlaying == MoveToNextSubchapter)
                PlaySound(sfx_chapter_switch);
        }
    }

    /// <summary>Turns music off, or on again with the track for the player's current place.</summary>
    public void SwitchMusicBehaviour()
    {
        IsMusicAllowed = !IsMusicAllowed;
        if (IsMusicAllowed)
            PlayBGMusicFadingBehaviour(_lastBgMusicPlaying);
        else
            _music.StopImmediately();
    }

    /// <summary>Stops the alternative music when the player's data is deleted. The next player may be in another test group.</summary>
    public void CleanAlternativeSources()
    {
        backgroundMusicSelectorSO.ForceStopAllAudioSources();
        backgroundMusicSelectorSO.ResetData();
    }

    /// <summary>
    /// Pauses the music while the player uses another window. Only called on Wayland, where the game can't know whether it is minimised.
    /// </summary>
    public void OnAppUnattendedChanged(bool isUnattended) => App.Audio.GetGroup(SoundData.MusicGroup).Paused = isUnattended;

    /// <summary>Mutes or unmutes all sounds and music, for example while an ad plays.</summary>
    public void MuteMasterAudio(bool p_isMuted) => App.Audio.MasterDecibels = p_isMuted ? -80 : 0;
}
