using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>
/// Fetches chapter packs, which contain levels and backgrounds. No server is needed, because <see cref="ChapterPacks"/> generates the chapters.
/// </summary>
internal sealed class ChapterDownloader(App app)
{
    /// <summary>Number of chapters after the current one that are fetched in advance.</summary>
    private const int ChaptersToPreload = 2;

    /// <summary>Maximum number of seconds that the loading screen waits for a chapter.</summary>
    private const int MaxDownloadSeconds = 30;

    /// <summary>Last chapter of the master levels. These levels reuse boards of earlier chapters, and need the packs of those chapters.</summary>
    private const int LastMasterChapter = 1251;

    /// <summary>
    /// Whether the levels of a chapter can be played. For master levels, checks the earlier chapter from which the current level takes its board.
    /// </summary>
    public static bool IsChapterDownloaded(int chapter)
    {
        var isMasterChapter = chapter is > DataManager.MAX_GAME_CHAPTERS and <= LastMasterChapter;
        return IsMarkedAsDownloaded(isMasterChapter
            ? PlayerProgressSO.RealChapterFromLevel(Progress.CurrentlyPlayingLevel)
            : Math.Clamp(chapter, 1, DataManager.MAX_GAME_CHAPTERS));
    }

    private static bool IsMarkedAsDownloaded(int chapter) => ContentPacks.contentPacksData.chaptersDataList[chapter - 1].isDownloaded;

    /// <summary>
    /// Fetches missing or outdated chapters while the game loads, e.g. after an update or an account recovery. Only waits for the chapter of the
    /// player's next level. The others are fetched in the background.
    /// </summary>
    public IEnumerator<Wait> C_CheckIfPlayerHasCurrentChapterDLC()
    {
        if (!GetMissingChapters(chapterCountToPreload: 0).Any())
            yield break;
        var next = PlayerProgressSO.RealChapterFromLevel(Progress.LastAvailableLevel);
        if (!IsMarkedAsDownloaded(next))
            yield return Wait.For(C_DownloadChapter(next,
                progress: part => ContentPacksManager.ChapterDownloadMessageChanged.Raise($"Chapter {next} download in progress. {100 * part:0}%"),
                completed: status => ContentPacksManager.SkipDownloadsOnLoading = status != LoadStatus.Succeeded,
                timeoutSeconds: MaxDownloadSeconds));
        ContentPacksManager.ChapterDownloadMessageChanged.Raise("");
        AutoDLCDownload();
    }

    /// <summary>Returns the missing chapters up to the current one, and of the given number of chapters after it.</summary>
    private static IEnumerable<int> GetMissingChapters(int chapterCountToPreload)
    {
        var lastNeededChapter = Math.Clamp(Progress.CurrentChapter + chapterCountToPreload, 1, DataManager.MAX_GAME_CHAPTERS);
        return Enumerable.Range(1, lastNeededChapter).Where(static chapter => !IsMarkedAsDownloaded(chapter));
    }

    /// <param name="chapter">Number of the chapter, from 1 to 126.</param>
    /// <param name="progress">Called in each frame with the progress from 0 to 1.</param>
    /// <param name="completed">Called with the result after the download has ended.</param>
    public void DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? completed = null) =>
        app.Tasks.Run(C_DownloadChapter(chapter, progress, completed));

    /// <summary>Fetches missing chapters in the background: first the current one and the next ones, then earlier ones.</summary>
    public void AutoDLCDownload() => app.Tasks.Run(C_DownloadMissingChapters());

    private IEnumerator<Wait> C_DownloadMissingChapters()
    {
        // The earlier chapters come last, because false is sorted before true.
        var missingChapters = GetMissingChapters(ChaptersToPreload).OrderBy(static chapter => chapter < Progress.CurrentChapter).ToList();
        foreach (var chapter in missingChapters)
            yield return Wait.For(C_DownloadChapter(chapter));
    }

    private IEnumerator<Wait> C_DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? completed = null,
        float timeoutSeconds = float.PositiveInfinity)
    {
        var pack = app.Content.DownloadPack(ChapterPacks.GetPackName(chapter));
        var endTime = app.Clock.ElapsedSeconds + timeoutSeconds;
        while (!pack.IsDone && app.Clock.ElapsedSeconds < endTime)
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
        app.Tasks.RunSingle(nameof(CheckIfLevelCanBeLoaded), () => C_CheckIfLevelCanBeLoaded(level, onLoadable, onFailed), OverlapMode.Drop);

    private IEnumerator<Wait> C_CheckIfLevelCanBeLoaded(int level, Action onLoadable, Action? onFailed)
    {
        var file = app.Content.Load<string>(LevelGenerator.GetLevelAssetAddress(MasterLevelTable.GetLevelWithSameBoard(level)));
        yield return Wait.Until(() => file.IsDone);
        var isValid = Json.TryRead<LevelStructure>(file.Asset, out _);
        var result = isValid ? $"level {level} loaded" : "Couldn't load level";
        Log.Breadcrumb($"[ContentPacksManager][CheckIfLevelCanBeLoaded][{file.Status}] {result}");
        file.Release();
        if (isValid)
            onLoadable();
        else
        {
            RedownloadChapter(PlayerProgressSO.RealChapterFromLevel(level));
            onFailed?.Invoke();
            ContentPacksManager.LevelMissing.Raise();
        }
    }

    /// <summary>
    /// Replaces a chapter whose files are missing or damaged, e.g. after a power failure. Otherwise its levels could never be played.
    /// </summary>
    private void RedownloadChapter(int chapter)
    {
        app.Content.DeletePack(ChapterPacks.GetPackName(chapter));
        ContentPacksInitManager.UpdateChapterStatus();
        AutoDLCDownload();
    }
}
