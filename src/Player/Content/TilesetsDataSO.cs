using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The tilesets that the player owns, the prices of all others, and the preview pictures.</summary>
public sealed class TilesetsDataSO
{
    public const string TILESETS_DATA_FILENAME = "tilesets_data.qdrz";
    public const string TILESETS_PREVIEWS_FOLDER = "Data/TilesetsPreviews";

    /// <summary>The tileset that the player is buying.</summary>
    public E_TilesetName TilesetToPurchaseName;

    /// <summary>Price of <see cref="TilesetToPurchaseName"/> in zen silver.</summary>
    public int TilesetToPurchasePrice;

    /// <summary>Whether the tileset screen shows its cards with an animation when it opens next.</summary>
    public bool AnimateCellViews;

    private readonly StoredRecord<TilesetsData> _storedTilesets = new(TILESETS_DATA_FILENAME);
    private readonly PictureCache _previews = new(TILESETS_PREVIEWS_FOLDER);

    public List<TilesetData> Tilesets => _storedTilesets.Record.tilesets;

    /// <summary>Price in zen silver; 0 if the tileset isn't for sale.</summary>
    public int GetTilesetPrice(E_TilesetName tileset) => Prices.GetPrice(tileset);

    public bool IsPurchased(E_TilesetName name) => Tilesets.Exists(tileset => tileset.purchased && tileset.name == name);

    /// <summary>Replaces the list of owned tilesets with the server's. Ignores tilesets that only a newer version of the game has.</summary>
    public void UpdateTilesets(JsonData list)
    {
        var owned = list.Select(number => (E_TilesetName)number.Int).Where(Enum.IsDefined).ToHashSet();
        foreach (var name in owned)
            GetOrAddTileset(name);
        foreach (var tileset in Tilesets)
            tileset.purchased = owned.Contains(tileset.name);
        SaveTilesetsData();
    }

    public void MarkTilesetToPurchaseAsPurchased()
    {
        GetOrAddTileset(TilesetToPurchaseName).purchased = true;
        SaveTilesetsData();
    }

    private TilesetData GetOrAddTileset(E_TilesetName name)
    {
        var tileset = Tilesets.Find(known => known.name == name);
        if (tileset is null)
        {
            tileset = new TilesetData { name = name };
            Tilesets.Add(tileset);
        }
        return tileset;
    }

    /// <summary>Loads the preview of a tileset, and downloads it if necessary.</summary>
    /// <param name="onLoaded">Called with the preview, immediately if it is in memory.</param>
    /// <param name="onUnavailable">Called if the preview can't be loaded.</param>
    public void GetTilesetPreview(E_TilesetName tileset, Action<Sprite> onLoaded, Action? onUnavailable = null) =>
        LoadPreview(GetPreviewName(tileset), onLoaded, onUnavailable);

    /// <summary>Loads the tall version of a tileset's preview.</summary>
    public void LoadTallTilesetPreview(E_TilesetName tileset, Action<Sprite> onLoaded) =>
        LoadPreview(GetTallPreviewName(tileset), onLoaded, onUnavailable: null);

    public bool IsTallPreviewDownloaded(E_TilesetName tileset) => _previews.Contains(GetTallPreviewName(tileset));

    private void LoadPreview(string name, Action<Sprite> onLoaded, Action? onUnavailable) =>
        _previews.Load(name, $"Tilesets_Previews/{name}.png", onLoaded, error =>
        {
            Log.Debug($"[TilesetsDataSO][C_DownloadSpriteAndSave] error {error}");
            onUnavailable?.Invoke();
        });

    private static string GetPreviewName(E_TilesetName tileset) => tileset == E_TilesetName.original ? "original_groupB" : $"{tileset}";
    private static string GetTallPreviewName(E_TilesetName tileset) => $"{GetPreviewName(tileset)}_card";

    public IEnumerator<Wait> LoadTilesetsData() => _storedTilesets.Load("[TilesetsDataSO][LoadTilesetsData] tilesets data file is Null or Empty");
    public void SaveTilesetsData() => _storedTilesets.Save();

    public void DeleteAllData()
    {
        _previews.Clear();
        _storedTilesets.Delete();
        SaveLoadManager.DeleteDirectory(TILESETS_PREVIEWS_FOLDER);
    }
}
