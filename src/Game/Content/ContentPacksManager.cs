namespace Morvane.Game;

/// <summary>Fetches the packs that are not part of the installation, and holds what the game shows of them.</summary>
public sealed partial class ContentPacksManager : Behaviour
{
    public static ContentPacksManager Instance { get; private set; } = null!;

    /// <summary>A pack could not be had while the game was loading: it doesn't wait for more of them.</summary>
    public static bool SkipDownloadsOnLoading
    {
        get => LoadingSceneManager.Instance is { SkipDownloads: true };
        set => LoadingSceneManager.Instance?.SkipDownloads = value;
    }

    protected override void OnCreated()
    {
        Instance = this;
        Hear(ZenEventAPI.InGamePurchaseSucceded, () => App.Tasks.Run(C_DownloadTileset(Tilesets.TilesetToPurchaseName)));
        App.Content.Register(Thumbnail.Load);
        App.Content.Register(Panorama.Load);
    }
}
