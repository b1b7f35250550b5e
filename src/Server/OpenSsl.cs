using System.Runtime.InteropServices;

namespace Morvane.Server;

/// <summary>On Linux it does all encryption, and .NET ends any program that looks for it in vain: the server would, with the first game.</summary>
internal static partial class OpenSsl
{
    /// <exception cref="DllNotFoundException">Somebody has to install it.</exception>
    public static void Require()
    {
        if (OperatingSystem.IsLinux() && !IsThere())
            throw new DllNotFoundException("this system has no OpenSSL. Install its library first: Debian and Ubuntu call it libssl3, or libssl3t64.");
    }

    private static bool IsThere()
    {
        try
        {
            return IsAvailable() != 0;
        }
        catch (EntryPointNotFoundException)
        {
            // Another runtime, which will look for it in its own way.
            return true;
        }
    }

    [LibraryImport("libSystem.Security.Cryptography.Native.OpenSsl", EntryPoint = "CryptoNative_OpenSslAvailable")]
    private static partial int IsAvailable();
}
