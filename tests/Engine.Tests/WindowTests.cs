using Morvane.Base;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine.Tests;

public class WindowTests
{
    private static readonly WindowBounds MainScreen = new(0, 0, 1920, 1040);
    private static readonly WindowBounds LeftScreen = new(-1280, 100, 1280, 984);

    [Theory]
    [InlineData("0 0 2560 1400 100", "989 70 582 1260 100")]
    [InlineData("0 0 1366 768 100", "488 38 389 691 100")]
    [InlineData("0 0 3840 2080 200", "1393 104 1053 1872 200")]
    public void The_first_window_is_centred_in_phone_format_and_less_narrow_on_small_screens(string screen, string window) =>
        Assert.Equal(WindowBounds.Parse(window), WindowBounds.GetDefault(WindowBounds.Parse(screen)!.Value));

    [Theory]
    [InlineData("-900 200 400 800", "-900 200 400 800", "stays where it was")]
    [InlineData("1800 900 400 800", "1520 240 400 800", "comes back in from the lower right corner")]
    [InlineData("50 -20 400 800", "50 32 400 800", "keeps room for its title")]
    [InlineData("100 100 1000 2016", "100 32 500 1008", "shrinks to the screen and keeps its shape")]
    [InlineData("3000 100 400 800", "697 52 526 936", "begins anew when its screen is gone")]
    [InlineData("100 100 10 10", "697 52 526 936", "begins anew when it had no size")]
    public void A_restored_window_is_moved_and_resized_to_be_fully_visible(string savedBounds, string expected, string reason) =>
        Assert.True(WindowBounds.Parse(savedBounds)!.Value.FitToAnyScreen([MainScreen, LeftScreen]) == WindowBounds.Parse($"{expected} 100"), reason);

    [Theory]
    [InlineData("100 100 400 800 100", "100 100 800 1600 200")]
    [InlineData("100 100 800 1600 200", "100 100 800 1600 200")]
    [InlineData("100 100 800 1600 400", "100 100 400 800 200")]
    [InlineData("100 100 700 1500", "100 100 700 1500 200")]
    public void A_restored_window_keeps_its_apparent_size_if_the_display_scale_was_saved(string savedBounds, string expected) =>
        Assert.Equal(WindowBounds.Parse(expected), WindowBounds.Parse(savedBounds)!.Value.FitToAnyScreen([new(0, 0, 3840, 2080, 200)]));

    [Theory]
    [InlineData("0 0 500 1000 100", "1920 32 352 704 100")]
    [InlineData("0 0 420 731 100", "0 0 420 731 100")]
    public void A_window_placed_on_a_smaller_screen_shrinks_to_fit_there_with_its_title_bar(string defaultBounds, string expected) =>
        Assert.Equal(WindowBounds.Parse(expected), WindowBounds.Parse(defaultBounds)!.Value.ShrinkToScreen(new(1920, 0, 1366, 768)));

    [Theory]
    [InlineData("")]
    [InlineData("1 2 3")]
    [InlineData("1 2 3 four")]
    public void An_invalid_saved_window_position_is_ignored(string text) => Assert.Null(WindowBounds.Parse(text));

    [Theory]
    [InlineData(SDL_Keycode.SDLK_SPACE, SDL_Keymod.SDL_KMOD_NUM, true)]
    [InlineData(SDL_Keycode.SDLK_RETURN, SDL_Keymod.SDL_KMOD_LSHIFT, true)]
    [InlineData(SDL_Keycode.SDLK_SPACE, SDL_Keymod.SDL_KMOD_LCTRL, false)]
    [InlineData(SDL_Keycode.SDLK_SPACE, SDL_Keymod.SDL_KMOD_LALT, false)]
    [InlineData(SDL_Keycode.SDLK_SPACE, SDL_Keymod.SDL_KMOD_LGUI, false)]
    public void Shortcuts_that_switch_the_keyboard_or_open_the_window_menu_do_not_press_the_main_button(SDL_Keycode key, SDL_Keymod modifiers, bool presses) =>
        Assert.Equal(presses, KeyBindings.PressesMainButton(key, modifiers));

