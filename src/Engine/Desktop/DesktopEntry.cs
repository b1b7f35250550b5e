using System.ComponentModel;
using System.Diagnostics;
using System.Security;
using System.Text.RegularExpressions;
using Microsoft.Win32;
using SDL;

namespace Morvane.Engine;

/// <summary>Lets the desktop know a program that was handed over: a Linux menu shows it, and links of its own type open it.</summary>
internal static partial class DesktopEntry
{
    /// <summary>Written anew at each start: the player may have moved the program.</summary>
    public static void Keep(AppOptions options)
    {
        var files = Path.TrimEndingDirectorySeparator(AppContext.BaseDirectory);
        // Handed over, what starts it stands above its files; while it is being built, there is nothing.
        var program = Path.Combine(Path.GetDirectoryName(files)!, Path.GetFileName(Environment.ProcessPath!));
        if (options.LinkType is not { } type || !File.Exists(program))
            return;
        try
        {
            if (OperatingSystem.IsWindows())
            {
                var key = $@"HKEY_CURRENT_USER\Software\Classes\{type}";
                Registry.SetValue(key, "URL Protocol", "");
                Registry.SetValue($@"{key}\shell\open\command", "", $"\"{program}\" \"%1\"");
            }
            else if (OperatingSystem.IsLinux())
                // Only who wants to be notified of the start gets the token that brings a window to the front on Wayland. SDL tells no X11
                // desktop that the window is there: the mouse would wait for it. GNOME shows no entry whose first word has a "%%": there another
                // program comes first, and starts this one. "env" would take a name with a "=" for a setting.
                Write(Path.Combine(Storage.SystemFolder, "applications"), $"{options.Name.ToLowerInvariant()}.desktop", $"""
                    [Desktop Entry]
                    Type=Application
                    Name={options.Name}
                    Exec={(program.Contains('%') ? "nice -n 0 " : "")}"{SpecialInQuotes().Replace(program, @"\$0").Replace(@"\", @"\\").Replace("%", "%%")}" %u
                    TryExec={program.Replace(@"\", @"\\")}
                    Icon={Path.Combine(files, "icon.svg").Replace(@"\", @"\\")}
                    Categories=Game;LogicGame;
                    MimeType=x-scheme-handler/{type};
                    StartupNotify={(SDL3.SDL_GetCurrentVideoDriver() == "wayland" ? "true" : "false")}

                    """);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException or SecurityException)
        {
            // The game plays as well without.
        }
    }

    private static void Write(string folder, string name, string text)
    {
        var file = Path.Combine(folder, name);
        if (File.Exists(file) && File.ReadAllText(file) == text)
            return;
        Storage.WriteAlone(file, text);
        try
        {
            // Links are looked for in its index. Without its folder, any program of this name in the working folder would be run.
            Process.Start("/usr/bin/update-desktop-database", [folder]).Dispose();
        }
        catch (Win32Exception)
        {
            // Such a desktop reads the files themselves.
        }
    }

    [GeneratedRegex(@"[\\""`$]")]
    private static partial Regex SpecialInQuotes();
}
