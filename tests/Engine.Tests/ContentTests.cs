/*
 * Checks how content is downloaded in packs, installed, updated, loaded by address and released.
 * For each test the constructor writes the source files of one pack, Chapter_3, to a temporary
 * folder and registers it as a pack source; Dispose removes it again. Downloads and loads finish
 * when the app is stepped, so the tests start them, step once and then check the result.
 * DatedPacks and BrokenPacks stand in for sources whose version changes or whose download fails.
 */
using SkiaSharp;

namespace Morvane.Engine.Tests;

public sealed class ContentTests : IDisposable
{
    private readonly string _sourceFolder = Directory.CreateTempSubdirectory("packs-").FullName;
    private readonly App _app = TestApp.Start();

    /// <summary>
    /// The top folder is the name of the pack, and addresses start below it. The damaged picture
    /// holds a single byte, so it can be found but not decoded.
    /// </summary>
    public ContentTests()
    {
        WriteSource("Chapter_3/Levels/Level_13.json", "{}"u8);
        WriteSource("Chapter_3/Art/3_2_BG.png", CreateTestPicture());
        WriteSource("Chapter_3/Art/damaged.png", "?"u8);
        _app.Content.PackSources.Add(new FolderPackSource(_sourceFolder));
    }

    /// <summary>
    /// The app goes first, because it may still be using files in the folder.
    /// </summary>
    public void Dispose()
    {
        _app.Dispose();
        Directory.Delete(_sourceFolder, true);
    }

