namespace Morvane.Engine;

/// <summary>
/// Loads pictures, sounds, texts and other assets on background threads. The address of an asset is its path with slashes, relative to one of the
/// program's own content folders or to a downloaded pack.
/// </summary>
public sealed class Content : IDisposable
{
    private const string VersionFile = ".version";

    /// <summary>Maximum number of attempts to move or delete a folder that is in use. There are 0.1 seconds between two attempts.</summary>
    private const int MostTries = 100;

    private sealed record Loader(Func<string, object> Load, Action<object> Free);

    private readonly App _app;
    private readonly string _packs, _drafts;
    private readonly Dictionary<Type, Loader> _loaders = [];
    private readonly Dictionary<(Type, string), SharedAsset> _assets = [];
    private readonly Dictionary<string, Loading> _downloads = [];
    private readonly List<WeakReference<Texture>> _pictures = [];
    private readonly CancellationTokenSource _stop = new();

    internal Content(App app)
    {
        _app = app;
        _packs = Path.Combine(app.Storage.Home, "packs");
        // Temporary folder for downloads. It is inside the folder of the packs, so that finished packs never have to be moved to another disk.
        _drafts = Path.Combine(_packs, ".incoming");
        Register(File.ReadAllText);
        Register(File.ReadAllBytes);
        Register(path => Open(path, (name, file) => Sprite.Of(name, Texture.Load(file))), sprite => sprite.Texture.Dispose());
        // Without a window, load pictures in full size. Screenshots of any size may be taken then, and must not depend on how fast a larger version
        // was loaded.
        Register(path => Open(path, (_, file) =>
            Atlas.Load(file, app.Options.Pages, app.Window is null ? float.PositiveInfinity : app.Camera.PixelsPerUnit)));
        Register(path => Open(path, Font.Load));
        Register(path => app.Audio.Load(path));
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
    public IList<IPackSource> Sources { get; } = [];

    public bool Has(string pack) =>
        Directory.Exists(PackFolder(pack)) && (VersionOf(pack) is not { } own || Sources.Any(source => source.VersionOf(pack) == own));

    /// <summary>Version of a downloaded pack, even if it is outdated. Null if the pack has no version or hasn't been downloaded.</summary>
    public string? VersionOf(string pack)
    {
        var version = Path.Combine(PackFolder(pack), VersionFile);
        try
        {
            return File.Exists(version) ? File.ReadAllText(version) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // The version file can't be read. An empty version makes the pack count as outdated, so that it is downloaded again.
            return "";
        }
    }

    /// <summary>Downloads a pack, unless it is already there and up to date. Calls during the download return the same object.</summary>
    public Loading Download(string pack)
    {
        if (_downloads.TryGetValue(pack, out var running))
            return running;
        var loading = new Loading();
        if (Has(pack))
        {
            loading.Succeed();
            return loading;
        }
        _downloads[pack] = loading;
        _app.Jobs.Run(() => Fetch(pack, loading), _ =>
        {
            _downloads.Remove(pack);
            loading.Succeed();
        }, error =>
        {
            _downloads.Remove(pack);
            loading.Fail(error);
        });
        return loading;
    }

    /// <summary>Deletes an unusable pack, so that the next <see cref="Download"/> fetches it again.</summary>
    public void Discard(string pack)
    {
        try
        {
            Replace(pack, draft: null);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Another program is using the folder. The caller will notice later that the pack is still unusable, and try again.
        }
    }

    /// <summary>
    /// Determines how many bytes must be downloaded for a pack. The callback receives 0 if the pack is already there, and null if no source has it.
    /// </summary>
    public void FindSize(string pack, Action<long?> answer)
    {
        if (Has(pack))
            answer(0);
        else
            _app.Jobs.Run(async () => (await FindSource(pack)).Size, answer, _ => answer(null));
    }

    private async Task<bool> Fetch(string pack, Loading loading)
    {
        var (source, _) = await FindSource(pack);
        if (source is null)
            throw new FileNotFoundException($"No source has a pack {pack}");
        // Download to a temporary folder first, so that an interrupted download is never used as a pack.
        var draft = Path.Combine(_drafts, pack);
        await WhenFree(() => Delete(draft));
        Directory.CreateDirectory(draft);
        await source.Fetch(pack, draft, part => loading.Progress = part, _stop.Token);
        if (source.VersionOf(pack) is { } version)
            await File.WriteAllTextAsync(Path.Combine(draft, VersionFile), version, _stop.Token);
        await WhenFree(() => Replace(pack, draft));
        return true;
    }

    /// <summary>
    /// Replaces or deletes a pack by moving its whole folder. If its files were deleted one by one, those in use would remain, and would count as
    /// the pack. If the new pack can't be moved into place, the old one is restored.
    /// </summary>
    /// <param name="draft">Folder with the new pack. Null only deletes the old one.</param>
    private void Replace(string pack, string? draft)
    {
        var (place, former) = (PackFolder(pack), Path.Combine(_drafts, $"{pack}.old"));
        Delete(former);
        Directory.CreateDirectory(_drafts);
        if (Directory.Exists(place))
            Directory.Move(place, former);
        try
        {
            if (draft is not null)
                Directory.Move(draft, place);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException && Directory.Exists(former))
        {
            Directory.Move(former, place);
            throw;
        }
        try
        {
            Delete(former);
            // Earlier versions downloaded to this folder, and may have left incomplete files there.
            Delete(Path.Combine(_app.Storage.Home, "packs-incoming"));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Some of these files are still in use. The next call deletes them.
        }
    }

    private static void Delete(string folder)
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
    }

