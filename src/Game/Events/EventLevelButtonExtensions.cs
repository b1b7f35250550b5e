/*
 * Builds a level button and handles its click in two stages. StartNextLevel offers a download
 * dialog if the chapter is missing, and otherwise passes the level and tileset checks a callback
 * that ends in StartLevelAfterAd, where an available ad goes before the level.
 */
namespace Morvane.Game;

/// <summary>Adds a level button to the screens of live events. It starts the player's next level.</summary>
internal static class EventLevelButtonExtensions
{
    /// <param name="adPlacement">Name of the button's location, for logs and crash reports about ads.</param>
    public static GeneralLevelButton AddEventLevelButton(this IRect parent, E_LevelButtonLocation location, string adPlacement)
    {
        // Declared before the call because the lambda captures the variable, not its present null;
        // a click after the assignment sees the real button.
        GeneralLevelButton button = null!;
        button = parent.AddLevelButton(location, () => StartNextLevel(button, adPlacement));
        return button;
    }

    private static void StartNextLevel(GeneralLevelButton button, string adPlacement)
    {
        var packs = ContentPacksManager.Instance;
        var level = Progress.CurrentlyPlayingLevel;
        var chapter = Progress.CurrentlyPlayingLevelChapter;
        if (packs.IsChapterDownloaded(chapter))
            packs.CheckIfLevelCanBeLoaded(level, LoadTilesetAndStart);
        else
        {
            Log.Breadcrumb($"Chapter {chapter} of level {level} is not downloaded");
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, button.ShowChapterDownloadGroup);
        }
        packs.AutoDLCDownload();

        // Nested as a callback so that the tileset is checked only after the level check has
        // called back.
        void LoadTilesetAndStart() => packs.CheckSelectedTilesetExistsandDownloadIfNot(() => StartLevelAfterAd(adPlacement));
    }

    private static void StartLevelAfterAd(string adPlacement)
    {
        TransitionLock.Acquire();
        // One delegate serves both branches: the ad receives it as a callback, and without an ad
        // it is called at once.
        var start = SidebarCenterController.Instance!.StartLevel;
        if (AdsMediatorManager.Instance.IsInterstitialAdAvailable)
            AdsMediatorManager.Instance.ShowInterstitialAd(start, adPlacement);
        else
            start();
    }
}
