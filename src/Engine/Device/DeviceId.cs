using System.Text;
using Morvane.Base;

namespace Morvane.Engine;

/// <summary>
/// Random id that identifies the player, created once per user account. It must stay secret, because anybody who knows it could pretend to be this
/// player.
/// </summary>
internal static class DeviceId
{
    /// <summary>Reads the id, or creates and stores it. If the folder can't be written, the id is valid for this run only.</summary>
    public static string ReadOrCreate(string folder, string programName)
    {
        var path = Path.Combine(folder, $"{programName.ToLowerInvariant()}-device-id");
        var newId = Guid.NewGuid().ToString("N");
        try
        {
            if (Read(path) is not { } existingId)
                return StoreAndReadBack(path, newId);
            RestrictPermissions(path);
            return existingId;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return newId;
        }
    }

    private static string? Read(string path) =>
        File.Exists(path) && Guid.TryParseExact(File.ReadAllText(path).Trim(), "N", out var id) ? id.ToString("N") : null;

    /// <returns>The stored id. Another instance may have replaced the new id with its own.</returns>
    private static string StoreAndReadBack(string path, string newId)
    {
        Storage.CreatePrivateFolder(Path.GetDirectoryName(path)!);
        // Write to a temporary file first. If another instance starts now, it must find either a complete id or none.
        var temporaryPath = $"{path}.{newId}";
        try
        {
            using (var file = Storage.OpenFile(temporaryPath, FileAccess.Write, FileShare.None))
            {
                file.Write(Encoding.ASCII.GetBytes(newId));
                // Without this, the file could be empty after a power failure, and the server would no longer recognise the player.
                Disk.Flush(file.SafeFileHandle);
            }
            File.Move(temporaryPath, path, overwrite: true);
        }
        finally
        {
            File.Delete(temporaryPath);
        }
        return Read(path) ?? newId;
    }

    /// <summary>Makes the file unreadable for other users. Earlier versions didn't do this.</summary>
    private static void RestrictPermissions(string path)
    {
        try
        {
            if (!OperatingSystem.IsWindows() && File.GetUnixFileMode(path) != Storage.PrivateFileMode)
                File.SetUnixFileMode(path, Storage.PrivateFileMode);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The disk doesn't support permissions, or the file belongs to another user. The id is still valid.
        }
    }
}
