using System.Runtime.InteropServices;
using SDL;
using SkiaSharp;

namespace Morvane.Game.Tests;

/// <summary>Runs the game in a real window. The tests are explicit, as they need a display: .ci/run starts them on a virtual one.</summary>
public class WindowTests
{
    [Theory(Explicit = true)]
    [InlineData("window.png", "opengl")]
    [InlineData("window-without-opengl.png", "software")]
    public void A_real_window_shows_the_same_picture_as_the_game_without_a_window(string file, string renderer)
    {
        SDL3.SDL_SetHint(SDL3.SDL_HINT_RENDER_DRIVER, renderer);
        var home = Directory.CreateTempSubdirectory("morvane-");
        try
        {
            using var app = new App(GameStart.Options with { Home = home.FullName });
            var errors = new List<Exception>();
            app.Failed += errors.Add;
            DesktopHost.OpenWindow(app);
            GameStart.Start(app);
            while (app.Clock.ElapsedSeconds < 2)
                app.Window!.RunFrame();

            using var shown = app.Window!.TakeScreenshot();
            var path = Path.Combine(Environment.GetEnvironmentVariable("PICTURES") ?? Path.GetTempPath(), file);
            shown.Save(path);
            Console.WriteLine($"{path}: {shown.Width} x {shown.Height} pixels, {CountColors(shown)} colours");

            Assert.Empty(errors);
            // The aspect ratio depends on the height of the display.
            Assert.InRange(shown.Width / (double)shown.Height, 9 / 19.5 - 0.01, 9 / 16.0 + 0.01);
            Assert.InRange(CountColors(shown), 1000, int.MaxValue);
            using var expected = app.RenderToImage();
            Assert.InRange(GetAverageDifference(shown, expected), 0, 1);
        }
        finally
        {
            home.Delete(true);
        }
    }

    [Fact(Explicit = true)]
    public void An_X11_error_does_not_end_the_game()
    {
        using var app = new App(GameStart.Options with { SimulatedStartTime = DateTime.UnixEpoch });
        DesktopHost.OpenWindow(app);
        if (SDL3.SDL_GetCurrentVideoDriver() != "x11")
            return;
        var display = XOpenDisplay(0);
        XDestroyWindow(display, 1);
        // By default, the X11 library would end the process here.
        XSync(display, 0);
        app.Window!.RunFrame();
    }

    [DllImport("libX11.so.6")]
    private static extern nint XOpenDisplay(nint name);

    [DllImport("libX11.so.6")]
    private static extern int XDestroyWindow(nint display, nint window);

    [DllImport("libX11.so.6")]
    private static extern int XSync(nint display, int discard);

    private static byte[] ReadPixels(SKImage image)
    {
        var info = new SKImageInfo(image.Width, image.Height, SKColorType.Rgba8888);
        using var bitmap = new SKBitmap(info);
        Assert.True(image.ReadPixels(info, bitmap.GetPixels()));
        return bitmap.GetPixelSpan().ToArray();
    }

    private static int CountColors(SKImage image) =>
        new HashSet<uint>(MemoryMarshal.Cast<byte, uint>(ReadPixels(image)).ToArray()).Count;

    /// <summary>Average difference between the pictures' colour values, from 0 to 255.</summary>
    private static double GetAverageDifference(SKImage a, SKImage b) =>
        ReadPixels(a).Zip(ReadPixels(b), (first, second) => Math.Abs(first - second)).Average();
}
