using SkiaSharp;

namespace Morvane.Game.Tests;

public sealed class BackgroundTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartPart(page => page.App.Scenes.PersistentScene.AddObject("Backgrounds").Add<BackgroundsController>());

    private static BackgroundsController Backgrounds => BackgroundsController.Instance!;
    private static string? ShownBackgroundName => Backgrounds.GetChapterBackgroundSprite()?.Name;

    public void Dispose() => _pilot.Dispose();

    [Fact]
    public void Only_the_last_requested_background_is_shown_and_stays_loaded()
    {
        _pilot.Wait(1);
        var first = Backgrounds.GetChapterBackgroundSprite()!;
        Assert.Equal("1_1_BG", first.Name);
        Backgrounds.SetChapterBackground(2, 1, E_BackgroundAnimation.Fade);
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.FloatingSwitch);
        _pilot.Wait(1.5f);
        Backgrounds.SetChapterBackground(2, 3, E_BackgroundAnimation.Instant);
        _pilot.Wait(4);
        Assert.Equal("2_3_BG", ShownBackgroundName);
        // Chapter 90 isn't installed.
        Backgrounds.SetChapterBackground(90, 3, E_BackgroundAnimation.Fade);
        _pilot.Wait(1);
        Assert.Equal("daily_challenge_background", ShownBackgroundName);
        Assert.Throws<ObjectDisposedException>(() => first.Image);
    }

    [Theory]
    [InlineData(600, 1300)]
    [InlineData(1600, 900)]
    public void The_background_covers_the_view_after_the_window_is_resized(int width, int height)
    {
        _pilot.Wait(1);
        _pilot.Execute($"size {width}x{height}");
        _pilot.RunFrame();
        var picture = Backgrounds.Object.Find("Chapter")!.GetBehaviour<SpriteView>()!;
        var shown = picture.Bounds.Size * picture.Object.LocalScale;
        var view = _pilot.App.Camera.ViewSize;
        Assert.True(shown.X >= view.X * 0.999f && shown.Y >= view.Y * 0.999f, $"{shown} does not cover {view}");
    }

    [Fact]
    public void A_background_fits_the_window_even_if_it_was_hidden_while_the_window_was_resized()
    {
        _pilot.Execute("size 600x1300");
        var picture = _pilot.App.Scenes.PersistentScene.AddObject("Picture").Add<SpriteView>();
        var loader = picture.Object.Add(new BackgroundLoader { BackgroundFillsWindow = true });
        ContentPacksManager.LoadBackgroundAsync(1, 1, picture);
        Assert.True(_pilot.WaitFor(() => loader.Ready, 10));
        Assert.True(picture.Sprite!.Size.X < picture.Sprite.Size.Y);
        picture.Object.Active = false;
        _pilot.Execute("size 1600x900", "wait 0.1");
        picture.Object.Active = true;
        Assert.True(_pilot.WaitFor(() => loader.Ready, 10));
        Assert.True(picture.Sprite.Size.X > picture.Sprite.Size.Y);
    }

    [Fact]
    public void A_result_shows_the_background_of_its_level_even_after_a_visit_to_the_map()
    {
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.Instant);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        Backgrounds.SetChapterBackground(2, 1, E_BackgroundAnimation.Fade);
        _pilot.Wait(1);
        _pilot.App.Scenes.PersistentScene.AddObject("Screens").Add<ScreensManager>();
        Places.Enter(E_CurrentGameState.subchapter_overview);
        Backgrounds.SetChapterBackground(1, 2, E_BackgroundAnimation.Instant);
        _pilot.Wait(1);
        Assert.Equal("1_2_BG", ShownBackgroundName);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
        Places.Leave();
        _pilot.Wait(1);
        Assert.Equal("2_1_BG", ShownBackgroundName);
    }

    [Fact]
    public void Master_levels_show_the_background_of_the_day_again_after_a_return_to_the_result()
    {
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.Instant);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game);
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
        Backgrounds.SetMasterDailyBackground();
        _pilot.Wait(1);
        var dailyBackground = Backgrounds.CurrentBackgroundAddress;
        GameManager.Instance.MoveToGameState(E_CurrentGameState.game_result_final);
        _pilot.Wait(1);
        Assert.Equal("2_2_BG", ShownBackgroundName);
        Assert.NotEqual(dailyBackground, Backgrounds.CurrentBackgroundAddress);
        Backgrounds.SetMasterDailyBackground();
        _pilot.Wait(1);
        Assert.Equal(dailyBackground, Backgrounds.CurrentBackgroundAddress);
    }

    [Fact]
    public void A_background_of_another_size_slides_in_at_its_own_scale()
    {
        using var bitmap = new SKBitmap(new SKImageInfo(80, 120, SKColorType.Rgba8888, SKAlphaType.Opaque));
        using var picture = SKImage.FromBitmap(bitmap).Encode(SKEncodedImageFormat.Jpeg, 90);
        _pilot.App.Files.Write($"DailyBackground/{LocalTime.Now:MMddyyyy}.jpg", picture.ToArray());
        Backgrounds.Object.GetBehaviour<DailyBackgroundDownloader>()!.GetMasterDailyBackground();
        _pilot.Wait(1);
        Assert.NotNull(DailyBackgroundDownloader.BackgroundAddress);
        Backgrounds.SetChapterBackground(127, 1, E_BackgroundAnimation.FloatingSwitch);
        _pilot.Wait(0.5f);
        var scaleDuringSlide = Backgrounds.Object.Find("NewChapter")!.LocalScale.X;
        _pilot.Wait(4);
        Assert.Equal(0.6f, scaleDuringSlide / Backgrounds.Object.Find("Chapter")!.LocalScale.X, 0.001f);
    }

    [Fact]
    public void The_old_background_fades_out_together_with_its_frame_while_the_new_one_slides_in()
    {
        _pilot.Wait(1);
        var picture = Backgrounds.Object.Find("Chapter")!.GetBehaviour<SpriteView>()!;
        var frame = picture.Object.Find("Paper")!.GetBehaviour<SpriteView>()!;
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.FloatingSwitch);
        Assert.True(_pilot.WaitFor(() => picture.Color.A == 0, 10));
        Assert.Equal(0, frame.Color.A);
        _pilot.Wait(2);
        // The next transition begins with an opaque frame.
        Assert.Equal((1, 1), (picture.Color.A, frame.Color.A));
    }

    [Fact]
    public void A_resize_ends_the_sliding_transition()
    {
        _pilot.Execute("size 600x1300", "wait 1");
        Backgrounds.SetChapterBackground(2, 2, E_BackgroundAnimation.FloatingSwitch);
        _pilot.Wait(1.2f);
        _pilot.Execute("size 1600x900", "wait 0.1");
        var picture = Backgrounds.Object.Find("NewChapter")!.GetBehaviour<SpriteView>()!;
        if (picture.Sprite is null)
            picture = Backgrounds.Object.Find("Chapter")!.GetBehaviour<SpriteView>()!;
        Assert.Equal(0, picture.Object.LocalPosition.X);
        Assert.True(picture.Bounds.Size.X * picture.Object.LocalScale.X >= _pilot.App.Camera.ViewSize.X * 0.999f);
    }
}
