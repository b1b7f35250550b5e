/*
 * Tests play on small boards written as strings, where equal letters are tiles of the same type,
 * so it is known beforehand which tap completes a triple. LayTiles puts the tiles down and
 * TapTiles takes them by index. The outcome is read from the logical queue, which changes with the
 * tap, and from the queue bar, which catches up when its animations have run; that is why many
 * tests wait between the two checks. Settings, Progress and Gameplay are static, so tests that
 * depend on a setting or a level number set it before the step that uses it.
 */
using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

public class PlayingTests : BoardTest
{
    /// <summary>
    /// In the third case A, B, A, A are taken: the third A completes a triple and only B stays. In
    /// the last case the seventh tile is the third A, so the full queue shrinks to BCDE instead of
    /// losing the level.
    /// </summary>
    [Theory]
    [InlineData("ABAC", "012", "AAB", "AAB")]
    [InlineData("ABBA", "0123", "AABB", "AABB")]
    [InlineData("ABAAC", "0123", "B", "B")]
    [InlineData("ABCABCABC", "01234567", "CC", "CC")]
    [InlineData("ABCDEAAG", "0123456", "BCDE", "BCDE")]
    public void Queued_tiles_are_grouped_by_type_and_cleared_as_triples(string tiles, string taps, string queue, string bar)
    {
        LayTiles(tiles);
        // Subtracting '0' turns a digit into its index, so a case can only tap the tiles 0 to 9.
        TapTiles([.. taps.Select(tap => tap - '0')]);
        Assert.Equal(queue, QueueLetters);
        Pilot.Wait(2);
        Assert.Equal(bar, BarLetters);
    }

