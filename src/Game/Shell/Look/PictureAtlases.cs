namespace Morvane.Game;

/// <summary>
/// Loads and releases the game's pictures. An atlas is loaded when one of its pictures is shown, and released soon after the last one was hidden:
/// see <see cref="PictureLoader"/>. Atlases that every screen needs stay loaded.
/// </summary>
public static class PictureAtlases
{
    /// <summary>
    /// Seconds until an unused atlas is released. The delay avoids loading it again when the player soon returns to the same screen.
    /// </summary>
    private const float ReleaseDelaySeconds = 20;

    private static readonly string[] PermanentAtlases = ["interface", "effects"];

    /// <summary>Pictures that texts contain by other names than their own.</summary>
    private static readonly Dictionary<string, Picture> _inlinePictures = new()
    {
        ["coinIcon"] = Picture.coin,
        ["icon_ads"] = Picture.ad,
        ["zenSilverIcon"] = Picture.zen_silver,
    };

    private static App _app = null!;
    private static Dictionary<string, AtlasEntry> _atlases = [];
    private static bool _hasRequestedPermanentAtlases;

    /// <summary>Atlases that are still loading, and unused atlases that will soon be released.</summary>
    private static List<AtlasEntry> _pendingAtlases = [];

    /// <summary>Raised when an atlas has finished loading, even if loading has failed.</summary>
    public static Signal AtlasLoaded { get; } = new();

    internal static void Initialize(App app)
    {
        _app = app;
        _atlases = [];
        _pendingAtlases = [];
        _hasRequestedPermanentAtlases = false;
        app.Scenes.PersistentScene.AddObject("Art").Add<AtlasUpdater>();
        app.Fonts.FindInlineSprite = FindInlineSprite;
    }

    private static Sprite? FindInlineSprite(string name)
    {
        var picture = _inlinePictures.GetValueOrDefault(name) ?? Picture.Find(name);
        return picture is null ? null : GetSprite(picture);
    }

    /// <summary>
    /// Loads the atlases that every screen needs and keeps them loaded. Call this early, otherwise they are only loaded when the first picture is
    /// shown.
    /// </summary>
    public static void LoadPermanentAtlases()
    {
        if (_hasRequestedPermanentAtlases)
            return;
        _hasRequestedPermanentAtlases = true;
        Array.ForEach(PermanentAtlases, Acquire);
    }

    /// <summary>Whether an atlas is loaded, so that its pictures can be shown without a delay.</summary>
    public static bool IsLoaded(string atlasName) => _atlases.GetValueOrDefault(atlasName)?.Atlas.Asset is not null;

    /// <summary>Returns a picture without waiting for its atlas to load, for example for particles. Null if the atlas isn't loaded yet.</summary>
    public static Sprite? GetSprite(Picture picture)
    {
        LoadPermanentAtlases();
        return _atlases.GetValueOrDefault(picture.Atlas)?.Atlas.Asset?[picture.Name];
    }

    /// <summary>Loads an atlas if necessary and keeps it loaded. Each call must be matched by a call to <see cref="Release"/>.</summary>
    internal static void Acquire(string atlasName)
    {
        LoadPermanentAtlases();
        var entry = _atlases.GetValueOrDefault(atlasName) ?? StartLoading(atlasName);
        entry.ReferenceCount++;
    }

    private static AtlasEntry StartLoading(string atlasName)
    {
        var entry = new AtlasEntry(atlasName, _app.Content.Load<Atlas>($"pictures/{atlasName}.atlas"));
        _atlases[atlasName] = entry;
        _pendingAtlases.Add(entry);
        return entry;
    }

    /// <summary>Allows an atlas to be released, unless other callers of <see cref="Acquire"/> still need it.</summary>
    internal static void Release(string atlasName)
    {
        if (!_atlases.TryGetValue(atlasName, out var entry))
            return;
        entry.ReferenceCount--;
        if (entry.ReferenceCount > 0)
            return;
        entry.LastUsedTime = _app.Clock.ElapsedSeconds;
        if (!_pendingAtlases.Contains(entry))
            _pendingAtlases.Add(entry);
    }

    /// <summary>Updates an atlas that is still loading, or unused.</summary>
    /// <returns>True if the atlas needs no further updates: it is loaded and in use, or it has been released.</returns>
    private static bool TryFinishLoadingOrReleasing(AtlasEntry entry)
    {
        if (!entry.HasFinishedLoading)
        {
            if (!entry.Atlas.IsDone)
                return false;
            FinishLoading(entry);
        }
        if (entry.ReferenceCount > 0)
            return true;
        if (_app.Clock.ElapsedSeconds < entry.LastUsedTime + ReleaseDelaySeconds)
            return false;
        _atlases.Remove(entry.Name);
        entry.Atlas.Release();
        return true;
    }

    private static void FinishLoading(AtlasEntry entry)
    {
        entry.HasFinishedLoading = true;
        if (entry.Atlas.Error is { } error)
            _app.ReportError(error);
        _app.Fonts.RefreshTexts();
        AtlasLoaded.Raise();
    }

    private sealed class AtlasEntry(string name, AssetHandle<Atlas> atlas)
    {
        public string Name => name;
        public AssetHandle<Atlas> Atlas => atlas;

        /// <summary>True as soon as <see cref="AtlasLoaded"/> is raised for this atlas, even if loading has failed.</summary>
        public bool HasFinishedLoading { get; set; }

        /// <summary>Number of calls of <see cref="Acquire"/> without a matching call of <see cref="PictureAtlases.Release"/>.</summary>
        public int ReferenceCount { get; set; }

        /// <summary>Game time in seconds at which the atlas became unused.</summary>
        public double LastUsedTime { get; set; }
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
                if (TryFinishLoadingOrReleasing(_pendingAtlases[i]))
                    _pendingAtlases.RemoveAt(i);
        }
    }
}
