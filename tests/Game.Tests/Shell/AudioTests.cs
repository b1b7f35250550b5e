using static Morvane.Game.E_AudioClipType;
using static Morvane.Game.E_BgMusicBehaviourType;

namespace Morvane.Game.Tests;

public sealed class AudioTests : IDisposable
{
    private readonly Pilot _pilot = Play.Unseen();

    private static AudioManager Audio => AudioManager.Instance!;

    /// <summary>What can be heard now, the loudest first.</summary>
    private static E_AudioClipType[] Heard => [.. Audio.backgroundMusicList.Concat(Audio.backgroundMusicSelectorSO.beatLoopsTracks).Concat(Audio.sfxList)
        .Where(sound => sound.source is { Playing: true, Volume: > 0 }).OrderByDescending(sound => sound.source.Volume).Select(sound => sound.clipType)];

    public void Dispose() => _pilot.Dispose();

    private static bool Sounds(E_AudioClipType type) => Heard.Contains(type);

    [Fact]
    public void Each_place_has_its_music_and_one_fades_into_the_next()
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToDashboard);
        _pilot.Wait(2.1f);
        Assert.Equal([music_background_dashboard], Heard);
        var track = Audio.backgroundMusicList[0];
        Assert.Equal(0.25f * track.volume, track.source.Volume, 0.001f);

        Audio.PlayBGMusicFadingBehaviour(MoveToResultScreen);
        _pilot.Wait(0.5f);
        Assert.Equal(2, Heard.Length);
        _pilot.Wait(0.6f);
        Assert.Equal([music_background_result_screen], Heard);

        var levels = new HashSet<E_AudioClipType>();
        for (var i = 0; i < 20; i++)
        {
            Audio.PlayBGMusicFadingBehaviour(MoveToGameLevel);
            _pilot.Wait(2.1f);
            levels.Add(Assert.Single(Heard));
        }
        Assert.Equal([music_background_level_random_1, music_background_level_random_2, music_background_level_random_3], levels.Order());
    }

    [Theory]
    [InlineData(0.5f, false)]
    [InlineData(1.2f, true)]
    public void The_melody_of_the_way_to_the_next_subchapter_ends_with_that(float way, bool begins)
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToNextSubchapter);
        _pilot.Wait(way);
        Assert.Equal(begins, Sounds(sfx_chapter_switch));
        Audio.PlayBGMusicFadingBehaviour(MoveToGameLevel);
        _pilot.Wait(0.6f);
        Assert.False(Sounds(sfx_chapter_switch));
    }

    [Fact]
    public void Music_goes_out_softly_although_the_game_starts_again()
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToDashboard);
        _pilot.Wait(3);
        Audio.PlayBGMusicFadingBehaviour(FadeAll);
        _pilot.App.Tasks.KillAll();
        _pilot.App.Tweens.KillAll();
        _pilot.Wait(0.5f);
        Assert.Single(Heard);
        _pilot.Wait(0.6f);
        Assert.Empty(Heard);
    }

    [Fact]
    public void The_switches_work_at_once_and_music_comes_back_to_where_the_player_is()
    {
        Audio.PlayBGMusicFadingBehaviour(MoveToDashboard);
        Audio.PlaySound(sfx_level_start_jingle);
        _pilot.Wait(0.2f);
        Audio.SwitchMusicBehaviour();
        Assert.Equal([sfx_level_start_jingle], Heard);
        Audio.SwitchSFXBehaviour();
        Assert.Empty(Heard);

        Audio.PlaySound(sfx_buttonClick);
        Audio.PlayRandomThunderSound();
        Audio.PlayWisdomIncreaseSound(100);
        Audio.PlayBGMusicFadingBehaviour(MoveToResultScreen);
        _pilot.Wait(1);
        Assert.Empty(Heard);
        Audio.SwitchMusicBehaviour();
        _pilot.Wait(0.2f);
        Assert.Equal([music_background_result_screen], Heard);
    }

    [Theory]
    [InlineData(true, true)]
    [InlineData(false, false)]
    public void The_next_part_of_a_chapter_is_heard_also_without_music(bool sounds, bool heard)
    {
        (Audio.IsMusicAllowed, Audio.IsSFXAllowed) = (false, sounds);
        Audio.PlayBGMusicFadingBehaviour(MoveToNextSubchapter);
        _pilot.Wait(0.7f);
        Assert.Empty(Heard);
        _pilot.Wait(0.2f);
        Assert.Equal(heard, Sounds(sfx_chapter_switch));
    }

    /// <summary>Each tick takes 0.065 seconds; then comes the chime.</summary>
    [Theory]
    [InlineData(0, 1)]
    [InlineData(5, 4)]
    [InlineData(100, 7)]
    public void A_counter_ticks_seven_times_at_most(int wisdom, int ticks)
    {
        Audio.PlayWisdomIncreaseSound(wisdom);
        var start = _pilot.App.Clock.Seconds;
        while (!Sounds(sfx_wisdom_increase_end))
            _pilot.Frame();
        Assert.InRange(_pilot.App.Clock.Seconds - start, 0.1 + 0.065 * ticks, 0.1 + 0.085 * ticks + 0.02);
    }

    [Fact]
    public void Some_players_hear_other_music_and_never_the_same_twice()
    {
        _pilot.App.Preferences.Set("alternative_music", "B");
        var last = none;
        for (var i = 0; i < 10; i++)
        {
            Audio.PlayBGMusicFadingBehaviour(i % 2 == 0 ? MoveToDashboard : MoveToGameLevel);
            _pilot.Wait(2.1f);
            var track = Assert.Single(Heard);
            Assert.NotEqual(last, track);
            Assert.InRange(track, music_beatloops_1, music_beatloops_3);
            last = track;
        }
        Audio.PlayBGMusicFadingBehaviour(MoveToResultScreen);
        _pilot.Wait(1.1f);
        Assert.Equal([music_background_result_screen], Heard);
    }
}
