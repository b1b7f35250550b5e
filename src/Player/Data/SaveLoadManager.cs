using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The one way to the files of the game. A file is addressed by its name with extension and its folder, which is empty for the
/// data folder itself. Folders come and go with their files, and all that a frame saves is saved together.
/// </summary>
public static class SaveLoadManager
{
    private static Files Files => MorvaneGame.App.Files;

    private static bool LogsEnabled => GameManager.Instance is { enableSavingSystemDebugs: true };

    /// <summary>The path from the data folder down.</summary>
    public static string GetPath(string name, string folder, string extension)
    {
        // Names may come from outside; only folders are ours to nest.
        if (name.AsSpan().ContainsAny('/', '\\'))
            throw new ArgumentException($"\"{name}\" can't be the name of a file");
        return (string.IsNullOrEmpty(folder) ? "" : folder.Replace('\\', '/') + "/") + name + "." + extension;
    }

    public static string[] ExtractFileNameAndExtension(string file) => file.Split('.', StringSplitOptions.RemoveEmptyEntries);

    private static string PathOf(string file, string folder) => ExtractFileNameAndExtension(file) is [var name, var extension, ..]
        ? GetPath(name, folder, extension)
        : throw new ArgumentException($"\"{file}\" is no name with an extension");

    /// <summary>Empty for a file that does not exist.</summary>
    public static string LoadFile(string file, string folder) => Files.ReadText(PathOf(file, folder));

    public static void SaveFile(string content, string file, string folder)
    {
        var path = PathOf(file, folder);
        var frame = MorvaneGame.App.Clock.Frame;
        if (Files.ChangedThisFrame(path))
            Log.Breadcrumb($"Frame {frame}, File {file} already saved in this frame");
        if (LogsEnabled)
            Log.Debug($"Frame {frame}, File {file}");
        Files.Write(path, content);
    }

    /// <summary>Adds to the end of a file, at the same cost however long it is.</summary>
    public static void AppendFile(string content, string file, string folder) => Files.Append(PathOf(file, folder), content);

    /// <summary>None for a file that does not exist.</summary>
    public static Texture? LoadImage(string file, string folder) =>
        Files.ReadBytes(PathOf(file, folder)) is { } bytes ? Texture.Load(new MemoryStream(bytes)) : null;

    /// <summary>The same for a frame that must not wait: it goes on meanwhile.</summary>
    /// <param name="done">Called with the picture, or with none if there is no sound one.</param>
    public static void LoadImage(string file, string folder, Action<Texture?> done)
    {
        var bytes = Files.ReadBytes(PathOf(file, folder)) ?? [];
        MorvaneGame.App.Jobs.Run(() => Texture.Load(new MemoryStream(bytes)), done, _ => done(null));
    }

    /// <summary>
    /// From now on a picture that lies in a file keeps its full size only while that is drawn: see <see cref="Content.Watch"/>.
    /// </summary>
    public static void Watch(Texture image, string file, string folder) => MorvaneGame.App.Content.Watch(image, PathOf(file, folder));

    /// <summary>As PNG where the extension is exactly "png", else as JPG.</summary>
    /// <param name="asItCame">The file that it was read from. A PNG is kept as it is: to write one anew takes longer than a frame.</param>
    public static void SaveImage(Texture image, string file, string folder, ReadOnlySpan<byte> asItCame = default)
    {
        var path = PathOf(file, folder);
        try
        {
            Files.Write(path, !path.EndsWith(".png", StringComparison.Ordinal) ? image.Image.ToJpg()
                : asItCame is [0x89, (byte)'P', (byte)'N', (byte)'G', ..] ? asItCame.ToArray() : image.Image.ToPng());
        }
        catch (Exception error) when (error is InvalidOperationException or ObjectDisposedException)
        {
            Log.Breadcrumb($"Tried to Save image {path} but it was an exception: {error.Message}");
            Log.Error($"Tried to save image {path} but it was an exception: {error.Message}");
            FirebaseManager.CrashlyticsLogException(error);
        }
    }

    public static bool FileExists(string file, string folder) => Files.Exists(PathOf(file, folder));

    /// <summary>For log lines.</summary>
    public static string FileSize(string file, string folder) => FileExists(file, folder)
        ? string.Create(CultureInfo.InvariantCulture, $"{Files.Size(PathOf(file, folder)) / 1024f} kB")
        : $"File {file} doesn't exists";

    /// <summary>No name at all is no file.</summary>
    public static void DeleteFile(string? file, string folder)
    {
        if (!string.IsNullOrEmpty(file))
            Files.Delete(PathOf(file, folder));
    }

    /// <summary>Deletes the files in a folder, but not the folders inside it.</summary>
    public static void DeleteDirectory(string folder)
    {
        Log.Debug($"Deleting directory {folder}");
        foreach (var name in Files.List(folder))
        {
            Files.Delete($"{folder}/{name}");
            Log.Breadcrumb($"File deleted {folder} {name}");
        }
    }
}