    [Fact]
    public void Ten_taps_in_a_second_are_all_handled_in_order()
    {
        // The fifth tap completes the As and the sixth the Bs, so the last four leave CCDD. Three
        // tiles stay on the board, which keeps the level from being won.
        LayTiles("ABABABCDCDCDE");
        List<int> pickedIndices = [];
        MorvaneTile.TileSelected.Add(tile => pickedIndices.Add(tile.IndexOnBoard));
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8, 9);
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 7, 8, 9], pickedIndices);
        Assert.Equal("CCDD", QueueLetters);
        Pilot.Wait(2);
        Assert.Equal("CCDD", BarLetters);
    }

    /// <summary>
    /// A triple is removed from the logical queue at once, but from the bar a little later. Tiles that are taken in between must have the same order in
    /// both.
    /// </summary>
    [Fact]
    public void The_logical_queue_and_the_queue_bar_keep_the_same_order()
    {
        LayTiles("AAABAC");
        // Tap 2 completes the first three As, and tile 4 follows while they are still in the bar.
        // The new A must stand before B in both places, although B was taken earlier.
        TapTiles(0, 1, 3, 2, 4);
        Assert.Equal("AB", QueueLetters);
        Pilot.Wait(2);
        Assert.Equal("AB", BarLetters);
    }

    /// <summary>
    /// AABBCCD fills all seven slots without a triple and loses. In ABCDEAAB the seventh tile is
    /// the third A, so BCDE remains and the level goes on.
    /// </summary>
    [Theory]
    [InlineData("ABCDEFGA", true)]
    [InlineData("AABBCCDA", true)]
    [InlineData("ABCDEAAB", false)]
    public void The_seventh_queued_tile_loses_the_level_unless_it_completes_a_triple(string tiles, bool isLost)
    {
        LayTiles(tiles);
        TapTiles(0, 1, 2, 3, 4, 5, 6);
        Assert.Equal(isLost, Gameplay.gameFailedQueueIsFull);
        Assert.Equal(isLost ? 7 : 4, Gameplay.tilesCachedQueue.Count);
        // After a loss the eighth tap must be ignored, so its A stays on the board. Otherwise it
        // takes the last tile.
        TapTiles(7);
        Assert.Equal(isLost ? "A" : "", BoardLetters);
    }

    /// <summary>The last triple begins to vanish while the one before it is still vanishing, or while the last tiles move to the free slots.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(0.1f)]
    public void The_last_triple_bursts_in_the_first_slot_even_right_after_another_triple(float secondsBetweenTriples)
    {
        Settings.breakingBlocksAnimation = false;
        LayTiles("GGGHHH");
        // Two tiles of each type wait in the bar, so that tile 2 and then tile 5 each complete a
        // triple at a chosen moment.
        TapTiles(0, 1, 3, 4);
        Pilot.Wait(1);
        var lastTriple = Tiles[3..].Select(tile => tile.animableTile.spritesGroupTransform).ToList();
        // Tile 0 has come to rest in the bar after the one-second wait, so its position is that of
        // the first slot. Reading it earlier would catch the tile on its way.
        var firstSlot = Tiles[0].Object.Position;
        TapTiles(2);
        Pilot.Wait(secondsBetweenTriples);
        TapTiles(5);
        // Vanishing shows as shrinking here, so half size marks a moment when the triple has
        // gathered but can still be measured.
        WaitFor(() => lastTriple.TrueForAll(static sprites => sprites.LocalScale.X < 0.5f));
        Assert.All(lastTriple, sprites => Assert.Equal(0, Vector2.Distance(firstSlot, sprites.Position), 0.01f));
    }

    /// <summary>Three quick picks complete three triples, so the last triple has to wait beside the last slot.</summary>
    [Fact]
    public void The_last_triple_does_not_leave_the_queue_bar()
    {
        Settings.breakingBlocksAnimation = false;
        LayTiles("GGGHHHIII");
        // GG, HH and II fill six slots; the three taps after the pause then complete all the
        // triples in a row.
        TapTiles(0, 1, 3, 4, 6, 7);
        Pilot.Wait(1);
        TapTiles(2, 5, 8);
        // Wait until the last tile has reached the bar.
        Pilot.Wait(0.6f);
        var lastTile = Tiles[8].animableTile.spritesGroupTransform;
        var bar = MainGameUIController.Instance!.queueBarVisualController.Rect;
        // The assertion sits inside the condition, so the position is checked at every poll until
        // the tile has shrunk to half size, not just at the end.
        WaitFor(() =>
        {
            Assert.True(lastTile.Position.X < bar.WorldBounds.Max.X);
            return lastTile.LocalScale.X < 0.5f;
        });
    }

    [Fact]
    public void A_won_level_is_recorded_once()
    {
        LayTiles("ABABAB");
        TapTiles(0, 1, 2, 3, 4, 5);
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        // The extra seconds give a second recording time to happen. It would raise the count of
        // completed levels above 1.
        Pilot.Wait(3);
        Assert.Equal(2, Progress.LastAvailableLevel);
        Assert.Equal(1, Profile.selfPlayerProfileData.levelsCompleted);
        Assert.True(Progress.FindLevelStatus(1)!.completed);
        Assert.False(IsSaved);
    }

    [Fact]
    public void The_log_names_the_level_that_was_won()
    {
        LayTiles("GGG");
        TapTiles(0, 1, 2);
        // The word boundary keeps a level such as 10 or 12 from passing as level 1.
        Assert.Matches(@"Level Finished 1\b", TestGame.ReadLog(Pilot.App.Storage.Home + "/logs/morvane.log"));
    }

    [Fact]
    public void The_clock_starts_with_the_first_triple_and_stops_while_the_level_is_paused()
    {
        LayTiles("AABCAD");
        TapTiles(0, 1);
        Pilot.Wait(3);
        Assert.Equal(0, Gameplay.ElapsedTime);
        // Tile 4 is the third A. The three seconds before it do not count, the three after it do.
        TapTiles(4);
        Pilot.Wait(3);
        Assert.Equal(3, Gameplay.ElapsedTime);

        Pilot.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.settings);
        // Going to the background and back while the settings are open must not restart the clock,
        // which stays at 3.
        MorvaneBoardManager.Instance!.OnAppPaused();
        MorvaneBoardManager.Instance.OnAppResumed();
        Pilot.Wait(3);
        Assert.Equal(3, Gameplay.ElapsedTime);
        // The board lies under the settings, so this tap must not take the B.
        TapTiles(2);
        Assert.Equal("", QueueLetters);
        Places.Leave();
        // The tenth of a second is a margin: 3 and 2.1 seconds show as 5. The 3 unattended seconds
        // below add nothing, and another 1.1 seconds give 6.
        Pilot.Wait(2.1f);
        Assert.Equal(5, Gameplay.ElapsedTime);
        Pilot.App.SetUnattended(true);
        Pilot.Wait(3);
        Pilot.App.SetUnattended(false);
        Pilot.Wait(1.1f);
        Assert.Equal(6, Gameplay.ElapsedTime);
    }

    [Fact]
    public void An_uncovered_tile_is_free_at_once_but_a_double_click_does_not_take_it()
    {
        // Lower tiles come first in the index: the Cs are 0 to 2, A is 3 and B is 4.
        LayTiles("AB", lowerTiles: "CCC");
        Assert.False(Tiles[0].IsUncovered);
        TapTiles(3);
        Assert.True(Tiles[0].IsUncovered);
        // This tap comes right after the one that uncovered the tile, like the second half of a
        // double click, and must be ignored. After 0.15 seconds the same tile can be taken.
        TapTiles(0);
        Assert.Equal("A", QueueLetters);
        Pilot.Wait(0.15f);
        TapTiles(0, 2);
        Assert.Equal("ACC", QueueLetters);
    }

    [Fact]
    public void Lightning_shows_a_golden_tile_even_if_it_had_a_question_mark()
    {
        Pilot.App.Preferences.Set("question_mark_tiles", "B");
        // Letters count types from A as 1, so this expression gives the letter whose type is
        // golden_stone.
        LayTiles($"{(char)('A' + E_TileType.golden_stone - 1)}BC");
        var tile = Tiles[0];
        tile.IsQuestionMarkTile = true;
        tile.Initialize(p_isUndercoverGolden: true);
        tile.TurnTileSpriteToGolden();
        // The golden sprite has to be shown and the icon on top of it switched off.
        Assert.Equal(("golden_stone", false), (tile.tileSprite.Sprite?.Name, tile.iconSprite.Enabled));
    }

    /// <summary>
    /// An empty screen is enough, since the test only has to open and close something under the
    /// name EditTilesets.
    /// </summary>
    private sealed class Tilesets : ScreenBase
    {
        protected override void Build(UIRect page) { }
    }

    [Fact]
    public void Queued_art_tiles_that_become_common_ones_are_matched_with_their_new_type()
    {
        LayTiles("AXYAZ");
        foreach (var art in (int[])[1, 2])
            Tiles[art].ChangeTypeToAIArt();
        // The queue holds A, Z and two art tiles, and one A stays on the board. Once the art tiles
        // become common ones, both match the queued A; that triple goes and Z is left.
        TapTiles(0, 4, 1, 2);
        Pilot.Wait(1);
        var screens = Pilot.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>();
        screens.Add(E_ScreenName.EditTilesets, E_ScreenType.AboveUI, new Tilesets());
        screens.ShowScreen(E_ScreenName.EditTilesets);
        // The tileset changes while its screen is open, and the result is checked after the screen
        // has closed, in the order a player would do it.
        Settings.selectedTileset = E_TilesetName.candy;
        screens.CloseCurrentScreen();
        Pilot.Wait(2);
        Assert.Equal(("Z", "Z", "A"), (QueueLetters, BarLetters, BoardLetters));
    }

    [Fact]
    public void Auto_complete_is_offered_at_the_end_of_a_level_and_wins_it_once()
    {
        Progress.LastAvailableLevel = 5;
        // Playing the newest available level makes a win visible: LastAvailableLevel goes from 5
        // to 6, and a win counted twice could raise it further.
        Progress.CurrentlyPlayingLevel = 5;
        Settings.autoComplete = true;
        var offerCount = 0;
        LayTiles("AABABBDDCCCD");
        MorvaneBoardManager.ShowAutoCompleteButton.Add(() => offerCount++);
        TapTiles(0, 2, 1, 3, 6);
        // The handler was added after the tiles were laid, and the count has to match the five
        // taps.
        Assert.Equal(5, offerCount);
        // Switching the setting off and on brings back the boosters, and then the button.
        Pilot.Wait(1.5f);
        Settings.ToggleAutoComplete();
        Pilot.Execute("wait 1", "wait for undo 0");
        Assert.Null(Pilot.Screen.Find("AutoComplete"));
        Settings.ToggleAutoComplete();
        Pilot.Execute("wait 1.5", "wait for AutoComplete 0");
        Settings.ToggleAutoComplete();
        // The setting comes back after only 0.2 seconds, much sooner than in the round above, and
        // the button must still be there in the end.
        Pilot.Wait(0.2f);
        Settings.ToggleAutoComplete();
        Pilot.Execute("wait 1.5", "wait for AutoComplete 0");
        // The button is also there when the level is resumed.
        OpenLevel();
        Pilot.Execute("wait 3", "wait for AutoComplete 0");
        Assert.Null(Pilot.Screen.Find("undo"));
        MorvaneBoardManager.Instance!.AutoComplete();
        // The second call must change nothing, as the first has already begun to finish the level.
        MorvaneBoardManager.Instance.AutoComplete();
        // The win is recorded, so a return from the background must not start the clock again.
        Pilot.App.SetBackground(true);
        Pilot.App.SetBackground(false);
        // The time is read after the return from the background and compared once the result is
        // shown, so a clock that runs on would differ.
        var seconds = Gameplay.ElapsedTime;
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        Assert.Equal((6, seconds), (Progress.LastAvailableLevel, Gameplay.ElapsedTime));
    }

    [Fact]
    public void Auto_complete_is_offered_again_after_a_second_chance()
    {
        Progress.LastAvailableLevel = 5;
        Progress.CurrentlyPlayingLevel = 5;
        Settings.autoComplete = true;
        LayTiles("GGHHIIJGHIJJ");
        // GGHHIIJ fills the seven slots without a triple, so the level is lost before the second
        // chance is given.
        TapTiles(0, 1, 2, 3, 4, 5, 6);
        Pilot.Wait(2);
        Board.GiveSecondChance("coins");
        Pilot.Execute("wait 4", "wait for AutoComplete 0");
        Assert.Null(Pilot.Screen.Find("undo"));
    }

    [Fact]
    public void Auto_complete_leaves_no_tiles_behind_if_a_triple_has_just_been_completed()
    {
        Progress.LastAvailableLevel = 5;
        Progress.CurrentlyPlayingLevel = 5;
        LayTiles("AAABBBCCC");
        TapTiles(0, 1, 2, 3);
        // Auto-complete has to start while the As are still leaving the bar and a B is already
        // queued; without this wait the overlap might not occur.
        WaitFor(() => MainGameUIController.Instance!.queueBarVisualController.IsMatchAnimationPlaying);
        Board.AutoComplete();
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        Pilot.Wait(0.5f);
        Assert.DoesNotContain(Tiles, tile => tile.Object.Active);
    }

    /// <summary>
    /// In the first case the queue ends with B, so its triple is filled up from the board first,
    /// then that of A, and C comes last. With an empty queue the types follow their first
    /// appearance on the board: C, A, B.
    /// </summary>
    [Theory]
    [InlineData("AAB", "ABBCCC", "BBBAAACCC")]
    [InlineData("", "CABCABCAB", "CCCAAABBB")]
    [InlineData("AB", "BAABCCC", "BBBAAACCC")]
    public void Auto_complete_clears_the_queue_first_starting_from_its_end(string queue, string board, string order) => Assert.Equal(order,
        string.Concat(MorvaneBoardManager.GetTilesOrderedToAnimate([.. queue.Select(Tile)], [.. board.Select(Tile)]).Select(tile => tile.Letter)));

    private static LetterTile Tile(char letter) => new(letter);

    /// <summary>
    /// All tiles are uncovered and share one sequence index, so only type and position can decide
    /// the order. The type is merely the character's code, which is enough to compare tiles.
    /// </summary>
    private sealed record LetterTile(char Letter) : ITile
    {
        public E_TileType Type => (E_TileType)Letter;
        public int SequenceIndex => 0;
        public bool IsUncovered => true;
    }

    [Theory]
    [InlineData(E_TileIntroAnimation.TileFade)]
    [InlineData(E_TileIntroAnimation.TileRain)]
    public void The_last_tiles_of_a_board_are_heard_when_they_land(E_TileIntroAnimation animation)
    {
        Settings.introAnimation = animation;
        // Without the usual wait the test sees the tiles while they are still landing.
        LayTiles("AAABBBCCC", lowerTiles: "DDDEEEFFF", waitSeconds: 0);
        WaitFor(static () => Tiles.TrueForAll(static tile => tile.HasLanded));
        var sound = AudioManager.Instance!.sfxList.Find(static entry => entry.clipType == E_AudioClipType.sfx_starting_tiles_sound_alt2)!;
        // In the file, the last tiles land after 1.04 seconds.
        Assert.InRange(sound.source.PositionSeconds, 1, 1.1);
    }

    [Fact]
    public void All_tiles_can_be_taken_after_a_shuffle_during_their_intro()
    {
        LayTiles("ABABAB");
        // The intro is started anew and the shuffle cuts into it after 0.1 seconds. A tile left
        // unable to react would stay on the board after the six taps.
        Tiles.ForEach(tile => tile.IntroAnimation(0.5f));
        Pilot.Wait(0.1f);
        UseBooster(E_BoosterName.shuffle);
        Pilot.Wait(3);
        TapTiles(0, 1, 2, 3, 4, 5);
        Assert.Equal("", BoardLetters);
    }

    [Fact]
    public void Sparks_burst_out_of_the_centre_of_the_remaining_tiles_when_they_are_shuffled()
    {
        LayTiles("ABABAB");
        UseBooster(E_BoosterName.shuffle);
        Pilot.Wait(0.3f);
        var sparks = MainGameUIController.Instance!.boosterButtons.Object.Find("Sparkles")!;
        // The midpoint between the first and the last tile is the centre of the whole board.
        var centre = (Tiles[0].Object.Position + Tiles[^1].Object.Position) / 2;
        Assert.True(Vector2.Distance(centre, sparks.Position) < 0.01f, $"{sparks.Position} is not {centre}");
    }

    [Fact]
    public void Every_selected_tile_sparkles_at_full_size_even_after_the_first_triples()
    {
        LayTiles("GGGHHH");
        TapTiles(0, 1, 2);
        // The pause lets the first three effects return to the pool. The check below expects
        // exactly three in use, all at scale 1, so a leftover or a reused one of another size
        // would fail it.
        Pilot.Wait(3);
        TapTiles(3, 4, 5);
        var effects = ParticleSystemsManager.Instance!.selectedParticlesPool.UsedObjects;
        Assert.Equal([1, 1, 1], effects.Select(effect => effect.Object.LocalScale.X));
    }
}
