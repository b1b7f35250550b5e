using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game;

/// <summary>
/// Plays the music of the dashboard, the levels and the results. For some A/B test groups, alternative tracks replace the music of the dashboard and the
/// levels.
/// </summary>
/// <param name="tracks">All music tracks, regular and alternative ones.</param>
internal sealed class BackgroundMusic(App app, SoundFades fades, List<SoundData> tracks)
{
    /// <summary>The regular tracks. Those with index 1 to 3 are for levels.</summary>
    public List<SoundData> RegularTracks { get; } = tracks.FindAll(static track => $"{track.clipType}".StartsWith("music_background"));

    public BackgroundMusicSelectorSO AlternativeTracks { get; } = new(app, fades, tracks);

    /// <summary>Fades to the music for an event. Not all events have music: after some of them, there is silence.</summary>
    public void ChangeTo(E_BgMusicBehaviourType behaviour)
    {
        var isPlace = behaviour is MoveToDashboard or MoveToGameLevel;
        if (isPlace && ABTests.ShouldUseAlternativeMusic)
        {
            FadeOutRegularTracks(seconds: 1);
            AlternativeTracks.PlaySelectedBackgroundMusic();
            return;
        }
        switch (behaviour)
        {
            case MoveToDashboard:
                PlayOnly(E_AudioClipType.music_background_dashboard, fadeInSeconds: 2, fadeOutSeconds: 1);
                break;
            case MoveToGameLevel:
                PlayOnly(RegularTracks[app.Random.Range(1, 4)].clipType, fadeInSeconds: 2, fadeOutSeconds: 2);
                break;
            case MoveToResultScreen:
                PlayOnly(E_AudioClipType.music_background_result_screen, fadeInSeconds: 1, fadeOutSeconds: 1);
                break;
            case MoveToNextSubchapter or FadeAll:
                FadeOutRegularTracks(seconds: 1);
                break;
        }
        if (!isPlace)
            AlternativeTracks.FadeAllSounds(p_instant: false);
    }

    /// <summary>Plays one of the regular tracks, and fades out all others.</summary>
    private void PlayOnly(E_AudioClipType type, float fadeInSeconds, float fadeOutSeconds)
    {
        foreach (var track in RegularTracks)
            if (track.clipType == type)
                fades.PlayMusic(track, fadeInSeconds);
            else
                fades.FadeOut(track, fadeOutSeconds);
    }

    private void FadeOutRegularTracks(float seconds) => RegularTracks.ForEach(track => fades.FadeOut(track, seconds));

    public void StopImmediately()
    {
        FadeOutRegularTracks(seconds: 0);
        AlternativeTracks.FadeAllSounds(p_instant: true);
    }
}
