/*
 * Checks the packing tools on real files: a test fills a temporary package folder, runs one tool
 * and compares what is then on disk with fixed expectations. Archives are read back by two helpers
 * that turn an entry into the same text of name, octal mode and system, so one expected list
 * serves both zip and tar. xUnit creates a new instance for each test case, so no two cases share
 * a folder.
 */
using System.Formats.Tar;
using System.IO.Compression;

namespace Morvane.Packing.Tests;

public sealed class PackingTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("packing-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private void CreateFiles(params string[] files)
    {
        foreach (var file in files.Select(name => Path.Combine(_folder, "package", name)))
        {
            // WriteAllText creates no folders, so a nested name such as Game/data/a.png needs its
            // parents first.
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, file);
        }
    }

    [Theory]
    [InlineData("game.zip")]
    [InlineData("game.tar.gz")]
    public void The_program_is_the_first_archive_entry_and_is_marked_as_executable(string name)
    {
        CreateFiles("Game/data/a.png", "Game/Game");
        // The archive lies beside the package folder, not in it, so it can't become an entry of
        // itself.
        var archive = Path.Combine(_folder, name);
        Archive.Write(Path.Combine(_folder, "package"), "Game/Game", archive);
        Assert.Equal(["Game/Game 755 unix", "Game/data/a.png 644 unix"],
            name.EndsWith("zip", StringComparison.Ordinal) ? ReadZipEntries(archive) : ReadTarEntries(archive));
    }

    private static List<string> ReadZipEntries(string archive)
    {
        using var zip = ZipFile.OpenRead(archive);
        // ZipArchiveEntry doesn't expose the system, so it is read from the raw bytes: the end
        // record holds the start of the central directory at offset 16, and byte 5 of each header
        // there is 3 for Unix.
        var list = File.ReadAllBytes(archive);
        // Unix permissions count only if the entry's header in the central directory names Unix as its system.
        var head = list.AsSpan().LastIndexOf("PK\x5\x6"u8) is var end ? BitConverter.ToInt32(list, end + 16) : 0;
        return [.. zip.Entries.Select(entry =>
        {
            var system = list[head + 5] == 3 ? "unix" : "another";
            // A header has 46 fixed bytes, then the name. This step relies on ASCII names, on
            // headers without extra field or comment, and on Select visiting the entries once, in
            // directory order.
            head += 46 + entry.FullName.Length;
            return $"{entry.FullName} {Convert.ToString((entry.ExternalAttributes >> 16) & 0x1FF, 8)} {system}";
        })];
    }

    private static List<string> ReadTarEntries(string archive)
    {
        using var tar = new TarReader(new GZipStream(File.OpenRead(archive), CompressionMode.Decompress));
        var files = new List<string>();
        while (tar.GetNextEntry() is { } entry)
            files.Add($"{entry.Name} {Convert.ToString((int)entry.Mode, 8)} unix");
        return files;
    }

    [Fact]
    public void Only_executables_and_libraries_stay_in_the_MacOS_folder_of_a_bundle()
    {
        CreateFiles("Game.app/Contents/MacOS/Game", "Game.app/Contents/MacOS/libDraw.dylib", "Game.app/Contents/MacOS/settings.json",
            "Game.app/Contents/MacOS/content/a.png");
        MacBundle.CreateBundle(Path.Combine(_folder, "package"), "Game", "1.0");
        var contents = Path.Combine(_folder, "package/Game.app/Contents");
        Assert.Equal(["Info.plist", "MacOS/Game", "MacOS/libDraw.dylib", "Resources/content/a.png", "Resources/settings.json"],
            Directory.GetFiles(contents, "*", SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(contents, file).Replace('\\', '/')).Order(StringComparer.Ordinal));
        Assert.Contains("<string>de</string>", File.ReadAllText(Path.Combine(contents, "Info.plist")));
    }

    [Fact]
    public void Package_licences_are_collected_and_a_missing_one_is_an_error()
    {
        CreateFiles("packages/maker.draw/1.0/LICENSE.txt", "packages/maker.sound/2.0/readme.md");
        var packages = Path.Combine(_folder, "package/packages");
        var list = Path.Combine(_folder, "deps.json");
        // The list says Maker.Draw while the folder is maker.draw, so the lookup must work on
        // case-sensitive file systems, too. Game/1.0 is a project without a folder and must not
        // cause an error.
        CollectLicenses("Maker.Draw/1.0");
        Assert.True(File.Exists(Path.Combine(_folder, "licenses/Maker.Draw LICENSE.txt")));
        Assert.Contains("Maker.Sound", Assert.Throws<InvalidDataException>(() => CollectLicenses("Maker.Sound/2.0")).Message);

        void CollectLicenses(string package)
        {
            // Replace is case-sensitive, so the type "package" stays as it is.
            File.WriteAllText(list, """{"libraries":{"Game/1.0":{"type":"project"},"PACKAGE":{"type":"package"}}}""".Replace("PACKAGE", package));
            Licenses.Collect(list, packages, Path.Combine(_folder, "licenses"));
        }
    }
}
