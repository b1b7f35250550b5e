using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

// Preview pictures of the tilesets.
public sealed partial class TilesetsDataSO
{
    public const string TILESETS_PREVIEWS_FOLDER = "Data/TilesetsPreviews";

    private readonly PictureCache _previews = new(TILESETS_PREVIEWS_FOLDER);

    /// <summary>Loads the preview of a tileset, and downloads it if necessary.</summary>
    /// <param name="onLoaded">Called with the preview, immediately if it is in memory.</param>
    /// <param name="onUnavailable">Called if the preview can't be loaded.</param>
    public void GetTilesetPreview(E_TilesetName tileset, Action<Sprite> onLoaded, Action? onUnavailable = null) =>
        LoadPreview(GetPreviewName(tileset), onLoaded, onUnavailable);

    /// <summary>Loads the tall version of a tileset's preview.</summary>
    public void LoadTallTilesetPreview(E_TilesetName tileset, Action<Sprite> onLoaded) => LoadPreview(GetTallPreviewName(tileset), onLoaded, null);

    public bool IsTallPreviewDownloaded(E_TilesetName tileset) => _previews.Contains(GetTallPreviewName(tileset));

    private void LoadPreview(string name, Action<Sprite> onLoaded, Action? onUnavailable) =>
        _previews.Load(name, $"Tilesets_Previews/{name}.png", onLoaded, error =>
        {
            Log.Debug($"[TilesetsDataSO][C_DownloadSpriteAndSave] error {error}");
            onUnavailable?.Invoke();
        });

    private static string GetPreviewName(E_TilesetName tileset) => tileset == E_TilesetName.original ? "original_groupB" : $"{tileset}";
    private static string GetTallPreviewName(E_TilesetName tileset) => $"{GetPreviewName(tileset)}_card";
}
