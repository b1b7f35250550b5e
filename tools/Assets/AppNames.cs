using System.Security;
using Morvane.Base;
using Morvane.Rules;

namespace Morvane.Assets;

/// <summary>
/// Writes resource files for the Android and iOS projects, with the game's name in each language. Those for iOS also contain the reason why the game
/// asks for permission to track the player.
/// </summary>
internal static class AppNames
{
    private const string PackageName = "morvane.resources", NameKey = "morvane_capital", TrackingReasonKey = "att_desc";

    /// <param name="textFolder">Folder with a text table for each language.</param>
    /// <param name="warn">Called with a message for each missing text.</param>
    public static void Write(string textFolder, string outputFolder, Action<string> warn)
    {
        Save("android/AndroidManifest.xml", $"""<?xml version="1.0" encoding="utf-8"?><manifest package="{PackageName}"></manifest>""");
        foreach (var language in Enum.GetValues<E_GameLanguage>())
        {
            var file = Path.Combine(textFolder, $"{language}.json");
            if (!File.Exists(file))
            {
                warn($"There is no text table for {language}");
                continue;
            }
            var table = Json.Read<Dictionary<string, string>>(File.ReadAllText(file));
            var code = language.GetDescription();
            if (FindText(NameKey) is { } name)
            {
                var escapedName = SecurityElement.Escape(EscapeQuotes(name));
                var strings = $"""<?xml version="1.0" encoding="utf-8"?><resources><string name="app_name">{escapedName}</string></resources>""";
                Save($"android/res/values-{code}/strings.xml", strings);
                if (language == E_GameLanguage.English)
                    Save("android/res/values/strings.xml", strings);
            }
            // The iOS project already contains the English texts.
            if (language != E_GameLanguage.English)
            {
                var displayName = FormatEntry("CFBundleDisplayName", FindText(NameKey));
                var trackingReason = FormatEntry("NSUserTrackingUsageDescription", FindText(TrackingReasonKey));
                Save($"ios/{code}.lproj/InfoPlist.strings", displayName + trackingReason);
            }

            string? FindText(string key)
            {
                if (table.TryGetValue(key, out var text))
                    return text;
                warn($"{language} has no \"{key}\"");
                return null;
            }
        }

        void Save(string file, string text)
        {
            var path = Path.Combine(outputFolder, file);
            Directory.CreateDirectory(Path.GetDirectoryName(path)!);
            File.WriteAllText(path, text);
        }
    }

    private static string FormatEntry(string key, string? text) => text is null ? "" : $"\"{key}\" = \"{EscapeQuotes(text)}\";\n";

    private static string EscapeQuotes(string text) => text.Replace("\\", "\\\\").Replace("\"", "\\\"").Replace("'", "\\'").Replace("\n", "\\n");
}
