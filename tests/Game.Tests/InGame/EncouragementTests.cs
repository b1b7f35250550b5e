using Morvane.Game.Tests.Board;

namespace Morvane.Game.Tests;

public class EncouragementTests : BoardTest
{
    /// <summary>t a tap, M a triple with the tap before it, B a booster, a digit so many seconds.</summary>
    [Theory]
    [InlineData("", "tttMtttMtttM", "2 3")]
    [InlineData("C", "tttMttttMtttM", "2")]
    [InlineData("C", "ttttMtttMBtttMtttM", "2 2")]
    [InlineData("C", "tttM9tM", "2")]
    [InlineData("G", "M3tttttttM3M5M1M", "2 3 2")]
    [InlineData("A", "tttMtttMtttM", "")]
    public void A_run_of_good_triples_is_counted(string group, string deeds, string told)
    {
        if (group.Length > 0)
            Pilot.App.Preferences.Set("audio_encouragement", group);
        var (run, lengths) = (Encouragement, new List<int>());
        run.StreakIncreased += lengths.Add;
        foreach (var deed in deeds)
            switch (deed)
            {
                case 't':
                    run.IncreaseTilesTapped();
                    break;
                case 'M':
                    run.RegisterMatch();
                    break;
                case 'B':
                    run.ResetStreak();
                    break;
                default:
                    Pilot.Wait(deed - '0');
                    break;
            }
        Assert.Equal(told, string.Join(' ', lengths));
    }

    [Theory]
    [InlineData("C", 2, E_AudioClipType.sfx_voice_female_great)]
    [InlineData("F", 5, E_AudioClipType.sfx_voice_male_amazing)]
    [InlineData("D", 12, E_AudioClipType.sfx_voice_american_perfect)]
    [InlineData("E", 6, E_AudioClipType.none)]
    public void Each_group_has_its_voice(string group, int length, E_AudioClipType voice)
    {
        Pilot.App.Preferences.Set("audio_encouragement", group);
        Assert.Equal(voice, ComboDisplayer.GetVoiceSound(length));
    }

    [Fact]
    public void Who_had_no_choice_before_is_drawn_once_more()
    {
        Pilot.App.Preferences.Set("audio_encouragement", "A");
        ABTests.JoinTheOthers();
        Assert.Equal("C", ABTests.AudioEncouragementABTestGroup);
        Restart();
        Pilot.App.Preferences.Set("audio_encouragement", "A");
        ABTests.JoinTheOthers();
        Assert.Equal("A", ABTests.AudioEncouragementABTestGroup);
    }

    /// <summary>While words and confetti are in the air, taps count as ever.</summary>
    [Fact]
    public void Praise_takes_no_touch()
    {
        Lay("AAABBBCCCDDDEEEFFFGGGHHH");
        var seen = new HashSet<string>();
        for (var tile = 0; tile < 24; tile++)
        {
            Tap(tile);
            Assert.Equal(23 - tile, Board.TileCount);
            foreach (var word in Pilot.App.Scenes.Active!.Root.GetAll<PaintedWord>().Where(word => word.Running && word.Size.X > 0))
                seen.Add(word.Object.Name);
        }
        Assert.Contains("amazing_capital", seen);
    }

    [Fact]
    public void No_word_outlasts_its_level()
    {
        Lay("GGGHHHIIIJJJ");
        Tap(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11);
        Pilot.Wait(4);
        Assert.True(Gameplay.BoardFinished);
        Assert.DoesNotContain(Pilot.App.Scenes.Active!.Root.GetAll<ComboDisplayer>()[0].Object.GetAll<PaintedWord>(), word => word.Running);
    }

    [Theory]
    [InlineData("ABCAABBCC", true)]
    [InlineData("ABAABBCCC", false)]
    public void A_queue_that_held_three_kinds_is_worth_a_word_when_it_is_empty(string tiles, bool praised)
    {
        Lay(tiles + "DDD");
        var words = 0;
        MainGameUIController.Instance!.queueBarVisualController.clearWord!.OnClearQueueAnimationTriggered += () => words++;
        Tap(0, 1, 2, 3, 4, 5, 6, 7, 8);
        Pilot.Wait(1.5f);
        Assert.Equal(praised ? 1 : 0, words);
    }

    [Fact]
    public void Without_encouragement_a_quick_second_triple_has_its_word_once_in_a_level()
    {
        Pilot.App.Preferences.Set("audio_encouragement", "A");
        Lay("AAABBBCCCDDDEEE");
        Tap(0, 1, 2, 3, 4, 5);
        Pilot.Wait(1);
        Assert.True(Gameplay.coolWordShown);
        Assert.True(IsSaved);
    }
}
