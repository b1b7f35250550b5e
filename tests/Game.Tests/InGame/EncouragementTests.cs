/*
 * Tests the praise for quick triples: how streaks are counted, which voice and word belong to
 * them, and where and when words and confetti appear. Some tests call the counter or the displayer
 * directly, while others lay tiles and tap them, so that praise arises from play. The test group
 * in the preferences selects the rules, so it is set before the praise is triggered. Many steps
 * wait for a while, because words and confetti appear with a delay.
 */
using Morvane.Game.Tests.Board;

namespace Morvane.Game.Tests.InGame;

public class EncouragementTests : BoardTest
{
    /// <summary>
    /// The actions are t for a tap, M for a triple that the last tap has completed, B for a booster, and a digit for a pause in seconds.
    /// </summary>
    [Theory]
    [InlineData("", "tttMtttMtttM", "2 3")]
    [InlineData("C", "tttMttttMtttM", "2")]
    [InlineData("C", "ttttMtttMBtttMtttM", "2 2")]
    [InlineData("C", "tttM9tM", "2")]
    [InlineData("G", "M3tttttttM3M5M1M", "2 3 2")]
    [InlineData("A", "tttMtttMtttM", "")]
    public void Triples_with_few_taps_or_little_time_between_them_form_a_streak(string group, string actions, string streaks)
    {
        // Without a group in the test case, the preference stays unset and the default applies.
        if (group.Length > 0)
            Pilot.App.Preferences.Set("audio_encouragement", group);
        var encouragement = Encouragement;
        var lengths = new List<int>();
        encouragement.StreakIncreased += lengths.Add;
        // In group C, a triple after three taps continues the streak, but one after four starts a
        // new one: tttMttttMtttM reports only the 2 of the last triple. A single tap after 9
        // seconds still counts. Group G goes by time instead: seven taps within 3 seconds continue
        // the streak, a pause of 5 seconds ends it, and the next triple a second later makes 2
        // again. Group A reports nothing.
        foreach (var action in actions)
            switch (action)
            {
                case 't':
                    encouragement.IncreaseTilesTapped();
                    break;
                case 'M':
                    encouragement.RegisterMatch();
                    break;
                case 'B':
                    encouragement.ResetStreak();
                    break;
                default:
                    // Subtracting the character 0 turns a digit into its number, so 9 waits nine
                    // seconds.
                    Pilot.Wait(action - '0');
                    break;
            }
        Assert.Equal(streaks, string.Join(' ', lengths));
    }

    /// <summary>
    /// Group E gets no voice, even for a streak of 6.
    /// </summary>
    [Theory]
    [InlineData("C", 2, E_AudioClipType.sfx_voice_female_great)]
    [InlineData("F", 5, E_AudioClipType.sfx_voice_male_amazing)]
    [InlineData("D", 12, E_AudioClipType.sfx_voice_american_perfect)]
    [InlineData("E", 6, E_AudioClipType.none)]
    public void Each_test_group_has_its_own_voice_for_praise(string group, int streakLength, E_AudioClipType voice)
    {
        Pilot.App.Preferences.Set("audio_encouragement", group);
        Assert.Equal(voice, ComboDisplayer.GetVoiceSound(streakLength));
    }

    [Fact]
    public void Players_in_the_former_default_test_group_are_moved_to_the_current_one_only_once()
    {
        Pilot.App.Preferences.Set("audio_encouragement", "A");
        ABTests.MigrateOutdatedGroups();
        Assert.Equal("C", ABTests.AudioEncouragementABTestGroup);
        // The group is set back to A after a restart. It must stay there, so the game has to
        // remember the move in its saved data and not just in memory.
        Restart();
        Pilot.App.Preferences.Set("audio_encouragement", "A");
        ABTests.MigrateOutdatedGroups();
        Assert.Equal("A", ABTests.AudioEncouragementABTestGroup);
    }

    [Fact]
    public void Words_of_praise_and_confetti_do_not_block_taps_on_tiles()
    {
        LayTiles("AAABBBCCCDDDEEEFFFGGGHHH");
        var seen = new HashSet<string>();
        for (var tile = 0; tile < 24; tile++)
        {
            TapTiles(tile);
            // Each tap must take its tile off the board, from 23 tiles left after the first tap to
            // 0 after the last, even while a word is shown.
            Assert.Equal(23 - tile, Board.TileCount);
            // Collects the words that are visible during the taps. Without this, the test would
            // also pass if no praise appeared at all.
            foreach (var word in Pilot.App.Scenes.Active!.Root.GetBehavioursInTree<PaintedWord>().Where(word => word.IsActiveAndEnabled && word.Size.X > 0))
                seen.Add(word.Object.Name);
        }
        Assert.Contains("amazing_capital", seen);
    }

