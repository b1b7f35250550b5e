using System.Numerics;
using Morvane.Rules;
using Morvane.Rules.Making;

namespace Morvane.Game.Tests.Dashboard;

public class MapTests(ITestOutputHelper output)
{
    private static ListView GetList(E_ScreenName screen) => ScreensManager.Instance!.FindOrCreate(screen)!.Object.GetBehavioursInTree<ListView>()[0];

    [Fact]
    public void The_map_opens_at_the_current_chapter_and_releases_its_pictures_when_it_closes()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 200", "open ChapterOverview", "wait 1.5");
        var list = GetList(E_ScreenName.ChapterOverview);
        Assert.Equal((128, 4), (list.Source!.CellCount, GetMiddleCell().CellIndex));
        Assert.Equal("locked 2, reached 3", DescribeCards(4));
        Assert.Equal("locked 5, reached 0", DescribeCards(5));
        list.ScrollToCell(1);
        pilot.Wait(1);
        Assert.Equal("locked 0, reached 3", DescribeCards(1));
        var picture = Cell(1).GetBehavioursInTree<ThumbnailLoader>().Select(shown => shown.Object.GetBehaviour<Image>()!.Sprite)
            .First(sprite => sprite is not null)!;
        pilot.Execute("key escape", "wait 1");
        Assert.Throws<ObjectDisposedException>(() => picture.Image);

        // Players beyond the last chapter see the last cell, which opens the master levels.
        pilot.Execute("reach 10090", "open ChapterOverview", "wait 1.5");
        Assert.Contains(list.VisibleCells, cell => cell is MasterLevelsCellView);

