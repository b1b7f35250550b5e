using Morvane.Base;
using SDL;
using SkiaSharp;
using static SDL.SDL3;

namespace Morvane.Engine.Tests;

public class WindowTests
{
    private static readonly WindowPlace Main = new(0, 0, 1920, 1040);
    private static readonly WindowPlace Left = new(-1280, 100, 1280, 984);

    [Theory]
    [InlineData("0 0 2560 1400 100", "989 70 582 1260 100")]
    [InlineData("0 0 1366 768 100", "488 38 389 691 100")]
    [InlineData("0 0 3840 2080 200", "1393 104 1053 1872 200")]
    public void A_first_window_is_a_phone_in_the_middle_of_the_screen_and_broader_on_a_low_one(string screen, string window) =>
        Assert.Equal(WindowPlace.Parse(window), WindowPlace.In(WindowPlace.Parse(screen)!.Value));

    [Theory]
    [InlineData("-900 200 400 800", "-900 200 400 800", "stays where it was")]
    [InlineData("1800 900 400 800", "1520 240 400 800", "comes back in from the lower right corner")]
    [InlineData("50 -20 400 800", "50 32 400 800", "keeps room for its title")]
    [InlineData("100 100 1000 2016", "100 32 500 1008", "shrinks to the screen and keeps its shape")]
    [InlineData("3000 100 400 800", "697 52 526 936", "begins anew when its screen is gone")]
    [InlineData("100 100 10 10", "697 52 526 936", "begins anew when it had no size")]
    public void A_window_comes_back_where_it_can_be_seen(string was, string now, string because) =>
        Assert.True(WindowPlace.Parse(was)!.Value.Within([Main, Left]) == WindowPlace.Parse($"{now} 100"), because);

    [Theory]
    [InlineData("100 100 400 800 100", "100 100 800 1600 200")]
    [InlineData("100 100 800 1600 200", "100 100 800 1600 200")]
    [InlineData("100 100 800 1600 400", "100 100 400 800 200")]
    [InlineData("100 100 700 1500", "100 100 700 1500 200")]
    public void A_window_looks_as_large_as_before_if_that_was_kept(string was, string now) =>
        Assert.Equal(WindowPlace.Parse(now), WindowPlace.Parse(was)!.Value.Within([new(0, 0, 3840, 2080, 200)]));

    [Theory]
    [InlineData("0 0 500 1000 100", "1920 32 352 704 100")]
    [InlineData("0 0 420 731 100", "0 0 420 731 100")]
    public void A_window_that_the_desktop_puts_on_a_lower_screen_fits_there_with_its_title(string made, string fits) =>
        Assert.Equal(WindowPlace.Parse(fits), WindowPlace.Parse(made)!.Value.On(new(1920, 0, 1366, 768)));

    [Theory]
    [InlineData("")]
    [InlineData("1 2 3")]
    [InlineData("1 2 3 four")]
    public void A_damaged_place_is_none(string text) => Assert.Null(WindowPlace.Parse(text));

    [Theory]
    [InlineData(60, 60)]
    [InlineData(50, 50)]
    [InlineData(75, 60)]
    [InlineData(144, 60)]
    [InlineData(240, 60)]
    [InlineData(60, 30, true)]
    [InlineData(144, 30, true)]
    public void Frames_keep_the_pace_of_the_display_up_to_sixty_or_thirty_where_nobody_waits(double display, double expected, bool calm = false)
    {
        var now = 0.0;
        var pace = new FramePace(now);
        var frames = 0;
        for (; now < 10; frames++)
        {
            now += pace.Rest(now);
            if (calm)
                now += Math.Max(pace.Rest(now, 30), 0);
            pace.Begin(now);
            // Some work, then the next moment at which the display takes a picture.
            now = Math.Ceiling((now + 0.001) * display) / display;
        }
        Assert.InRange(frames / 10.0, expected - 1, expected + 1);
    }

    [Fact]
    public void A_stall_is_one_bounded_step()
    {
        var pace = new FramePace(0);
        pace.Begin(0);
        Assert.Equal(0.03f, pace.Begin(0.03));
        Assert.Equal(0.1f, pace.Begin(7));
        Assert.Equal(0.02f, pace.Begin(7.02), 4);
        pace.Resume(100);
        Assert.InRange(pace.Begin(100), 0.01f, 0.02f);
    }

