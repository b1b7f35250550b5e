using System.ComponentModel;
using System.Diagnostics;
using System.Security;
using System.Text.RegularExpressions;
using Microsoft.Win32;
using SDL;

namespace Morvane.Engine;

/// <summary>
/// Registers a published program with the desktop, so that links with its URL scheme open it. On Linux, this also adds it to the application menu.
/// </summary>
internal static partial class DesktopEntry
{
    /// <summary>Registers the program, or updates its path. Called at each start, because the player may have moved the program.</summary>
    public static void Register(AppOptions options)
    {
        var dataFolder = Path.TrimEndingDirectorySeparator(AppContext.BaseDirectory);
        // In a published program, the executable that players start is one folder above all other files. Development builds have none there, and aren't
        // registered.
        var programPath = Path.Combine(Path.GetDirectoryName(dataFolder)!, Path.GetFileName(Environment.ProcessPath!));
        if (options.LinkScheme is not { } linkScheme || !File.Exists(programPath))
            return;
        try
        {
            if (OperatingSystem.IsWindows())
            {
                var key = $@"HKEY_CURRENT_USER\Software\Classes\{linkScheme}";
                Registry.SetValue(key, "URL Protocol", "");
                Registry.SetValue($@"{key}\shell\open\command", "", $"\"{programPath}\" \"%1\"");
            }
            else if (OperatingSystem.IsLinux())
                // StartupNotify: Must be true on Wayland, so that the program receives the token that brings its window to the front. Must be false on
                // X11, otherwise the mouse cursor would stay busy for some time, because SDL doesn't report that the window has opened.
                WriteEntryFile(Path.Combine(Storage.AppDataFolder, "applications"), $"{options.Name.ToLowerInvariant()}.desktop", $"""
                    [Desktop Entry]
                    Type=Application
                    Name={options.Name}
                    Exec={CreateExecCommand(programPath)} %u
                    TryExec={programPath.Replace(@"\", @"\\")}
                    Icon={Path.Combine(dataFolder, "icon.svg").Replace(@"\", @"\\")}
                    Categories=Game;LogicGame;
                    MimeType=x-scheme-handler/{linkScheme};
                    StartupNotify={(SDL3.SDL_GetCurrentVideoDriver() == "wayland" ? "true" : "false")}

                    """);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or SecurityException)
        {
            // The program also works without being registered.
        }
    }

    /// <summary>Quotes the path of the program for the Exec line of a desktop entry.</summary>
    private static string CreateExecCommand(string programPath)
    {
        // Escape backslashes twice: first because of the quotation marks, and then again, as in any text value of a desktop entry.
        var path = SpecialCharacterRegex().Replace(programPath, @"\$0").Replace(@"\", @"\\").Replace("%", "%%");
        // GNOME hides entries whose first word contains "%%". If the path contains a percent sign, start the program through "nice". ("env" would
        // mistake a path with "=" for a variable.)
        return programPath.Contains('%') ? $"nice -n 0 \"{path}\"" : $"\"{path}\"";
    }

    private static void WriteEntryFile(string folder, string fileName, string text)
    {
        var file = Path.Combine(folder, fileName);
        if (File.Exists(file) && File.ReadAllText(file) == text)
            return;
        Storage.WritePrivateFile(file, text);
        try
        {
            // Update the desktop's index of URL schemes. Use the full path: otherwise, a program of the same name in the current folder would be
            // run.
            Process.Start("/usr/bin/update-desktop-database", [folder]).Dispose();
        }
        catch (Win32Exception)
        {
            // Desktops without update-desktop-database have no index, and read the entry files directly.
        }
    }

    [GeneratedRegex(@"[\\""`$]")]
    private static partial Regex SpecialCharacterRegex();
}
