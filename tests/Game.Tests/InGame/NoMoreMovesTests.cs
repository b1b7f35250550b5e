using Morvane.Game.Tests.Board;
using Morvane.Rules;
using SkiaSharp;

namespace Morvane.Game.Tests.InGame;

public class NoMoreMovesTests : BoardTest
{
    private const char Flame = (char)('A' - 1 + (int)E_TileType.flame);

    private ScreensManager _screens = null!;

    private void AddScreens() => _screens = Pilot.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>();

    private void Lose(int coins)
    {
        AddScreens();
        Inventory.ReduceCoins(int.MaxValue);
        Inventory.IncreaseCoins(coins, true, true);
        LayTiles("ABCDEFGABCDEFGABCDEFG");
        TapTiles(0, 1, 2, 3, 4, 5, 6);
        WaitForWindow();
    }

    private void WaitForWindow()
    {
        WaitFor(() => _screens.currentScreenName == E_ScreenName.NoMoreMoves);
        Pilot.Wait(0.5f);
    }

    private bool HasButton(string button) => _screens.CurrentScreen!.Object.Find(button) is { ActiveInTree: true };
    private void Press(string button) => _screens.CurrentScreen!.Object.Find(button)!.GetBehaviour<Button>()!.Tap();

    [Fact]
    public void The_window_waits_until_the_last_triple_has_burnt()
    {
        AddScreens();
        LayTiles($"GHIJ{new string(Flame, 3)}KLM");
        TapTiles(0, 1, 2, 3, 4, 5, 6, 7, 8, 9);
        WaitFor(() => _screens.currentScreenName == E_ScreenName.NoMoreMoves);
        Assert.Equal("GHIJKLM", BarLetters);
    }

    [Fact]
    public void The_warning_about_the_last_free_slot_disappears_when_the_slot_is_taken()
    {
        LayTiles("ABCDEFGABCDEFGABCDEFG");
        TapTiles(0, 1, 2, 3, 4, 5);
        Pilot.Wait(1);
        var warning = MainGameUIController.Instance!.queueBarVisualController.lowOnSpace!;
        Assert.True(warning.Shown);
        TapTiles(6);
        Assert.False(warning.Shown);
    }

    [Fact]
    public void Quick_triples_of_one_type_do_not_warn_about_the_last_free_slot()
    {
        // The first three flames keep their slots while they burn, so that all six are in the bar.
        LayTiles($"{new string(Flame, 6)}ABCABCABC");
        var warning = MainGameUIController.Instance!.queueBarVisualController.lowOnSpace!;
        var wasShown = false;
        Pilot.FrameEnded += () => wasShown |= warning.Shown;
        TapTiles(6, 7, 8, 0, 1, 2, 3, 4, 5);
        WaitFor(static () => BarLetters == "ABC");
        Assert.False(wasShown);
    }

    [Fact]
    public void The_remaining_time_does_not_cover_the_warning_about_the_last_free_slot()
    {
        LayTiles("ABCDEFGABCDEFGABCDEFG");
        TapTiles(0, 1, 2, 3, 4, 5);
        Pilot.Wait(1);
        var screen = MainGameUIController.Instance!;
        var warning = screen.queueBarVisualController.lowOnSpace!.Rect.Children.OfType<UIRect>().First();
        var overlap = screen.levelTimer.Rect.WorldBounds.Intersect(warning.WorldBounds);
        Assert.False(overlap.IsEmpty);
        var colorWithoutTimer = GetColor();
        screen.levelTimer.Show(true);
        Pilot.Wait(1);
        Assert.Equal(colorWithoutTimer, GetColor());

        SKColor GetColor()
        {
            using var picture = Pilot.TakeScreenshot();
            var pixel = Pilot.App.Camera.WorldToScreen(overlap.Centre);
            return picture.PeekPixels().GetPixelColor((int)pixel.X, (int)pixel.Y);
        }
    }

    [Fact]
    public void The_second_chance_costs_300_coins_and_is_only_offered_once_per_level()
    {
        Lose(coins: 300);
        Pilot.Execute("key enter");
        Assert.Equal(300, Inventory.Coins);
        Press("Revive");
        Press("Replay");
        WaitFor(() => !Gameplay.gameFailedQueueIsFull);
        Assert.Equal((0, 2, 19), (Inventory.Coins, Gameplay.tilesCachedQueue.Count, Board.TileCount));
        Assert.True(IsSaved);
        Pilot.Wait(1);
        Assert.Equal(2, BarLetters.Length);

        while (!Gameplay.gameFailedQueueIsFull)
            TapTiles(Tiles.First(tile => tile.IsUncovered && Gameplay.tilesCachedQueue.TrueForAll(queued => queued.Type != tile.Type)).IndexOnBoard);
        WaitForWindow();
        Assert.False(HasButton("Revive"));
        Assert.True(HasButton("Home"));
        Assert.False(IsSaved, "A lost level can't be resumed");
    }

    [Fact]
    public void After_a_visit_to_the_shop_without_buying_coins_the_level_can_still_be_replayed()
    {
        Lose(coins: 299);
        Press("Revive");
        WaitFor(() => _screens.currentScreenName == E_ScreenName.Shop);
        _screens.CloseCurrentScreen();
        WaitForWindow();
        Assert.Equal((299, true), (Inventory.Coins, Gameplay.gameFailedQueueIsFull));
        var restarted = 0;
        NoMoreMovesScreen.LevelRestart.Add(() => restarted++);
        Press("Replay");
        Press("Home");
        Assert.Equal((1, E_CurrentGameState.game), (restarted, GameManager.CurrentGameState));
    }

    [Fact]
    public void Closing_the_ad_for_a_skip_early_withdraws_the_second_chance()
    {
        var ads = AdsMediatorManager.Instance;
        ads.StartManager();
        Lose(coins: 300);
        Pilot.Wait(4);
        Assert.True(HasButton("Revive"));
        Press("Skip");
        Pilot.Wait(1);
        ads.AdNetwork.HasAds = false;
        Pilot.Execute("tap close", "tap YES", "wait 2");
        Assert.Equal((false, true), (HasButton("Revive"), HasButton("Skip")));
        Assert.True(Gameplay.gameFailedQueueIsFull);
    }

    [Fact]
    public void Closing_the_no_more_moves_screen_leads_to_the_dashboard()
    {
        Lose(coins: 0);
        _screens.CloseCurrentScreen();
        Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        Assert.False(IsSaved);
    }
}
