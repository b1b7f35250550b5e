using System.Text;

namespace Morvane.Engine;

/// <summary>A random name that the program gives this machine once. Whoever knows it could claim to be this player.</summary>
internal static class DeviceId
{
    /// <summary>Reads the name, or makes and writes it. A folder that can't be written gives a name for this run only.</summary>
    public static string Keep(string folder, string program)
    {
        var path = Path.Combine(folder, $"{program.ToLowerInvariant()}-device-id");
        var fresh = Guid.NewGuid().ToString("N");
        try
        {
            if (Read(path) is not { } known)
                return Write(path, fresh);
            Close(path);
            return known;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return fresh;
        }
    }

    private static string? Read(string path) =>
        File.Exists(path) && Guid.TryParseExact(File.ReadAllText(path).Trim(), "N", out var id) ? id.ToString("N") : null;

    private static string Write(string path, string fresh)
    {
        Storage.CreateFolder(Path.GetDirectoryName(path)!);
        // Written aside first: another start at the same moment must find a whole name or none.
        var draft = $"{path}.{fresh}";
        try
        {
            using (var file = Storage.OpenFile(draft, FileAccess.Write, FileShare.None))
                file.Write(Encoding.ASCII.GetBytes(fresh));
            File.Move(draft, path, overwrite: true);
        }
        finally
        {
            File.Delete(draft);
        }
        return Read(path) ?? fresh;
    }

    /// <summary>Earlier versions let every user of the machine read it.</summary>
    private static void Close(string path)
    {
        try
        {
            if (!OperatingSystem.IsWindows() && File.GetUnixFileMode(path) != Storage.Private)
                File.SetUnixFileMode(path, Storage.Private);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A disk without such rights, or somebody else's file: it still holds the name.
        }
    }
}
