using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Remembers which content packs this device has, whoever plays on it.</summary>
public sealed class ContentPacksSO
{
    public const string FileName = "ContentPacksData.qdrz";

    /// <summary>The first chapters come with it.</summary>
    private const int ChaptersInGame = 2;

    private readonly StoredRecord<ContentPacksData> _file = new(FileName);

    public ContentPacksData contentPacksData => _file.Record;

    public ContentPacksSO()
    {
        if (SaveLoadManager.FileExists(FileName, "Data"))
            LoadData();
        else
            ResetData();
    }

    public void LoadData()
    {
        if (_file.Read())
            return;
        Log.Breadcrumb("Exception while loading data. The file is empty or damaged");
        ResetData();
    }

    public void ResetData() => _file.Replace(new ContentPacksData
    {
        chaptersDataList = [.. Enumerable.Range(1, DataManager.MAX_GAME_CHAPTERS)
            .Select(chapter => new ContentPackChapterStatus { chapterIndex = chapter, isDownloaded = chapter <= ChaptersInGame })],
    });

    public void SaveData() => _file.Save();

    /// <summary>One more chapter is on this device.</summary>
    public static Signal ChapterDownloaded { get; } = new();

    /// <param name="position">The chapter less 1.</param>
    public void SetDownloadedChapterStatus(int position)
    {
        contentPacksData.chaptersDataList[position].isDownloaded = true;
        SaveData();
        ChapterDownloaded.Raise();
    }

    /// <summary>Corrects the marks of all chapters that don't come with the game, and completes their list.</summary>
    public void MarkChapters(Func<int, bool> isHere)
    {
        var (list, changed) = (contentPacksData.chaptersDataList, false);
        for (var chapter = 1; chapter <= DataManager.MAX_GAME_CHAPTERS; chapter++)
        {
            if (list.Count < chapter)
                list.Add(new ContentPackChapterStatus { chapterIndex = chapter });
            var here = chapter <= ChaptersInGame || isHere(chapter);
            changed |= list[chapter - 1].isDownloaded != here;
            list[chapter - 1].isDownloaded = here;
        }
        if (changed)
            SaveData();
    }

    public void SetCJKDownloadStatus(bool downloaded)
    {
        contentPacksData.isCJKFontDownloaded = downloaded;
        SaveData();
    }

    public void SetHindiDownloadStatus(bool downloaded)
    {
        contentPacksData.isHindiFontDownloaded = downloaded;
        SaveData();
    }

    public bool IsTilesetDownloaded(E_TilesetName tileset) => Find(tileset) is { isDownloaded: true };

    public void MarkTilesetAsDownloaded(E_TilesetName tileset)
    {
        if (Find(tileset) is { } known)
            known.isDownloaded = true;
        else
            contentPacksData.tileseatDataList.Add(new ContentPackTilesetStatus { tilesetName = tileset, isDownloaded = true });
        SaveData();
    }

    private ContentPackTilesetStatus? Find(E_TilesetName tileset) =>
        contentPacksData.tileseatDataList.Find(known => known.tilesetName == tileset);
}
