using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

public sealed partial class AudioManager
{
    /// <summary>Volume factor for all music, which should be quieter than the sound effects.</summary>
    private const float MusicVolumeFactor = 0.25f;

    private E_BgMusicBehaviourType _lastBgMusicPlaying;

    /// <summary>The regular music. The tracks with index 1 to 3 are for levels.</summary>
    public List<SoundData> backgroundMusicList { get; private set; } = [];

    /// <summary>Replaces the music of the dashboard and the levels for some A/B test groups.</summary>
    public BackgroundMusicSelectorSO backgroundMusicSelectorSO { get; private set; } = null!;

    private void InitializeMusic(List<SoundData> tracks)
    {
        backgroundMusicSelectorSO = new BackgroundMusicSelectorSO(this, tracks);
        backgroundMusicList = tracks.FindAll(track => $"{track.clipType}".StartsWith("music_background"));
    }

    /// <summary>
    /// Changes the music when the player enters another part of the game. If music is turned off, the new track starts when it is turned on again.
    /// </summary>
    public void PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType bgMusicBehaviourType)
    {
        Log.Debug($"[AB166][Manager][Dashboard] {bgMusicBehaviourType}");
        _lastBgMusicPlaying = bgMusicBehaviourType;
        if (IsMusicAllowed)
            ChangeMusic(bgMusicBehaviourType);
        else
            Log.Debug("[AB166][Manager][Dashboard] Music is switched off");
        UpdateSubchapterMelody();
    }

    /// <summary>Plays a melody during the transition to the next subchapter. Fades it out as soon as any other music is requested.</summary>
    private void UpdateSubchapterMelody()
    {
        if (_lastBgMusicPlaying == MoveToNextSubchapter)
            App.Tasks.RunDelayed(0.8f, PlayUnlessMusicHasChanged, Object);
        else if (Find(E_AudioClipType.sfx_chapter_switch) is { } melody)
            FadeOutMusic(melody, 0.3f);

        void PlayUnlessMusicHasChanged()
        {
            if (_lastBgMusicPlaying == MoveToNextSubchapter)
                PlaySound(E_AudioClipType.sfx_chapter_switch);
        }
    }

    private void ChangeMusic(E_BgMusicBehaviourType behaviour)
    {
        var isPlace = behaviour is MoveToDashboard or MoveToGameLevel;
        if (isPlace && ABTests.ShouldUseAlternativeMusic)
        {
            StopRegularMusic(fadeOutSeconds: 1);
            backgroundMusicSelectorSO.PlaySelectedBackgroundMusic();
            return;
        }
        switch (behaviour)
        {
            case MoveToDashboard:
                PlayOnly(E_AudioClipType.music_background_dashboard, fadeInSeconds: 2, fadeOutSeconds: 1);
                break;
            case MoveToGameLevel:
                PlayOnly(backgroundMusicList[App.Random.Range(1, 4)].clipType, fadeInSeconds: 2, fadeOutSeconds: 2);
                break;
            case MoveToResultScreen:
                PlayOnly(E_AudioClipType.music_background_result_screen, fadeInSeconds: 1, fadeOutSeconds: 1);
                break;
            case MoveToNextSubchapter or FadeAll:
                StopRegularMusic(fadeOutSeconds: 1);
                break;
        }
        if (!isPlace)
            backgroundMusicSelectorSO.FadeAllSounds(p_instant: false);
    }

    /// <summary>Plays a track of the regular music, and fades out all others.</summary>
    private void PlayOnly(E_AudioClipType type, float fadeInSeconds, float fadeOutSeconds)
    {
        foreach (var track in backgroundMusicList)
            if (track.clipType == type)
                PlayMusic(track, fadeInSeconds);
            else
                FadeOutMusic(track, fadeOutSeconds);
    }

    private void StopRegularMusic(float fadeOutSeconds)
    {
        foreach (var track in backgroundMusicList)
            FadeOutMusic(track, fadeOutSeconds);
    }

    internal void PlayMusic(SoundData track, float fadeInDuration) => PlayFadingIn(track, MusicVolumeFactor * track.volume, fadeInDuration);

    internal void FadeOutMusic(SoundData track, float seconds)
    {
        if (track.source.IsPlaying)
            _fades.StartFade(track, 0, seconds);
    }

    /// <summary>
    /// Pauses the music while the player uses another window. Only called on Wayland, where the game can't know whether it is minimised.
    /// </summary>
    public void OnAppUnattendedChanged(bool isUnattended) => App.Audio.GetGroup(SoundData.MusicGroup).Paused = isUnattended;

    public void SwitchMusicBehaviour()
    {
        IsMusicAllowed = !IsMusicAllowed;
        if (IsMusicAllowed)
            PlayBGMusicFadingBehaviour(_lastBgMusicPlaying);
        else
        {
            StopRegularMusic(fadeOutSeconds: 0);
            backgroundMusicSelectorSO.FadeAllSounds(p_instant: true);
        }
    }

    /// <summary>Stops the alternative music when the player's data is deleted. The next player may be in another test group.</summary>
    public void CleanAlternativeSources()
    {
        backgroundMusicSelectorSO.ForceStopAllAudioSources();
        backgroundMusicSelectorSO.ResetData();
    }
}
