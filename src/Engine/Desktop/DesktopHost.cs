using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>The program can't begin here, for a reason that its user can do something about.</summary>
public sealed class CannotStartException(string message) : Exception(message);

/// <summary>Runs a program in a native window.</summary>
public static class DesktopHost
{
    /// <returns>What the process should end with: 0 if all went well.</returns>
    public static int Run(AppOptions options, Action<App> start)
    {
        using var app = new App(options);
        try
        {
            Open(app);
        }
        catch (CannotStartException error)
        {
            Console.Error.WriteLine(error.Message);
            return 1;
        }
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, End);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, End);
        start(app);
        while (!app.QuitAsked)
            app.Window!.Frame();
        return 0;
    }

    /// <summary>Gives the program a window and a voice. Its frames then come from <see cref="IWindow.Frame"/>.</summary>
    public static void Open(App app)
    {
        app.Window = new DesktopWindow(app);
        app.Audio.UseSpeakers = true;
    }

    /// <summary>The system wants the program to end: let it end in good order, in its own thread.</summary>
    private static unsafe void End(PosixSignalContext signal)
    {
        var ending = new SDL_Event { type = (uint)SDL_EventType.SDL_EVENT_TERMINATING };
        signal.Cancel = SDL_PushEvent(&ending);
    }
}