    /// <summary>
    /// Overwrites an existing file, which lets a test change a source after its pack has been
    /// downloaded.
    /// </summary>
    private void WriteSource(string name, ReadOnlySpan<byte> bytes)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.Combine(_sourceFolder, name))!);
        File.WriteAllBytes(Path.Combine(_sourceFolder, name), bytes);
    }

    /// <summary>
    /// The width of 3 is what later checks of sprite sizes look for.
    /// </summary>
    internal static byte[] CreateTestPicture()
    {
        using var bitmap = new SKBitmap(3, 2);
        bitmap.Erase(SKColors.Red);
        using var image = SKImage.FromBitmap(bitmap);
        return image.ToPng();
    }

    /// <summary>
    /// Expects a load that is still pending at first and done after one step, whether it succeeded
    /// or failed; callers check which. It does not suit an asset that is already in memory, since
    /// its handle is done at once.
    /// </summary>
    private AssetHandle<T> Load<T>(string address) where T : class
    {
        var handle = _app.Content.Load<T>(address);
        Assert.False(handle.IsDone);
        _app.Step(0.01f);
        Assert.True(handle.IsDone);
        return handle;
    }

    [Fact]
    public void Assets_can_be_loaded_once_their_pack_is_downloaded()
    {
        var early = Load<string>("Levels/Level_13.json");
        Assert.Equal((LoadStatus.Failed, null), (early.Status, early.Asset));

        long? size = null;
        _app.Content.RequestDownloadSize("Chapter_3", bytes => size = bytes);
        var download = _app.Content.DownloadPack("Chapter_3");
        // A second request during a download joins the one that is running.
        Assert.Same(download, _app.Content.DownloadPack("Chapter_3"));
        _app.Step(0.01f);
        Assert.Equal((LoadStatus.Succeeded, 1f, true), (download.Status, download.Progress, _app.Content.IsPackUpToDate("Chapter_3")));
        // The two small files have 2 + 1 = 3 bytes, and the picture makes up the rest.
        Assert.Equal(3 + CreateTestPicture().Length, size);
        // The pack is up to date by now, so the request succeeds at once, without a step.
        Assert.Equal(LoadStatus.Succeeded, _app.Content.DownloadPack("Chapter_3").Status);

        // The same address failed before the download, so a failure must not be remembered.
        Assert.Equal("{}", Load<string>("Levels/Level_13.json").Asset);
        Assert.IsType<InvalidDataException>(Load<Sprite>("Art/damaged.png").Error);
        // An address that leaves its folder is treated as not found, even if the path would lead
        // back to an existing file.
        Assert.IsType<FileNotFoundException>(Load<string>("../Chapter_3/Levels/Level_13.json").Error);
    }

    [Fact]
    public void A_pack_must_be_downloaded_again_after_its_source_files_have_changed()
    {
        _app.Content.DownloadPack("Chapter_3");
        _app.Step(0.01f);
        Assert.True(_app.Content.IsPackUpToDate("Chapter_3"));
        // The new text is one byte longer than the old one, so the change shows in the file size
        // as well.
        WriteSource("Chapter_3/Levels/Level_13.json", "{ }"u8);
        Assert.False(_app.Content.IsPackUpToDate("Chapter_3"));
    }

    /// <summary>
    /// No source knows Chapter_4, while Broken has a size but fails after writing its first file.
    /// That file must not become loadable.
    /// </summary>
    [Theory]
    [InlineData("Chapter_4")]
    [InlineData("Broken")]
    public void An_unknown_or_interrupted_pack_download_fails_and_installs_nothing(string pack)
    {
        _app.Content.PackSources.Add(new BrokenPacks());
        var download = _app.Content.DownloadPack(pack);
        _app.Step(0.01f);
        Assert.Equal((LoadStatus.Failed, false), (download.Status, _app.Content.IsPackUpToDate(pack)));
        Assert.Equal(LoadStatus.Failed, Load<string>("half.txt").Status);
    }

    [Fact]
    public void The_files_of_an_outdated_pack_stay_usable_until_it_is_downloaded_again()
    {
        var source = new DatedPacks();
        _app.Content.PackSources.Add(source);
        DownloadPack();
        // The source now offers 2000 while 1999 is installed, so the pack is outdated but its file
        // must still load.
        source.Year++;
        Assert.Equal((false, "1999"), (_app.Content.IsPackUpToDate("Almanac"), Load<string>("year.txt").Asset));
        DownloadPack();
        // Read from disk because the handle of the earlier load was never released, and the text
        // it holds may still be in memory.
        Assert.Equal("2000", File.ReadAllText(_app.Content.FindFile("year.txt")!));

        void DownloadPack()
        {
            _app.Content.DownloadPack("Almanac");
            _app.Step(0.01f);
            Assert.True(_app.Content.IsPackUpToDate("Almanac"));
        }
    }

    [Fact]
    public void The_next_download_deletes_partial_packs_of_an_earlier_program_version()
    {
        // The path ends in Art, so going up twice gives packs-incoming, the folder that must be
        // gone after the download.
        var incomingFolder = Directory.CreateDirectory(Path.Combine(_app.Storage.Home, "packs-incoming", "Chapter_3", "Art")).Parent!.Parent!;
        _app.Content.DownloadPack("Chapter_3");
        _app.Step(0.01f);
        Assert.Equal((true, false), (_app.Content.IsPackUpToDate("Chapter_3"), Directory.Exists(incomingFolder.FullName)));
    }

    [Fact]
    public void A_failed_pack_update_keeps_the_installed_version()
    {
        var source = new DatedPacks();
        _app.Content.PackSources.Add(source);
        // The order matters: the first round installs 1999, and the second fails while replacing
        // it. Both the file and the recorded version must survive.
        foreach (var filesDisappear in (bool[])[false, true])
        {
            source.FilesDisappear = filesDisappear;
            var download = _app.Content.DownloadPack("Almanac");
            _app.Step(0.01f);
            Assert.Equal(filesDisappear ? LoadStatus.Failed : LoadStatus.Succeeded, download.Status);
            Assert.Equal(("1999", "1999"), (File.ReadAllText(_app.Content.FindFile("year.txt")!), _app.Content.GetPackVersion("Almanac")));
        }
    }

    [Fact]
    public void Packs_can_be_stored_on_another_disk()
    {
        // On Linux this is a file system in memory, so files cannot simply be renamed into it from
        // another disk.
        Assert.SkipUnless(Directory.Exists("/dev/shm"), "This machine has no second disk that is known");
        var disk = Directory.CreateDirectory($"/dev/shm/{Path.GetRandomFileName()}");
        // The link must exist before the first download, so that the pack is installed through it.
        Directory.CreateSymbolicLink(Path.Combine(Directory.CreateDirectory(_app.Storage.Home).FullName, "packs"), disk.FullName);
        _app.Content.DownloadPack("Chapter_3");
        _app.Step(0.01f);
        Assert.True(_app.Content.IsPackUpToDate("Chapter_3"));
        disk.Delete(recursive: true);
    }

    private sealed class DatedPacks : IPackSource
    {
        public int Year { get; set; } = 1999;

        /// <summary>Whether the downloaded files disappear before they can be installed.</summary>
        public bool FilesDisappear { get; set; }

        /// <summary>
        /// Without a version the installed pack does not count as up to date, so the second request
        /// really starts a download.
        /// </summary>
        public string? GetVersion(string pack) => FilesDisappear ? null : $"{Year}";
        public Task<long?> GetDownloadSize(string pack, CancellationToken stop) => Task.FromResult<long?>(4);
        public Task Download(string pack, string folder, Action<float> progress, CancellationToken stop)
        {
            if (!FilesDisappear)
                return File.WriteAllTextAsync(Path.Combine(folder, "year.txt"), $"{Year}", stop);
            // The download reports success although its folder is gone, so the failure has to be
            // noticed during installation.
            Directory.Delete(folder);
            return Task.CompletedTask;
        }
    }

    private sealed class BrokenPacks : IPackSource
    {
        /// <summary>
        /// A size of null means that this source does not have the pack.
        /// </summary>
        public Task<long?> GetDownloadSize(string pack, CancellationToken stop) => Task.FromResult(pack == "Broken" ? 9 : (long?)null);

        public async Task Download(string pack, string folder, Action<float> progress, CancellationToken stop)
        {
            // The file is written before the exception, which leaves a partial download behind.
            await File.WriteAllTextAsync(Path.Combine(folder, "half.txt"), "half", stop);
            throw new IOException("The connection broke");
        }
    }

    [Fact]
    public void Every_asset_type_can_be_loaded()
    {
        var atlas = new AtlasWriter(64);
        atlas.Add(Sprite.Create("7_Gradient", Texture.Load(new MemoryStream(CreateTestPicture()))));
        // The block closes the file before it is loaded below.
        using (var file = File.Create(Path.Combine(_sourceFolder, "main.atlas")))
            atlas.Save(file);
        // The copy gets another name to show that a font is named after its file.
        File.Copy(Path.Combine(AppContext.BaseDirectory, "fonts", "Roboto-Bold.ttf"), Path.Combine(_sourceFolder, "Bold.ttf"));
        // Files in such a folder load without a download, and their addresses include the pack's
        // folder name.
        _app.Content.Folders.Add(_sourceFolder);
        Assert.Equal(3, Load<Atlas>("main.atlas").Asset!["7_Gradient"]!.Size.X);
        _app.Content.Folders.Add(AppContext.BaseDirectory);
        Assert.Equal("tick", Load<AudioClip>("Audio/tick.ogg").Asset!.Name);
        Assert.Equal("Bold", Load<Font>("Bold.ttf").Asset!.Name);
        Assert.Equal("{}"u8.ToArray(), Load<byte[]>("Chapter_3/Levels/Level_13.json").Asset);
    }

    [Fact]
    public void An_asset_is_disposed_when_its_last_handle_is_released()
    {
        _app.Content.Folders.Add(Path.Combine(_sourceFolder, "Chapter_3"));
        var first = Load<Sprite>("Art/3_2_BG.png");
        // Loaded without the helper, because the first handle already holds the asset and this one
        // is done at once.
        var second = _app.Content.Load<Sprite>("Art/3_2_BG.png");
        var sprite = first.Asset!;
        Assert.Equal(("3_2_BG", 3f), (sprite.Name, sprite.Size.X));
        Assert.Same(sprite, second.Asset);
        first.Release();
        // Releasing a handle twice must count only once, or the sprite would be disposed while the
        // second handle still uses it.
        first.Release();
        Assert.Null(first.Asset);
        Assert.Equal(3, second.Asset!.Image.Width);
        second.Release();
        Assert.Throws<ObjectDisposedException>(() => sprite.Image);

        // Released before its load has finished. The next load must start afresh and must not
        // return the disposed sprite.
        var dropped = _app.Content.Load<Sprite>("Art/3_2_BG.png");
        dropped.Release();
        Assert.NotSame(sprite, Load<Sprite>("Art/3_2_BG.png").Asset);
    }
}
