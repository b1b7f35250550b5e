using System.Diagnostics;
using System.Text.RegularExpressions;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>
/// Temporary HTML page for the user's browser on Linux. It is stored in the user's home folder, because some browsers can't read hidden folders such
/// as the program's own. A background process deletes the page later, even if the program has ended.
/// </summary>
internal static partial class TemporaryPage
{
    /// <summary>
    /// Shell script that opens the page $0 with the command $2. The page is deleted after $1 seconds, or at the end of the session. The script
    /// doesn't wait for the command, which may run as long as the browser. Don't let SDL open the page, unless <see cref="NeedsActivationToken"/> is
    /// true: SDL would first ask the desktop's portal, which may report success without opening the page.
    /// </summary>
    private const string PageOpeningScript = """
        exec < /dev/null > /dev/null 2>&1
        command -v xdg-open || { rm -f "$0"; exit 1; }
        (trap 'rm -f "$0"; exit' TERM; $2 "$0" & trap '' HUP; sleep $1 & wait $!; rm -f "$0") &
        """;

    /// <summary>
    /// True on GNOME and KDE with Wayland. There, a running browser only comes to the front if it receives a token from the program's window. SDL
    /// requests this token, so SDL must open the page. Pass SDL the plain path of the page: it would pass a URL to the desktop's portal, which may
    /// not open the page.
    /// </summary>
    private static bool NeedsActivationToken => SDL_GetCurrentVideoDriver() == "wayland"
        && Environment.GetEnvironmentVariable("XDG_CURRENT_DESKTOP") is { } desktop
        && (desktop.Contains("GNOME", StringComparison.Ordinal) || desktop.Contains("KDE", StringComparison.Ordinal));

    private static string Folder =>
        Environment.GetFolderPath(Environment.SpecialFolder.UserProfile, Environment.SpecialFolderOption.DoNotVerify);

    /// <summary>Returns a path for a new page. The random number in its name distinguishes pages from the user's own files.</summary>
    public static string CreatePath(string programName, string pageName) => Path.Combine(Folder, $"{programName}-{pageName}-{Guid.NewGuid():N}.html");

    /// <summary>
    /// Deletes old pages that still exist, e.g. because the computer was switched off before <see cref="PageOpeningScript"/> could delete them.
    /// </summary>
    public static void DeleteOldPages(string programName) => DeleteOldPages(programName, Folder);

    internal static void DeleteOldPages(string programName, string folder)
    {
        try
        {
            foreach (var page in new DirectoryInfo(folder).EnumerateFiles($"{programName}-*"))
                // Keep newer pages: a browser may still be opening them, possibly on another computer that uses the same home folder and has a
                // different clock.
                if (PageSuffixRegex().IsMatch(page.Name) && (DateTime.UtcNow - page.LastWriteTimeUtc).TotalHours > 1)
                    page.Delete();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The next start tries again.
        }
    }

    /// <summary>Matches the end of a page's file name. Incomplete pages end with ".new".</summary>
    [GeneratedRegex("-[0-9a-f]{32}\\.html(\\.new)?$")]
    private static partial Regex PageSuffixRegex();

    /// <param name="lifetimeSeconds">
    /// Seconds until the page is deleted. Must be long enough for the browser to start, and for the user to reload the page.
    /// </param>
    /// <returns>False if no browser can be opened.</returns>
    public static bool Show(string file, int lifetimeSeconds = 300)
    {
        var opensWithSdl = NeedsActivationToken;
        using var shell = Process.Start("/bin/sh", ["-c", PageOpeningScript, file, $"{lifetimeSeconds}", opensWithSdl ? ":" : "xdg-open"]);
        shell.WaitForExit();
        return shell.ExitCode == 0 && (!opensWithSdl || SDL_OpenURL(file));
    }
}
