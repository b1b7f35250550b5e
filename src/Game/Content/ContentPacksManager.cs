namespace Morvane.Game;

/// <summary>Fetches content packs that aren't part of the installation, and loads their backgrounds and tilesets.</summary>
public sealed partial class ContentPacksManager : Behaviour, IUpdate
{
    private TilesetLoader _tilesetLoader = null!;

    public static ContentPacksManager Instance { get; private set; } = null!;

    /// <summary>Whether the loading screen skips further downloads, because it couldn't fetch a chapter.</summary>
    public static bool SkipDownloadsOnLoading { get; set; }

    protected override void OnCreated()
    {
        Instance = this;
        _tilesetLoader = new TilesetLoader(App);
        Listen(ZenEventAPI.InGamePurchaseSucceded, () => App.Tasks.Run(C_DownloadTileset(Tilesets.TilesetToPurchaseName)));
        App.Content.Register(Thumbnail.Load);
        App.Content.Register(Panorama.Load);
    }

    // This can't be a task: a restart of the game would kill it, and the loading screen would then wait for ever.
    public void Update(float seconds) => _tilesetLoader.Update();
}
