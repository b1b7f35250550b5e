using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>Checks for system libraries that can't be shipped with the program. They are only missing on some minimal Linux systems.</summary>
internal static class SystemLibraries
{
    /// <summary>
    /// File names of the OpenSSL versions that .NET supports. Without OpenSSL, .NET ends the program at the first hash computation, without telling
    /// the user why.
    /// </summary>
    private static readonly string[] _sslLibraries = ["libssl.so.3", "libssl.so.1.1", "libssl.so.1.0.2", "libssl.so.1.0.0", "libssl.so.10"];

    private static readonly string[] _x11Libraries = ["libX11.so.6", "libXext.so.6"];

    /// <summary>False if the program was started on Linux without a desktop.</summary>
    public static bool HasDisplay { get; } = !OperatingSystem.IsLinux()
        || new[] { "DISPLAY", "WAYLAND_DISPLAY" }.Any(static name => Environment.GetEnvironmentVariable(name) is { Length: > 0 });

    /// <exception cref="CannotStartException">The Linux system is too old for SDL.</exception>
    public static void ThrowIfSystemTooOldForSdl(string programName)
    {
        try
        {
            _ = SDL_GetVersion();
        }
        catch (DllNotFoundException error) when (error.Message.Contains("GLIBC", StringComparison.Ordinal))
        {
            throw new CannotStartException(
                $"{programName} needs a newer Linux than this one: from 2022 or later, such as Ubuntu 22.04, Linux Mint 21 or Debian 12.");
        }
    }

    /// <exception cref="CannotStartException">OpenSSL is missing.</exception>
    public static void ThrowIfOpenSslMissing(string programName)
    {
        if (OperatingSystem.IsLinux() && !_sslLibraries.Any(IsInstalled))
            throw new CannotStartException($"{programName} needs {_sslLibraries[0]}. Install it first, on Debian with \"apt install libssl3\".");
    }

    /// <summary>Returns a message that explains to the user why the window can't be opened.</summary>
    /// <param name="sdlError">The error message from SDL.</param>
    public static string DescribeWindowError(string programName, string? sdlError)
    {
        var missing = string.Join(" and ", OperatingSystem.IsLinux() && HasDisplay ? _x11Libraries.Where(static name => !IsInstalled(name)) : []);
        return missing.Length > 0
            ? $"{programName} needs {missing} to open its window. Install them first, on Debian with \"apt install libx11-6 libxext6\"."
            : $"{programName} needs a display to open its window. Start it from a desktop, or on a virtual display with xvfb-run ({sdlError}).";
    }

    private static bool IsInstalled(string libraryName) => NativeLibrary.TryLoad(libraryName, out _);
}