    [Fact]
    public void Repeated_praise_keeps_its_number_until_the_next_praise_appears()
    {
        LayTiles("AAABBBCCC");
        var displayer = Pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ComboDisplayer>()[0];
        var word = displayer.Object.GetBehavioursInTree<PaintedWord>().Single(word => word.Object.Name == "perfect_capital_combo");
        var image = word.Object.GetBehaviour<Image>()!;
        // Streaks of 7 and 8 share one word and differ in the sprite with the number.
        displayer.TriggerComboAnim(7);
        Pilot.Wait(1);
        var firstSprite = image.Sprite;
        displayer.TriggerComboAnim(8);
        Pilot.Wait(0.5f);
        Assert.True(word.Object.Active);
        // Half a second after the second call, the word is still visible with the old number. If
        // the sprite changed at once, the old praise would suddenly show the number of the new
        // one.
        Assert.Same(firstSprite, image.Sprite);
        Pilot.Wait(0.5f);
        Assert.NotSame(firstSprite, image.Sprite);
    }

    [Theory]
    [InlineData("700x1170", true)]
    [InlineData("1170x1170", true)]
    [InlineData("1170x1170", false)]
    public void Words_of_praise_cover_neither_the_queue_bar_nor_the_title(string windowSize, bool isBarOnTop)
    {
        Pilot.Execute($"size {windowSize}");
        LayTiles("AAABBBCCC");
        if (!isBarOnTop)
            Settings.ToggleQueueBarAtBottom();
        var word = ShowPraise(streak: 2);
        // The word appears with a delay, so its place is compared only after this wait.
        Pilot.Wait(1.2f);
        var gameUI = MainGameUIController.Instance!;
        var labels = gameUI.topDisplayer.Object.GetBehavioursInTree<Label>().Where(label => label.IsActiveAndEnabled).Select(label => label.Rect);
        // The name of the part is the message if the test fails, as the word must overlap neither
        // the bar nor any visible label at the top.
        Assert.All([gameUI.queueBarVisualController.Rect, .. labels],
            part => Assert.True(part.WorldBounds.Intersect(word.WorldBounds).IsEmpty, part.Name));
    }

    [Theory]
    [InlineData("1200x900")]
    [InlineData("1600x900")]
    public void Words_of_praise_stay_inside_a_wide_window_even_at_their_largest_size(string windowSize)
    {
        Pilot.Execute($"size {windowSize}");
        LayTiles("AAABBBCCC");
        var word = ShowPraise(streak: 3);
        WaitFor(() => word.ActiveInTree);
        // Only the left edge is compared with the visible area.
        Assert.True(word.WorldBounds.Min.X >= Pilot.App.Camera.ViewBounds.Min.X);
    }

    /// <returns>The word, which appears after a short delay.</returns>
    private UIRect ShowPraise(int streak)
    {
        var displayer = Pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ComboDisplayer>()[0];
        displayer.TriggerComboAnim(streak);
        // The words are in the order of their streaks, starting with 2: a streak of 2 gives index
        // 0, and 3 gives index 1. A streak below 2 has no word.
        return displayer.Object.GetBehavioursInTree<PaintedWord>()[streak - 2].Rect;
    }

    /// <summary>At the upper edge of a wide window, confetti must not fly upwards.</summary>
    [Fact]
    public void Confetti_is_visible_in_a_wide_window()
    {
        Pilot.Execute("size 800x450");
        LayTiles("AAABBBCCC");
        // Taken before the confetti starts, so that pixels which differ later can be counted.
        var pixelsBefore = CapturePixelsLeftOfBoard();
        MainGameUIController.Instance!.queueBarVisualController.clearQueueBarAnimation!.ShowClearWord();
        Pilot.Wait(1);
        var changedPixelCount = CapturePixelsLeftOfBoard().Zip(pixelsBefore).Count(pixel => pixel.First != pixel.Second);
        // A minimum of 1000 pixels makes sure that a few stray changes don't count as confetti.
        Assert.InRange(changedPixelCount, 1000, int.MaxValue);

        List<uint> CapturePixelsLeftOfBoard()
        {
            using var picture = Pilot.App.RenderToImage();
            // The span points into the memory of the picture, so the pixels are copied before the
            // picture is disposed.
            var pixels = picture.PeekPixels().GetPixelSpan<uint>().ToArray();
            // The remainder is the column of a pixel. In a picture 800 pixels wide, index 999 is
            // in column 199 and is kept, while index 1000 is in column 200 and is not.
            return [.. pixels.Where((_, i) => i % picture.Width < picture.Width / 4)];
        }
    }

