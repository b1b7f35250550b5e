using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Morvane.Engine;

/// <summary>What only a Linux system itself can have, and some bare ones lack. On other systems it is always there.</summary>
internal static class SystemLibraries
{
    /// <summary>One of these will do. Without any, .NET ends the program at its first hash, and nobody learns why.</summary>
    private static readonly string[] _ssl = ["libssl.so.3", "libssl.so.1.1", "libssl.so.1.0.2", "libssl.so.1.0.0", "libssl.so.10"];

    private static readonly string[] _window = ["libX11.so.6", "libXext.so.6"];

    /// <summary>Where the program was started from a bare console there is none.</summary>
    public static bool HasScreen { get; } = !OperatingSystem.IsLinux()
        || new[] { "DISPLAY", "WAYLAND_DISPLAY" }.Any(static name => Environment.GetEnvironmentVariable(name) is { Length: > 0 });

    /// <exception cref="CannotStartException">The system is older than SDL can bear.</exception>
    public static void NeedSdl(string program)
    {
        try
        {
            _ = SDL_GetVersion();
        }
        catch (DllNotFoundException error) when (error.Message.Contains("GLIBC", StringComparison.Ordinal))
        {
            throw new CannotStartException(
                $"{program} needs a newer Linux than this one: from 2022 or later, such as Ubuntu 22.04, Linux Mint 21 or Debian 12.");
        }
    }

    /// <exception cref="CannotStartException">There is no OpenSSL.</exception>
    public static void NeedSsl(string program)
    {
        if (OperatingSystem.IsLinux() && !_ssl.Any(IsThere))
            throw new CannotStartException($"{program} can't start without {_ssl[0]}, which on Debian comes by \"apt install libssl3\".");
    }

    /// <summary>Why there is no window, as its user can understand it.</summary>
    /// <param name="reason">What SDL says.</param>
    public static string WhyNoWindow(string program, string? reason)
    {
        var missing = string.Join(" and ", OperatingSystem.IsLinux() && HasScreen ? _window.Where(static name => !IsThere(name)) : []);
        return missing.Length > 0
            ? $"{program} can't open its window without {missing}, which on Debian come by \"apt install libx11-6 libxext6\"."
            : $"{program} needs a screen to open its window: start it from a desktop, or on a virtual screen with xvfb-run ({reason}).";
    }

    private static bool IsThere(string library) => NativeLibrary.TryLoad(library, out _);
}
