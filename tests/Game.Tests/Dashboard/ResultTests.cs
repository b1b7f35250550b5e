using System.Numerics;
using System.Text.RegularExpressions;
using Morvane.Rules;
using SkiaSharp;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game.Tests.Dashboard;

public partial class ResultTests
{
    [GeneratedRegex(@"^\s+big_star ", RegexOptions.Multiline)]
    private static partial Regex StarRegex();

    [GeneratedRegex(@"\d levels? to go")]
    private static partial Regex LevelsToGoRegex();

    /// <summary>Starts only the bars around the dashboard, right after a won level that has earned 36 wisdom.</summary>
    private static Pilot StartAfterWin(int level, bool replayed = false, int stars = 3, bool maySkip = false)
    {
        var pilot = TestGame.StartPart(page => page.App.Scenes.Active!.AddMasterCanvas());
        DataStores.Progress.CurrentlyPlayingLevel = level + 1;
        DataStores.Progress.LastAvailableLevel = level + 1;
        DataStores.Progress.JustCompletedLevel = level;
        DataStores.Progress.DidReplayLevel = replayed;
        DataStores.Progress.previousChapter = 1;
        DataStores.Progress.previousSubchapter = 2;
        Gameplay.currentLevel.currentStarsWon = stars;
        Settings.scoreSystem = E_ScoreSystem.StarsAndTime;
        Inventory.Inventory.wisdom = 1287;
        Inventory.previousWisdom = 1251;
        if (maySkip)
            pilot.App.Preferences.Set("skip_animations_on_result_screen_by_tapping", "B");
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        TransitionLock.Acquire();
        GameManager.Instance.MoveToGameState(game_result);
        return pilot;
    }

    private static string DescribeScreen(Pilot pilot) => pilot.Screen.Describe(null);

    [Theory]
    [InlineData(3, 16, false, false, "Koi Pond 3/16")]
    [InlineData(3, 16, true, false, "Master levels 3/16")]
    [InlineData(3, 16, false, true, "13 levels to go")]
    [InlineData(15, 16, false, true, "1 level to go")]
    [InlineData(16, 16, false, true, "")]
    public void The_subchapter_bar_shows_the_progress_or_the_number_of_remaining_levels(int won, int total, bool isMaster, bool showsRemaining, string text)
    {
        using var pilot = TestGame.StartWithEmptyPage();
        Assert.Equal(text, SubchapterProgressBar.GetProgressText(won, total, "Koi Pond", isMaster, showsRemaining));
    }

    /// <summary>The gift covers the right end of the bar.</summary>
    [Theory]
    [InlineData(31, false)]
    [InlineData(95, false)]
    [InlineData(95, true)]
    public void The_subchapter_bar_does_not_look_full_with_one_level_to_go(int level, bool isSkipped)
    {
        using var pilot = StartAfterWin(level, maySkip: isSkipped);
        pilot.Wait(2.2f);
        if (isSkipped)
            pilot.Execute("tap 621,300");
        pilot.Wait(isSkipped ? 0.1f : 5);
        Assert.Equal("1 level to go", LevelsToGoRegex().Match(DescribeScreen(pilot)).Value);
        var filling = (UIRect)pilot.Screen.Find("filling_jade")!;
        var gift = (UIRect)pilot.Screen.Find("gift_coral_body")!;
        Assert.True(filling.WorldBounds.Max.X < gift.WorldBounds.Min.X);
    }

    [Theory]
    [InlineData(3, false, 3, 0, 1251, "1 level to go")]
    [InlineData(6, false, 2, 2, 1251, "2 levels to go")]
    [InlineData(6, true, 3, 3, 1287, "")]
    public void A_result_counts_stars_and_wisdom_and_then_offers_the_next_level(int level, bool replayed, int starsWon, int starsShown, int wisdomAtFirst,
        string progress)
    {
        using var pilot = StartAfterWin(level, replayed, starsWon);
        var wisdom = SidebarCenterController.Instance!.resultScreenGroup.Object.Find("Wisdom")!.GetBehaviour<WisdomCounter>()!;
        pilot.Wait(2);
        Assert.Equal((wisdomAtFirst, false), (wisdom.DisplayedPoints, ButtonLock.IsOpen));
        pilot.Wait(6);
        Assert.Equal((game_result_final, 1287, true), (GameManager.CurrentGameState, wisdom.DisplayedPoints, ButtonLock.IsOpen));
        Assert.Equal(starsShown, StarRegex().Count(DescribeScreen(pilot)));
        Assert.Equal(progress, LevelsToGoRegex().Match(DescribeScreen(pilot)).Value);
        Assert.Equal($"LEVEL {level + 1}", SidebarCenterController.Instance.resultScreenGroup.resultScreenLevelButton.Button.Label!.PlainText);
    }

