using Morvane.Rules;

namespace Morvane.Game;

// Fetches tileset packs, and loads the sprites of the selected tileset.
public sealed partial class ContentPacksManager : IUpdate
{
    /// <summary>Sprites of the <see cref="ActiveTileset"/>. Null until the first tileset is loaded.</summary>
    private AssetHandle<Atlas>? _atlas;

    /// <summary>The tileset that is being loaded. This is the original one if the requested tileset couldn't be loaded.</summary>
    private (AssetHandle<Atlas> Atlas, E_TilesetName Tileset)? _loadingAtlas;

    /// <summary>Tileset that was requested but isn't shown yet. Stays set if loading fails.</summary>
    private E_TilesetName? _requestedTileset;

    /// <summary>Tileset whose sprites are shown. The tileset that the player selected may still be loading.</summary>
    public E_TilesetName ActiveTileset { get; private set; } = E_TilesetName.original;

    /// <summary>
    /// Replacements for tile types that have no sprite in the tileset. The replacements don't occur elsewhere in the level. Set when a level is loaded.
    /// </summary>
    public IReadOnlyDictionary<E_TileType, E_TileType> ReplacementTileTypes { get; set; } = new Dictionary<E_TileType, E_TileType>();

    /// <summary>
    /// Raised when another tileset has been loaded. Listeners must replace their sprites immediately, because the old ones are released afterwards.
    /// </summary>
    public static Signal TilesetShown { get; } = new();

    private static string GetPackName(E_TilesetName tileset) => $"Tileset_{tileset}";

    /// <summary>Fetches a tileset, unless it is already installed.</summary>
    public IEnumerator<Wait> C_DownloadTileset(E_TilesetName tileset, Action? success = null, Action? fail = null)
    {
        var name = GetPackName(tileset);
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
            // Loading may have failed while the pack was missing. Allow another attempt.
            if (_loadingAtlas is null && _requestedTileset == tileset)
                _requestedTileset = null;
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
        LoadSelectedTileset();
        yield return Wait.Until(() => _loadingAtlas is null);
    }

    /// <summary>Starts loading the selected tileset. Cancels any other that is still loading.</summary>
    private void LoadSelectedTileset()
    {
        var selected = Settings.selectedTileset;
        E_TilesetName? shown = _atlas is null ? null : ActiveTileset;
        if (selected == (_requestedTileset ?? shown))
            return;
        _loadingAtlas?.Atlas.Release();
        _loadingAtlas = null;
        if (selected == shown)
            _requestedTileset = null;
        else
        {
            _requestedTileset = selected;
            LoadAtlas(selected);
        }
    }

    private void LoadAtlas(E_TilesetName tileset)
    {
        var atlas = App.Content.Load<Atlas>($"Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_{tileset}.spriteatlas");
        _loadingAtlas = (atlas, tileset);
        // Show the tileset in this frame if it is already loaded.
        Update(0);
    }

    /// <summary>
    /// Shows the tileset once it is loaded. This can't be a task: a restart of the game would kill it, and the loading screen would then wait for
    /// ever.
    /// </summary>
    public void Update(float seconds)
    {
        if (_loadingAtlas is null)
            return;
        var (atlas, tileset) = _loadingAtlas.Value;
        if (!atlas.IsDone)
            return;
        _loadingAtlas = null;
        if (atlas.Asset is null)
        {
            // Don't reset _requestedTileset. Otherwise every request for a sprite would try to load the tileset again.
            Log.Error($"{tileset}: {atlas.Error?.Message}");
            // The pack may be damaged: discard it, so that the next start downloads it again.
            App.Content.DeletePack(GetPackName(tileset));
            // Fall back to the original tileset, otherwise the tiles of a level would be invisible.
            if (_atlas is null && tileset != E_TilesetName.original)
                LoadAtlas(E_TilesetName.original);
            return;
        }
        var previousAtlas = _atlas;
        _atlas = atlas;
        ActiveTileset = tileset;
        if (_requestedTileset == tileset)
            _requestedTileset = null;
        TilesetShown.Raise();
        previousAtlas?.Release();
    }

    /// <summary>Returns a sprite of the active tileset. Null if the tileset has no sprite of this name, or if no tileset is loaded yet.</summary>
    public Sprite? LoadTilesetTileSprite(string name)
    {
        LoadSelectedTileset();
        return _atlas?.Asset?[name];
    }

    /// <summary>Returns the sprite of a whole tile. If the tileset has none for this type, uses <see cref="ReplacementTileTypes"/>.</summary>
    public Sprite? LoadTilesetTileSprite(E_TileType type)
    {
        var sprite = LoadTilesetTileSprite($"{type}");
        if (sprite is not null || _atlas is null)
            return sprite;
        Log.Debug($"[ContentPacksManager][C_LoadTilesetTileSpriteAsync] Sprite is null for {type}");
        if (!ReplacementTileTypes.TryGetValue(type, out var replacement))
        {
            Log.Debug("[ContentPacksManager][C_LoadTilesetTileSpriteAsync] No replacement found");
            return null;
        }
        Log.Debug($"[ContentPacksManager][C_LoadTilesetTileSpriteAsync] Replaced with {replacement}");
        return _atlas.Asset?[$"{replacement}"];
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
}
