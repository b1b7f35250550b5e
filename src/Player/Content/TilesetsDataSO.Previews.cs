using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class TilesetsDataSO
{
    public const string TILESETS_PREVIEWS_FOLDER = "Data/TilesetsPreviews";

    private readonly PictureCache _previews = new(TILESETS_PREVIEWS_FOLDER);

    /// <summary>Loads the preview of a tileset, and downloads it if necessary.</summary>
    /// <param name="updateTilesetPreview">Called with the preview; immediately if it is in memory.</param>
    /// <param name="missing">Called if the preview can't be loaded.</param>
    public void GetTilesetPreview(E_TilesetName tileset, Action<Sprite> updateTilesetPreview, Action? missing = null) =>
        Get(PreviewOf(tileset), updateTilesetPreview, missing);

    /// <summary>Loads the portrait-format version of the preview.</summary>
    public void GetTilesetCard(E_TilesetName tileset, Action<Sprite> show) => Get(CardOf(tileset), show, null);

    public bool IsTilesetCardDownloaded(E_TilesetName tileset) => _previews.Has(CardOf(tileset));

    private void Get(string name, Action<Sprite> show, Action? missing) => _previews.Get(name, $"Tilesets_Previews/{name}.png", show, error =>
    {
        Log.Debug($"[TilesetsDataSO][C_DownloadSpriteAndSave] error {error}");
        missing?.Invoke();
    });

    private static string PreviewOf(E_TilesetName tileset) => tileset == E_TilesetName.original ? "original_groupB" : $"{tileset}";
    private static string CardOf(E_TilesetName tileset) => $"{PreviewOf(tileset)}_card";
}
