using System.Runtime.InteropServices;
using Microsoft.Win32.SafeHandles;

namespace Morvane.World;

/// <summary>
/// A file that keeps its place on the disk. btrfs writes each change to a new one, and when the disk is full, it kills whoever has the file
/// in his memory.
/// </summary>
internal static partial class FixedFile
{
    private const nuint GetFlags = 0x80086601, SetFlags = 0x40086602;
    private const int KeepsItsPlace = 0x800000;

    /// <summary>Makes an empty one where it is needed: no file can become one later.</summary>
    public static void Create(string path)
    {
        if (!OperatingSystem.IsLinux() || !IsNeeded(path) || File.Exists(path))
            return;
        using var file = new FileStream(path, new FileStreamOptions
        {
            Mode = FileMode.CreateNew, Access = FileAccess.ReadWrite, UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite,
        });
        var flags = FlagsOf(file.SafeFileHandle) | KeepsItsPlace;
        _ = Control(file.SafeFileHandle, SetFlags, ref flags);
    }

    /// <summary>Whether there is one that moves, though it shouldn't.</summary>
    public static bool IsMissing(string path)
    {
        if (!OperatingSystem.IsLinux() || !IsNeeded(path) || !File.Exists(path))
            return false;
        using var file = File.OpenHandle(path, FileMode.Open, FileAccess.Read, FileShare.ReadWrite | FileShare.Delete);
        return (FlagsOf(file) & KeepsItsPlace) == 0;
    }

    private static bool IsNeeded(string path)
    {
        try
        {
            return new DriveInfo(Path.GetDirectoryName(Path.GetFullPath(path))!).DriveFormat == "btrfs";
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // One of the rarer kinds, for which there is no name.
            return false;
        }
    }

    private static int FlagsOf(SafeFileHandle file)
    {
        var flags = 0;
        _ = Control(file, GetFlags, ref flags);
        return flags;
    }

    [LibraryImport("libc", EntryPoint = "ioctl")]
    private static partial int Control(SafeFileHandle file, nuint request, ref int flags);
}
