using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.Tests.Board;

public class SavedLevelTests : BoardTest
{
    private const char Gold = (char)('A' + E_TileType.golden_stone - 1);

    [Fact]
    public void A_resumed_level_has_the_same_board_queue_time_and_undo_history()
    {
        LayTiles("ABCABCDDDEEEF", lowerTiles: "GGG");
        TapTiles(9, 10, 11, 3, 4);
        Pilot.Wait(3);
        UseBooster(E_BoosterName.undo);
        var board = BoardLetters;
        var queue = QueueLetters;
        var time = Gameplay.ElapsedTime;
        Assert.Equal(("A", 3), (queue, time));

        Restart();
        OpenLevel();
        Assert.Equal((board, queue, queue, time), (BoardLetters, QueueLetters, BarLetters, Gameplay.ElapsedTime));
        // Tiles that were taken before the restart can be undone, too.
        UseBooster(E_BoosterName.undo);
        Pilot.Wait(1);
        Assert.Equal((board.Length + 1, ""), (BoardLetters.Length, QueueLetters));
        TapTiles(3);
        Assert.Equal(queue, QueueLetters);
    }

    [Theory]
    [InlineData(2)]
    [InlineData(10)]
    [InlineData(40)]
    public void No_tiles_are_lost_if_the_game_restarts_while_it_resumes_a_level(int frames)
    {
        LayTiles("ABCABCDDDEEE");
        TapTiles(0, 1, 6);
        Restart();
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => MorvaneBoardManager.Instance is { TileCount: > 0 });
        for (; frames > 0; frames--)
            Pilot.RunFrame();
        Restart();
        OpenLevel();
        Assert.Equal(("ABD", "CABCDDEEE"), (QueueLetters, BoardLetters));
    }

    [Fact]
    public void No_tile_can_be_taken_before_the_queue_of_a_resumed_level_is_restored()
    {
        LayTiles(string.Concat(Enumerable.Repeat("ABCDEFGHI", 12)));
        TapTiles(0, 1, 2, 3, 4, 5);
        Settings.introAnimation = E_TileIntroAnimation.TileRain;
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => Tiles is [_, _, _, _, _, _, { Active: true, IntroAnimRunning: false }, ..]);
        while (!Gameplay.playerIsInGameplay)
            TapTiles(6);
        Assert.Equal(("ABCDEF", 102), (QueueLetters, BoardLetters.Length));
        TapTiles(6);
        Assert.True(Gameplay.gameFailedQueueIsFull);
    }

    [Fact]
    public void A_level_is_saved_after_each_pick_and_booster_and_when_the_player_leaves()
    {
        OpenLevel();
        MorvaneBoardManager.Instance!.HideBoard(true);
        Assert.False(IsSaved, "Nothing has changed yet");
        LayTiles("ABCABCDDDEEE");
        Progress.ClearCurrentLevelStatus();
        foreach (var tile in new[] { 0, 1, 3, 2 })
        {
            TapTiles(tile);
            var saved = Progress.LoadCurrentLevelState()!;
            Assert.Equal((BoardLetters.Length, QueueLetters.Length), (saved.tilesAmount, saved.queueTilesOrder.Count));
        }
        Progress.ClearCurrentLevelStatus();
        UseBooster(E_BoosterName.shuffle);
        Assert.True(IsSaved);
        Assert.Equal(0, Inventory.GetBoosterAmount(E_BoosterName.shuffle));
        Progress.ClearCurrentLevelStatus();
        MorvaneBoardManager.Instance!.HideBoard(true);
        Assert.True(IsSaved);
    }

    [Fact]
    public void All_golden_tiles_are_kept_if_the_game_is_killed_while_lightning_strikes()
    {
        const int Level = 30, Thunders = 2;
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Level;
        Inventory.SetBoosterAmount(E_BoosterName.thunder, Thunders);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Pilot.App.Scenes.Load(SceneNames.Level);
        WaitFor(() => Gameplay.triggeringThundersAnimation);
        Pilot.RunFrame();

        Restart();
        Progress.LastAvailableLevel = Progress.CurrentlyPlayingLevel = Level;
        OpenLevel();
        Assert.Equal((3 * Thunders, 0),
            (Tiles.Count(tile => tile is { Type: E_TileType.golden_stone, IsUnderCoverGolden: false }), Inventory.GetBoosterAmount(E_BoosterName.thunder)));
    }

    /// <summary>Each frame saves its changes together. If the game is killed, the player still has either the booster or its effect.</summary>
    [Theory]
    [InlineData(E_BoosterName.shuffle, "ABCABCABCDEFDEFDEF", "")]
    [InlineData(E_BoosterName.magic_wand, "ABCABCABC", "")]
    [InlineData(E_BoosterName.magic_wand, "AAABBB", "345")]
    [InlineData(E_BoosterName.undo, "ABCABC", "0")]
    public void A_booster_is_paid_for_in_the_same_frame_that_saves_its_effect(E_BoosterName booster, string tiles, string taps)
    {
        LayTiles(tiles);
        TapTiles([.. taps.Select(tap => tap - '0')]);
        Pilot.Wait(1);
        MorvaneBoardManager.Instance!.levelLoader.changesWereMade = taps.Length > 0;
        var level = Progress.LastAvailableLevel;
        UseBooster(booster);
        for (var frame = 0; frame < 60; frame++)
        {
            Assert.Equal((frame, Inventory.GetBoosterAmount(booster) == 0), (frame, IsSaved || Progress.LastAvailableLevel > level));
            Pilot.RunFrame();
        }
        Assert.Equal(0, Inventory.GetBoosterAmount(booster));
    }

    [Fact]
    public void Coins_of_a_golden_triple_are_credited_and_saved_while_they_are_still_flying()
    {
        LayTiles($"{Gold}{Gold}{Gold}ABC");
        var coins = Inventory.Coins;
        TapTiles(0, 1);
        Progress.ClearCurrentLevelStatus();
        TapTiles(2);
        Assert.Equal((coins + 6, true), (Inventory.Coins, IsSaved));
    }

    [Theory]
    [InlineData(0)]
    [InlineData(0.7f)]
    [InlineData(2)]
    public void A_level_is_won_with_all_its_coins_if_the_game_is_killed_during_auto_complete(float seconds)
    {
        var level = Progress.LastAvailableLevel;
        var coins = Inventory.Coins;
        LayTiles($"{Gold}AB{Gold}{Gold}AABB");
        TapTiles(0, 1);
        Board.AutoComplete();
        Pilot.Wait(seconds);
        Restart();
        Assert.Equal((level + 1, coins + 6, false), (Progress.LastAvailableLevel, Inventory.Coins, IsSaved));
    }

    [Fact]
    public void An_art_triple_clears_another_triple_even_if_the_game_is_killed_meanwhile()
    {
        LayArtTiles("AAABBB");
        TapTiles(0, 1, 2);
        Restart();
        OpenLevel();
        Pilot.Wait(2);
        Assert.Equal(("", "BBB"), (QueueLetters, BoardLetters));
    }

    /// <summary>The picture of the art tiles is missing if the game has started offline, or if another tileset was selected on the dashboard.</summary>
    [Fact]
    public void Art_tiles_of_a_resumed_level_become_common_ones_if_their_picture_is_missing()
    {
        const char Common = (char)('A' + MorvaneTile.ReplacementForArtTiles - 1);
        LayArtTiles($"{Common}AAA{Common}{Common}");
        TapTiles(0, 1, 3);
        Restart();
        OpenLevel();
        Pilot.Wait(2);
        Assert.Equal(("", $"{Common}AAA{Common}{Common}"), (QueueLetters, BoardLetters));
    }

    /// <summary>Opens a level with three art tiles, followed by the given tiles.</summary>
    private void LayArtTiles(string tiles)
    {
        using var picture = SKImage.Create(new SKImageInfo(1, 1));
        AIArtTiles.GetAIArtSpriteSuccess(Sprite.Create("art", picture));
        LayTiles(new string((char)('A' + E_TileType.ai_art - 1), 3) + tiles);
    }

    [Theory]
    [InlineData(0)]
    [InlineData(1)]
    [InlineData(3)]
    public void A_paid_second_chance_is_not_lost_if_the_game_is_killed_twice_afterwards(float seconds)
    {
        LayTiles("ABCDEFGABCDEFGABCDEFG");
        TapTiles(0, 1, 2, 3, 4, 5, 6);
        Pilot.Wait(1);
        // Give the level a time limit: such levels are also saved when they begin, which must not discard the second chance.
        Gameplay.currentLevel.remainingSeconds = 90;
        Board.GiveSecondChance("coins");
        Pilot.Wait(seconds);
        for (var start = 0; start < 2; start++)
        {
            Restart();
            OpenLevel();
        }
        Pilot.Wait(3);
        Assert.Equal((2, 19, true, false), (QueueLetters.Length, BoardLetters.Length, Gameplay.reviveUsed, MorvaneBoardManager.ArePicksBlocked));
    }

    [Fact]
    public void A_shuffle_right_at_the_start_of_a_level_leaves_its_tiles_free()
    {
        LayTiles("ABCABCABC", waitSeconds: 0);
        UseBooster(E_BoosterName.shuffle);
        Pilot.Wait(1);
        TapTiles(0, 8);
        Assert.Equal(2, QueueLetters.Length);
    }

    [Theory]
    [InlineData("close")]
    [InlineData("minimise")]
    public void Closing_or_minimising_the_window_saves_an_open_level_and_records_a_won_one(string command)
    {
        LayTiles("ABCABCDDD");
        TapTiles(0, 4);
        Progress.ClearCurrentLevelStatus();
        Pilot.RunFrame();
        Pilot.Execute(command);
        // A minimised game may be killed, so the level has to be on disk already.
        Assert.Equal(command == "minimise", File.Exists($"{Pilot.App.Storage.Home}/files/{PlayerProgressSO.CURRENT_LEVEL_STATUS}"));
        Restart();
        OpenLevel();
        Assert.Equal(("AB", "BCACDDD"), (QueueLetters, BoardLetters));

        var level = Progress.LastAvailableLevel;
        var games = Profile.selfPlayerProfileData.gamesPlayed;
        LayTiles("AAA");
        TapTiles(0, 1, 2);
        Pilot.Execute(command);
        Restart();
        Assert.Equal((level + 1, games + 1, false), (Progress.LastAvailableLevel, Profile.selfPlayerProfileData.gamesPlayed, IsSaved));
    }

    [Fact]
    public void The_result_is_shown_if_the_window_was_minimised_during_the_last_triple()
    {
        var level = Progress.LastAvailableLevel;
        var games = Profile.selfPlayerProfileData.gamesPlayed;
        LayTiles("AAA");
        TapTiles(0, 1, 2);
        Pilot.Execute("minimise", "wait 1", "restore");
        WaitFor(() => GameManager.CurrentGameState == E_CurrentGameState.game_result);
        Assert.Equal((level + 1, games + 1), (Progress.LastAvailableLevel, Profile.selfPlayerProfileData.gamesPlayed));
    }

    [Fact]
    public void The_saved_state_of_a_level_is_deleted_as_soon_as_it_is_lost()
    {
        LayTiles("ABCDEFGA");
        TapTiles(0, 1, 2, 3, 4, 5);
        Assert.True(IsSaved);
        TapTiles(6);
        Assert.False(IsSaved);
        MorvaneBoardManager.Instance!.HideBoard(true);
        Assert.False(IsSaved);
    }

    [Fact]
    public void The_magic_wand_waits_until_the_animations_of_the_queue_bar_have_ended()
    {
        LayTiles("ABCABCABC");
        TapTiles(0);
        UseBooster(E_BoosterName.magic_wand);
        Assert.Equal("A", QueueLetters);
        Pilot.Wait(2);
        Assert.Equal(("", 6), (QueueLetters, BoardLetters.Length));
    }

    [Fact]
    public void A_magic_wand_paid_for_by_an_ad_takes_effect_even_if_the_game_is_killed_first()
    {
        LayTiles("ABCABCABC");
        TapTiles(0);
        GameFunctionButtonManager.TriggerBooster(E_BoosterName.magic_wand, E_BoosterOrigin.ad, 0);
        Pilot.RunFrame();
        Assert.Equal("A", QueueLetters);
        // If the game were killed now, the next start would find this state.
        var saved = SaveLoadManager.LoadFile(PlayerProgressSO.CURRENT_LEVEL_STATUS, "");
        Pilot.Wait(2);
        SaveLoadManager.SaveFile(saved, PlayerProgressSO.CURRENT_LEVEL_STATUS, "");
        OpenLevel();
        Pilot.Wait(2);
        Assert.Equal(("", 6), (QueueLetters, BoardLetters.Length));
        Pilot.Wait(2);
        Assert.Equal(6, BoardLetters.Length);
    }

    [Fact]
    public void A_second_undo_while_a_tile_is_still_flying_is_ignored_and_costs_nothing()
    {
        LayTiles("ABCABC");
        Inventory.SetBoosterAmount(E_BoosterName.undo, 2);
        TapTiles(0, 1, 2);
        GameFunctionButtonManager.TriggerBooster(E_BoosterName.undo, E_BoosterOrigin.inventory, 0);
        GameFunctionButtonManager.TriggerBooster(E_BoosterName.undo, E_BoosterOrigin.inventory, 0);
        Pilot.Wait(2);
        Assert.Equal(("AB", "AB", "CABC", 1), (QueueLetters, BarLetters, BoardLetters, Inventory.GetBoosterAmount(E_BoosterName.undo)));
    }

    [Theory]
    [InlineData("ABCABCABC", "", "", 6)]
    [InlineData("ABCABCABC", "01", "B", 5)]
    [InlineData("ABCABCABC", "034", "B", 5)]
    public void The_magic_wand_completes_a_triple(string tiles, string taps, string queue, int left)
    {
        LayTiles(tiles);
        TapTiles([.. taps.Select(tap => tap - '0')]);
        Pilot.Wait(1);
        UseBooster(E_BoosterName.magic_wand);
        Pilot.Wait(2);
        Assert.Equal((queue, queue), (QueueLetters, BarLetters));
        Assert.Equal(left, BoardLetters.Length);
    }
}
