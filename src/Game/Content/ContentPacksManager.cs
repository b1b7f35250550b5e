namespace Morvane.Game;

/// <summary>Fetches the packs that are not part of the installation, and holds what the game shows of them.</summary>
public sealed partial class ContentPacksManager : Behaviour
{
    public static ContentPacksManager Instance { get; private set; } = null!;

    /// <summary>The game loads, and waits for a chapter: how far that is. An empty text says that it is over.</summary>
    public static Signal<string> DownloadingChapter { get; } = new();

    /// <summary>The file of a level that was to be played can't be had.</summary>
    public static Signal LevelMissing { get; } = new();

    /// <summary>The selected tileset is not here yet. Who hears it can let the player go on with the first one.</summary>
    public static Signal<Action> TilesetMissing { get; } = new();

    /// <summary>A pack could not be had while the game was loading: it doesn't wait for more of them.</summary>
    public static bool SkipDownloadsOnLoading { get; set; }

    protected override void OnCreated()
    {
        Instance = this;
        Hear(ZenEventAPI.InGamePurchaseSucceded, () => App.Tasks.Run(C_DownloadTileset(Tilesets.TilesetToPurchaseName)));
        App.Content.Register(Thumbnail.Load);
        App.Content.Register(Panorama.Load);
    }
}