        SceneObject Cell(int index) => list.VisibleCells.Single(cell => cell.CellIndex == index).Object;
        ListCell GetMiddleCell() => list.VisibleCells.MinBy(cell => Vector2.Distance(cell.Object.Position, list.Object.Position))!;
        string DescribeCards(int chapter)
        {
            var cards = Cell(chapter).GetBehavioursInTree<SubchapterOverviewCardController>().Where(card => card.Object.Active).ToList();
            var locked = cards.Count(card => card.Object.Find("Lock")!.Active);
            return $"locked {locked}, reached {cards.Count - locked}";
        }
    }

    [Fact]
    public void A_landscape_appears_on_the_map_as_soon_as_its_chapter_is_downloaded()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 640", "open ChapterOverview", "wait 1.5");
        var chapter = GetList(E_ScreenName.ChapterOverview).VisibleCells.Single(static cell => cell.CellIndex == 7);
        var card = chapter.Object.GetBehavioursInTree<ThumbnailLoader>()[0];
        var substitute = card.Object.GetBehaviour<Image>()!.Sprite;
        Assert.NotNull(substitute);
        ContentPacksManager.ShowThumbnailWhenLoaded(7, 1, card.Object.GetBehaviour<Image>()!);
        Assert.Same(substitute, card.Object.GetBehaviour<Image>()!.Sprite);
        ContentPacksManager.Instance.DownloadChapter(7);
        pilot.Wait(2);
        Assert.NotSame(substitute, card.Object.GetBehaviour<Image>()!.Sprite);
        Assert.NotNull(card.Object.GetBehaviour<Image>()!.Sprite);
    }

    [Theory]
    [InlineData(1300, "18_1", false)]
    [InlineData(1400, "19_1", true)]
    public void Text_on_a_landscape_is_dark_by_day_and_light_by_night(int level, string subchapter, bool isNight)
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute($"reach {level}", "open ChapterOverview", "wait 1.5", $"tap Subchapter {subchapter}", "wait 1");
        Assert.Equal(isNight, IsLight(Text($"subchapter_name_{subchapter}")));
        pilot.Execute($"level {level}", "wait for playing 10", "win", "wait for game_result_final 15", "wait 1");
        Assert.Equal(isNight, IsLight(Text("leaderboards_upper")));
        // The colour must not change while the text disappears.
        TestGame.GoTo(E_CurrentGameState.game);
        pilot.RunFrame();
        Assert.Equal(isNight, IsLight(Text("leaderboards_upper")));

        bool IsLight(string text) => pilot.Screen.Find(text)!.GetBehaviour<Label>()!.Color.R > 0.5f;
    }

    /// <summary>Takes some time, and needs a machine without other load.</summary>
    [Fact(Explicit = true)]
    public void Browsing_the_whole_map_and_a_hundred_subchapters_leaks_no_memory()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 10000");
        Browse();
        var memoryBefore = GetMemoryUse();
        // The system reclaims unused memory only now and then. Leaked memory shows even in the lowest value.
        var memoryAfter = Enumerable.Range(0, 4).Select(_ =>
        {
            Browse();
            return GetMemoryUse();
        }).ToList();
        output.WriteLine($"{memoryBefore} MB, then {string.Join(", ", memoryAfter)} MB");
        Assert.InRange(memoryAfter.Min(), 0, memoryBefore + 15);

        void Browse()
        {
            pilot.Execute("open ChapterOverview", "wait 1.5");
            var list = GetList(E_ScreenName.ChapterOverview);
            for (list.Offset = 0; list.Offset < list.MaxOffset; list.Offset += 150)
                pilot.RunFrame();
            for (var i = 0; i < 100; i++)
            {
                list.ScrollToCell(1 + i, align: 0.5f);
                pilot.RunFrame();
                list.VisibleCells.Single(cell => cell.CellIndex == 1 + i).Object.GetBehavioursInTree<SubchapterOverviewCardController>()
                    .First(card => card.Object.Active).SubchapterButton();
                pilot.Execute("wait 0.7", "key escape", "wait 1.1");
            }
            pilot.Execute("key escape", "wait 2");
            Assert.Equal(E_CurrentGameState.dashboard, GameManager.CurrentGameState);
        }

        static long GetMemoryUse()
        {
            GC.Collect();
            GC.WaitForPendingFinalizers();
            GC.Collect();
            return Environment.WorkingSet >> 20;
        }
    }

    [Fact]
    public void A_completed_level_can_be_played_again_from_the_map()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 38", "open ChapterOverview", "wait 1.5");
        GetList(E_ScreenName.ChapterOverview).Object.GetBehavioursInTree<SubchapterOverviewCardController>()[5].SubchapterButton();
        pilot.Execute("wait for LEVEL 16 2", "tap LEVEL 16", "wait for playing 5");
        Assert.Equal((16, 38), (Progress.CurrentlyPlayingLevel, Progress.LastAvailableLevel));
    }

    [Fact]
    public void The_levels_of_a_subchapter_stay_visible_after_the_window_is_resized()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 38", "open ChapterOverview", "wait 1.5", "tap Subchapter 1_2", "wait for LEVEL 6 2", "wait 1", "size 400x900", "tap LEVEL 6");
    }

    /// <summary>The last played level is in another chapter, which must not matter.</summary>
    [Fact]
    public void A_master_level_asks_to_download_the_missing_chapter_whose_board_it_replays()
    {
        using var pilot = TestGame.StartOnDashboard();
        pilot.Execute("reach 10010", "open ChapterOverview", "wait 1.5", "tap MASTER LEVELS", "wait 1.5");
        Progress.CurrentlyPlayingLevel = 1;
        pilot.Execute("tap LEVEL 10 009", "wait 0.5");
        Assert.Equal((E_CurrentGameState.subchapter_overview, true),
            (GameManager.CurrentGameState, pilot.Screen.Find(Text("dialog_download_dlc_chapter")) is not null));
    }

    [Theory]
    [InlineData(8, 10, 0.94)]
    [InlineData(6, 6, 1.46)]
    [InlineData(12, 6, 0.66)]
    [InlineData(24, 24, 0.3)]
    public void The_preview_of_a_board_is_scaled_to_fit_its_card(int width, int height, float scale)
    {
        var board = CreateBoard(CreateStones((0, 0), (width, height)));
        Assert.Equal(scale, LevelBoardPreview.GetPreviewScale(board), 0.001f);
    }

    [Fact]
    public void The_preview_of_a_board_omits_tiles_exactly_on_top_of_others() => Assert.Equal(
        [new(1, 0), new(0, 1), new(1, 1), new(2, 1), new(0, 1)],
        LevelBoardPreview.GetVisibleTilePositions(
            CreateBoard(CreateStones((1, 1), (0, 1), (1, 0)), CreateStones((1, 1), (2, 1)), CreateStones((0, 1), (2, 1)))));

    [Fact]
    public void A_preview_that_is_scrolled_away_while_it_loads_releases_its_file()
    {
        LevelBoardPreview preview = null!;
        using var pilot = TestGame.StartPart(page => preview = page.AddRect("Preview").Add<LevelBoardPreview>());
        preview.GeneratePreview(1);
        preview.ClearTiles();
        // The same text would be returned twice if the preview still held it.
        Assert.NotSame(LoadLevel(), LoadLevel());

        string LoadLevel()
        {
            var file = pilot.App.Content.Load<string>(LevelGenerator.GetLevelAssetAddress(1));
            while (!file.IsDone)
                pilot.RunFrame();
            var text = file.Asset!;
            file.Release();
            return text;
        }
    }

    private static List<Vector2> CreateStones(params (float X, float Y)[] places) => [.. places.Select(place => new Vector2(place.X, place.Y))];

    private static LevelStructure CreateBoard(params List<Vector2>[] layers) =>
        new() { layers = [.. layers.Select((stones, index) => new LayerStructure { index = index, stones = stones })] };
}
