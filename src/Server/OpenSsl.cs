using System.Runtime.InteropServices;

namespace Morvane.Server;

/// <summary>Checks that OpenSSL is installed. Without it, .NET on Linux would end the process when it first has to encrypt something.</summary>
internal static partial class OpenSsl
{
    /// <exception cref="DllNotFoundException">OpenSSL isn't installed.</exception>
    public static void EnsureInstalled()
    {
        if (OperatingSystem.IsLinux() && !IsInstalled())
            throw new DllNotFoundException("OpenSSL is missing. Install it first: on Debian and Ubuntu, the package is libssl3 or libssl3t64.");
    }

    private static bool IsInstalled()
    {
        try
        {
            return GetOpenSslAvailability() != 0;
        }
        catch (EntryPointNotFoundException)
        {
            // This build of the .NET runtime doesn't have the function, and finds OpenSSL in another way.
            return true;
        }
    }

    /// <returns>0 if OpenSSL isn't installed.</returns>
    [LibraryImport("libSystem.Security.Cryptography.Native.OpenSsl", EntryPoint = "CryptoNative_OpenSslAvailable")]
    private static partial int GetOpenSslAvailability();
}