    [Theory]
    [InlineData(60, 60)]
    [InlineData(50, 50)]
    [InlineData(75, 60)]
    [InlineData(144, 60)]
    [InlineData(240, 60)]
    [InlineData(60, 30, true)]
    [InlineData(144, 30, true)]
    public void The_frame_rate_follows_the_display_up_to_60_or_up_to_30_when_idle(double displayRate, double expected, bool isIdle = false)
    {
        var now = 0.0;
        var pace = new FramePacer(now);
        var frames = 0;
        for (; now < 10; frames++)
        {
            now += pace.GetDelaySeconds(now);
            if (isIdle)
                now += Math.Max(pace.PlanIdleFrameAndGetDelaySeconds(now, 30), 0);
            pace.BeginFrameAndGetDeltaSeconds(now);
            // The frame takes a millisecond. Then the program waits for the next refresh of the display.
            now = Math.Ceiling((now + 0.001) * displayRate) / displayRate;
        }
        Assert.InRange(frames / 10.0, expected - 1, expected + 1);
    }

    [Fact]
    public void A_long_stall_advances_the_app_by_a_limited_time_step()
    {
        var pace = new FramePacer(0);
        pace.BeginFrameAndGetDeltaSeconds(0);
        Assert.Equal(0.03f, pace.BeginFrameAndGetDeltaSeconds(0.03));
        Assert.Equal(0.1f, pace.BeginFrameAndGetDeltaSeconds(7));
        Assert.Equal(0.02f, pace.BeginFrameAndGetDeltaSeconds(7.02), 4);
        pace.Resume(100);
        Assert.InRange(pace.BeginFrameAndGetDeltaSeconds(100), 0.01f, 0.02f);
    }

    [Fact]
    public void A_surface_that_could_not_be_created_is_created_for_the_next_frame()
    {
        using var surface = new FailingSurface();
        surface.BeginFrame(10, 10);
        surface.FailsNextTime = true;
        Assert.Throws<InvalidOperationException>(() => surface.BeginFrame(20, 20));
        surface.BeginFrame(20, 20).Clear(SKColors.Red);
        using var picture = surface.ReadImage();
        Assert.Equal(20, picture.Width);
    }

    private sealed class FailingSurface : Surface
    {
        public bool FailsNextTime { get; set; }

        protected override SKSurface CreateSurface(int width, int height)
        {
            if (!FailsNextTime)
                return SKSurface.Create(new SKImageInfo(width, height));
            FailsNextTime = false;
            throw new InvalidOperationException("The graphics card has no memory left");
        }

        protected override void EndFrame(SKSurface frame, List<SKRectI>? changedAreas) { }
        public override void Show() { }
    }

