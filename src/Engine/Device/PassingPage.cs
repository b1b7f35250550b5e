using System.Diagnostics;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// A page for the user's browser on Linux. Some browsers there may read no hidden folder, and a program's home is in one: so the page lies beside
/// the user's own things, and goes by itself, even if the program ends at once.
/// </summary>
internal static class PassingPage
{
    /// <summary>
    /// SDL would ask the desktop's portal first, which says that it opens a file, and doesn't. Some desktops run the browser within this: nobody
    /// waits for it, and at the session's end the page goes at once.
    /// </summary>
    private const string Open = """
        exec < /dev/null > /dev/null 2>&1
        command -v xdg-open || { rm -f "$0"; exit 1; }
        (trap 'rm -f "$0"; exit' TERM; $2 "$0" & trap '' HUP; sleep $1 & wait $!; rm -f "$0") &
        """;

    /// <summary>
    /// On these desktops a browser that runs already comes to the front only with a token that SDL gets from the window. The portal refuses a mere path.
    /// </summary>
    private static bool NeedsToken => SDL_GetCurrentVideoDriver() == "wayland"
        && Environment.GetEnvironmentVariable("XDG_CURRENT_DESKTOP") is { } desktop
        && (desktop.Contains("GNOME", StringComparison.Ordinal) || desktop.Contains("KDE", StringComparison.Ordinal));

    public static string NewFile(string program, string name) => Path.Combine(
        Environment.GetFolderPath(Environment.SpecialFolder.UserProfile), $"{program}-{name}-{Path.GetRandomFileName()[..8]}.html");

    /// <param name="seconds">How long it stays: a browser may have to start first, and its reader to load the page again.</param>
    /// <returns>False if the system knows no way to a browser.</returns>
    public static bool Show(string file, int seconds = 300)
    {
        var bySdl = NeedsToken;
        using var shell = Process.Start("/bin/sh", ["-c", Open, file, $"{seconds}", bySdl ? ":" : "xdg-open"]);
        shell.WaitForExit();
        return shell.ExitCode == 0 && (!bySdl || SDL_OpenURL(file));
    }
}
