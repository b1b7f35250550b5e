using System.Diagnostics;
using System.Text.RegularExpressions;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// A page for the user's browser on Linux. Some browsers there may read no hidden folder, and a program's home is in one: so the page lies beside
/// the user's own things, and goes by itself, even if the program ends at once.
/// </summary>
internal static partial class PassingPage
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

    private static string Folder =>
        Environment.GetFolderPath(Environment.SpecialFolder.UserProfile, Environment.SpecialFolderOption.DoNotVerify);

    /// <summary>By so long a number nobody else names a file.</summary>
    public static string NewFile(string program, string name) => Path.Combine(Folder, $"{program}-{name}-{Guid.NewGuid():N}.html");

    /// <summary>Takes pages away that have stayed: a power cut, say, ends also who waits to do it.</summary>
    public static void TakeAwayOld(string program) => TakeAwayOld(program, Folder);

    internal static void TakeAwayOld(string program, string folder)
    {
        try
        {
            foreach (var page in new DirectoryInfo(folder).EnumerateFiles($"{program}-*"))
                // A browser may still be on its way to a newer one, also on another computer with the same home and a clock of its own.
                if (Number().IsMatch(page.Name) && (DateTime.UtcNow - page.LastWriteTimeUtc).TotalHours > 1)
                    page.Delete();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The next start tries again.
        }
    }

    /// <summary>Also one that was still being written.</summary>
    [GeneratedRegex("-[0-9a-f]{32}\\.html(\\.new)?$")]
    private static partial Regex Number();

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
