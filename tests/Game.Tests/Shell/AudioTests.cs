using static Morvane.Game.E_AudioClipType;
using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game.Tests.Shell;

public sealed class AudioTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();

    private static AudioManager Audio => AudioManager.Instance!;

    /// <summary>All audible sounds, the loudest first.</summary>
    private static E_AudioClipType[] HeardSounds => [.. Audio.backgroundMusicList.Concat(Audio.backgroundMusicSelectorSO.beatLoopsTracks).Concat(Audio.sfxList)
        .Where(sound => sound.source is { IsPlaying: true, Volume: > 0 }).OrderByDescending(sound => sound.source.Volume).Select(sound => sound.clipType)];

    public void Dispose() => _pilot.Dispose();

    private static bool IsAudible(E_AudioClipType type) => HeardSounds.Contains(type);

    [Fact]
    public void Every_place_has_its_own_music_and_tracks_are_crossfaded()
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToDashboard);
        _pilot.Wait(2.1f);
        Assert.Equal([music_background_dashboard], HeardSounds);
        var track = Audio.backgroundMusicList[0];
        Assert.Equal(0.25f * track.volume, track.source.Volume, 0.001f);

        Audio.PlayBGMusicFadingBehaviour(MoveToResultScreen);
        _pilot.Wait(0.5f);
        Assert.Equal(2, HeardSounds.Length);
        _pilot.Wait(0.6f);
        Assert.Equal([music_background_result_screen], HeardSounds);

        var levelTracks = new HashSet<E_AudioClipType>();
        for (var i = 0; i < 20; i++)
        {
            Audio.PlayBGMusicFadingBehaviour(MoveToGameLevel);
            _pilot.Wait(2.1f);
            levelTracks.Add(Assert.Single(HeardSounds));
        }
        Assert.Equal([music_background_level_random_1, music_background_level_random_2, music_background_level_random_3], levelTracks.Order());
    }

    [Theory]
    [InlineData(0.5f, false)]
    [InlineData(1.2f, true)]
    public void The_sound_of_a_subchapter_transition_stops_when_a_level_begins(float secondsBeforeLevel, bool hasStarted)
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToNextSubchapter);
        _pilot.Wait(secondsBeforeLevel);
        Assert.Equal(hasStarted, IsAudible(sfx_chapter_switch));
        Audio.PlayBGMusicFadingBehaviour(MoveToGameLevel);
        _pilot.Wait(0.6f);
        Assert.False(IsAudible(sfx_chapter_switch));
    }

    [Fact]
    public void Music_fades_out_smoothly_when_the_game_restarts()
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToDashboard);
        _pilot.Wait(3);
        Audio.PlayBGMusicFadingBehaviour(FadeAll);
        _pilot.App.Tasks.KillAll();
        _pilot.App.Tweens.KillAll();
        _pilot.Wait(0.5f);
        Assert.Single(HeardSounds);
        _pilot.Wait(0.6f);
        Assert.Empty(HeardSounds);
    }

    [Fact]
    public void Sound_switches_work_immediately_and_music_resumes_for_the_current_place()
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToDashboard);
        Audio.PlaySound(sfx_level_start_jingle);
        _pilot.Wait(0.2f);
        Audio.SwitchMusicBehaviour();
        Assert.Equal([sfx_level_start_jingle], HeardSounds);
        Audio.SwitchSFXBehaviour();
        Assert.Empty(HeardSounds);

        Audio.PlaySound(sfx_buttonClick);
        Audio.PlayRandomThunderSound();
        Audio.PlayWisdomIncreaseSound(100);
        Audio.PlayBGMusicFadingBehaviour(MoveToResultScreen);
        _pilot.Wait(1);
        Assert.Empty(HeardSounds);
        Audio.SwitchMusicBehaviour();
        _pilot.Wait(0.2f);
        Assert.Equal([music_background_result_screen], HeardSounds);
    }

    [Theory]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void The_sound_of_a_subchapter_transition_depends_on_sound_effects_and_not_on_music(bool areEffectsAllowed, bool isAudible)
    {
        Audio.IsMusicAllowed = false;
        Audio.IsSFXAllowed = areEffectsAllowed;
        Audio.PlayBGMusicFadingBehaviour(MoveToNextSubchapter);
        _pilot.Wait(0.7f);
        Assert.Empty(HeardSounds);
        _pilot.Wait(0.2f);
        Assert.Equal(isAudible, IsAudible(sfx_chapter_switch));
    }

    /// <summary>Each tick takes 0.065 seconds. After the last one, a chime is played.</summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(5, 4)]
    [InlineData(100, 7)]
    public void The_wisdom_counter_ticks_at_most_seven_times(int wisdom, int ticks)
    {
        Audio.PlayWisdomIncreaseSound(wisdom);
        var start = _pilot.App.Clock.ElapsedSeconds;
        while (!IsAudible(sfx_wisdom_increase_end))
            _pilot.RunFrame();
        Assert.InRange(_pilot.App.Clock.ElapsedSeconds - start, 0.1 + 0.065 * ticks, 0.1 + 0.085 * ticks + 0.02);
    }

    [Fact]
    public void The_alternative_music_test_group_never_hears_the_same_track_twice_in_a_row()
    {
        _pilot.App.Preferences.Set("alternative_music", "B");
        var previousTrack = none;
        for (var i = 0; i < 10; i++)
        {
            Audio.PlayBGMusicFadingBehaviour(i % 2 == 0 ? MoveToDashboard : MoveToGameLevel);
            _pilot.Wait(2.1f);
            var track = Assert.Single(HeardSounds);
            Assert.NotEqual(previousTrack, track);
            Assert.InRange(track, music_beatloops_1, music_beatloops_3);
            previousTrack = track;
        }
        Audio.PlayBGMusicFadingBehaviour(MoveToResultScreen);
        _pilot.Wait(1.1f);
        Assert.Equal([music_background_result_screen], HeardSounds);
    }
}
