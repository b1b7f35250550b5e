using System.Diagnostics;
using Morvane.Rules;

namespace Morvane.Packing;

/// <summary>Creates an application bundle. Without one, macOS would show no icon, and open the game in a terminal.</summary>
internal static class MacBundle
{
    /// <summary>
    /// Command for ad-hoc signing, which needs no certificate. macOS never opens unsigned downloads, but players can allow programs with an ad-hoc
    /// signature.
    /// </summary>
    public const string SignCommand = "/usr/bin/codesign --force --deep --sign -";

    /// <summary>Language codes that macOS uses in addition to those of the game.</summary>
    private static readonly string[] _extraLanguageCodes = ["nb", "nn", "hr", "bs", "zh-Hans", "zh-Hant"];

    public static string GetProgramPath(string name) => $"{name}.app/Contents/MacOS/{name}";

    public static string GetDataPath(string name) => $"{name}.app/Contents/Resources";

    /// <summary>
    /// Writes Info.plist, and moves all data to the Resources folder, as macOS treats every file beside the program as code that has to be signed.
    /// </summary>
    public static void CreateBundle(string folder, string name, string version)
    {
        var programFolder = Path.GetDirectoryName(Path.Combine(folder, GetProgramPath(name)))!;
        var data = Path.Combine(folder, GetDataPath(name));
        Directory.CreateDirectory(data);
        foreach (var path in Directory.GetFileSystemEntries(programFolder))
            if (Path.GetFileName(path) != name && Path.GetExtension(path) != ".dylib")
                Directory.Move(path, Path.Combine(data, Path.GetFileName(path)));
        File.WriteAllText(Path.Combine(folder, $"{name}.app/Contents/Info.plist"), CreateInfoPlist(name, version));
    }

    /// <summary>Signs the application bundle. Returns false if this isn't a Mac, as only macOS has the necessary tool.</summary>
    public static bool TrySign(string folder, string name)
    {
        if (!OperatingSystem.IsMacOS())
            return false;
        var words = SignCommand.Split(' ');
        using var signing = Process.Start(words[0], [.. words[1..], Path.Combine(folder, $"{name}.app")]);
        signing.WaitForExit();
        if (signing.ExitCode != 0)
            throw new InvalidDataException("The program could not be signed");
        return true;
    }

    private static string CreateInfoPlist(string name, string version)
    {
        // macOS starts the game in the first of the user's preferred languages that is listed here.
        var languages = Enum.GetValues<E_GameLanguage>().Select(static language => language.GetDescription()).Concat(_extraLanguageCodes);
        return $"""
            <?xml version="1.0" encoding="UTF-8"?>
            <!DOCTYPE plist PUBLIC "-//Apple//DTD PLIST 1.0//EN" "http://www.apple.com/DTDs/PropertyList-1.0.dtd">
            <plist version="1.0">
              <dict>
                <key>CFBundleName</key><string>{name}</string>
                <key>CFBundleExecutable</key><string>{name}</string>
                <key>CFBundleIdentifier</key><string>game.{name.ToLowerInvariant()}</string>
                <key>CFBundleIconFile</key><string>icon</string>
                <key>CFBundlePackageType</key><string>APPL</string>
                <key>CFBundleShortVersionString</key><string>{version}</string>
                <key>CFBundleVersion</key><string>{version}</string>
                <key>CFBundleDevelopmentRegion</key><string>en</string>
                <key>CFBundleLocalizations</key>
                <array>
                  {string.Join("\n      ", languages.Select(static code => $"<string>{code}</string>"))}
                </array>
                <key>CFBundleURLTypes</key>
                <array>
                  <dict>
                    <key>CFBundleURLName</key><string>{name}</string>
                    <key>CFBundleURLSchemes</key><array><string>{name.ToLowerInvariant()}</string></array>
                  </dict>
                </array>
                <key>LSMinimumSystemVersion</key><string>12.0</string>
                <key>NSHighResolutionCapable</key><true/>
              </dict>
            </plist>

            """.ReplaceLineEndings("\n");
    }
}
