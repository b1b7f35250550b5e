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
            return IsOpenSslAvailable();
        }
        catch (EntryPointNotFoundException)
        {
            // This build of the .NET runtime lacks the function, as it finds OpenSSL in another way. Assume that OpenSSL is installed.
            return true;
        }
    }

    [LibraryImport("libSystem.Security.Cryptography.Native.OpenSsl", EntryPoint = "CryptoNative_OpenSslAvailable")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool IsOpenSslAvailable();
}
