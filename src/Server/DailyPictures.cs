using System.Globalization;

namespace Morvane.Server;

/// <summary>
/// What stands behind the levels beyond the last chapter, day by day. Whoever runs the server lays it into the folder "daily" beside
/// world.db: 2027-05-27.jpg, and whose picture that is into 2027-05-27.txt.
/// </summary>
internal sealed class DailyPictures(string folder)
{
    /// <returns>The file at an address, and what it is; none for days without a picture.</returns>
    public (string File, string Type)? Find(string path)
    {
        var type = Path.GetExtension(path) switch { ".jpg" => "image/jpeg", ".txt" => "text/plain; charset=utf-8", _ => null };
        if (type is null || path.Split('/') is not ["", "daily", var name]
            || !DateOnly.TryParseExact(name[..^4], "yyyy-MM-dd", CultureInfo.InvariantCulture, DateTimeStyles.None, out _))
            return null;
        var file = Path.Combine(folder, name);
        return File.Exists(file) ? (file, type) : null;
    }
}
