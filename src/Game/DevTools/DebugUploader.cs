using System.Globalization;
using Morvane.Engine;

namespace Morvane.Game.DevTools;

/// <summary>Writes into the log what lies in the home folder: which files, and the preferences without their secrets.</summary>
public static class DebugUploader
{
    private static readonly string[] _secrets = ["token", "credentials", "registered", "auth", "code"];

    public static void LogData()
    {
        LogAllFiles();
        LogAllPreferences();
    }

    private static void LogAllFiles()
    {
        var home = MorvaneGame.App.Storage.Home;
        Log.Breadcrumb($"Data path: {home}");
        foreach (var file in new DirectoryInfo(home).EnumerateFiles("*", SearchOption.AllDirectories))
        {
            var folder = Path.GetRelativePath(home, file.DirectoryName!).Replace('\\', '/');
            var size = Math.Round(file.Length / 1024.0, 2, MidpointRounding.ToEven).ToString(CultureInfo.InvariantCulture);
            Log.Breadcrumb($"[FileList] [/{(folder == "." ? "" : folder)}] {file.Name} Size: {size} KB");
        }
    }

    private static void LogAllPreferences()
    {
        var preferences = MorvaneGame.App.Preferences;
        foreach (var key in preferences.Keys)
            Log.Breadcrumb($"{key} = {(Array.Exists(_secrets, secret => key.Contains(secret, StringComparison.OrdinalIgnoreCase)) ? "***" : preferences.GetText(key))}");
    }
}