    [Fact]
    public unsafe void A_picture_comes_back_when_the_system_has_lost_all_that_it_was_shown_with()
    {
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy"u8);
        Assert.True(SDL_InitSubSystem(SDL_InitFlags.SDL_INIT_VIDEO), SDL_GetError());
        var window = SDL_CreateWindow("test", 20, 20, 0);
        using (var surface = new RasterSurface(window))
        {
            Show();
            SDL_DestroyRenderer(SDL_GetRenderer(window));
            surface.Renew();
            Assert.Equal(0xFFu, Show());

            uint Show()
            {
                surface.Begin(20, 20).Clear(SKColors.Red);
                surface.Finish();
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
    public void A_program_can_hold_its_window_open_and_end_later()
    {
        using var app = TestApp.Start();
        void Hold(Closing closing) => closing.Hold();
        app.Closing += Hold;
        app.Close();
        Assert.False(app.QuitAsked);
        app.Closing -= Hold;
        app.Close();
        Assert.True(app.QuitAsked);
    }

    /// <param name="inSession">Linux has a folder for sockets then, and some homes hold none.</param>
    /// <param name="usable">It may be another user's.</param>
    /// <param name="callsFromThere">A start by "su -", "ssh" or a timetable doesn't know it.</param>
    [Theory]
    [InlineData(false, false, false)]
    [InlineData(true, true, true)]
    [InlineData(true, true, false)]
    [InlineData(true, false, true)]
    [InlineData(false, true, true)]
    public void A_second_start_hands_its_arguments_to_the_first(bool inSession, bool usable, bool callsFromThere)
    {
        const string sessionFolder = "XDG_RUNTIME_DIR";
        var (home, session, former) = (Directory.CreateTempSubdirectory("door-"), Directory.CreateTempSubdirectory("session-"),
            Environment.GetEnvironmentVariable(sessionFolder));
        Environment.SetEnvironmentVariable(sessionFolder, inSession ? session.FullName : null);
        if (!usable)
            session.CreateSubdirectory($"test-{Sha1.Hex(home.FullName)[..16]}/full");
        App Start(params string[] arguments) =>
            new(new AppOptions { Name = "test", Home = home.FullName, SteadyClock = TestApp.Morning, Arguments = arguments });
        using (var first = Start())
        using (var second = Start("friend", "Lotus é"))
        using (var third = Start())
        {
            Assert.False(FrontDoor.Knock(second));
            // Somebody else may have taken its name in the folder that all users share.
            var squatter = Path.Combine(Path.GetTempPath(), $"CoreFxPipe_test-{Sha1.Hex(home.FullName)[..16]}");
            Directory.CreateDirectory(squatter);
            var rings = 0;
            using var door = new FrontDoor(first, () => Interlocked.Increment(ref rings));
            Environment.SetEnvironmentVariable(sessionFolder, callsFromThere ? session.FullName : null);
            foreach (var caller in new[] { second, third })
            {
                // The door closes for a moment behind each caller; a start that comes just then knocks again.
                Assert.Contains(Enumerable.Range(0, 5), _ => FrontDoor.Knock(caller));
                Assert.Equal(caller.Options.Arguments, door.Open()!.Arguments);
            }
            Assert.Equal((2, null), (rings, door.Open()));
            Directory.Delete(squatter);
        }
        Environment.SetEnvironmentVariable(sessionFolder, former);
        session.Delete(true);
        home.Delete(true);
    }

    /// <param name="screen">What its session calls the one at which the user sits.</param>
    [Theory]
    [InlineData(":7.0", false)]
    [InlineData(null, false)]
    [InlineData(":8", true)]
    public void A_start_at_another_screen_says_that_the_program_runs_elsewhere(string? screen, bool isAnother)
    {
        Assert.SkipUnless(OperatingSystem.IsLinux(), "An account has one screen here");
        string[] names = ["DISPLAY", "WAYLAND_DISPLAY"];
        var (home, former) = (Directory.CreateTempSubdirectory("door-"), names.Select(Environment.GetEnvironmentVariable).ToArray());
        Environment.SetEnvironmentVariable(names[0], ":7");
        Environment.SetEnvironmentVariable(names[1], null);
        using (var app = new App(new AppOptions { Name = "test", Home = home.FullName, SteadyClock = TestApp.Morning }))
        using (new FrontDoor(app, static () => { }))
        {
            Environment.SetEnvironmentVariable(names[0], screen);
            var error = Record.Exception(() => Assert.Contains(Enumerable.Range(0, 5), _ => FrontDoor.Knock(app)));
            Assert.Equal(isAnother ? typeof(CannotStartException) : null, error?.GetType());
        }
        foreach (var (name, value) in names.Zip(former))
            Environment.SetEnvironmentVariable(name, value);
        home.Delete(true);
    }
}
