using System.Globalization;
using System.Runtime.InteropServices;

namespace Morvane.Base;

/// <summary>
/// Supports Linux systems without the ICU libraries, which contain data about languages and countries. By default, .NET ends the program if these
/// libraries are missing.
/// </summary>
public static partial class Cultures
{
    /// <summary>
    /// Lets the program run without ICU. Texts are then sorted by character code, and the user's country is unknown, but the program still uses their
    /// language. Must be called before anything else, because .NET looks for ICU as soon as a text is compared or formatted.
    /// </summary>
    public static void AllowMissingIcu()
    {
        // Many guides advise users to set this variable for the whole system. The game would then have no data about languages, and couldn't start
        // any level.
        Environment.SetEnvironmentVariable("DOTNET_SYSTEM_GLOBALIZATION_INVARIANT", null);
        if (!OperatingSystem.IsLinux() || IsIcuInstalled())
            return;
        AppContext.SetSwitch("System.Globalization.Invariant", true);
        AppContext.SetSwitch("System.Globalization.PredefinedCulturesOnly", false);
        var name = new[] { "LC_ALL", "LC_MESSAGES", "LANG" }.Select(Environment.GetEnvironmentVariable)
            .FirstOrDefault(value => value is { Length: > 1 })?.Split('.', '@')[0].Replace('_', '-');
        if (name is not (null or "C" or "POSIX"))
            CultureInfo.CurrentUICulture = new CultureInfo(name);
    }

    private static bool IsIcuInstalled()
    {
        try
        {
            return LoadIcu() != 0;
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            // This .NET runtime doesn't have the function GlobalizationNative_LoadICU, and looks for ICU in another way.
            return true;
        }
    }

    [LibraryImport("libSystem.Globalization.Native", EntryPoint = "GlobalizationNative_LoadICU")]
    private static partial int LoadIcu();
}
