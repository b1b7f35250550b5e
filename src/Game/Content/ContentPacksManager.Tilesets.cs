using Morvane.Rules;

namespace Morvane.Game;

// Fetches tileset packs, and provides the sprites of the selected tileset.
public sealed partial class ContentPacksManager
{
    /// <inheritdoc cref="TilesetLoader.ActiveTileset"/>
    public E_TilesetName ActiveTileset => _tilesetLoader.ActiveTileset;

    /// <summary>
    /// Replacements for tile types that have no sprite in the tileset. The replacements don't occur elsewhere in the level. Set when a level is loaded.
    /// </summary>
    public IReadOnlyDictionary<E_TileType, E_TileType> ReplacementTileTypes { get; set; } = new Dictionary<E_TileType, E_TileType>();

    /// <summary>Raised if the selected tileset is missing. The argument is an action that continues with the original tileset.</summary>
    public static Signal<Action> TilesetMissing { get; } = new();

    /// <summary>
    /// Raised when another tileset has been loaded. Listeners must replace their sprites immediately, because the old ones are released afterwards.
    /// </summary>
    public static Signal TilesetShown { get; } = new();

    internal static string GetPackName(E_TilesetName tileset) => $"Tileset_{tileset}";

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
}
