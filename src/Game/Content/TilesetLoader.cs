using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Loads the selected tileset. The previous tileset stays visible until the selected one is loaded. If that one is damaged or missing, the previous
/// tileset remains in use. If there is no previous tileset, the original one is loaded instead.
/// </summary>
internal sealed class TilesetLoader(App app)
{
    /// <summary>Sprites of the <see cref="ActiveTileset"/>. Null until the first tileset is loaded.</summary>
    private AssetHandle<Atlas>? _atlas;

    /// <summary>The tileset that is being loaded. This is the original one if the requested tileset couldn't be loaded.</summary>
    private (AssetHandle<Atlas> Atlas, E_TilesetName Tileset)? _loadingAtlas;

    /// <summary>The selected tileset if it couldn't be loaded. Without this, every request for a sprite would try to load it again.</summary>
    private E_TilesetName? _failedTileset;

    /// <summary>Tileset whose sprites are shown. The tileset that the player selected may still be loading.</summary>
    public E_TilesetName ActiveTileset { get; private set; } = E_TilesetName.original;

    /// <summary>False until the first tileset is loaded.</summary>
    public bool HasTileset => _atlas is not null;

    public bool IsLoading => _loadingAtlas is not null;

    public static string GetPackName(E_TilesetName tileset) => $"Tileset_{tileset}";

    /// <summary>Starts loading the selected tileset, unless loading it has already failed. Cancels any other that is still loading.</summary>
    public void LoadSelectedTileset()
    {
        var selected = Settings.selectedTileset;
        if (selected == _failedTileset)
            return;
        _failedTileset = null;
        E_TilesetName? shown = HasTileset ? ActiveTileset : null;
        if (selected == (_loadingAtlas?.Tileset ?? shown))
            return;
        _loadingAtlas?.Atlas.Release();
        _loadingAtlas = null;
        if (selected != shown)
            LoadAtlas(selected);
    }

    /// <summary>Lets <see cref="LoadSelectedTileset"/> load a tileset again if that has failed before. Called when its pack has been downloaded.</summary>
    public void AllowRetry(E_TilesetName tileset)
    {
        if (_failedTileset == tileset)
            _failedTileset = null;
    }

    private void LoadAtlas(E_TilesetName tileset)
    {
        var atlas = app.Content.Load<Atlas>($"Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_{tileset}.spriteatlas");
        _loadingAtlas = (atlas, tileset);
        // Show the tileset in this frame if it is already loaded.
        Update();
    }

    /// <summary>Shows the tileset once it is loaded. Called in each frame.</summary>
    public void Update()
    {
        if (_loadingAtlas is null)
            return;
        var (atlas, tileset) = _loadingAtlas.Value;
        if (!atlas.IsDone)
            return;
        _loadingAtlas = null;
        if (atlas.Asset is not null)
            ShowTileset(tileset, atlas);
        else
        {
            atlas.Release();
            ReplaceFailedTileset(tileset, atlas.Error);
        }
    }

    private void ReplaceFailedTileset(E_TilesetName tileset, Exception? error)
    {
        // Keep the selected tileset in this field if the original one, its fallback, can't be loaded either.
        _failedTileset ??= tileset;
        Log.Error($"[ContentPacksManager][Update] {tileset}: {error?.Message}");
        // The pack may be damaged: discard it, so that the next start downloads it again.
        app.Content.DeletePack(GetPackName(tileset));
        // Fall back to the original tileset, otherwise the tiles of a level would be invisible.
        if (_atlas is null && tileset != E_TilesetName.original)
            LoadAtlas(E_TilesetName.original);
    }

    private void ShowTileset(E_TilesetName tileset, AssetHandle<Atlas> atlas)
    {
        var previousAtlas = _atlas;
        _atlas = atlas;
        ActiveTileset = tileset;
        ContentPacksManager.TilesetShown.Raise();
        previousAtlas?.Release();
    }

    /// <summary>Returns a sprite of the active tileset. Null if the tileset has no sprite of this name, or if no tileset is loaded yet.</summary>
    public Sprite? FindSprite(string name) => _atlas?.Asset?[name];
}
