using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

public sealed partial class AudioManager
{
    /// <summary>The part of its volume at which music plays: it lies below all that happens.</summary>
    private const float Background = 0.25f;

    private E_BgMusicBehaviourType _lastBgMusicPlaying;

    /// <summary>The second to the fourth are those of the levels.</summary>
    public List<SoundData> backgroundMusicList { get; private set; } = [];
    public BackgroundMusicSelectorSO backgroundMusicSelectorSO { get; private set; } = null!;

    private void TakeMusic(List<SoundData> tracks)
    {
        backgroundMusicSelectorSO = new BackgroundMusicSelectorSO(this, tracks);
        backgroundMusicList = tracks.FindAll(track => $"{track.clipType}".StartsWith("music_background"));
    }

    /// <summary>The player goes somewhere, and the music follows. Without music it remembers where, for when it is turned on.</summary>
    public void PlayBGMusicFadingBehaviour(E_BgMusicBehaviourType bgMusicBehaviourType)
    {
        Log.Debug($"[AB166][Manager][Dashboard] {bgMusicBehaviourType}");
        _lastBgMusicPlaying = bgMusicBehaviourType;
        if (IsMusicAllowed)
            ChangeMusic(bgMusicBehaviourType);
        else
            Log.Debug("[AB166][Manager][Dashboard] Music Not Allowed");
        AccompanyWayToNextSubchapter();
    }

    /// <summary>Who is in a hurry is in the next level before its melody has ended, or even begun.</summary>
    private void AccompanyWayToNextSubchapter()
    {
        if (_lastBgMusicPlaying == MoveToNextSubchapter)
            App.Tasks.Call(0.8f, () =>
            {
                if (_lastBgMusicPlaying == MoveToNextSubchapter)
                    PlaySound(E_AudioClipType.sfx_chapter_switch);
            }, Object);
        else if (Find(E_AudioClipType.sfx_chapter_switch) is { } melody)
            FadeOutMusic(melody, 0.3f);
    }

    private void ChangeMusic(E_BgMusicBehaviourType behaviour)
    {
        var isPlace = behaviour is MoveToDashboard or MoveToGameLevel;
        if (isPlace && ABTests.ShouldUseAlternativeMusic)
        {
            PlayOnly(null, 0, 1);
            backgroundMusicSelectorSO.PlaySelectedBackgroundMusic();
            return;
        }
        switch (behaviour)
        {
            case MoveToDashboard:
                PlayOnly(E_AudioClipType.music_background_dashboard, 2, 1);
                break;
            case MoveToGameLevel:
                PlayOnly(backgroundMusicList[App.Random.Range(1, 4)].clipType, 2, 2);
                break;
            case MoveToResultScreen:
                PlayOnly(E_AudioClipType.music_background_result_screen, 1, 1);
                break;
            case MoveToNextSubchapter or FadeAll:
                PlayOnly(null, 0, 1);
                break;
        }
        if (!isPlace)
            backgroundMusicSelectorSO.FadeAllSounds(false);
    }

    /// <param name="type">None for silence.</param>
    private void PlayOnly(E_AudioClipType? type, float secondsIn, float secondsOut)
    {
        foreach (var track in backgroundMusicList)
            if (track.clipType == type)
                PlayMusic(track, secondsIn);
            else
                FadeOutMusic(track, secondsOut);
    }

    internal void PlayMusic(SoundData track, float seconds) => PlayFadingIn(track, Background * track.volume, seconds);

    internal void FadeOutMusic(SoundData track, float seconds)
    {
        if (track.source.Playing)
            _fades.Start(track, 0, seconds);
    }

    /// <summary>Nobody may be there to hear it.</summary>
    public void AppUnattended(bool unattended) => App.Audio.Group(SoundData.Music).Rests = unattended;

    public void SwitchMusicBehaviour()
    {
        IsMusicAllowed = !IsMusicAllowed;
        if (IsMusicAllowed)
            PlayBGMusicFadingBehaviour(_lastBgMusicPlaying);
        else
        {
            PlayOnly(null, 0, 0);
            backgroundMusicSelectorSO.FadeAllSounds(true);
        }
    }

    /// <summary>Another player may belong to another group.</summary>
    public void CleanAlternativeSources()
    {
        backgroundMusicSelectorSO.ForceStopAllAudioSources();
        backgroundMusicSelectorSO.ResetData();
    }
}
