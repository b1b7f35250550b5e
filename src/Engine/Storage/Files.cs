using System.Text;

namespace Morvane.Engine;

/// <summary>
/// What the program keeps in files, each read and written whole. Names are paths with slashes, as "Data/settings.json"; folders
/// come and go with their files. What is saved in one frame is saved together at its end, and read back at once.
/// </summary>
public sealed class Files
{
    private const string Root = "files";
    private readonly Journal _journal;

    internal Files(Journal journal) => _journal = journal;

    /// <summary>Empty for a file that does not exist.</summary>
    public string ReadText(string name)
    {
        var bytes = ReadBytes(name).AsSpan();
        return Encoding.UTF8.GetString(bytes.StartsWith(Encoding.UTF8.Preamble) ? bytes[3..] : bytes);
    }

    /// <summary>None for a file that does not exist.</summary>
    public byte[]? ReadBytes(string name) => _journal.Read(Check(name));

    public void Write(string name, string text) => Write(name, Encoding.UTF8.GetBytes(text));

    /// <param name="name">The file.</param>
    /// <param name="bytes">Not to be changed afterwards.</param>
    public void Write(string name, byte[] bytes) => _journal.Write(Check(name), bytes);

    /// <summary>Adds to the end of a file, at the same cost however long it is.</summary>
    public void Append(string name, string text) => _journal.Append(Check(name), Encoding.UTF8.GetBytes(text));

    public bool Exists(string name) => _journal.Length(Check(name)) >= 0;

    /// <summary>Whether it was written or deleted since the frame began, so that another write costs the first one's work.</summary>
    public bool ChangedThisFrame(string name) => _journal.IsChanged(Check(name));

    /// <summary>In bytes; 0 for a file that does not exist.</summary>
    public long Size(string name) => Math.Max(_journal.Length(Check(name)), 0);

    public void Delete(string name) => _journal.Write(Check(name), null);

    /// <summary>Deletes all files in a folder and in the folders inside it.</summary>
    public void DeleteFolder(string folder)
    {
        foreach (var path in _journal.List(Check(folder)))
            _journal.Write(path, null);
    }

    /// <summary>Names of the files right in a folder, without the folder, in alphabetical order.</summary>
    public IReadOnlyList<string> List(string folder = "")
    {
        var place = folder.Length == 0 ? Root : Check(folder);
        return [.. _journal.List(place).Select(path => path[(place.Length + 1)..]).Where(name => !name.Contains('/') && IsValid(name))];
    }

    /// <summary>Names of all files, with their folders. What lies there with a name that can't be one is not the program's own.</summary>
    public IReadOnlyList<string> All => [.. _journal.List(Root).Select(static path => path[(Root.Length + 1)..]).Where(IsValid)];

    /// <summary>
    /// Whether a name can be a file's on every system. Names that come from outside must be asked about: all else throws.
    /// </summary>
    public static bool IsValid(string name) => Split(name) is { Length: > 0 } parts && parts.All(IsValidPart);

    private static bool IsValidPart(string part)
    {
        if (part[^1] is '.' or ' ' || part.AsSpan().IndexOfAny("<>:\"|?*") >= 0 || part.Any(char.IsControl)
            || Encoding.UTF8.GetByteCount(part) > 255)
            return false;
        // Some names mean a device wherever they stand, with any ending.
        var device = part.Split('.')[0].TrimEnd().ToUpperInvariant();
        return device is not ("CON" or "PRN" or "AUX" or "NUL" or "CONIN$" or "CONOUT$")
            && !(device.Length == 4 && device[..3] is "COM" or "LPT" && "0123456789¹²³".Contains(device[3]));
    }

    private static string[] Split(string name) => name.Split(['/', '\\'], StringSplitOptions.RemoveEmptyEntries);

    private static string Check(string name) => IsValid(name)
        ? $"{Root}/{string.Join('/', Split(name))}"
        : throw new ArgumentException($"\"{name}\" can't be the name of a file");
}
