using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

public sealed partial class TilesetsDataSO
{
    public const string TILESETS_PREVIEWS_FOLDER = "Data/TilesetsPreviews";

    private readonly PictureCache _previews = new(TILESETS_PREVIEWS_FOLDER);

    public bool IsTilesetPreviewDownloaded(E_TilesetName tileset) => _previews.Has(PreviewOf(tileset));

    /// <summary>Hands over the preview, now or when it has come; never if it can't be had.</summary>
    public void GetTilesetPreview(E_TilesetName tileset, Action<Sprite> updateTilesetPreview) =>
        _previews.Get(PreviewOf(tileset), $"Tilesets_Previews/{PreviewOf(tileset)}.png", updateTilesetPreview,
            error => Log.Debug($"[TilesetsDataSO][C_DownloadSproteAndSave] error {error}"));

    private static string PreviewOf(E_TilesetName tileset) => tileset == E_TilesetName.original ? "original_groupB" : $"{tileset}";
}
