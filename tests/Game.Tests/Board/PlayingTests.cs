using Morvane.Rules;

namespace Morvane.Game.Tests.Board;

public class PlayingTests : BoardTest
{
    [Theory]
    [InlineData("ABAC", "012", "AAB", "AAB")]
    [InlineData("ABBA", "0123", "AABB", "AABB")]
    [InlineData("ABAAC", "0123", "B", "B")]
    [InlineData("ABCABCABC", "01234567", "CC", "CC")]
    [InlineData("ABCDEAAG", "0123456", "BCDE", "BCDE")]
    public void Tiles_stand_behind_their_own_kind_and_leave_by_three(string tiles, string taps, string queue, string bar)
    {
        Lay(tiles);
        Tap([.. taps.Select(tap => tap - '0')]);
        Assert.Equal(queue, Queue);
        Pilot.Wait(2);
        Assert.Equal(bar, Bar);
    }

    [Fact]
    public void Ten_taps_in_a_second_are_all_taken_in_order()
    {
        Lay("ABABABCDCDCDE");
        List<int> taken = [];
        MorvaneTile.TileSelected.Add(tile => taken.Add(tile.Number));
        Tap(0, 1, 2, 3, 4, 5, 6, 7, 8, 9);
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 7, 8, 9], taken);
        Assert.Equal("CCDD", Queue);
        Pilot.Wait(2);
        Assert.Equal("CCDD", Bar);
    }

    /// <summary>The rules clear a triple with the pick, the bar a little later: what comes meanwhile must not part them.</summary>
    [Fact]
    public void Queue_and_bar_keep_the_same_order()
    {
        Lay("AAABAC");
        Tap(0, 1, 3, 2, 4);
        Assert.Equal("AB", Queue);
        Pilot.Wait(2);
        Assert.Equal("AB", Bar);
    }

    [Theory]
    [InlineData("ABCDEFGA", true)]
    [InlineData("AABBCCDA", true)]
    [InlineData("ABCDEAAB", false)]
    public void The_seventh_tile_loses_unless_it_completes_a_triple(string tiles, bool lost)
    {
        Lay(tiles);
        Tap(0, 1, 2, 3, 4, 5, 6);
        Assert.Equal(lost, Gameplay.gameFailedQueueIsFull);
        Assert.Equal(lost ? 7 : 4, Gameplay.tilesCachedQueue.Count);
        Tap(7);
        Assert.Equal(lost ? "A" : "", OnBoard);
    }

    [Fact]
    public void A_won_level_is_booked_once()
    {
        Lay("ABABAB");
        Tap(0, 1, 2, 3, 4, 5);
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        Pilot.Wait(3);
        Assert.Equal(2, Progress.LastAvailableLevel);
        Assert.Equal(1, Profile.selfPlayerProfileData.levelsCompleted);
        Assert.True(Progress.Find(1)!.completed);
        Assert.False(IsSaved);
    }

    [Fact]
    public void The_clock_begins_with_the_first_triple_and_rests_in_a_pause()
    {
        Lay("AABCAD");
        Tap(0, 1);
        Pilot.Wait(3);
        Assert.Equal(0, Gameplay.ElapsedTime);
        Tap(4);
        Pilot.Wait(3);
        Assert.Equal(3, Gameplay.ElapsedTime);

        Pilot.App.Scenes.Lasting.Add("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.settings);
        MorvaneBoardManager.Instance!.AppPaused();
        MorvaneBoardManager.Instance.AppResumed();
        Pilot.Wait(3);
        Assert.Equal(3, Gameplay.ElapsedTime);
        Tap(2);
        Assert.Equal("", Queue);
        Places.Leave();
        Pilot.Wait(2.1f);
        Assert.Equal(5, Gameplay.ElapsedTime);
        Pilot.App.SetUnattended(true);
        Pilot.Wait(3);
        Pilot.App.SetUnattended(false);
        Pilot.Wait(1.1f);
        Assert.Equal(6, Gameplay.ElapsedTime);
    }

    [Fact]
    public void What_lies_under_a_tile_is_free_when_that_is_taken_but_not_taken_by_a_double_click()
    {
        Lay("AB", under: "CCC");
        Assert.False(Tiles[0].IsUncovered);
        Tap(3);
        Assert.True(Tiles[0].IsUncovered);
        Tap(0);
        Assert.Equal("A", Queue);
        Pilot.Wait(0.15f);
        Tap(0, 2);
        Assert.Equal("ACC", Queue);
    }

    private sealed class Tilesets : ScreenBase
    {
        protected override void Build(UIRect page) { }
    }

    [Fact]
    public void Art_that_becomes_common_joins_its_new_kind()
    {
        Lay("AXYAZ");
        foreach (var art in (int[])[1, 2])
            Tiles[art].ChangeTypeToAIArt();
        Tap(0, 4, 1, 2);
        Pilot.Wait(1);
        var screens = Pilot.App.Scenes.Lasting.Add("Screens").Add<ScreensManager>();
        screens.Add(E_ScreenName.EditTilesets, E_ScreenType.AboveUI, new Tilesets());
        screens.ShowScreen(E_ScreenName.EditTilesets);
        Settings.selectedTileset = E_TilesetName.candy;
        screens.CloseCurrentScreen();
        Pilot.Wait(2);
        Assert.Equal(("Z", "Z", "A"), (Queue, Bar, OnBoard));
    }

    [Fact]
    public void The_end_can_be_left_to_the_game()
    {
        (Progress.LastAvailableLevel, Progress.CurrentlyPlayingLevel) = (5, 5);
        Settings.autoComplete = true;
        var offered = 0;
        Lay("AABABBDDCCCD");
        MorvaneBoardManager.ShowAutoCompleteButton.Add(() => offered++);
        Tap(0, 2, 1, 3, 6);
        Assert.Equal(5, offered);
        // Who changes his mind has the boosters back at once, and the button again.
        Pilot.Wait(1.5f);
        Settings.ToggleAutoComplete();
        Pilot.Do("wait 1", "wait for undo 0");
        Assert.Null(Pilot.Sight.Find("AutoComplete"));
        Settings.ToggleAutoComplete();
        Pilot.Do("wait 1.5", "wait for AutoComplete 0");
        MorvaneBoardManager.Instance!.AutoComplete();
        MorvaneBoardManager.Instance.AutoComplete();
        // The level is booked: whoever looks away and back doesn't start its clock again.
        Pilot.App.SetBackground(true);
        Pilot.App.SetBackground(false);
        var seconds = Gameplay.ElapsedTime;
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        Assert.Equal((6, seconds), (Progress.LastAvailableLevel, Gameplay.ElapsedTime));
    }

    [Theory]
    [InlineData("AAB", "ABBCCC", "BBBAAACCC")]
    [InlineData("", "CABCABCAB", "CCCAAABBB")]
    [InlineData("AB", "BAABCCC", "BBBAAACCC")]
    public void The_queue_goes_first_from_its_end(string queue, string board, string order) => Assert.Equal(order,
        string.Concat(MorvaneBoardManager.GetTilesOrderedToAnimate([.. queue.Select(Kind)], [.. board.Select(Kind)]).Select(tile => tile.Letter)));

    private static Lettered Kind(char letter) => new(letter);

    private sealed record Lettered(char Letter) : ITile
    {
        public E_TileType Type => (E_TileType)Letter;
        public int SequenceIndex => 0;
        public bool IsUncovered => true;
    }

    [Fact]
    public void A_shuffle_while_tiles_still_arrive_leaves_all_of_them_in_play()
    {
        Lay("ABABAB");
        Tiles.ForEach(tile => tile.IntroAnimation(0.5f));
        Pilot.Wait(0.1f);
        Use(E_BoosterName.shuffle);
        Pilot.Wait(3);
        Tap(0, 1, 2, 3, 4, 5);
        Assert.Equal("", OnBoard);
    }
}
