using System.Formats.Tar;
using System.IO.Compression;

namespace Morvane.Packing;

/// <summary>
/// Packs a folder into an archive. The program is the first entry, and is marked as executable, even if the archive is created on Windows.
/// </summary>
internal static class Archive
{
    private const UnixFileMode ReadableFileMode = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.GroupRead | UnixFileMode.OtherRead,
        ExecutableFileMode = ReadableFileMode | UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute;

    /// <param name="relativeProgramPath">Path of the program, relative to the source folder.</param>
    /// <param name="archivePath">Path of the archive. A name that ends in .zip creates a ZIP, any other a .tar.gz.</param>
    public static void Write(string sourceFolder, string relativeProgramPath, string archivePath)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(archivePath))!);
        var files = Directory.GetFiles(sourceFolder, "*", SearchOption.AllDirectories)
            .Select(path => Path.GetRelativePath(sourceFolder, path).Replace('\\', '/'))
            .OrderBy(name => name != relativeProgramPath).ThenBy(static name => name, StringComparer.Ordinal)
            .Select(name => (Path.Combine(sourceFolder, name), name, name == relativeProgramPath ? ExecutableFileMode : ReadableFileMode));
        if (archivePath.EndsWith(".zip", StringComparison.Ordinal))
        {
            WriteZip(files, archivePath);
            MarkAsCreatedOnUnix(archivePath);
        }
        else
            WriteTar(files, archivePath);
    }

    private static void WriteTar(IEnumerable<(string Path, string Name, UnixFileMode Permissions)> files, string archivePath)
    {
        using var packed = new GZipStream(File.Create(archivePath), CompressionLevel.SmallestSize);
        using var tar = new TarWriter(packed);
        foreach (var (path, name, rights) in files)
        {
            using var content = File.OpenRead(path);
            tar.WriteEntry(new PaxTarEntry(TarEntryType.RegularFile, name)
            {
                Mode = rights, ModificationTime = File.GetLastWriteTimeUtc(path), DataStream = content,
            });
        }
    }

    private static void WriteZip(IEnumerable<(string Path, string Name, UnixFileMode Permissions)> files, string archivePath)
    {
        using var zip = new ZipArchive(File.Create(archivePath), ZipArchiveMode.Create);
        foreach (var (path, name, rights) in files)
        {
            const int regularFile = 0x8000;
            var entry = zip.CreateEntryFromFile(path, name, CompressionLevel.SmallestSize);
            entry.ExternalAttributes = (regularFile | (int)rights) << 16;
        }
    }

    /// <summary>
    /// Marks all entries of a ZIP as created on Unix. Otherwise, the file permissions would be ignored if the ZIP was created on Windows.
    /// </summary>
    private static void MarkAsCreatedOnUnix(string zipPath)
    {
        const int endLength = 22, headLength = 46, unix = 3;
        using var file = new FileStream(zipPath, FileMode.Open);
        using var reader = new BinaryReader(file);
        file.Position = file.Length - endLength + 10;
        var count = reader.ReadUInt16();
        file.Position += 4;
        for (long head = reader.ReadUInt32(); count > 0; count--)
        {
            file.Position = head + 5;
            file.WriteByte(unix);
            file.Position = head + 28;
            head += headLength + reader.ReadUInt16() + reader.ReadUInt16() + reader.ReadUInt16();
        }
    }
}
