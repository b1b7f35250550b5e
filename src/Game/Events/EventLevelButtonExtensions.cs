namespace Morvane.Game;

/// <summary>Adds a level button to the screens of live events. It starts the player's next level.</summary>
internal static class EventLevelButtonExtensions
{
    /// <param name="adPlacement">Name of the button's location, for logs and crash reports about ads.</param>
    public static GeneralLevelButton AddEventLevelButton(this IRect parent, E_LevelButtonLocation location, string adPlacement)
    {
        GeneralLevelButton button = null!;
        return button = parent.AddLevelButton(location, () => StartNextLevel(button, adPlacement));
    }

    private static void StartNextLevel(GeneralLevelButton button, string adPlacement)
    {
        var packs = ContentPacksManager.Instance;
        var progress = Progress;
        var level = progress.CurrentlyPlayingLevel;
        var chapter = progress.CurrentlyPlayingLevelChapter;
        if (packs.IsChapterDownloaded(chapter))
            packs.CheckIfLevelCanBeLoaded(level, () => packs.CheckSelectedTilesetExistsandDownloadIfNot(() => StartLevelAfterAd(adPlacement)));
        else
        {
            Log.Breadcrumb($"Chapter {chapter} of level {level} is not downloaded");
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, button.ShowChapterDownloadGroup);
        }
        packs.AutoDLCDownload();
    }

    private static void StartLevelAfterAd(string adPlacement)
    {
        TransitionLock.Acquire();
        var start = SidebarCenterController.Instance!.StartLevel;
        if (AdsMediatorManager.Instance.IsInterstitialAdAvailable)
            AdsMediatorManager.Instance.ShowInterstitialAd(start, adPlacement);
        else
            start();
    }
}
