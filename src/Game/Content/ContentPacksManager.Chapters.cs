using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>Fetches chapter packs, which contain levels and backgrounds.</summary>
public sealed partial class ContentPacksManager
{
    // Number of chapters after the current one that are fetched in advance.
    private const int ChaptersToPreload = 2,
        // Maximum number of seconds that the loading screen waits for a chapter.
        MaxDownloadSeconds = 30;

    /// <summary>Last chapter of the master levels. These levels reuse boards of earlier chapters, and need the packs of those chapters.</summary>
    private const int LastMasterChapter = 1251;

    private static bool IsMarkedAsDownloaded(int chapter) => ContentPacks.contentPacksData.chaptersDataList[chapter - 1].isDownloaded;

    public bool IsChapterDownloaded(int chapter) => IsMarkedAsDownloaded(chapter is > DataManager.MAX_GAME_CHAPTERS and <= LastMasterChapter
        ? PlayerProgressSO.RealChapterFromLevel(Progress.CurrentlyPlayingLevel)
        : Math.Clamp(chapter, 1, DataManager.MAX_GAME_CHAPTERS));

    private static IEnumerable<int> GetMissingChapters(int chapterCountToPreload) =>
        Enumerable.Range(1, Math.Clamp(Progress.CurrentChapter + chapterCountToPreload, 1, DataManager.MAX_GAME_CHAPTERS))
            .Where(chapter => !IsMarkedAsDownloaded(chapter));

    /// <summary>
    /// Fetches missing or outdated chapters while the game loads, e.g. after an update or an account recovery. Only waits for the chapter of the
    /// player's next level. The others are fetched in the background. No server is needed, because <see cref="ChapterPacks"/> generates the chapters.
    /// </summary>
    public IEnumerator<Wait> C_CheckIfPlayerHasCurrentChapterDLC()
    {
        if (!GetMissingChapters(chapterCountToPreload: 0).Any())
            yield break;
        var next = PlayerProgressSO.RealChapterFromLevel(Progress.LastAvailableLevel);
        if (!IsMarkedAsDownloaded(next))
            yield return Wait.For(C_DownloadChapter(next, part => ChapterDownloadMessageChanged.Raise($"Chapter {next} download in progress. {100 * part:0}%"),
                status => SkipDownloadsOnLoading = status != LoadStatus.Succeeded, MaxDownloadSeconds));
        ChapterDownloadMessageChanged.Raise("");
        AutoDLCDownload();
    }

    /// <param name="chapter">Number of the chapter, from 1 to 126.</param>
    /// <param name="progress">Called in each frame with the progress from 0 to 1.</param>
    /// <param name="completed">Called with the result after the download has ended.</param>
    public void DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? completed = null) =>
        App.Tasks.Run(C_DownloadChapter(chapter, progress, completed));

    /// <summary>Fetches missing chapters in the background: first the current one and the next ones, then earlier ones.</summary>
    public void AutoDLCDownload() => App.Tasks.Run(C_DownloadMissingChapters());

    private IEnumerator<Wait> C_DownloadMissingChapters()
    {
        foreach (var chapter in GetMissingChapters(ChaptersToPreload).OrderBy(static chapter => chapter < Progress.CurrentChapter).ToList())
            yield return Wait.For(C_DownloadChapter(chapter));
    }

    private IEnumerator<Wait> C_DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? completed = null,
        float timeoutSeconds = float.PositiveInfinity)
    {
        var pack = App.Content.DownloadPack(ChapterPacks.GetPackName(chapter));
        for (var end = App.Clock.ElapsedSeconds + timeoutSeconds; !pack.IsDone && App.Clock.ElapsedSeconds < end;)
        {
            progress?.Invoke(pack.Progress);
            yield return Wait.NextFrame;
        }
        if (pack.Status == LoadStatus.Succeeded)
            ContentPacks.SetDownloadedChapterStatus(chapter - 1);
        completed?.Invoke(pack.IsDone ? pack.Status : LoadStatus.Failed);
        yield return Wait.NextFrame;
    }

    /// <summary>Checks that a level's file is valid. If it isn't, fetches the chapter again.</summary>
    public void CheckIfLevelCanBeLoaded(int level, Action onLoadable, Action? onFailed = null) =>
        App.Tasks.RunSingle(nameof(CheckIfLevelCanBeLoaded), () => C_CheckIfLevelCanBeLoaded(level, onLoadable, onFailed), OverlapMode.Drop);

    private IEnumerator<Wait> C_CheckIfLevelCanBeLoaded(int level, Action onLoadable, Action? onFailed)
    {
        var file = App.Content.Load<string>(LevelGenerator.GetLevelAssetAddress(MasterLevelTable.GetLevelWithSameBoard(level)));
        yield return Wait.Until(() => file.IsDone);
        var loaded = Json.TryRead<LevelStructure>(file.Asset, out _);
        Log.Breadcrumb(
            $"[ContentPacksManager][CheckIfLevelCanBeLoaded][{file.Status}] {(loaded ? $"level {level} loaded" : "Couldn't load level")}");
        file.Release();
        if (loaded)
        {
            onLoadable();
            yield break;
        }
        RedownloadChapter(PlayerProgressSO.RealChapterFromLevel(level));
        onFailed?.Invoke();
        LevelMissing.Raise();
    }

    /// <summary>
    /// Replaces a chapter whose files are missing or damaged, e.g. after a power failure. Otherwise its levels could never be played.
    /// </summary>
    private void RedownloadChapter(int chapter)
    {
        App.Content.DeletePack(ChapterPacks.GetPackName(chapter));
        ContentPacksInitManager.UpdateChapterStatus();
        AutoDLCDownload();
    }
}
