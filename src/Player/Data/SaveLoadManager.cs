using System.Globalization;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Reads and writes the game's files. Methods take a file name with its extension, and the name of a folder inside the data folder. If the folder name
/// is empty, the file is in the data folder itself. Folders are created and deleted as needed. All changes made in a frame are saved together.
/// </summary>
public static class SaveLoadManager
{
    private static Files Files => MorvaneGame.App.Files;

    private static bool LogsEnabled => GameManager.Instance is { enableSavingSystemDebugs: true };

    /// <summary>Path relative to the data folder.</summary>
    public static string GetPath(string name, string folder, string extension)
    {
        // Names may come from the server. A path separator could make them point to another folder.
        if (name.AsSpan().ContainsAny('/', '\\'))
            throw new ArgumentException($"\"{name}\" isn't a valid file name");
        var file = $"{name}.{extension}";
        return string.IsNullOrEmpty(folder) ? file : $"{folder.Replace('\\', '/')}/{file}";
    }

    public static string[] ExtractFileNameAndExtension(string file) => file.Split('.', StringSplitOptions.RemoveEmptyEntries);

    private static string GetFilePath(string file, string folder)
    {
        // Everything after a second dot is ignored: "a.b.c" is stored as "a.b". Names with several dots must therefore differ before the second dot.
        var parts = ExtractFileNameAndExtension(file);
        if (parts.Length < 2)
            throw new ArgumentException($"\"{file}\" isn't a file name with an extension");
        return GetPath(name: parts[0], folder, extension: parts[1]);
    }

    /// <summary>Returns the text of a file; empty if the file doesn't exist.</summary>
    public static string LoadFile(string file, string folder) => Files.ReadText(GetFilePath(file, folder));

    public static void SaveFile(string content, string file, string folder)
    {
        var path = GetFilePath(file, folder);
        var frame = MorvaneGame.App.Clock.FrameCount;
        if (Files.HasUnsavedChanges(path))
            Log.Breadcrumb($"Frame {frame}, File {file} already saved in this frame");
        if (LogsEnabled)
            Log.Debug($"Frame {frame}, File {file}");
        Files.Write(path, content);
    }

    /// <summary>Appends text without rewriting the file, so the cost doesn't depend on the file's length.</summary>
    public static void AppendToFile(string content, string file, string folder) => Files.Append(GetFilePath(file, folder), content);

    /// <summary>Returns null if the file doesn't exist. Throws an <see cref="InvalidDataException"/> if it is damaged.</summary>
    public static Texture? LoadImage(string file, string folder)
    {
        var bytes = Files.ReadBytes(GetFilePath(file, folder));
        return bytes is null ? null : Texture.Load(new MemoryStream(bytes));
    }

    /// <summary>Loads an image. Decoding runs in the background, as it would take longer than a frame.</summary>
    /// <param name="onLoaded">Called with the image, or null if it is missing or damaged.</param>
    public static void LoadImage(string file, string folder, Action<Texture?> onLoaded)
    {
        // If there is no file, loading fails because of the empty array.
        var bytes = Files.ReadBytes(GetFilePath(file, folder)) ?? [];
        MorvaneGame.App.Jobs.Run(() => Texture.Load(new MemoryStream(bytes)), onLoaded, onFailed: _ => onLoaded(null));
    }

    /// <summary>
    /// Frees the full-size version of an image while only a smaller one is needed. The full size is read from the file again when necessary.
    /// </summary>
    public static void FreeWhenUnused(Texture image, string file, string folder) => MorvaneGame.App.Content.FreeWhenUnused(image, GetFilePath(file, folder));

    /// <summary>Saves an image as PNG if the extension is exactly "png", otherwise as JPG.</summary>
    /// <param name="originalBytes">The encoded bytes from which the image was loaded. If they are a PNG, they are saved unchanged, as encoding takes
    /// longer than a frame.</param>
    public static void SaveImage(Texture image, string file, string folder, ReadOnlySpan<byte> originalBytes = default)
    {
        var path = GetFilePath(file, folder);
        try
        {
            Files.Write(path, Encode(image, path, originalBytes));
        }
        catch (Exception error) when (error is InvalidOperationException or ObjectDisposedException)
        {
            Log.Breadcrumb($"Could not save image {path}: {error.Message}");
            Log.Error($"Could not save image {path}: {error.Message}");
            FirebaseManager.CrashlyticsLogException(error);
        }
    }

    private static byte[] Encode(Texture image, string path, ReadOnlySpan<byte> originalBytes)
    {
        if (!path.EndsWith(".png", StringComparison.Ordinal))
            return image.Image.ToJpg();
        var isOriginalPng = originalBytes is [0x89, (byte)'P', (byte)'N', (byte)'G', ..];
        return isOriginalPng ? originalBytes.ToArray() : image.Image.ToPng();
    }

    public static bool FileExists(string file, string folder) => Files.Exists(GetFilePath(file, folder));

    /// <summary>Size of a file as text for log messages.</summary>
    public static string FileSize(string file, string folder) => FileExists(file, folder)
        ? string.Create(CultureInfo.InvariantCulture, $"{Files.GetSize(GetFilePath(file, folder)) / 1024f} kB")
        : $"File {file} doesn't exist";

    /// <summary>Does nothing if the name is null or empty.</summary>
    public static void DeleteFile(string? file, string folder)
    {
        if (!string.IsNullOrEmpty(file))
            Files.Delete(GetFilePath(file, folder));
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