    /// <summary>
    /// Changes a folder, and retries if that fails. Windows can't move or delete a folder while another program reads its files, as virus scanners
    /// do after each download.
    /// </summary>
    private async Task WhenFree(Action change)
    {
        for (var tries = 1; ; tries++)
            try
            {
                change();
                return;
            }
            catch (Exception error) when (error is IOException or UnauthorizedAccessException && OperatingSystem.IsWindows() && tries < MostTries)
            {
                await Task.Delay(100, _stop.Token);
            }
    }

    private async Task<(IPackSource? Source, long? Size)> FindSource(string pack)
    {
        foreach (var source in Sources.ToArray())
            if (await source.FindSize(pack, _stop.Token) is { } size)
                return (source, size);
        return default;
    }

    private string PackFolder(string pack) => Files.IsValid(pack) && pack.IndexOfAny(['/', '\\']) < 0
        ? Path.Combine(_packs, pack)
        : throw new ArgumentException($"\"{pack}\" isn't a valid name for a pack");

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
    public string? Find(string address)
    {
        if (!Files.IsValid(address))
            return null;
        var packs = Directory.Exists(_packs) ? Directory.GetDirectories(_packs) : [];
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
            _assets[key] = asset = Begin(address, _loaders[typeof(T)], () => _assets.Remove(key));
        return new AssetHandle<T>(asset);
    }

    /// <summary>
    /// Saves memory for a picture that isn't an asset, e.g. a downloaded one. While only a smaller version is needed, the full size is freed. It is
    /// read from the file again when necessary.
    /// </summary>
    /// <param name="name">File in <see cref="App.Files"/> from which the picture can be read again.</param>
    public void Watch(Texture picture, string name)
    {
        picture.ReadAgainFrom(() => _app.Files.ReadBytes(name) ?? []);
        _pictures.Add(new WeakReference<Texture>(picture));
    }

    /// <summary>Frees the full size of all pictures that were only drawn smaller since the last call. Called periodically.</summary>
    internal void Economize()
    {
        foreach (var asset in _assets.Values)
            (asset.Value as Atlas)?.Economize();
        _pictures.RemoveAll(static known =>
        {
            if (!known.TryGetTarget(out var picture))
                return true;
            picture.Economize();
            return false;
        });
    }

    private SharedAsset Begin(string address, Loader loader, Action forget)
    {
        var asset = new SharedAsset(loader.Free, forget);
        _app.Jobs.Run(() => loader.Load(Find(address) ?? throw new FileNotFoundException($"There is no asset {address}")),
            asset.Arrive, asset.Miss);
        return asset;
    }

    public void Dispose()
    {
        _stop.Cancel();
        foreach (var asset in _assets.Values)
            asset.Free();
    }
}
