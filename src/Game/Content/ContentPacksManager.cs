using Morvane.Landscapes;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Provides the content of packs that aren't part of the installation: the levels and backgrounds of chapters, and tilesets. Fetches these packs if
/// necessary.
/// </summary>
public sealed class ContentPacksManager : Behaviour, IUpdate
{
    private ChapterDownloader _chapterDownloader = null!;
    private TilesetLoader _tilesetLoader = null!;
    private readonly Dictionary<int, Sprite> _chapterGradients = [];

    public static ContentPacksManager Instance { get; private set; } = null!;

    /// <summary>Whether the loading screen skips further downloads, because it couldn't fetch a chapter.</summary>
    public static bool SkipDownloadsOnLoading { get; set; }

    /// <summary>Raised with a progress message while the loading screen waits for a chapter. The message is empty when the wait is over.</summary>
    public static Signal<string> ChapterDownloadMessageChanged { get; } = new();

    /// <summary>Raised if a level can't start because its file is missing or damaged.</summary>
    public static Signal LevelMissing { get; } = new();

    /// <summary>Raised if the selected tileset is missing. The argument is an action that continues with the original tileset.</summary>
    public static Signal<Action> TilesetMissing { get; } = new();

    /// <summary>
    /// Raised when another tileset has been loaded. Listeners must replace their sprites immediately, because the old ones are released afterwards.
    /// </summary>
    public static Signal TilesetShown { get; } = new();

    /// <inheritdoc cref="TilesetLoader.ActiveTileset"/>
    public E_TilesetName ActiveTileset => _tilesetLoader.ActiveTileset;

    /// <summary>
    /// Replacements for tile types that have no sprite in the tileset. The replacements don't occur elsewhere in the level. Set when a level is loaded.
    /// </summary>
    public IReadOnlyDictionary<E_TileType, E_TileType> ReplacementTileTypes { get; set; } = new Dictionary<E_TileType, E_TileType>();

    protected override void OnCreated()
    {
        Instance = this;
        _chapterDownloader = new ChapterDownloader(App);
        _tilesetLoader = new TilesetLoader(App);
        Listen(ZenEventAPI.InGamePurchaseSucceded, () => App.Tasks.Run(C_DownloadTileset(Tilesets.TilesetToPurchaseName)));
        App.Content.Register(Thumbnail.Load);
        App.Content.Register(Panorama.Load);
    }

    // This can't be a task: a restart of the game would kill it, and the loading screen would then wait for ever.
    public void Update(float seconds) => _tilesetLoader.Update();

    /// <inheritdoc cref="ChapterDownloader.IsChapterDownloaded"/>
    public bool IsChapterDownloaded(int chapter) => ChapterDownloader.IsChapterDownloaded(chapter);

    /// <inheritdoc cref="ChapterDownloader.C_CheckIfPlayerHasCurrentChapterDLC"/>
    public IEnumerator<Wait> C_CheckIfPlayerHasCurrentChapterDLC() => _chapterDownloader.C_CheckIfPlayerHasCurrentChapterDLC();

