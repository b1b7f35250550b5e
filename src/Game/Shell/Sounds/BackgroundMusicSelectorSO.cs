namespace Morvane.Game;

/// <summary>Alternative music for an A/B test. Each test group has its own tracks.</summary>
public sealed class BackgroundMusicSelectorSO(App app, SoundFades fades, List<SoundData> tracks)
{
    public List<SoundData> beatLoopsTracks { get; } = FindByPrefix(tracks, "music_beatloops");
    public List<SoundData> kawaiiLoopsTracks { get; } = FindByPrefix(tracks, "music_kawaiiloops");
    public List<SoundData> rockLoopsTracks { get; } = FindByPrefix(tracks, "music_rockloops");

    /// <summary>Index of the last played track; -1 if none was played.</summary>
    public int lastSelectedBackgroundMusicIndex { get; private set; } = -1;

    /// <summary>Tracks for the player's test group. Empty for players with the regular music.</summary>
    public List<SoundData> MusicList => ABTests.AlternativeMusicABTestGroup switch
    {
        "B" => beatLoopsTracks,
        "C" => kawaiiLoopsTracks,
        "D" => rockLoopsTracks,
        _ => [],
    };

    /// <summary>Plays a random track. If there are several, never plays the same one twice in a row.</summary>
    public void PlaySelectedBackgroundMusic()
    {
        var list = MusicList;
        if (list.Count == 0)
            return;
        int index;
        do
            index = app.Random.Range(0, list.Count);
        while (index == lastSelectedBackgroundMusicIndex && list.Count > 1);
        lastSelectedBackgroundMusicIndex = index;
        foreach (var track in list)
            if (track == list[index])
                fades.PlayMusic(track, fadeInSeconds: 2);
            else
                fades.FadeOut(track, seconds: 1);
    }

    public void FadeAllSounds(bool p_instant)
    {
        foreach (var track in MusicList)
            fades.FadeOut(track, seconds: p_instant ? 0 : 1);
    }

    public void ForceStopAllAudioSources()
    {
        SoundData[] allTracks = [.. beatLoopsTracks, .. kawaiiLoopsTracks, .. rockLoopsTracks];
        foreach (var track in allTracks)
            fades.FadeOut(track, seconds: 0);
    }

    public void ResetData() => lastSelectedBackgroundMusicIndex = -1;

    private static List<SoundData> FindByPrefix(List<SoundData> tracks, string prefix) => tracks.FindAll(track => $"{track.clipType}".StartsWith(prefix));
}
