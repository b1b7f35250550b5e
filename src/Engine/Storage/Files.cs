using System.Text;

namespace Morvane.Engine;

/// <summary>
/// Files in which the program stores its data. Each file is read as a whole. Names are paths with slashes, e.g. "Data/settings.json". Folders are
/// created and deleted automatically. Changes can be read immediately, and are saved together at the end of the frame.
/// </summary>
public sealed class Files
{
    private const string RootFolder = "files";
    private readonly Journal _journal;

    internal Files(Journal journal) => _journal = journal;

    /// <summary>Returns the text of a file, or an empty string if the file doesn't exist.</summary>
    public string ReadText(string name)
    {
        var bytes = ReadBytes(name).AsSpan();
        return Encoding.UTF8.GetString(bytes.StartsWith(Encoding.UTF8.Preamble) ? bytes[3..] : bytes);
    }

    /// <summary>Returns the content of a file, or null if the file doesn't exist.</summary>
    public byte[]? ReadBytes(string name) => _journal.Read(GetJournalPath(name));

    public void Write(string name, string text) => Write(name, Encoding.UTF8.GetBytes(text));

    /// <param name="bytes">Content of the file. The array must not be modified afterwards.</param>
    public void Write(string name, byte[] bytes) => _journal.Write(GetJournalPath(name), bytes);

    /// <summary>Appends a text to a file. This is fast even if the file is long.</summary>
    public void Append(string name, string text) => _journal.Append(GetJournalPath(name), Encoding.UTF8.GetBytes(text));

    public bool Exists(string name) => _journal.GetLength(GetJournalPath(name)) >= 0;

    /// <summary>
    /// Whether the file has changes that aren't saved yet, usually because they were made in this frame. If the file is written again now, these
    /// changes are never saved.
    /// </summary>
    public bool HasUnsavedChanges(string name) => _journal.HasUncommittedChanges(GetJournalPath(name));

    /// <summary>Size of a file in bytes; 0 if the file doesn't exist.</summary>
    public long GetSize(string name) => Math.Max(_journal.GetLength(GetJournalPath(name)), 0);

    public void Delete(string name) => _journal.Write(GetJournalPath(name), null);

    /// <summary>Deletes all files in a folder and in the folders inside it.</summary>
    public void DeleteFolder(string folder)
    {
        foreach (var path in _journal.ListFiles(GetJournalPath(folder)))
            _journal.Write(path, null);
    }

    /// <summary>Names of all files in a folder, without the folder's path, in alphabetical order. Subfolders aren't included.</summary>
    public IReadOnlyList<string> List(string folder = "")
    {
        var folderPath = folder.Length == 0 ? RootFolder : GetJournalPath(folder);
        return [.. _journal.ListFiles(folderPath).Select(path => path[(folderPath.Length + 1)..]).Where(name => !name.Contains('/') && IsValidName(name))];
    }

    /// <summary>
    /// Names of all files, including the paths of their folders. Files with invalid names are skipped, because the program can't have created them.
    /// </summary>
    public IReadOnlyList<string> AllNames => [.. _journal.ListFiles(RootFolder).Select(static path => path[(RootFolder.Length + 1)..]).Where(IsValidName)];

    /// <summary>
    /// Whether a file can have this name on every system. Use this to check names that come from outside of the program: all other methods throw an
    /// exception if a name is invalid.
    /// </summary>
    public static bool IsValidName(string name) => SplitPath(name) is { Length: > 0 } parts && parts.All(IsValidPathSegment);

    private static bool IsValidPathSegment(string segment)
    {
        if (segment[^1] is '.' or ' ' || segment.AsSpan().IndexOfAny("<>:\"|?*") >= 0 || segment.Any(char.IsControl)
            || Encoding.UTF8.GetByteCount(segment) > 255)
            return false;
        // Windows reserves these names for devices, in every folder and with any extension.
        var device = segment.Split('.')[0].TrimEnd().ToUpperInvariant();
        return device is not ("CON" or "PRN" or "AUX" or "NUL" or "CONIN$" or "CONOUT$")
            && !(device.Length == 4 && device[..3] is "COM" or "LPT" && "0123456789¹²³".Contains(device[3]));
    }

    private static string[] SplitPath(string name) => name.Split(['/', '\\'], StringSplitOptions.RemoveEmptyEntries);

    private static string GetJournalPath(string name) => IsValidName(name)
        ? $"{RootFolder}/{string.Join('/', SplitPath(name))}"
        : throw new ArgumentException($"\"{name}\" isn't a valid file name");
}
