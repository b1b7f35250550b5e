using System.Formats.Tar;
using System.IO.Compression;

namespace Morvane.Packing;

/// <summary>One file of a folder, with the program first, and with the right to be executed, whatever system packs it.</summary>
internal static class Archive
{
    private const UnixFileMode Readable = UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.GroupRead | UnixFileMode.OtherRead,
        Executable = Readable | UnixFileMode.UserExecute | UnixFileMode.GroupExecute | UnixFileMode.OtherExecute;

    /// <param name="program">Its place in the folder.</param>
    /// <param name="archive">Its name says of which kind it is.</param>
    public static void Write(string folder, string program, string archive)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(archive))!);
        var files = Directory.GetFiles(folder, "*", SearchOption.AllDirectories)
            .Select(path => Path.GetRelativePath(folder, path).Replace('\\', '/'))
            .OrderBy(name => name != program).ThenBy(static name => name, StringComparer.Ordinal)
            .Select(name => (Path.Combine(folder, name), name, name == program ? Executable : Readable));
        if (archive.EndsWith(".zip", StringComparison.Ordinal))
        {
            Zip(files, archive);
            SayThatRightsCount(archive);
        }
        else
            Tar(files, archive);
    }

    private static void Tar(IEnumerable<(string Path, string Name, UnixFileMode Rights)> files, string archive)
    {
        using var packed = new GZipStream(File.Create(archive), CompressionLevel.SmallestSize);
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

    private static void Zip(IEnumerable<(string Path, string Name, UnixFileMode Rights)> files, string archive)
    {
        using var zip = new ZipArchive(File.Create(archive), ZipArchiveMode.Create);
        foreach (var (path, name, rights) in files)
        {
            const int regularFile = 0x8000;
            var entry = zip.CreateEntryFromFile(path, name, CompressionLevel.SmallestSize);
            entry.ExternalAttributes = (regularFile | (int)rights) << 16;
        }
    }

    /// <summary>An archive that was made on Windows says so of each file, and nobody looks at its rights then.</summary>
    private static void SayThatRightsCount(string archive)
    {
        const int endLength = 22, headLength = 46, unix = 3;
        using var file = new FileStream(archive, FileMode.Open);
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