    [Fact]
    public unsafe void The_window_shows_its_picture_again_after_its_renderer_was_destroyed()
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy"u8);
        Assert.True(SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO), SDL_GetError());
        var window = SDL_CreateWindow("test", 20, 20, 0);
        using (var surface = new RasterSurface(window))
        {
            Show();
            SDL_DestroyRenderer(SDL_GetRenderer(window));
            surface.Recreate();
            Assert.Equal(0xFFu, Show());

            uint Show()
            {
                surface.BeginFrame(20, 20).Clear(SKColors.Red);
                surface.EndFrame();
                surface.Show();
                var shown = SDL_RenderReadPixels(SDL_GetRenderer(window), null);
                byte red;
                SDL_ReadSurfacePixel(shown, 10, 10, &red, null, null, null);
                SDL_DestroySurface(shown);
                return red;
            }
        }
        SDL_DestroyWindow(window);
        SDL_QuitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO);
    }

    [Fact]
    public void A_Closing_handler_can_prevent_the_window_from_closing()
    {
        using var app = TestApp.Start();
        void CancelClosing(ClosingEventArgs closing) => closing.Cancel();
        app.Closing += CancelClosing;
        app.Close();
        Assert.False(app.QuitRequested);
        app.Closing -= CancelClosing;
        app.Close();
        Assert.True(app.QuitRequested);
    }

    /// <summary>
    /// On Linux, the running instance listens on a socket in its home folder, and on another one in the folder XDG_RUNTIME_DIR. Either may be
    /// unavailable.
    /// </summary>
    /// <param name="firstHasFolder">Whether the environment variable XDG_RUNTIME_DIR is set for the first start.</param>
    /// <param name="isFolderUsable">Whether a socket can be created in that folder. The folder may belong to another user.</param>
    /// <param name="othersHaveFolder">Whether XDG_RUNTIME_DIR is set for the later starts. It may be missing after "su -" or "ssh", or in a cron job.</param>
    [Theory]
    [InlineData(false, false, false)]
    [InlineData(true, true, true)]
    [InlineData(true, true, false)]
    [InlineData(true, false, true)]
    [InlineData(false, true, true)]
    public void A_second_start_passes_its_arguments_to_the_running_instance(bool firstHasFolder, bool isFolderUsable, bool othersHaveFolder)
    {
        const string sessionFolder = "XDG_RUNTIME_DIR";
        var home = Directory.CreateTempSubdirectory("door-");
        var session = Directory.CreateTempSubdirectory("session-");
        var previousValue = Environment.GetEnvironmentVariable(sessionFolder);
        Environment.SetEnvironmentVariable(sessionFolder, firstHasFolder ? session.FullName : null);
        if (!isFolderUsable)
            session.CreateSubdirectory($"test-{Sha1.ComputeHex(home.FullName)[..16]}/full");
        App Start(params string[] arguments) =>
            new(new AppOptions { Name = "test", Home = home.FullName, SimulatedStartTime = TestApp.Morning, Arguments = arguments });
        using (var first = Start())
        using (var second = Start("friend", "Lotus é"))
        using (var third = Start())
        {
            Assert.False(InstancePipe.TrySendArguments(second));
            // Another user may have created a file with the pipe's name in the folder for temporary files.
            var squatter = Path.Combine(Path.GetTempPath(), $"CoreFxPipe_test-{Sha1.ComputeHex(home.FullName)[..16]}");
            Directory.CreateDirectory(squatter);
            var launchRequestCount = 0;
            using var pipe = new InstancePipe(first, () => Interlocked.Increment(ref launchRequestCount));
            Environment.SetEnvironmentVariable(sessionFolder, othersHaveFolder ? session.FullName : null);
            foreach (var laterStart in new[] { second, third })
            {
                // The pipe is closed for a moment after each start, so the next one may have to try again.
                Assert.Contains(Enumerable.Range(0, 5), _ => InstancePipe.TrySendArguments(laterStart));
                Assert.Equal(laterStart.Options.Arguments, pipe.DequeueLaunchRequest()!.Arguments);
            }
            Assert.Equal((2, null), (launchRequestCount, pipe.DequeueLaunchRequest()));
            Directory.Delete(squatter);
        }
        Environment.SetEnvironmentVariable(sessionFolder, previousValue);
        session.Delete(true);
        home.Delete(true);
    }

    /// <param name="screen">Value of DISPLAY for the second start.</param>
    [Theory]
    [InlineData(":7.0", false)]
    [InlineData(null, false)]
    [InlineData(":8", true)]
    public void A_second_start_on_another_display_reports_that_the_program_already_runs(string? screen, bool isAnother)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "Other systems have one display per user");
        string[] names = ["DISPLAY", "WAYLAND_DISPLAY"];
        var home = Directory.CreateTempSubdirectory("door-");
        var previousValue = names.Select(Environment.GetEnvironmentVariable).ToArray();
        Environment.SetEnvironmentVariable(names[0], ":7");
        Environment.SetEnvironmentVariable(names[1], null);
        using (var app = new App(new AppOptions { Name = "test", Home = home.FullName, SimulatedStartTime = TestApp.Morning }))
        using (new InstancePipe(app, static () => { }))
        {
            Environment.SetEnvironmentVariable(names[0], screen);
            var error = Record.Exception(() => Assert.Contains(Enumerable.Range(0, 5), _ => InstancePipe.TrySendArguments(app)));
            Assert.Equal(isAnother ? typeof(CannotStartException) : null, error?.GetType());
        }
        foreach (var (name, value) in names.Zip(previousValue))
            Environment.SetEnvironmentVariable(name, value);
        home.Delete(true);
    }
}
