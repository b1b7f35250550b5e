using System.Globalization;
using System.Runtime.InteropServices;

namespace Morvane.Base;

/// <summary>What the system knows about languages. On Linux that is the ICU libraries, and .NET ends any program that lacks them.</summary>
public static partial class Cultures
{
    /// <summary>
    /// Lets the program run without them: it then sorts by code and knows no countries, but still the user's language. To be
    /// called before all else, for the first text that is compared or formatted decides.
    /// </summary>
    public static void MayBeMissing()
    {
        // Set for all programs, as many a guide advises, it would let this one know no language, and no level would begin.
        Environment.SetEnvironmentVariable("DOTNET_SYSTEM_GLOBALIZATION_INVARIANT", null);
        if (!OperatingSystem.IsLinux() || IsThere())
            return;
        AppContext.SetSwitch("System.Globalization.Invariant", true);
        AppContext.SetSwitch("System.Globalization.PredefinedCulturesOnly", false);
        var name = new[] { "LC_ALL", "LC_MESSAGES", "LANG" }.Select(Environment.GetEnvironmentVariable)
            .FirstOrDefault(value => value is { Length: > 1 })?.Split('.', '@')[0].Replace('_', '-');
        if (name is not (null or "C" or "POSIX"))
            CultureInfo.CurrentUICulture = new CultureInfo(name);
    }

    private static bool IsThere()
    {
        try
        {
            return LoadIcu() != 0;
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException)
        {
            // Another runtime, which will look for them in its own way.
            return true;
        }
    }

    [LibraryImport("libSystem.Globalization.Native", EntryPoint = "GlobalizationNative_LoadICU")]
    private static partial int LoadIcu();
}
