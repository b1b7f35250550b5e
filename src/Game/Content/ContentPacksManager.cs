namespace Morvane.Game;

/// <summary>Fetches content packs that aren't part of the installation, and loads their backgrounds and tilesets.</summary>
public sealed partial class ContentPacksManager : Behaviour
{
    public static ContentPacksManager Instance { get; private set; } = null!;

    /// <summary>Raised with the progress as text while the start of the game waits for a chapter. The text is empty when the wait is over.</summary>
    public static Signal<string> DownloadingChapter { get; } = new();

    /// <summary>Raised if a level can't start because its file is missing or damaged.</summary>
    public static Signal LevelMissing { get; } = new();

    /// <summary>Raised if the selected tileset is missing. Call the argument to play with the original one.</summary>
    public static Signal<Action> TilesetMissing { get; } = new();

    /// <summary>True if a chapter couldn't be fetched while the game was loading. The start then doesn't wait for more packs.</summary>
    public static bool SkipDownloadsOnLoading { get; set; }

    protected override void OnCreated()
    {
        Instance = this;
        Listen(ZenEventAPI.InGamePurchaseSucceded, () => App.Tasks.Run(C_DownloadTileset(Tilesets.TilesetToPurchaseName)));
        App.Content.Register(Thumbnail.Load);
        App.Content.Register(Panorama.Load);
    }
}