    [Fact]
    public void Digits_of_the_wisdom_do_not_jump_when_the_number_gets_longer()
    {
        WisdomCounter counter = null!;
        using var pilot = TestGame.StartPart(page => counter = page.AddRect("Wisdom").Add<WisdomCounter>());
        Inventory.previousWisdom = 95;
        Inventory.Inventory.wisdom = 105;
        counter.Init(isLevelReplay: false, showsIcon: false);
        var ease = new Curve((0, 0), (1, 1));
        counter.AnimateIn(ease);
        pilot.Wait(1);
        counter.AnimateGain(ease);
        var lastDigit = (UIRect)counter.Object.Find("Number")!.Find("digit")!;
        for (var frame = 0; frame < 60; frame++)
        {
            var previousX = lastDigit.Position.X;
            pilot.RunFrame();
            var movement = MathF.Abs(lastDigit.Position.X - previousX) * pilot.App.Camera.CanvasSize.X / pilot.App.Camera.ViewSize.X;
            Assert.True(movement < 25, $"The digit moved by {movement} in frame {frame}");
        }
        Assert.Equal(105, counter.DisplayedPoints);
    }

    [Fact]
    public void Blocked_buttons_beside_a_result_do_not_look_disabled_during_its_animation()
    {
        using var pilot = StartAfterWin(6);
        pilot.Wait(1);
        var colour = GetButtonColour();
        pilot.Wait(3);
        Assert.Equal((false, colour), (ButtonLock.IsOpen, GetButtonColour()));

        SKColor GetButtonColour()
        {
            var place = pilot.App.Camera.WorldToScreen(pilot.Screen.Find("plus_white")!.Position);
            using var picture = SKBitmap.FromImage(pilot.TakeScreenshot());
            return picture.GetPixel((int)place.X, (int)place.Y);
        }
    }

    /// <summary>
    /// The player keeps tapping where the level button is or will be. After level 20, a gift opens, and the next subchapter is presented.
    /// </summary>
    /// <param name="level">The level that is won.</param>
    /// <param name="ads">"on" if ads are available. None may appear, because the player has paid for the ad-free version.</param>
    [Theory]
    [InlineData(14, "off")]
    [InlineData(20, "off")]
    [InlineData(14, "on")]
    [InlineData(20, "on")]
    public void A_player_in_a_hurry_can_play_the_next_level_within_four_seconds_of_the_last_tile(int level, string ads)
    {
        using var pilot = TestGame.StartOnDashboard();
        Inventory.AreAdsRemoved = true;
        pilot.Execute($"ads {ads}", $"reach {level}", "lay letuce", "wait for playing 10", "wait 1");
        var game = Gameplay;
        var board = MorvaneBoardManager.Instance!;
        while (board.levelLoader.AllTiles.Find(tile => tile.IsUncovered) is { } tile)
            pilot.Execute($"tap {tile.Object.Path}", "wait 0.1");
        var lastTileTime = pilot.App.Clock.ElapsedSeconds;
        while (MorvaneBoardManager.Instance == board || !game.playerIsInGameplay || MorvaneBoardManager.ArePicksBlocked)
        {
            pilot.App.Pointer.Press(pilot.App.Camera.WorldToScreen(pilot.Screen.Find("LevelButton")?.Position ?? default));
            pilot.RunFrame();
            pilot.App.Pointer.Release(pilot.App.Pointer.ScreenPosition);
            pilot.Wait(0.15f);
            Assert.InRange(pilot.App.Clock.ElapsedSeconds - lastTileTime, 0, 4);
        }
    }

