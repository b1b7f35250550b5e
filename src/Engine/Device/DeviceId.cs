namespace Morvane.Engine;

/// <summary>A random name that the program gives this machine once.</summary>
internal static class DeviceId
{
    /// <summary>Reads the name, or makes and writes it. A folder that can't be written gives a name for this run only.</summary>
    public static string Keep(string folder, string program)
    {
        var path = Path.Combine(folder, $"{program.ToLowerInvariant()}-device-id");
        var fresh = Guid.NewGuid().ToString("N");
        try
        {
            if (Read(path) is { } known)
                return known;
            Storage.CreateFolder(folder);
            // Written aside first: another start at the same moment must find a whole name or none.
            var draft = $"{path}.{fresh}";
            File.WriteAllText(draft, fresh);
            File.Move(draft, path, overwrite: true);
            return Read(path) ?? fresh;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            return fresh;
        }
    }

    private static string? Read(string path) =>
        File.Exists(path) && Guid.TryParseExact(File.ReadAllText(path).Trim(), "N", out var id) ? id.ToString("N") : null;
}
