/*
 * Adds a button whose click leads to the player's next level through a chain of callbacks. Start
 * checks the chapter first, then hands the level check and the tileset check their next step, so
 * Leave runs only when both have called back.
 */
namespace Morvane.Game;

/// <summary>Button on the screens of live events that starts the player's next level.</summary>
internal static class EventLevelButton
{
    /// <param name="adPlace">Name of this place in logs and crash reports about ads.</param>
    public static GeneralLevelButton AddEventLevelButton(this IRect parent, E_LevelButtonLocation location, string adPlace)
    {
        // The click handler needs the button that this call returns, so it captures the variable,
        // which stays null until the assignment.
        GeneralLevelButton button = null!;
        return button = parent.AddLevelButton(location, () => Start(button, adPlace));
    }

    private static void Start(GeneralLevelButton button, string adPlace)
    {
        var (packs, progress) = (ContentPacksManager.Instance, Progress);
        var (level, chapter) = (progress.CurrentlyPlayingLevel, progress.CurrentlyPlayingLevelChapter);
        if (packs.IsChapterDownloaded(chapter))
            packs.CheckIfLevelCanBeLoaded(level, () => packs.CheckSelectedTilesetExistsandDownloadIfNot(() => Leave(adPlace)));
        else
        {
            Log.Breadcrumb($"Chapter {chapter} of level {level} is not downloaded");
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.download_dlc_chapter, button.ShowChapterDownloadGroup);
        }
        // Reached on both branches, without waiting for the callbacks passed above.
        packs.AutoDLCDownload();
    }

    private static void Leave(string adPlace)
    {
        // Comes before the choice below, so it precedes the ad as well as a direct start.
        Passage.Begin();
        var start = SidebarCenterController.Instance!.StartLevel;
        if (AdsMediatorManager.Instance.IsInterstitialAdAvailable)
            AdsMediatorManager.Instance.ShowInterstitialAd(start, adPlace);
        else
            start();
    }
}