    [Fact]
    public void Confetti_for_an_emptied_queue_is_heard_when_it_appears_and_at_full_volume()
    {
        // The first three taps bring three types into the queue, and the next six complete their
        // triples. The D tiles stay on the board, so the level doesn't end.
        LayTiles("ABCAABBCCDDD");
        var confetti = Pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ConfettiController>()[0].Object.GetBehavioursInTree<Particles>()[0];
        var sound = AudioManager.Instance!.sfxList.Find(static entry => entry.clipType == E_AudioClipType.sfx_confetti)!;
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8);
        WaitFor(() => sound.source.IsPlaying);
        // When the sound starts, there must already be particles, or the player would hear
        // confetti before seeing it.
        Assert.NotEqual(0, confetti.Count);
        Pilot.Wait(0.3f);
        Assert.Equal(sound.volume, sound.source.Volume);
    }

    [Fact]
    public void No_word_of_praise_is_left_after_the_end_of_a_level()
    {
        LayTiles("GGGHHHIIIJJJ");
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11);
        // Leaves time for the last words to disappear after the final triple.
        Pilot.Wait(4);
        Assert.True(Gameplay.BoardFinished);
        Assert.DoesNotContain(Pilot.App.Scenes.Active!.Root.GetBehavioursInTree<ComboDisplayer>()[0].Object.GetBehavioursInTree<PaintedWord>(),
            word => word.IsActiveAndEnabled);
    }

    /// <summary>
    /// In the first case, A, B and C are in the queue together before it empties. In the second,
    /// the A triple is complete before the first C arrives, so there are never more than two types.
    /// </summary>
    [Theory]
    [InlineData("ABCAABBCC", true)]
    [InlineData("ABAABBCCC", false)]
    public void Emptying_a_queue_that_held_three_types_of_tiles_is_praised(string tiles, bool isPraised)
    {
        // The three extra tiles are never tapped. They keep the level running when the queue is
        // empty.
        LayTiles(tiles + "DDD");
        var words = 0;
        MainGameUIController.Instance!.queueBarVisualController.clearQueueBarAnimation!.OnClearQueueAnimationTriggered += () => words++;
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8);
        Pilot.Wait(1.5f);
        Assert.Equal(isPraised ? 1 : 0, words);
    }

    /// <summary>The last triple of a level empties the queue, but isn't praised for that if tiles don't break.</summary>
    [Fact]
    public void The_last_triple_of_a_level_causes_no_praise_for_an_empty_queue_in_the_next_level()
    {
        Settings.breakingBlocksAnimation = false;
        LayTiles("GHIGGHHII");
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8);
        WaitFor(() => Gameplay.BoardFinished);
        // The next level follows as soon as the board is finished, so praise left over from the
        // last triple would fall into it.
        LayTiles("GIIIGG");
        var words = 0;
        MainGameUIController.Instance!.queueBarVisualController.clearQueueBarAnimation!.OnClearQueueAnimationTriggered += () => words++;
        // Takes G and then the triple of I, so one G remains and the queue is never emptied. Any
        // word counted here would come from the level before.
        TapTiles(0, 1, 2, 3);
        Pilot.Wait(1.5f);
        Assert.Equal(("G", 0), (BarLetters, words));
    }

    [Fact]
    public void Players_without_encouragement_are_praised_once_per_level_for_a_quick_second_triple()
    {
        Pilot.App.Preferences.Set("audio_encouragement", "A");
        LayTiles("AAABBBCCCDDDEEE");
        // Completes two triples without a pause between them, as this praise depends on a quick
        // second one.
        TapTiles(0, 1, 2, 3, 4, 5);
        Pilot.Wait(1);
        Assert.True(Gameplay.coolWordShown);
        Assert.True(IsSaved);
    }
}
