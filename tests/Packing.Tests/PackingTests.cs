using System.Formats.Tar;
using System.IO.Compression;

namespace Morvane.Packing.Tests;

public sealed class PackingTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("packing-").FullName;

    public void Dispose() => Directory.Delete(_folder, recursive: true);

    private void Put(params string[] files)
    {
        foreach (var file in files.Select(name => Path.Combine(_folder, "package", name)))
        {
            Directory.CreateDirectory(Path.GetDirectoryName(file)!);
            File.WriteAllText(file, file);
        }
    }

    [Theory]
    [InlineData("game.zip")]
    [InlineData("game.tar.gz")]
    public void The_program_comes_first_and_may_be_executed(string name)
    {
        Put("Game/data/a.png", "Game/Game");
        var archive = Path.Combine(_folder, name);
        Archive.Write(Path.Combine(_folder, "package"), "Game/Game", archive);
        Assert.Equal(["Game/Game 755 unix", "Game/data/a.png 644 unix"], name.EndsWith("zip", StringComparison.Ordinal) ? Zipped(archive) : Tarred(archive));
    }

    private static List<string> Zipped(string archive)
    {
        using var zip = ZipFile.OpenRead(archive);
        var list = File.ReadAllBytes(archive);
        // Each file's head in the list at the end says by which system it was made, for only some know such rights.
        var head = list.AsSpan().LastIndexOf("PK\x5\x6"u8) is var end ? BitConverter.ToInt32(list, end + 16) : 0;
        return [.. zip.Entries.Select(entry =>
        {
            var system = list[head + 5] == 3 ? "unix" : "another";
            head += 46 + entry.FullName.Length;
            return $"{entry.FullName} {Convert.ToString((entry.ExternalAttributes >> 16) & 0x1FF, 8)} {system}";
        })];
    }

    private static List<string> Tarred(string archive)
    {
        using var tar = new TarReader(new GZipStream(File.OpenRead(archive), CompressionMode.Decompress));
        var files = new List<string>();
        while (tar.GetNextEntry() is { } entry)
            files.Add($"{entry.Name} {Convert.ToString((int)entry.Mode, 8)} unix");
        return files;
    }

    [Fact]
    public void Only_programs_lie_where_a_Mac_signs_programs()
    {
        Put("Game.app/Contents/MacOS/Game", "Game.app/Contents/MacOS/libDraw.dylib", "Game.app/Contents/MacOS/settings.json", "Game.app/Contents/MacOS/content/a.png");
        MacBundle.Complete(Path.Combine(_folder, "package"), "Game", "1.0");
        var contents = Path.Combine(_folder, "package/Game.app/Contents");
        Assert.Equal(["Info.plist", "MacOS/Game", "MacOS/libDraw.dylib", "Resources/content/a.png", "Resources/settings.json"],
            Directory.GetFiles(contents, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(contents, file).Replace('\\', '/')).Order(StringComparer.Ordinal));
        Assert.Contains("<string>de</string>", File.ReadAllText(Path.Combine(contents, "Info.plist")));
    }

    [Fact]
    public void No_package_goes_out_without_its_licence()
    {
        Put("packages/maker.draw/1.0/LICENSE.txt", "packages/maker.sound/2.0/readme.md");
        var (packages, list) = (Path.Combine(_folder, "package/packages"), Path.Combine(_folder, "deps.json"));
        Gather("Maker.Draw/1.0");
        Assert.True(File.Exists(Path.Combine(_folder, "licenses/Maker.Draw LICENSE.txt")));
        Assert.Contains("Maker.Sound", Assert.Throws<InvalidDataException>(() => Gather("Maker.Sound/2.0")).Message);

        void Gather(string package)
        {
            File.WriteAllText(list, """{"libraries":{"Game/1.0":{"type":"project"},"PACKAGE":{"type":"package"}}}""".Replace("PACKAGE", package));
            Licenses.Gather(list, packages, Path.Combine(_folder, "licenses"));
        }
    }
}
