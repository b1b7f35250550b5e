namespace Morvane.Game;

/// <summary>Other music for some players: one family of tracks for each of their groups.</summary>
public sealed class BackgroundMusicSelectorSO(AudioManager audio, List<SoundData> tracks)
{
    public List<SoundData> beatLoopsTracks { get; } = Family(tracks, "music_beatloops");
    public List<SoundData> kawaiiLoopsTracks { get; } = Family(tracks, "music_kawaiiloops");
    public List<SoundData> rockLoopsTracks { get; } = Family(tracks, "music_rockloops");

    /// <summary>-1 before the first.</summary>
    public int lastSelectedBackgroundMusicIndex { get; private set; } = -1;

    /// <summary>Those of the player's group; none for players with the usual music.</summary>
    public List<SoundData> MusicList => ABTests.AlternativeMusicABTestGroup switch
    {
        "B" => beatLoopsTracks,
        "C" => kawaiiLoopsTracks,
        "D" => rockLoopsTracks,
        _ => [],
    };

    private static List<SoundData> Family(List<SoundData> tracks, string name) => tracks.FindAll(track => $"{track.clipType}".StartsWith(name));

    /// <summary>Another one than the last.</summary>
    public void PlaySelectedBackgroundMusic()
    {
        var list = MusicList;
        if (list.Count == 0)
            return;
        var index = lastSelectedBackgroundMusicIndex;
        while (index == lastSelectedBackgroundMusicIndex)
        {
            index = audio.App.Random.Range(0, list.Count);
            if (list.Count == 1)
                break;
        }
        lastSelectedBackgroundMusicIndex = index;
        foreach (var track in list)
            if (track == list[index])
                audio.PlayMusic(track, 2);
            else
                audio.FadeOutMusic(track, 1);
    }

    public void FadeAllSounds(bool p_instant)
    {
        foreach (var track in MusicList)
            audio.FadeOutMusic(track, p_instant ? 0 : 1);
    }

    public void ForceStopAllAudioSources()
    {
        foreach (var track in (SoundData[])[.. beatLoopsTracks, .. kawaiiLoopsTracks, .. rockLoopsTracks])
            audio.FadeOutMusic(track, 0);
    }

    public void ResetData() => lastSelectedBackgroundMusicIndex = -1;
}
