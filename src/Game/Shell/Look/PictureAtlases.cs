namespace Morvane.Game;

/// <summary>
/// Loads and releases the game's pictures. An atlas is loaded when one of its pictures is shown, and released soon after the last one was hidden:
/// see <see cref="PictureLoader"/>. Atlases that every screen needs stay loaded.
/// </summary>
public static class PictureAtlases
{
    private static readonly string[] PermanentAtlases = ["interface", "effects"];

    /// <summary>
    /// Seconds until an unused atlas is released. The delay avoids loading it again when the player soon returns to the same screen.
    /// </summary>
    private const float ReleaseDelay = 20;

    private sealed class LoadedAtlas(string name, AssetHandle<Atlas> atlas)
    {
        public string Name => name;
        public AssetHandle<Atlas> Atlas => atlas;
        public bool IsReported { get; set; }
        public int ReferenceCount { get; set; }
        public double UnusedSince { get; set; }
    }

    /// <summary>
    /// Updates the atlases in each frame. This isn't a task, because a restart of the game ends all tasks but keeps the pictures loaded.
    /// </summary>
    private sealed class AtlasUpdater : Behaviour, IUpdate
    {
        public void Update(float seconds)
        {
            // Don't use foreach, because listeners of AtlasLoaded may request other atlases, which changes the list.
            for (var i = _pendingAtlases.Count - 1; i >= 0; i--)
                if (UpdateAtlas(_pendingAtlases[i]))
                    _pendingAtlases.RemoveAt(i);
        }
    }

    private static readonly Dictionary<string, Picture> _inlinePictures = new()
    {
        ["coinIcon"] = Picture.coin,
        ["icon_ads"] = Picture.ad,
        ["zenSilverIcon"] = Picture.zen_silver,
    };

    private static App _app = null!;
    private static Dictionary<string, LoadedAtlas> _atlases = [];
    private static bool _hasPermanentAtlases;

    /// <summary>Atlases that are still loading, and loaded ones that are no longer used.</summary>
    private static List<LoadedAtlas> _pendingAtlases = [];

    /// <summary>Raised when an atlas has finished loading, even if loading has failed.</summary>
    public static Signal AtlasLoaded { get; } = new();

    internal static void Initialize(App app)
    {
        (_app, _atlases, _pendingAtlases, _hasPermanentAtlases) = (app, [], [], false);
        app.Scenes.PersistentScene.AddObject("Art").Add<AtlasUpdater>();
        app.Fonts.FindInlineSprite = name => (_inlinePictures.GetValueOrDefault(name) ?? Picture.Find(name)) is { } picture ? GetSprite(picture) : null;
    }

    /// <summary>
    /// Loads the atlases that every screen needs and keeps them loaded. Call this early, otherwise they are only loaded when the first picture is
    /// shown.
    /// </summary>
    public static void LoadPermanentAtlases()
    {
        if (_hasPermanentAtlases)
            return;
        _hasPermanentAtlases = true;
        Array.ForEach(PermanentAtlases, Acquire);
    }

    /// <summary>Whether an atlas is loaded, so that its pictures can be shown without a delay.</summary>
    public static bool IsLoaded(string atlas) => _atlases.GetValueOrDefault(atlas)?.Atlas.Asset is not null;

    /// <summary>Returns a picture without waiting for its atlas to load, for example for particles. Null if the atlas isn't loaded yet.</summary>
    public static Sprite? GetSprite(Picture picture)
    {
        LoadPermanentAtlases();
        return _atlases.GetValueOrDefault(picture.Atlas)?.Atlas.Asset?[picture.Name];
    }

    /// <summary>Loads an atlas if necessary and keeps it loaded. Each call must be matched by a call to <see cref="Release"/>.</summary>
    internal static void Acquire(string atlas)
    {
        LoadPermanentAtlases();
        if (!_atlases.TryGetValue(atlas, out var loaded))
        {
            _atlases[atlas] = loaded = new LoadedAtlas(atlas, _app.Content.Load<Atlas>($"pictures/{atlas}.atlas"));
            _pendingAtlases.Add(loaded);
        }
        loaded.ReferenceCount++;
    }

    internal static void Release(string atlas)
    {
        if (!_atlases.TryGetValue(atlas, out var loaded) || --loaded.ReferenceCount > 0)
            return;
        loaded.UnusedSince = _app.Clock.ElapsedSeconds;
        if (!_pendingAtlases.Contains(loaded))
            _pendingAtlases.Add(loaded);
    }

    /// <returns>True if the atlas needs no further updates: it is loaded and in use, or it has been released.</returns>
    private static bool UpdateAtlas(LoadedAtlas loaded)
    {
        if (loaded is { IsReported: false, Atlas.IsDone: true })
            ReportLoaded(loaded);
        if (!loaded.IsReported || loaded.ReferenceCount > 0)
            return loaded.IsReported;
        if (_app.Clock.ElapsedSeconds < loaded.UnusedSince + ReleaseDelay)
            return false;
        _atlases.Remove(loaded.Name);
        loaded.Atlas.Release();
        return true;
    }

    private static void ReportLoaded(LoadedAtlas loaded)
    {
        loaded.IsReported = true;
        if (loaded.Atlas.Error is { } error)
            _app.ReportError(error);
        _app.Fonts.Refresh();
        AtlasLoaded.Raise();
    }
}
