namespace Morvane.Engine;

/// <summary>
/// Loads pictures, sounds, texts and other assets on background threads. The address of an asset is its path with slashes, relative to one of the
/// program's own content folders or to a downloaded pack.
/// </summary>
public sealed class Content : IDisposable
{
    private const string VersionFileName = ".version";

    /// <summary>Maximum number of attempts to move or delete a folder that is in use, with 0.1 seconds between two attempts.</summary>
    private const int MaxAttemptsToChangeFolder = 100;

    private sealed record Loader(Func<string, object> Load, Action<object> Free);

    private readonly App _app;
    private readonly string _packsFolder, _downloadFolder;
    private readonly Dictionary<Type, Loader> _loaders = [];
    private readonly Dictionary<(Type, string), SharedAsset> _assets = [];
    private readonly Dictionary<string, Loading> _downloads = [];
    private readonly List<WeakReference<Texture>> _freeablePictures = [];
    private readonly CancellationTokenSource _cancellation = new();

    internal Content(App app)
    {
        _app = app;
        _packsFolder = Path.Combine(app.Storage.Home, "packs");
        // Temporary folder for downloads. It is inside the folder of the packs, so that finished packs never have to be moved to another disk.
        _downloadFolder = Path.Combine(_packsFolder, ".incoming");
        Register(File.ReadAllText);
        Register(File.ReadAllBytes);
        Register(path => Open(path, (name, file) => Sprite.Create(name, Texture.Load(file))), sprite => sprite.Texture.Dispose());
        // Without a window, always load pictures in full size. Otherwise, the screenshots of tests would depend on whether the full size has been
        // loaded in time.
        Register(path => Open(path, (_, file) =>
            Atlas.Load(file, app.Options.ImageCache, app.Window is null ? float.PositiveInfinity : app.Camera.PixelsPerDesignUnit)));
        Register(path => Open(path, Font.Load));
        Register(path => app.Audio.Load(path));
    }

    private static T Open<T>(string path, Func<string, Stream, T> load)
    {
        using var file = File.OpenRead(path);
        return load(Path.GetFileNameWithoutExtension(path), file);
    }

    /// <summary>Content folders that are part of the program. They are searched in this order, before the downloaded packs.</summary>
    public IList<string> Folders { get; } = [Path.Combine(AppContext.BaseDirectory, "content")];

    /// <summary>Sources from which packs can be downloaded. Each pack is taken from the first source that has it.</summary>
    public IList<IPackSource> PackSources { get; } = [];

    public bool IsPackUpToDate(string packName) => Directory.Exists(GetPackFolder(packName))
        && (GetPackVersion(packName) is not { } version || PackSources.Any(source => source.GetVersion(packName) == version));

    /// <summary>Version of a downloaded pack, even if it is outdated. Null if the pack has no version or hasn't been downloaded.</summary>
    public string? GetPackVersion(string packName)
    {
        var versionPath = Path.Combine(GetPackFolder(packName), VersionFileName);
        try
        {
            return File.Exists(versionPath) ? File.ReadAllText(versionPath) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The version file can't be read. An empty version makes the pack count as outdated, so that it is downloaded again.
            return "";
        }
    }

    /// <summary>Downloads a pack, unless it is already there and up to date. Calls during the download return the same object.</summary>
    public Loading DownloadPack(string packName)
    {
        if (_downloads.TryGetValue(packName, out var running))
            return running;
        var loading = new Loading();
        if (IsPackUpToDate(packName))
        {
            loading.Succeed();
            return loading;
        }
        _downloads[packName] = loading;
        _app.Jobs.Run(() => FetchPack(packName, loading), _ =>
        {
            _downloads.Remove(packName);
            loading.Succeed();
        }, error =>
        {
            _downloads.Remove(packName);
            loading.Fail(error);
        });
        return loading;
    }

    /// <summary>Deletes an unusable pack, so that the next <see cref="DownloadPack"/> fetches it again.</summary>
    public void DeletePack(string packName)
    {
        try
        {
            ReplacePack(packName, newFolder: null);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Another program is using the folder. The caller will notice later that the pack is still unusable, and try again.
        }
    }

    /// <summary>
    /// Determines how many bytes must be downloaded for a pack. The callback receives 0 if the pack is up to date, and null if no source has it or
    /// the request fails.
    /// </summary>
    public void RequestDownloadSize(string packName, Action<long?> callback)
    {
        if (IsPackUpToDate(packName))
            callback(0);
        else
            _app.Jobs.Run(async () => (await FindSource(packName)).Size, callback, _ => callback(null));
    }

    private async Task<bool> FetchPack(string packName, Loading loading)
    {
        var (source, _) = await FindSource(packName);
        if (source is null)
            throw new FileNotFoundException($"No source has a pack {packName}");
        // Download to a temporary folder first, so that an interrupted download is never used as a pack.
        var newFolder = Path.Combine(_downloadFolder, packName);
        await ChangeFolderWithRetries(() => DeleteFolder(newFolder));
        Directory.CreateDirectory(newFolder);
        await source.Download(packName, newFolder, part => loading.Progress = part, _cancellation.Token);
        if (source.GetVersion(packName) is { } version)
            await File.WriteAllTextAsync(Path.Combine(newFolder, VersionFileName), version, _cancellation.Token);
        await ChangeFolderWithRetries(() => ReplacePack(packName, newFolder));
        return true;
    }

