namespace Morvane.Game.Tests;

public sealed class BackgroundTests : IDisposable
{
    private readonly Pilot _pilot = Play.Part(page => page.App.Scenes.Lasting.Add("Backgrounds").Add<BackgroundsController>());

    private static BackgroundsController Backgrounds => BackgroundsController.Instance!;
    private static string? Shown => Backgrounds.GetChapterBackgroundSprite()?.Name;

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void Only_the_newest_picture_is_shown_and_no_other_stays_loaded()
    {
        _pilot.Wait(1);
        var first = Backgrounds.GetChapterBackgroundSprite()!;
        Assert.Equal("1_1_BG", first.Name);
        Backgrounds.SetChapterBackground(2, 1, E_BackgroundAnimation.Fade);
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.FloatingSwitch);
        _pilot.Wait(1.5f);
        Backgrounds.SetChapterBackground(2, 3, E_BackgroundAnimation.Instant);
        _pilot.Wait(4);
        Assert.Equal("2_3_BG", Shown);
        // Chapter 90 is not on this device.
        Backgrounds.SetChapterBackground(90, 3, E_BackgroundAnimation.Fade);
        _pilot.Wait(1);
        Assert.Equal("daily_challenge_background", Shown);
        Assert.Throws<ObjectDisposedException>(() => first.Image);
    }

    /// <summary>Also after the window has changed.</summary>
    [Theory]
    [InlineData(600, 1300)]
    [InlineData(1600, 900)]
    public void A_picture_covers_the_view(int width, int height)
    {
        _pilot.Wait(1);
        _pilot.Do($"size {width}x{height}");
        _pilot.Frame();
        var picture = Backgrounds.Object.Find("Chapter")!.Get<SpriteView>()!;
        var (shown, view) = (picture.Bounds.Size * picture.Object.LocalScale, _pilot.App.Camera.ViewSize);
        Assert.True(shown.X >= view.X * 0.999f && shown.Y >= view.Y * 0.999f, $"{shown} does not cover {view}");
    }

    /// <summary>Whatever the player has looked at on the map in the meantime.</summary>
    [Fact]
    public void A_result_stands_before_the_picture_of_its_level()
    {
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.Instant);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Backgrounds.SetChapterBackground(2, 1, E_BackgroundAnimation.Fade);
        _pilot.Wait(1);
        _pilot.App.Scenes.Lasting.Add("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.subchapter_overview);
        Backgrounds.SetChapterBackground(1, 2, E_BackgroundAnimation.Instant);
        _pilot.Wait(1);
        Assert.Equal("1_2_BG", Shown);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
        Places.Leave();
        _pilot.Wait(1);
        Assert.Equal("2_1_BG", Shown);
    }
}
