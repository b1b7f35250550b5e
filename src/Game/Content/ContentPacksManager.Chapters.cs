using Morvane.Base;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game;

/// <summary>Fetches the packs of the chapters, which contain their levels and backgrounds.</summary>
public sealed partial class ContentPacksManager
{
    /// <summary>Number of chapters to fetch ahead of the player, and maximum seconds that the start of the game waits for a chapter.</summary>
    private const int ChaptersAhead = 2, LongestDownload = 30;

    /// <summary>Last chapter of the master levels, which replay the boards of other chapters and need their packs.</summary>
    private const int LastMasterChapter = 1251;

    private static bool IsMarked(int chapter) => ContentPacks.contentPacksData.chaptersDataList[chapter - 1].isDownloaded;

    public bool IsChapterDownloaded(int chapter) => IsMarked(chapter is > DataManager.MAX_GAME_CHAPTERS and <= LastMasterChapter
        ? PlayerProgressSO.RealChapterFromLevel(Progress.CurrentlyPlayingLevel)
        : Math.Clamp(chapter, 1, DataManager.MAX_GAME_CHAPTERS));

    private static IEnumerable<int> MissingChapters(int ahead) =>
        Enumerable.Range(1, Math.Clamp(Progress.CurrentChapter + ahead, 1, DataManager.MAX_GAME_CHAPTERS)).Where(chapter => !IsMarked(chapter));

    /// <summary>
    /// Fetches missing or outdated chapters while the game loads, e.g. after an update, or for an account that was recovered on this computer. Works
    /// without a server. Waits only for the chapter that is played next. The others are fetched while the player plays.
    /// </summary>
    public IEnumerator<Wait> C_CheckIfPlayerHasCurrentChapterDLC()
    {
        if (!MissingChapters(ahead: 0).Any())
            yield break;
        var next = PlayerProgressSO.RealChapterFromLevel(Progress.LastAvailableLevel);
        if (!IsMarked(next))
            yield return Wait.For(C_DownloadChapter(next, part => DownloadingChapter.Raise($"Chapter {next} download in progress. {100 * part:0}%"),
                status => SkipDownloadsOnLoading = status != LoadStatus.Succeeded, LongestDownload));
        DownloadingChapter.Raise("");
        AutoDLCDownload();
    }

    /// <param name="chapter">Number of the chapter, from 1 to 126.</param>
    /// <param name="progress">Called in each frame with a value from 0 to 1.</param>
    /// <param name="finish">Called with the result when the download has ended.</param>
    public void DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? finish = null) =>
        App.Tasks.Run(C_DownloadChapter(chapter, progress, finish));

    /// <summary>Fetches missing chapters while the player plays. The current chapter and the next ones come first, earlier ones last.</summary>
    public void AutoDLCDownload() => App.Tasks.Run(C_DownloadAhead());

    private IEnumerator<Wait> C_DownloadAhead()
    {
        foreach (var chapter in MissingChapters(ChaptersAhead).OrderBy(static chapter => chapter < Progress.CurrentChapter).ToList())
            yield return Wait.For(C_DownloadChapter(chapter));
    }

    private IEnumerator<Wait> C_DownloadChapter(int chapter, Action<float>? progress = null, Action<LoadStatus>? finish = null,
        float patience = float.PositiveInfinity)
    {
        var pack = App.Content.Download(ChapterPacks.NameOf(chapter));
        for (var end = App.Clock.Seconds + patience; !pack.Done && App.Clock.Seconds < end;)
        {
            progress?.Invoke(pack.Progress);
            yield return Wait.Frame;
        }
        if (pack.Status == LoadStatus.Succeeded)
            ContentPacks.SetDownloadedChapterStatus(chapter - 1);
        finish?.Invoke(pack.Done ? pack.Status : LoadStatus.Failed);
        yield return Wait.Frame;
    }

    /// <summary>Checks that the file of a level is valid. If not, its chapter is fetched again.</summary>
    public void CheckIfLevelCanBeLoaded(int level, Action levelSuccessfullyLoaded, Action? failed = null) =>
        App.Tasks.RunSingle(nameof(CheckIfLevelCanBeLoaded), () => C_CheckIfLevelCanBeLoaded(level, levelSuccessfullyLoaded, failed), Busy.Drop);

    private IEnumerator<Wait> C_CheckIfLevelCanBeLoaded(int level, Action levelSuccessfullyLoaded, Action? failed)
    {
        var file = App.Content.Load<string>(LevelMaker.AddressOf(Masters.BoardOf(level)));
        yield return Wait.Until(() => file.Done);
        var loaded = Json.TryRead<LevelStructure>(file.Asset, out _);
        Log.Breadcrumb(
            $"[ContentPacksManager][CheckIfLevelCanBeLoaded][{file.Status}] {(loaded ? $"level {level} loaded" : "Couldn't load level")}");
        file.Release();
        if (loaded)
        {
            levelSuccessfullyLoaded();
            yield break;
        }
        Renew(PlayerProgressSO.RealChapterFromLevel(level));
        failed?.Invoke();
        LevelMissing.Raise();
    }

    /// <summary>
    /// Replaces a chapter whose files are missing or damaged, e.g. after a power failure. Otherwise its levels could never be played.
    /// </summary>
    private void Renew(int chapter)
    {
        App.Content.Discard(ChapterPacks.NameOf(chapter));
        ContentPacksInitManager.MarkChapters();
        AutoDLCDownload();
    }
}
