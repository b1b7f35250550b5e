using System.Globalization;

namespace Morvane.Server;

/// <summary>
/// Background pictures that change daily, for levels beyond the last chapter. The server operator puts them into the folder "daily" beside world.db,
/// as 2027-05-27.jpg. The file 2027-05-27.txt contains the copyright notice.
/// </summary>
internal sealed class DailyPictures(string folder)
{
    /// <param name="requestPath">Path in the address that the client has requested, such as "/daily/2027-05-27.jpg".</param>
    /// <returns>Path and content type of the file; null if there is no such file.</returns>
    public (string FilePath, string ContentType)? FindFile(string requestPath)
    {
        var type = Path.GetExtension(requestPath) switch { ".jpg" => "image/jpeg", ".txt" => "text/plain; charset=utf-8", _ => null };
        if (type is null || requestPath.Split('/') is not ["", "daily", var name]
            || !DateOnly.TryParseExact(name[..^4], "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out _))
            return null;
        var file = Path.Combine(folder, name);
        return File.Exists(file) ? (file, type) : null;
    }
}
