using Morvane.Rules;

namespace Morvane.Game.Tests;

public class ChapterPacksTests : StoreTest
{
    private static ContentPacksManager Packs => ContentPacksManager.Instance;
    private Morvane.Engine.Content Content => Pilot.App.Content;

    /// <summary>Checks which packs are installed, as the start of the game does.</summary>
    private void CheckInstalledPacks() => Pilot.App.Tasks.Run(ContentPacksInitManager.StartContentPacks());

    private static string InstalledChapters => string.Join(' ', Enumerable.Range(1, 126).Where(Packs.IsChapterDownloaded));

    [Fact]
    public void Two_chapters_are_installed_with_the_game_and_the_next_one_is_fetched_during_play()
    {
        Assert.Equal("1 2", InstalledChapters);
        foreach (var address in new[] { "Levels/Level_80.json", "ChallengeLevels/ChallengeLevel_732.json", "Sprites/01_ChaptersBackgrounds/2_5_BG.jpg" })
            Assert.NotNull(Content.FindFile($"Assets/_ROOT/{address}"));
        Assert.Null(Content.FindFile("Assets/_ROOT/Levels/Level_81.json"));

        Packs.AutoDLCDownload();
        Pilot.Wait(1);
        Assert.Equal("1 2 3", InstalledChapters);
        Assert.True(Base.Json.TryRead<LevelStructure>(File.ReadAllText(Content.FindFile("Assets/_ROOT/Levels/Level_160.json")!), out var level));
        Assert.NotEmpty(level.layers);
        var picture = Content.Load<Sprite>("Assets/_ROOT/Sprites/01_ChaptersBackgrounds/3_5_BG.jpg");
        Pilot.RunFrame();
        Assert.Equal("3_5_BG", picture.Asset!.Name);
    }

    [Fact]
    public void Chapters_count_as_downloaded_only_if_their_current_files_are_on_the_device()
    {
        Packs.DownloadChapter(3);
        Pilot.Wait(1);
        ContentPacks.contentPacksData.chaptersDataList.RemoveRange(10, 116);
        ContentPacks.SetDownloadedChapterStatus(7);
        Restart();
        CheckInstalledPacks();
        Assert.Equal("1 2 3", InstalledChapters);

        // Simulate an update of the game that has changed the chapter.
        var versionFile = Path.Combine(Pilot.App.Storage.Home, "packs", "Chapter_3", ".version");
        File.WriteAllText(versionFile, "an older one");
        CheckInstalledPacks();
        Assert.Equal("1 2", InstalledChapters);
        Packs.DownloadChapter(3);
        Pilot.Wait(1);
        Assert.Equal(("1 2 3", true), (InstalledChapters, Content.IsPackUpToDate("Chapter_3")));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_chapter_with_missing_or_damaged_files_is_fetched_again_when_a_level_needs_it(bool isWholePackMissing)
    {
        Progress.LastAvailableLevel = 81;
        Progress.CurrentChapter = 3;
        Packs.DownloadChapter(3);
        Pilot.Wait(1);
        var level = Content.FindFile("Assets/_ROOT/Levels/Level_81.json")!;
        if (isWholePackMissing)
            Directory.Delete(Path.Combine(Pilot.App.Storage.Home, "packs", "Chapter_3"), recursive: true);
        else
            File.WriteAllText(level, "");
        var results = "";
        for (var i = 0; i < 2; i++)
        {
            Packs.CheckIfLevelCanBeLoaded(81, () => results += "yes ", () => results += "no ");
            Pilot.Wait(1);
        }
        Assert.Equal("no yes ", results);
    }

    [Fact]
    public void The_start_waits_only_for_the_current_chapter_and_a_failed_download_does_not_stop_others()
    {
        Progress.LastAvailableLevel = 400;
        Progress.CurrentChapter = 6;
        var requested = new List<string>();
        Content.PackSources.Insert(0, new FailingPackSource("Chapter_4", requested));
        var check = Pilot.App.Tasks.Run(Packs.C_CheckIfPlayerHasCurrentChapterDLC());
        while (check.IsRunning)
            Pilot.RunFrame();
        Assert.Equal("1 2 6", InstalledChapters);
        Pilot.Wait(2);
        Assert.Equal("1 2 3 5 6 7 8", InstalledChapters);
        Assert.Equal("Chapter_6 Chapter_7 Chapter_8 Chapter_3 Chapter_4 Chapter_5", string.Join(' ', requested[..6]));
    }

    private sealed class FailingPackSource(string failingPack, List<string> requested) : IPackSource
    {
        public Task<long?> GetDownloadSize(string pack, CancellationToken stop)
        {
            requested.Add(pack);
            return Task.FromResult<long?>(pack == failingPack ? 1 : null);
        }

        public Task Download(string pack, string folder, Action<float> progress, CancellationToken stop) => throw new IOException("The connection broke");
    }

    [Fact]
    public void Master_levels_need_the_chapter_whose_board_they_replay()
    {
        Progress.CurrentlyPlayingLevel = 10005;
        var boardChapter = PlayerProgressSO.RealChapterFromLevel(10005);
        Assert.False(Packs.IsChapterDownloaded(200));
        ContentPacks.SetDownloadedChapterStatus(boardChapter - 1);
        Assert.Equal((true, false), (Packs.IsChapterDownloaded(200), Packs.IsChapterDownloaded(1300)));
    }
}