    /// <summary>
    /// Replaces or deletes a pack by moving its whole folder. If the files were deleted one by one, those in use would remain, and would be mistaken
    /// for a complete pack. If the new pack can't be moved into place, the old one is restored.
    /// </summary>
    /// <param name="newFolder">Folder with the new pack. Null only deletes the old one.</param>
    private void ReplacePack(string packName, string? newFolder)
    {
        var packFolder = GetPackFolder(packName);
        var oldFolder = Path.Combine(_downloadFolder, $"{packName}.old");
        DeleteFolder(oldFolder);
        Directory.CreateDirectory(_downloadFolder);
        if (Directory.Exists(packFolder))
            Directory.Move(packFolder, oldFolder);
        try
        {
            if (newFolder is not null)
                Directory.Move(newFolder, packFolder);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException && Directory.Exists(oldFolder))
        {
            Directory.Move(oldFolder, packFolder);
            throw;
        }
        try
        {
            DeleteFolder(oldFolder);
            // Earlier versions downloaded to this folder, and may have left incomplete files there.
            DeleteFolder(Path.Combine(_app.Storage.Home, "packs-incoming"));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Some of these files are still in use. The next call deletes them.
        }
    }

    private static void DeleteFolder(string folder)
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Changes a folder, and retries if that fails. Windows can't move or delete a folder while another program reads its files, as virus scanners
    /// do after each download.
    /// </summary>
    private async Task ChangeFolderWithRetries(Action change)
    {
        for (var attempts = 1; ; attempts++)
            try
            {
                change();
                return;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException
                && OperatingSystem.IsWindows() && attempts < MaxAttemptsToChangeFolder)
            {
                await Task.Delay(100, _cancellation.Token);
            }
    }

    private async Task<(IPackSource? Source, long? Size)> FindSource(string packName)
    {
        foreach (var source in PackSources.ToArray())
            if (await source.GetDownloadSize(packName, _cancellation.Token) is { } size)
                return (source, size);
        return default;
    }

    private string GetPackFolder(string packName) => Files.IsValidName(packName) && packName.IndexOfAny(['/', '\\']) < 0
        ? Path.Combine(_packsFolder, packName)
        : throw new ArgumentException($"\"{packName}\" isn't a valid name for a pack");

    /// <summary>Registers how assets of a type are loaded and freed.</summary>
    /// <param name="load">Called on another thread with the full path of the file.</param>
    /// <param name="free">Called when the asset is no longer used. By default, assets that implement <see cref="IDisposable"/> are disposed.</param>
    public void Register<T>(Func<string, T> load, Action<T>? free = null) where T : class =>
        _loaders[typeof(T)] = new Loader(load, asset =>
        {
            if (free is not null)
                free((T)asset);
            else
                (asset as IDisposable)?.Dispose();
        });

    /// <summary>Full path of an asset's file. Null if neither the program nor a pack contains it.</summary>
    public string? FindFile(string address)
    {
        if (!Files.IsValidName(address))
            return null;
        var packs = Directory.Exists(_packsFolder) ? Directory.GetDirectories(_packsFolder) : [];
        return Folders.Concat(packs).Select(folder => Path.Combine(folder, address)).FirstOrDefault(File.Exists);
    }

    /// <summary>
    /// Starts loading an asset, unless it is already loaded. Every returned handle must be released. A missing file is reported by the handle's
    /// status.
    /// </summary>
    public AssetHandle<T> Load<T>(string address) where T : class
    {
        var key = (typeof(T), address);
        if (!_assets.TryGetValue(key, out var asset))
            _assets[key] = asset = StartLoading(address, _loaders[typeof(T)], () => _assets.Remove(key));
        return new AssetHandle<T>(asset);
    }

    /// <summary>
    /// Reduces the memory used by a picture that isn't an asset, e.g. a downloaded one. The full-size picture is freed while only a smaller version is
    /// drawn, and read from its file again when necessary.
    /// </summary>
    /// <param name="fileName">File in <see cref="App.Files"/> from which the picture can be read again.</param>
    public void FreeWhenUnused(Texture picture, string fileName)
    {
        picture.SetFileReader(() => _app.Files.ReadBytes(fileName) ?? []);
        _freeablePictures.Add(new WeakReference<Texture>(picture));
    }

    /// <summary>Frees each full-size picture if at most a quarter of its area was drawn at full size since the last call. Called periodically.</summary>
    internal void FreeUnusedPictures()
    {
        foreach (var asset in _assets.Values)
            (asset.Value as Atlas)?.FreeUnusedPages();
        _freeablePictures.RemoveAll(static known =>
        {
            if (!known.TryGetTarget(out var picture))
                return true;
            picture.FreeUnusedPixels();
            return false;
        });
    }

    private SharedAsset StartLoading(string address, Loader loader, Action evict)
    {
        var asset = new SharedAsset(loader.Free, evict);
        _app.Jobs.Run(() => loader.Load(FindFile(address) ?? throw new FileNotFoundException($"There is no asset {address}")),
            asset.OnLoaded, asset.OnFailed);
        return asset;
    }

    public void Dispose()
    {
        _cancellation.Cancel();
        foreach (var asset in _assets.Values)
            asset.Free();
    }
}