    /// <inheritdoc cref="ChapterDownloader.DownloadChapter"/>
    public void DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? completed = null) =>
        _chapterDownloader.DownloadChapter(chapter, progress, completed);

    /// <inheritdoc cref="ChapterDownloader.AutoDLCDownload"/>
    public void AutoDLCDownload() => _chapterDownloader.AutoDLCDownload();

    /// <inheritdoc cref="ChapterDownloader.CheckIfLevelCanBeLoaded"/>
    public void CheckIfLevelCanBeLoaded(int level, Action onLoadable, Action? onFailed = null) =>
        _chapterDownloader.CheckIfLevelCanBeLoaded(level, onLoadable, onFailed);

    /// <summary>Fetches a tileset, unless it is already installed.</summary>
    public IEnumerator<Wait> C_DownloadTileset(E_TilesetName tileset, Action? success = null, Action? fail = null)
    {
        var name = TilesetLoader.GetPackName(tileset);
        // The player may have deleted the pack to free disk space. It is still marked as downloaded in that case.
        var isInstalled = ContentPacks.IsTilesetDownloaded(tileset) && App.Content.IsPackUpToDate(name);
        if (!isInstalled)
        {
            var pack = App.Content.DownloadPack(name);
            yield return Wait.Until(() => pack.IsDone);
            if (pack.Error is not null)
            {
                fail?.Invoke();
                yield break;
            }
            ContentPacks.MarkTilesetAsDownloaded(tileset);
            _tilesetLoader.AllowRetry(tileset);
        }
        success?.Invoke();
    }

    /// <summary>Fetches all purchased tilesets while the game loads.</summary>
    public IEnumerator<Wait> C_DownloadPurchasedTilesets()
    {
        if (SkipDownloadsOnLoading)
            yield break;
        // The list may change while a tileset is downloaded.
        foreach (var tileset in Tilesets.Tilesets.ToArray())
            if (tileset.purchased && tileset.name != E_TilesetName.original)
                yield return Wait.For(C_DownloadTileset(tileset.name));
    }

    /// <summary>Loads the selected tileset, and waits until it is shown or loading has failed.</summary>
    public IEnumerator<Wait> C_LoadSelectedTileset()
    {
        _tilesetLoader.LoadSelectedTileset();
        yield return Wait.Until(() => !_tilesetLoader.IsLoading);
    }

    /// <summary>Returns a sprite of the active tileset. Null if the tileset has no sprite of this name, or if no tileset is loaded yet.</summary>
    public Sprite? LoadTilesetTileSprite(string name)
    {
        _tilesetLoader.LoadSelectedTileset();
        return _tilesetLoader.FindSprite(name);
    }

    /// <summary>Returns the sprite of a whole tile. If the tileset has none for this type, uses <see cref="ReplacementTileTypes"/>.</summary>
    public Sprite? LoadTilesetTileSprite(E_TileType type)
    {
        var sprite = LoadTilesetTileSprite($"{type}");
        if (sprite is not null || !_tilesetLoader.HasTileset)
            return sprite;
        Log.Debug($"[ContentPacksManager][C_LoadTilesetTileSpriteAsync] Sprite is null for {type}");
        if (!ReplacementTileTypes.TryGetValue(type, out var replacement))
        {
            Log.Debug("[ContentPacksManager][C_LoadTilesetTileSpriteAsync] No replacement found");
            return null;
        }
        Log.Debug($"[ContentPacksManager][C_LoadTilesetTileSpriteAsync] Replaced with {replacement}");
        return _tilesetLoader.FindSprite($"{replacement}");
    }

    /// <summary>
    /// Call this before a level starts. If the selected tileset is missing, starts to download it, and lets the player continue with the original
    /// one.
    /// </summary>
    public void CheckSelectedTilesetExistsandDownloadIfNot(Action? continuation)
    {
        var selected = Settings.selectedTileset;
        if (selected == E_TilesetName.original || ContentPacks.IsTilesetDownloaded(selected))
        {
            continuation?.Invoke();
            return;
        }
        App.Tasks.RunSingle("emergency_tileset_download", () => C_DownloadTileset(selected), OverlapMode.Drop, Object);
        TilesetMissing.Raise(() =>
        {
            Settings.UpdateSelectedTileset(E_TilesetName.original);
            continuation?.Invoke();
        });
    }

    /// <summary>Shows a subchapter's background, or the background of the daily challenge if the chapter isn't installed.</summary>
    public static void LoadBackgroundAsync(int chapter, int subchapter, SpriteVisual target) =>
        Show(Background.Create(chapter, subchapter), target);

    public static void LoadDailyChallengeBackgroundAsync(SpriteVisual target) => Show(Background.DailyChallenge, target);

    private static void Show(Background background, SpriteVisual target)
    {
        var loader = target.Object.GetBehaviour<BackgroundLoader>() ?? target.Object.Add<BackgroundLoader>();
        loader.Address = background.Address;
    }

    /// <summary>Shows a thumbnail of a subchapter's background once it has loaded. The thumbnail is unloaded when the target is disabled.</summary>
    public static void ShowThumbnailWhenLoaded(int chapter, int subchapter, Image target)
    {
        var loader = target.Object.GetBehaviour<ThumbnailLoader>() ?? target.Object.Add<ThumbnailLoader>();
        loader.Show(Background.Create(chapter, subchapter).Address);
    }

    /// <summary>Shows the gradient of a chapter card. Chapters of master levels have none.</summary>
    public void LoadChapterGradientAsync(int chapter, Image image)
    {
        if (chapter is < 1 or > DataManager.MAX_GAME_CHAPTERS)
        {
            image.Sprite = null;
            return;
        }
        if (!_chapterGradients.TryGetValue(chapter, out var gradient))
        {
            var name = $"{chapter}_Gradient";
            gradient = Sprite.Create(name, Scenery.Paint(name));
            _chapterGradients[chapter] = gradient;
        }
        image.Sprite = gradient;
    }
}
