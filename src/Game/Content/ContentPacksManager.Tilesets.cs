using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The packs of the tilesets, and the pictures of the one that is played with.</summary>
public sealed partial class ContentPacksManager : IUpdate
{
    private AssetHandle<Atlas>? _atlas;
    private (AssetHandle<Atlas> Atlas, E_TilesetName Tileset)? _coming;

    /// <summary>Asked for and not shown: on its way, or not to be had.</summary>
    private E_TilesetName? _missing;

    /// <summary>Another tileset's pictures are there: whoever shows some has to take them now. The last ones go after this.</summary>
    public static Signal TilesetShown { get; } = new();

    /// <summary>The one whose pictures are shown; a selected one may still be loading.</summary>
    public E_TilesetName ActiveTileset { get; private set; } = E_TilesetName.original;

    private static string NameOf(E_TilesetName tileset) => $"Tileset_{tileset}";

    /// <summary>Brings a tileset to this device.</summary>
    public IEnumerator<Wait> C_DownloadTileset(E_TilesetName tileset, Action? success = null, Action? fail = null)
    {
        var name = NameOf(tileset);
        // The mark is only a memory of it: whoever needs room on the disk may have deleted the pack.
        if (!ContentPacks.IsTilesetDownloaded(tileset) || !App.Content.Has(name))
        {
            var pack = App.Content.Download(name);
            yield return Wait.Until(() => pack.Done);
            if (pack.Error is not null)
            {
                fail?.Invoke();
                yield break;
            }
            ContentPacks.MarkTilesetAsDownloaded(tileset);
            // It may have been asked for in vain before.
            if (_coming is null && _missing == tileset)
                _missing = null;
        }
        success?.Invoke();
    }

    /// <summary>All that the player owns, while the game loads.</summary>
    public IEnumerator<Wait> C_DownloadPurchasedTilesets()
    {
        if (SkipDownloadsOnLoading)
            yield break;
        foreach (var tileset in Tilesets.Tilesets.ToArray())
            if (tileset is { purchased: true, name: not E_TilesetName.original })
                yield return Wait.For(C_DownloadTileset(tileset.name));
    }

    /// <summary>Ends when the selected tileset can be shown, or can't be had.</summary>
    public IEnumerator<Wait> C_LoadSelectedTileset()
    {
        LoadSelectedTileset();
        yield return Wait.Until(() => _coming is null);
    }

    /// <summary>The newest selection wins: an older one that arrives late is dropped.</summary>
    private void LoadSelectedTileset()
    {
        var selected = Settings.selectedTileset;
        if (selected == (_missing ?? (_atlas is null ? null : ActiveTileset)))
            return;
        _coming?.Atlas.Release();
        (_coming, _missing) = (null, null);
        if (_atlas is not null && selected == ActiveTileset)
            return;
        _missing = selected;
        Load(selected);
    }

    private void Load(E_TilesetName tileset)
    {
        _coming = (App.Content.Load<Atlas>($"Assets/_ROOT/Sprites/00_Atlases/Tilesets/Atlas_Tileset_{tileset}.spriteatlas"), tileset);
        Update(0);
    }

    /// <summary>Takes the pictures that have come. No task does: a restart of the game would end it, and then wait for them forever.</summary>
    public void Update(float seconds)
    {
        if (_coming is not ({ Done: true } atlas, var tileset))
            return;
        _coming = null;
        if (atlas.Asset is null)
        {
            // It stays the one that was asked for, so that it isn't loaded in vain again and again.
            Log.Error($"{tileset}: {atlas.Error?.Message}");
            // A damaged pack comes anew with the next start.
            App.Content.Discard(NameOf(tileset));
            // Without any pictures the tiles of a level could not be seen.
            if (_atlas is null && tileset != E_TilesetName.original)
                Load(E_TilesetName.original);
            return;
        }
        var last = _atlas;
        (_atlas, ActiveTileset) = (atlas, tileset);
        if (_missing == tileset)
            _missing = null;
        TilesetShown.Raise();
        last?.Release();
    }

    /// <summary>A picture by its name in the tileset; none until that is loaded.</summary>
    public Sprite? LoadTilesetTileSprite(string name)
    {
        LoadSelectedTileset();
        return _atlas?.Asset?[name];
    }

    /// <summary>The whole tile. Where the tileset has no picture of it, another one that the level doesn't show stands in.</summary>
    public Sprite? LoadTilesetTileSprite(E_TileType type)
    {
        var sprite = LoadTilesetTileSprite($"{type}");
        if (sprite is not null || _atlas is null)
            return sprite;
        Log.Debug($"[ContentPacksManager][C_LoadTilesetTileSpriteAsync] Sprite is null for {type}");
        if (!TileTypesInstead.TryGetValue(type, out var other))
        {
            Log.Debug("[ContentPacksManager][C_LoadTilesetTileSpriteAsync] No replacement found");
            return null;
        }
        Log.Debug($"[ContentPacksManager][C_LoadTilesetTileSpriteAsync] Replaced with {other}");
        return _atlas.Asset?[$"{other}"];
    }

    /// <summary>Set by the level that is played.</summary>
    public IReadOnlyDictionary<E_TileType, E_TileType> TileTypesInstead { get; set; } = new Dictionary<E_TileType, E_TileType>();

    /// <summary>Before a level starts: without the selected tileset the player is asked whether to play with the first one.</summary>
    public void CheckSelectedTilesetExistsandDownloadIfNot(Action? then)
    {
        var selected = Settings.selectedTileset;
        if (selected == E_TilesetName.original || ContentPacks.IsTilesetDownloaded(selected))
        {
            then?.Invoke();
            return;
        }
        App.Tasks.RunSingle("emergency_tileset_download", () => C_DownloadTileset(selected), Busy.Drop, Object);
        TilesetMissing.Raise(() =>
        {
            Settings.UpdateSelectedTileset(E_TilesetName.original);
            then?.Invoke();
        });
    }
}
