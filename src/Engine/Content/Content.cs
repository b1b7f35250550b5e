namespace Morvane.Engine;

/// <summary>
/// Pictures, sounds, texts and the like by their address: a path with slashes, looked for in the folders that came with the
/// program and in the packs that were downloaded since. Loading happens on other threads.
/// </summary>
public sealed class Content : IDisposable
{
    private const string VersionFile = ".version";

    /// <summary>Tenths of a second for which a folder of new files may be in use.</summary>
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
        // On the same disk: a player may have given his packs another one.
        _drafts = Path.Combine(_packs, ".incoming");
        Register(File.ReadAllText);
        Register(File.ReadAllBytes);
        Register(path => Open(path, (name, file) => Sprite.Of(name, Texture.Load(file))), sprite => sprite.Texture.Dispose());
        // Without a window pictures of any size may be asked for, and none may depend on how fast a file was read.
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

    /// <summary>What came with the program; searched in this order, before the packs.</summary>
    public IList<string> Folders { get; } = [Path.Combine(AppContext.BaseDirectory, "content")];

    /// <summary>Where packs come from; the first that has one gives it.</summary>
    public IList<IPackSource> Sources { get; } = [];

    // Packs

    public bool Has(string pack) =>
        Directory.Exists(PackFolder(pack)) && (VersionOf(pack) is not { } own || Sources.Any(source => source.VersionOf(pack) == own));

    /// <summary>The version in which a pack came that is here, also one that is out of date; none if it has none.</summary>
    public string? VersionOf(string pack)
    {
        var version = Path.Combine(PackFolder(pack), VersionFile);
        try
        {
            return File.Exists(version) ? File.ReadAllText(version) : null;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // No source gives such a one. Fetching it again may mend it.
            return "";
        }
    }

    /// <summary>Fetches a pack unless it is here already; calls during a download share it.</summary>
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

    /// <summary>Gives up a pack that is of no use: the next download brings it anew.</summary>
    public void Discard(string pack)
    {
        try
        {
            Replace(pack, draft: null);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Some other program reads in it. Whoever misses something of it will try again.
        }
    }

    /// <summary>Answers with the bytes that a download would fetch: 0 for a pack that is here, none for an unknown one.</summary>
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
            throw new FileNotFoundException($"There is no pack {pack}");
        // Only a whole pack gets its name.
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
    /// Takes a pack away whole or not at all: a part that somebody reads in would stay, and pass for the pack. It stays, too, if the new one can't come.
    /// </summary>
    /// <param name="draft">Where the new one lies, if there is one.</param>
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
            // Earlier versions kept their drafts there, and one that was cut off has left them.
            Delete(Path.Combine(_app.Storage.Home, "packs-incoming"));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // It goes with the next one.
        }
    }

    private static void Delete(string folder)
    {
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
    }

    /// <summary>Windows neither moves nor deletes a folder while somebody reads in it, as virus scanners do wherever files are new.</summary>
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
        : throw new ArgumentException($"\"{pack}\" can't be the name of a pack");

    // Assets

    /// <summary>Says how a kind of asset is made of a file. Runs on other threads.</summary>
    /// <param name="load">Gets the file's full path.</param>
    /// <param name="free">Called when nobody uses the asset any longer; if not given, what can be disposed is disposed.</param>
    public void Register<T>(Func<string, T> load, Action<T>? free = null) where T : class =>
        _loaders[typeof(T)] = new Loader(load, asset =>
        {
            if (free is not null)
                free((T)asset);
            else
                (asset as IDisposable)?.Dispose();
        });

    /// <summary>The file at an address; none if it neither came with the program nor in a pack.</summary>
    public string? Find(string address)
    {
        if (!Files.IsValid(address))
            return null;
        var packs = Directory.Exists(_packs) ? Directory.GetDirectories(_packs) : [];
        return Folders.Concat(packs).Select(folder => Path.Combine(folder, address)).FirstOrDefault(File.Exists);
    }

    /// <summary>Each handle is to be released. An address that isn't there ends as failed.</summary>
    public AssetHandle<T> Load<T>(string address) where T : class
    {
        var key = (typeof(T), address);
        if (!_assets.TryGetValue(key, out var asset))
            _assets[key] = asset = Begin(address, _loaders[typeof(T)], () => _assets.Remove(key));
        return new AssetHandle<T>(asset);
    }

    /// <summary>Lets a picture that is no asset, such as a download, be as thrifty as those: it keeps its full size only while that is drawn.</summary>
    /// <param name="name">The file of <see cref="App.Files"/> from which it can be read again.</param>
    public void Watch(Texture picture, string name)
    {
        picture.ReadAgainFrom(() => _app.Files.ReadBytes(name) ?? []);
        _pictures.Add(new WeakReference<Texture>(picture));
    }

    /// <summary>To be called now and then: what is loaded gives away what was not needed lately.</summary>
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
        _app.Jobs.Run(() => loader.Load(Find(address) ?? throw new FileNotFoundException($"There is nothing at {address}")),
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
