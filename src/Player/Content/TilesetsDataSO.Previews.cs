using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class TilesetsDataSO
{
    public const string TILESETS_PREVIEWS_FOLDER = "Data/TilesetsPreviews";

    private readonly PictureCache _previews = new(TILESETS_PREVIEWS_FOLDER);

    public bool IsTilesetPreviewDownloaded(E_TilesetName tileset) => _previews.Has(PreviewOf(tileset));

    /// <summary>Hands over the preview, now or when it has come.</summary>
    /// <param name="tileset">Whose.</param>
    /// <param name="updateTilesetPreview">Takes the picture.</param>
    /// <param name="missing">Called instead if it can't be had.</param>
    public void GetTilesetPreview(E_TilesetName tileset, Action<Sprite> updateTilesetPreview, Action? missing = null) =>
        _previews.Get(PreviewOf(tileset), $"Tilesets_Previews/{PreviewOf(tileset)}.png", updateTilesetPreview, error =>
        {
            Log.Debug($"[TilesetsDataSO][C_DownloadSproteAndSave] error {error}");
            missing?.Invoke();
        });

    private static string PreviewOf(E_TilesetName tileset) => tileset == E_TilesetName.original ? "original_groupB" : $"{tileset}";
}
