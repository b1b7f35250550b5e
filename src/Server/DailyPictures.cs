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
        var contentType = Path.GetExtension(requestPath) switch
        {
            ".jpg" => "image/jpeg",
            ".txt" => "text/plain; charset=utf-8",
            _ => null,
        };
        if (contentType is null || requestPath.Split('/') is not ["", "daily", var name])
            return null;
        // Everything before the extension must be a date. Otherwise, names such as "..\world.txt" could lead to files outside the folder.
        var isDate = DateOnly.TryParseExact(name[..^4], "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out _);
        var file = Path.Combine(folder, name);
        return isDate && File.Exists(file) ? (file, contentType) : null;
    }
}
