using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.Tests.Board;

public class LeavingTests : BoardTest
{
    private const char Gold = (char)('A' + E_TileType.golden_stone - 1);

    [Fact]
    public void A_level_goes_on_where_a_booster_left_it()
    {
        Lay("ABCABCDDDEEEF", under: "GGG");
        Tap(9, 10, 11, 3, 4);
        Pilot.Wait(3);
        Use(E_BoosterName.undo);
        var (board, queue, time) = (OnBoard, Queue, Gameplay.ElapsedTime);
        Assert.Equal(("A", 3), (queue, time));

        Restart();
        Open();
        Assert.Equal((board, queue, queue, time), (OnBoard, Queue, Bar, Gameplay.ElapsedTime));
        // The undo knows what was taken before the program ended.
        Use(E_BoosterName.undo);
        Pilot.Wait(1);
        Assert.Equal((board.Length + 1, ""), (OnBoard.Length, Queue));
        Tap(3);
        Assert.Equal(queue, Queue);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(10)]
    [InlineData(40)]
    public void Who_leaves_a_level_while_it_comes_back_finds_it_whole(int frames)
    {
        Lay("ABCABCDDDEEE");
        Tap(0, 1, 6);
        Restart();
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => MorvaneBoardManager.Instance is { TileCount: > 0 });
        for (; frames > 0; frames--)
            Pilot.Frame();
        Restart();
        Open();
        Assert.Equal(("ABD", "CABCDDEEE"), (Queue, OnBoard));
    }

    [Fact]
    public void No_tile_goes_into_a_queue_that_has_still_to_come_back()
    {
        Lay(string.Concat(Enumerable.Repeat("ABCDEFGHI", 12)));
        Tap(0, 1, 2, 3, 4, 5);
        Settings.introAnimation = E_TileIntroAnimation.TileRain;
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => Tiles is [_, _, _, _, _, _, { Active: true, IntroAnimRunning: false }, ..]);
        while (!Gameplay.playerIsInGameplay)
            Tap(6);
        Assert.Equal(("ABCDEF", 102), (Queue, OnBoard.Length));
        Tap(6);
        Assert.True(Gameplay.gameFailedQueueIsFull);
    }

    [Fact]
    public void A_level_is_saved_with_each_pick_and_booster_and_when_it_is_left()
    {
        Open();
        MorvaneBoardManager.Instance!.HideBoard(true);
        Assert.False(IsSaved, "Nothing has changed yet");
        Lay("ABCABCDDDEEE");
        Progress.ClearCurrentLevelStatus();
        foreach (var tile in new[] { 0, 1, 3, 2 })
        {
            Tap(tile);
            var saved = Progress.LoadCurrentLevelState()!;
            Assert.Equal((OnBoard.Length, Queue.Length), (saved.tilesAmount, saved.queueTilesOrder.Count));
        }
        Progress.ClearCurrentLevelStatus();
        Use(E_BoosterName.shuffle);
        Assert.True(IsSaved);
        Assert.Equal(0, Inventory.GetBoosterAmount(E_BoosterName.shuffle));
        Progress.ClearCurrentLevelStatus();
        MorvaneBoardManager.Instance!.HideBoard(true);
        Assert.True(IsSaved);
    }

    [Fact]
    public void A_program_that_ends_amid_the_lightning_keeps_all_gold_that_was_paid()
    {
        const int Level = 30, Thunders = 2;
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Level;
        Inventory.SetBoosterAmount(E_BoosterName.thunder, Thunders);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => Gameplay.triggeringThundersAnimation);
        Pilot.Frame();

        Restart();
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Level;
        Open();
        Assert.Equal((3 * Thunders, 0),
            (Tiles.Count(tile => tile is { Type: E_TileType.golden_stone, IsUnderCoverGolden: false }), Inventory.GetBoosterAmount(E_BoosterName.thunder)));
    }

    /// <summary>What a frame saves is saved together, so whoever is killed after any of them has the booster, or what it did.</summary>
    [Theory]
    [InlineData(E_BoosterName.shuffle, "ABCABCABCDEFDEFDEF", "")]
    [InlineData(E_BoosterName.magic_wand, "ABCABCABC", "")]
    [InlineData(E_BoosterName.magic_wand, "AAABBB", "345")]
    [InlineData(E_BoosterName.undo, "ABCABC", "0")]
    public void A_booster_is_paid_in_the_frame_that_saves_its_work(E_BoosterName booster, string tiles, string taps)
    {
        Lay(tiles);
        Tap([.. taps.Select(tap => tap - '0')]);
        Pilot.Wait(1);
        MorvaneBoardManager.Instance!.levelLoader.changesWereMade = taps.Length > 0;
        var level = Progress.LastAvailableLevel;
        Use(booster);
        for (var frame = 0; frame < 60; frame++)
        {
            Assert.Equal((frame, Inventory.GetBoosterAmount(booster) == 0), (frame, IsSaved || Progress.LastAvailableLevel > level));
            Pilot.Frame();
        }
        Assert.Equal(0, Inventory.GetBoosterAmount(booster));
    }

    [Fact]
    public void A_golden_triple_is_paid_with_its_match_though_its_coins_still_fly()
    {
        Lay($"{Gold}{Gold}{Gold}ABC");
        var coins = Inventory.Coins;
        Tap(0, 1);
        Progress.ClearCurrentLevelStatus();
        Tap(2);
        Assert.Equal((coins + 6, true), (Inventory.Coins, IsSaved));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.7f)]
    [InlineData(2)]
    public void Who_leaves_the_last_tiles_to_the_game_has_won_with_all_their_gold(float seconds)
    {
        var (level, coins) = (Progress.LastAvailableLevel, Inventory.Coins);
        Lay($"{Gold}AB{Gold}{Gold}AABB");
        Tap(0, 1);
        Board.AutoComplete();
        Pilot.Wait(seconds);
        Restart();
        Assert.Equal((level + 1, coins + 6, false), (Progress.LastAvailableLevel, Inventory.Coins, IsSaved));
    }

    [Fact]
    public void An_art_triple_fetches_another_one_though_the_game_ends_meanwhile()
    {
        LayArt("AAABBB");
        Tap(0, 1, 2);
        Restart();
        Open();
        Pilot.Wait(2);
        Assert.Equal(("", "BBB"), (Queue, OnBoard));
    }

    /// <summary>The game has started offline, or another tileset was chosen at home.</summary>
    [Fact]
    public void A_level_whose_art_has_no_picture_goes_on_without_art()
    {
        const char Common = (char)('A' + MorvaneTile.InsteadOfArt - 1);
        LayArt($"{Common}AAA{Common}{Common}");
        Tap(0, 1, 3);
        Restart();
        Open();
        Pilot.Wait(2);
        Assert.Equal(("", $"{Common}AAA{Common}{Common}"), (Queue, OnBoard));
    }

    /// <summary>Three art tiles come first.</summary>
    private void LayArt(string tiles)
    {
        using var picture = SKImage.Create(new SKImageInfo(1, 1));
        AIArtTiles.GetAIArtSpriteSuccess(Sprite.Of("art", picture));
        Lay(new string((char)('A' + E_TileType.ai_art - 1), 3) + tiles);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(3)]
    public void A_second_chance_that_was_paid_is_given_though_the_game_ends_meanwhile_and_once_more(float seconds)
    {
        Lay("ABCDEFGABCDEFGABCDEFG");
        Tap(0, 1, 2, 3, 4, 5, 6);
        Pilot.Wait(1);
        // A level against the clock is saved when it begins, too.
        Gameplay.currentLevel.remainingSeconds = 90;
        Board.GiveSecondChance("coins");
        Pilot.Wait(seconds);
        for (var start = 0; start < 2; start++)
        {
            Restart();
            Open();
        }
        Pilot.Wait(3);
        Assert.Equal((2, 19, true, false), (Queue.Length, OnBoard.Length, Gameplay.reviveUsed, MorvaneBoardManager.TilesRest));
    }

    [Fact]
    public void A_shuffle_that_comes_with_the_last_tiles_leaves_them_free()
    {
        Lay("ABCABCABC", wait: 0);
        Use(E_BoosterName.shuffle);
        Pilot.Wait(1);
        Tap(0, 8);
        Assert.Equal(2, Queue.Length);
    }

    [Theory]
    [InlineData("close")]
    [InlineData("minimise")]
    public void A_window_that_goes_keeps_the_level_and_books_a_win_that_nobody_has_seen_yet(string how)
    {
        Lay("ABCABCDDD");
        Tap(0, 4);
        Progress.ClearCurrentLevelStatus();
        Pilot.Frame();
        Pilot.Do(how);
        // Minimised it may be killed, and is on disk already.
        Assert.Equal(how == "minimise", File.Exists($"{Pilot.App.Storage.Home}/files/{PlayerProgressSO.CURRENT_LEVEL_STATUS}"));
        Restart();
        Open();
        Assert.Equal(("AB", "BCACDDD"), (Queue, OnBoard));

        var (level, games) = (Progress.LastAvailableLevel, Profile.selfPlayerProfileData.gamesPlayed);
        Lay("AAA");
        Tap(0, 1, 2);
        Pilot.Do(how);
        Restart();
        Assert.Equal((level + 1, games + 1, false), (Progress.LastAvailableLevel, Profile.selfPlayerProfileData.gamesPlayed, IsSaved));
    }

    [Fact]
    public void Who_minimises_the_window_over_the_last_triple_comes_back_to_the_result()
    {
        var (level, games) = (Progress.LastAvailableLevel, Profile.selfPlayerProfileData.gamesPlayed);
        Lay("AAA");
        Tap(0, 1, 2);
        Pilot.Do("minimise", "wait 1", "restore");
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        Assert.Equal((level + 1, games + 1), (Progress.LastAvailableLevel, Profile.selfPlayerProfileData.gamesPlayed));
    }

    [Fact]
    public void A_lost_level_is_not_kept_from_the_moment_of_the_loss()
    {
        Lay("ABCDEFGA");
        Tap(0, 1, 2, 3, 4, 5);
        Assert.True(IsSaved);
        Tap(6);
        Assert.False(IsSaved);
        MorvaneBoardManager.Instance!.HideBoard(true);
        Assert.False(IsSaved);
    }

    [Fact]
    public void The_wand_waits_until_the_bar_is_still()
    {
        Lay("ABCABCABC");
        Tap(0);
        Use(E_BoosterName.magic_wand);
        Assert.Equal("A", Queue);
        Pilot.Wait(2);
        Assert.Equal(("", 6), (Queue, OnBoard.Length));
    }

    [Fact]
    public void A_wand_that_an_ad_has_paid_works_also_after_a_kill()
    {
        Lay("ABCABCABC");
        Tap(0);
        GameFunctionButtonManager.Press(E_BoosterName.magic_wand, E_BoosterOrigin.ad, 0);
        Pilot.Frame();
        Assert.Equal("A", Queue);
        // What stands in the file now is what a killed game would find.
        var saved = SaveLoadManager.LoadFile(PlayerProgressSO.CURRENT_LEVEL_STATUS, "");
        Pilot.Wait(2);
        SaveLoadManager.SaveFile(saved, PlayerProgressSO.CURRENT_LEVEL_STATUS, "");
        Open();
        Pilot.Wait(2);
        Assert.Equal(("", 6), (Queue, OnBoard.Length));
        Pilot.Wait(2);
        Assert.Equal(6, OnBoard.Length);
    }

    [Fact]
    public void Two_undos_while_a_tile_flies_are_one()
    {
        Lay("ABCABC");
        Inventory.SetBoosterAmount(E_BoosterName.undo, 2);
        Tap(0, 1, 2);
        GameFunctionButtonManager.Press(E_BoosterName.undo, E_BoosterOrigin.inventory, 0);
        GameFunctionButtonManager.Press(E_BoosterName.undo, E_BoosterOrigin.inventory, 0);
        Pilot.Wait(2);
        Assert.Equal(("AB", "AB", "CABC", 1), (Queue, Bar, OnBoard, Inventory.GetBoosterAmount(E_BoosterName.undo)));
    }

    [Theory]
    [InlineData("ABCABCABC", "", "", 6)]
    [InlineData("ABCABCABC", "01", "B", 5)]
    [InlineData("ABCABCABC", "034", "B", 5)]
    public void The_wand_completes_a_triple(string tiles, string taps, string queue, int left)
    {
        Lay(tiles);
        Tap([.. taps.Select(tap => tap - '0')]);
        Pilot.Wait(1);
        Use(E_BoosterName.magic_wand);
        Pilot.Wait(2);
        Assert.Equal((queue, queue), (Queue, Bar));
        Assert.Equal(left, OnBoard.Length);
    }
}