    [Fact]
    public void A_tap_skips_the_animation_of_a_result()
    {
        using var pilot = StartAfterWin(6, maySkip: true);
        pilot.Wait(2.2f);
        pilot.Execute("tap 621,300", "wait 0.1");
        Assert.Equal((game_result_final, true), (GameManager.CurrentGameState, ButtonLock.IsOpen));
        // The sound continues, and doesn't start again.
        var sound = AudioManager.Instance!.sfxList.Find(static sound => sound.clipType == E_AudioClipType.sfx_result_level_completed)!;
        Assert.InRange(sound.source.PositionSeconds, 0.3, 1);
        Assert.Equal(3, StarRegex().Count(DescribeScreen(pilot)));
        pilot.Execute("wait for LEVEL 7 1.5");
        var gift = SidebarCenterController.Instance!.resultScreenGroup.Object.Find("Gift")!.GetBehaviour<SubchapterGift>()!;
        Assert.Contains(gift.BoxRect.GetBehavioursInTree<Particles>(), static effect => effect.IsPlaying);
    }

    [Theory]
    [InlineData("level 30")]
    [InlineData("daily 2026-01-31")]
    public void A_tap_does_not_repeat_the_appearance_of_the_button_below_a_result(string level)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 30", level, "wait for playing 12", "win", "wait for game_result 5");
        var sound = AudioManager.Instance!.sfxList.Find(static sound => sound.clipType == E_AudioClipType.sfx_level_up_on_button)!.source;
        Assert.True(pilot.WaitFor(() => sound.IsPlaying, 12));
        pilot.Wait(0.1f);
        var position = sound.PositionSeconds;
        pilot.Execute("tap 621,1100");
        for (var frame = 0; frame < 60 && sound.IsPlaying; frame++)
        {
            Assert.True(sound.PositionSeconds >= position, "The sound was played again");
            position = sound.PositionSeconds;
            pilot.RunFrame();
        }
        Assert.Equal(game_result_final, GameManager.CurrentGameState);
    }

    /// <summary>Any click skips the animation while the gift opens, but a quick one opens the shop before that happens.</summary>
    [Fact]
    public void A_result_continues_after_a_quick_click_on_the_coins_instead_of_starting_again()
    {
        using var pilot = TestGame.StartOnDashboard();
        var lastLevelOfSubchapter = LevelNumbering.GetFinalSubchapterLevel(3, 2);
        pilot.Execute($"reach {lastLevelOfSubchapter}", $"level {lastLevelOfSubchapter}", "wait for playing 12", "win", "wait for game_result 5");
        Assert.True(pilot.WaitFor(static () => ButtonLock.IsOpen, 12));
        Assert.Equal(game_result, GameManager.CurrentGameState);
        pilot.Execute("tap Coins", "wait for shop 1", "wait 1", "key escape", "wait for game_result_final 5");
    }

    [Fact]
    public void The_music_of_a_result_is_played_even_if_its_animation_is_skipped()
    {
        using var pilot = StartAfterWin(6, maySkip: true);
        pilot.Wait(1);
        pilot.Execute("tap 621,300", "wait 0.3");
        Assert.True(AudioManager.Instance!.backgroundMusicList
            .Find(track => track.clipType == E_AudioClipType.music_background_result_screen)!.source.IsPlaying);
    }

    /// <summary>The level button may be pressed twice, or not at all.</summary>
    [Theory]
    [InlineData("tap LevelButton", "tap 621,2279", "wait for playing 15")]
    [InlineData("key escape", "wait for dashboard 3")]
    [InlineData("restart", "wait for dashboard 10")]
    [InlineData("open ChapterOverview", "wait 1", "daily 2026-01-31", "wait for playing 12")]
    public void The_gift_at_the_end_of_a_subchapter_is_credited_once(params string[] commands)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("level 4", "wait for playing 12", "win", "wait for game_result_final 15");
        var before = Inventory.Coins;
        var gift = LevelsDatabase.GetSubchapterReward(1, 1)!;
        pilot.Execute(commands);
        Assert.Equal((E_RewardType.coin, before + gift.amount, true), (gift.rewardType, Inventory.Coins, ButtonLock.IsOpen));
    }

    /// <summary>The player taps the level button while it is still appearing.</summary>
    /// <param name="isAdDue">Whether an ad is due when the player taps the button.</param>
    /// <param name="isAdShown">Whether that ad is still available when it is to be shown.</param>
    [Theory]
    [InlineData(true, true)]
    [InlineData(true, false)]
    [InlineData(false, false)]
    public void Buttons_stay_disabled_from_an_early_tap_on_COLLECT_until_the_next_level(bool isAdDue, bool isAdShown)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 20", "level 20", "wait for playing 12", isAdDue ? "ads on" : "ads off", "clock +16m", "wait 2", "clock +16m", "wait 2",
            "win", "wait for game_result 5");
        var result = SidebarCenterController.Instance!.resultScreenGroup;
        Assert.True(pilot.WaitFor(() => result.IsButtonShown, 15));
        var ads = AdsMediatorManager.Instance;
        Assert.Equal(isAdDue, ads.IsInterstitialAdDue);
        pilot.Execute("wait 0.1", "tap LevelButton");
        ads.AdNetwork.HasAds = isAdShown;
        Assert.True(pilot.WaitFor(() => ButtonLock.IsOpen || ads.IsAdBeingShown || GameManager.CurrentGameState == subchapterChange, 5));
        Assert.Equal((false, isAdShown), (ButtonLock.IsOpen, ads.IsAdBeingShown));
        if (isAdShown)
        {
            pilot.Wait(FullScreenAd.SecondsUntilReward + 1);
            pilot.Execute("tap close");
        }
        pilot.Execute("wait for playing 15");
        Assert.True(ButtonLock.IsOpen);
    }

    [Fact]
    public void After_a_failed_start_of_the_next_level_the_result_can_open_popups_again()
    {
        using var pilot = TestGame.StartOnDashboard();
        var lastLevelOfSubchapter = LevelNumbering.GetFinalSubchapterLevel(3, 1);
        pilot.Execute($"reach {lastLevelOfSubchapter}", $"level {lastLevelOfSubchapter}", "wait for playing 12", "win", "wait for game_result_final 15");
        pilot.App.Content.DeletePack(ChapterPacks.GetPackName(3));
        pilot.Execute("tap LevelButton", "wait 1");
        Assert.Equal((game_result_final, false, true),
            (GameManager.CurrentGameState, SidebarCenterController.Instance!.LevelButtonAlreadyPressed, ButtonLock.IsOpen));
    }

    /// <summary>The result has already disappeared when the coins arrive.</summary>
    [Fact]
    public void Coins_of_a_gift_are_credited_when_they_arrive_at_their_counter()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("level 4", "wait for playing 12", "win", "wait for game_result_final 15");
        var before = Inventory.Coins;
        pilot.Execute("tap LevelButton", "wait 0.5");
        Assert.Equal(before, Inventory.Coins);
        pilot.Wait(0.5f);
        Assert.NotEqual(before, Inventory.Coins);
    }

    [Fact]
    public void The_gift_of_a_subchapter_can_still_be_collected_after_a_visit_to_the_objectives()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("level 4", "wait for playing 12", "win", "wait for game_result_final 15");
        var before = Inventory.Coins;
        Places.Enter(weekly_objectives);
        pilot.Execute("wait 1", "key escape", "wait for game_result_final 1", "wait 1");
        Assert.Equal(before, Inventory.Coins);
        pilot.Execute("tap LevelButton", "wait 1");
        Assert.Equal(before + LevelsDatabase.GetSubchapterReward(1, 1)!.amount, Inventory.Coins);
    }

    [Fact]
    public void A_booster_from_a_gift_flies_all_the_way_to_the_portrait()
    {
        using var pilot = TestGame.StartOnDashboard();
        TutorialSO.MarkSeen(TutorialSO.Leaderboard);
        var lastLevelOfSubchapter = LevelNumbering.GetFinalSubchapterLevel(3, 2);
        pilot.Execute($"reach {lastLevelOfSubchapter}", $"level {lastLevelOfSubchapter}", "wait for playing 12", "win", "wait for game_result_final 15");
        pilot.Execute("wait 0.5", "tap LevelButton", "wait 0.1");
        var canvas = MasterCanvasManager.Instance!;
        var booster = Assert.Single(canvas.flyingItemsManager.flyingItemsPool.UsedObjects);
        var distance = 0f;
        while (booster.Object.Active)
        {
            distance = Vector2.Distance(booster.Object.Position, canvas.profileRectTransform!.Position);
            pilot.RunFrame();
        }
        Assert.InRange(distance, 0, 0.5f);
    }

    [Theory]
    [InlineData("level 30")]
    [InlineData("daily 2026-01-31")]
    public void A_result_shows_coins_falling_into_the_piggy_bank(string level)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 30", level, "wait for playing 12");
        var fallen = false;
        PlayerInventorySO.PlayerPiggyBankCoinsUpdated.Add(() => fallen = true);
        pilot.Execute("win", "wait for game_result_final 15");
        Assert.True(fallen);
    }

    [Fact]
    public void The_piggy_bank_counts_its_new_coins_once_even_if_the_result_is_skipped()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 30", "level 30", "wait for playing 12", "win", "wait for PiggyBank 12", "tap 621,300");
        var amount = SidebarsManager.Instance!.sidebarMiddleRightController.Button<PiggyBankButtonController>().Object.GetBehavioursInTree<Label>()[0];
        List<int> shownAmounts = [];
        for (var frame = 0; frame < 120; frame++, pilot.RunFrame())
            shownAmounts.Add(int.Parse(amount.PlainText));
        Assert.Equal(shownAmounts.Order(), shownAmounts);
        Assert.Equal((0, Inventory.PiggybankCoins), (shownAmounts[0], shownAmounts[^1]));
    }

    [Fact]
    public void Sparks_gather_before_the_button_below_the_result_of_a_daily_challenge_appears()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("daily 2026-01-31", "wait for playing 12", "win", "wait for game_result 5");
        var result = SidebarCenterController.Instance!.dailyChallengeResultScreenGroup;
        var sparks = result.Object.GetBehavioursInTree<Particles>().Find(static effect => effect.Settings == Emissions.GatheringSparks)!;
        Assert.True(pilot.WaitFor(() => sparks.Count > 0, 10));
        Assert.Equal(0, result.Object.Find("ProceedButton")!.Scale.X);
        Assert.NotEqual(0, sparks.Object.Scale.X);
    }

    [Theory]
    [InlineData("540x1170")]
    [InlineData("1600x900")]
    public void Confetti_of_a_result_starts_centred_above_the_window(string size)
    {
        using var pilot = StartAfterWin(6);
        pilot.Execute($"size {size}");
        var confetti = SidebarCenterController.Instance!.resultScreenGroup.Object.GetBehavioursInTree<Particles>()
            .Find(static effect => effect.Settings.Sprites == Emissions.Confetti.Sprites)!;
        var position = confetti.Rect.Position / pilot.App.Camera.ViewSize;
        Assert.Equal(0, position.X, 0.01);
        Assert.InRange(position.Y, 0.5, 0.65);
    }

    [Fact]
    public void Confetti_of_a_result_that_was_left_early_is_not_shown_after_the_next_level()
    {
        using var pilot = TestGame.StartOnDashboard();
        // A tap skips the animation, so the next level can begin before the confetti has ended.
        pilot.App.Preferences.Set("skip_animations_on_result_screen_by_tapping", "B");
        pilot.Execute("reach 14", "level 14", "wait for playing 12", "win", "wait for game_result 5", "wait 1", "tap 100,2500");
        var effects = SidebarCenterController.Instance!.resultScreenGroup.Object.GetBehavioursInTree<Particles>();
        pilot.Execute("wait for game_result_final 1", "wait 0.3", "tap LevelButton", "wait for playing 12");
        Assert.Contains(effects, effect => effect.Count > 0);
        pilot.Execute("win", "wait for game_result 5", "wait 0.5");
        Assert.DoesNotContain(effects, effect => effect.Count > 0);
    }

    [Fact]
    public void Confetti_ends_if_the_player_has_visited_another_page_meanwhile()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.App.Preferences.Set("skip_animations_on_result_screen_by_tapping", "B");
        pilot.Execute("reach 60", "level 60", "wait for playing 12", "win", "wait for game_result 5", "wait 1", "tap 100,2500",
            "wait for game_result_final 1", "wait 0.3");
        Places.Enter(weekly_objectives);
        pilot.Execute("wait 1", "key escape", "wait for game_result_final 1", "wait 2.5");
        var effects = SidebarCenterController.Instance!.resultScreenGroup.Object.GetBehavioursInTree<Particles>();
        Assert.False(effects.Find(static effect => effect.Settings.Sprites == Emissions.Confetti.Sprites)!.IsPlaying);
    }
}
