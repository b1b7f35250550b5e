using System.Formats.Tar;
using System.IO.Compression;

namespace Morvane.Packing;

/// <summary>
/// Packs a folder into an archive. The program is the first entry, and is marked as executable, even if the archive is created on Windows.
/// </summary>
internal static class Archive
{
    private const UnixFileMode ReadableFileMode =
        UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.GroupRead | UnixFileMode.OtherRead;

    private const UnixFileMode ExecutableFileMode =
        ReadableFileMode | UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute;

    /// <param name="Name">Path in the archive.</param>
    private sealed record Entry(string Path, string Name, UnixFileMode Permissions);

    /// <param name="relativeProgramPath">Path of the program, relative to the source folder.</param>
    /// <param name="archivePath">Path of the archive. A name that ends in .zip creates a ZIP, any other a .tar.gz.</param>
    public static void Write(string sourceFolder, string relativeProgramPath, string archivePath)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(archivePath))!);
        var entries = CreateEntries(sourceFolder, relativeProgramPath);
        if (archivePath.EndsWith(".zip", StringComparison.Ordinal))
        {
            WriteZip(entries, archivePath);
            MarkAsCreatedOnUnix(archivePath);
        }
        else
            WriteTar(entries, archivePath);
    }

    /// <summary>Returns an entry for each file: first the program, and then all others in alphabetical order.</summary>
    private static IEnumerable<Entry> CreateEntries(string sourceFolder, string relativeProgramPath) =>
        Directory.GetFiles(sourceFolder, "*", SearchOption.AllDirectories)
            .Select(path => Path.GetRelativePath(sourceFolder, path).Replace('\\', '/'))
            .OrderBy(name => name != relativeProgramPath)
            .ThenBy(static name => name, StringComparer.Ordinal)
            .Select(name => new Entry(Path.Combine(sourceFolder, name), name, name == relativeProgramPath ? ExecutableFileMode : ReadableFileMode));

    private static void WriteTar(IEnumerable<Entry> entries, string archivePath)
    {
        using var packed = new GZipStream(File.Create(archivePath), CompressionLevel.SmallestSize);
        using var tar = new TarWriter(packed);
        foreach (var entry in entries)
        {
            using var content = File.OpenRead(entry.Path);
            tar.WriteEntry(new PaxTarEntry(TarEntryType.RegularFile, entry.Name)
            {
                Mode = entry.Permissions,
                ModificationTime = File.GetLastWriteTimeUtc(entry.Path),
                DataStream = content,
            });
        }
    }

    private static void WriteZip(IEnumerable<Entry> entries, string archivePath)
    {
        const int RegularFile = 0x8000;
        using var zip = new ZipArchive(File.Create(archivePath), ZipArchiveMode.Create);
        foreach (var entry in entries)
        {
            var zipEntry = zip.CreateEntryFromFile(entry.Path, entry.Name, CompressionLevel.SmallestSize);
            zipEntry.ExternalAttributes = (RegularFile | (int)entry.Permissions) << 16;
        }
    }

    /// <summary>
    /// Marks all entries of a ZIP as created on Unix. Otherwise, the file permissions would be ignored if the ZIP was created on Windows.
    /// </summary>
    private static void MarkAsCreatedOnUnix(string zipPath)
    {
        const int EndRecordLength = 22, HeaderLength = 46, Unix = 3;
        using var file = new FileStream(zipPath, FileMode.Open);
        using var reader = new BinaryReader(file);
        // The record at the end of the file contains the number of entries, and the position of the first header.
        file.Position = file.Length - EndRecordLength + 10;
        var entryCount = reader.ReadUInt16();
        file.Position += 4;
        long headerPosition = reader.ReadUInt32();
        for (var i = 0; i < entryCount; i++)
        {
            file.Position = headerPosition + 5;
            file.WriteByte(Unix);
            file.Position = headerPosition + 28;
            var nameLength = reader.ReadUInt16();
            var extraFieldLength = reader.ReadUInt16();
            var commentLength = reader.ReadUInt16();
            headerPosition += HeaderLength + nameLength + extraFieldLength + commentLength;
        }
    }
}
