namespace Morvane.Game;

/// <summary>Fetches content packs that aren't part of the installation, and loads their backgrounds and tilesets.</summary>
public sealed partial class ContentPacksManager : Behaviour
{
    public static ContentPacksManager Instance { get; private set; } = null!;

    /// <summary>Raised with a progress message while the loading screen waits for a chapter. The message is empty when the wait is over.</summary>
    public static Signal<string> ChapterDownloadMessageChanged { get; } = new();

    /// <summary>Raised if a level can't start because its file is missing or damaged.</summary>
    public static Signal LevelMissing { get; } = new();

    /// <summary>Raised if the selected tileset is missing. The argument is an action that continues with the original tileset.</summary>
    public static Signal<Action> TilesetMissing { get; } = new();

    /// <summary>Whether the loading screen skips further downloads, because it couldn't fetch a chapter.</summary>
    public static bool SkipDownloadsOnLoading { get; set; }

    protected override void OnCreated()
    {
        Instance = this;
        Listen(ZenEventAPI.InGamePurchaseSucceded, () => App.Tasks.Run(C_DownloadTileset(Tilesets.TilesetToPurchaseName)));
        App.Content.Register(Thumbnail.Load);
        App.Content.Register(Panorama.Load);
    }
}
