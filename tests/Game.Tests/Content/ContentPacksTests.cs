using Morvane.Rules;

namespace Morvane.Game.Tests.GameContent;

public sealed class ContentPacksTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.StartWithEmptyPage();

    public void Dispose() => _pilot.Dispose();

    [Theory]
    [InlineData(null)]
    [InlineData("")]
    [InlineData("{\"chaptersDataList\":[")]
    public void Without_a_valid_list_of_packs_only_the_two_installed_chapters_are_available(string? file)
    {
        if (file is not null)
            SaveLoadManager.SaveFile(file, ContentPacksSO.FileName, "Data");
        _pilot.Restart();
        Assert.Equal((126, 2, false), (ContentPacks.contentPacksData.chaptersDataList.Count,
            ContentPacks.contentPacksData.chaptersDataList.FindLastIndex(chapter => chapter.isDownloaded) + 1,
            ContentPacks.contentPacksData.isCJKFontDownloaded));
        Assert.Equal(file is not null, SaveLoadManager.FileExists(ContentPacksSO.FileName, "Data"));
    }

    [Fact]
    public void Downloaded_packs_are_remembered_after_a_restart()
    {
        ContentPacks.SetDownloadedChapterStatus(4);
        ContentPacks.SetCJKDownloadStatus(true);
        ContentPacks.MarkTilesetAsDownloaded(E_TilesetName.candy);
        ContentPacks.MarkTilesetAsDownloaded(E_TilesetName.candy);
        _pilot.Restart();
        var data = ContentPacks.contentPacksData;
        Assert.Equal((true, true, false, 1),
            (data.chaptersDataList[4].isDownloaded, data.isCJKFontDownloaded, data.isHindiFontDownloaded, data.tileseatDataList.Count));
        Assert.Equal((true, false), (ContentPacks.IsTilesetDownloaded(E_TilesetName.candy), ContentPacks.IsTilesetDownloaded(E_TilesetName.animals)));
    }

    [Fact]
    public void The_original_tileset_is_shown_while_the_selected_one_is_missing_or_damaged()
    {
        Settings.selectedTileset = E_TilesetName.candy;
        var manager = ContentPacksManager.Instance;
        var tasks = _pilot.App.Tasks;
        Load(manager.C_LoadSelectedTileset());
        Assert.Equal(E_TilesetName.original, manager.ActiveTileset);
        Assert.NotNull(StonesLocaldatabase.GetTileIcon(E_TileType.cherry));

        // Marked as downloaded, but missing.
        ContentPacks.MarkTilesetAsDownloaded(E_TilesetName.candy);
        Load(manager.C_DownloadTileset(E_TilesetName.candy));
        Load(manager.C_LoadSelectedTileset());
        Assert.Equal(E_TilesetName.candy, manager.ActiveTileset);

        Settings.selectedTileset = E_TilesetName.original;
        Load(manager.C_LoadSelectedTileset());
        foreach (var file in Directory.GetFiles(Path.Combine(_pilot.App.Storage.Home, "packs", "Tileset_candy"), "*", SearchOption.AllDirectories))
            File.WriteAllText(file, "");
        Settings.selectedTileset = E_TilesetName.candy;
        Load(manager.C_LoadSelectedTileset());
        Assert.Equal(E_TilesetName.original, manager.ActiveTileset);
        Load(manager.C_DownloadTileset(E_TilesetName.candy));
        Load(manager.C_LoadSelectedTileset());
        Assert.Equal(E_TilesetName.candy, manager.ActiveTileset);

        void Load(IEnumerator<Wait> steps)
        {
            var load = tasks.Run(steps);
            while (load.IsRunning)
                _pilot.RunFrame();
        }
    }
}
