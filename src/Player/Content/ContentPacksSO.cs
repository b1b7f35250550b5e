using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Manages the list of content packs on this device, which all accounts share.</summary>
public sealed class ContentPacksSO
{
    public const string FileName = "ContentPacksData.qdrz";

    /// <summary>Number of chapters that are installed with the game.</summary>
    private const int BuiltInChapterCount = 2;

    private readonly StoredRecord<ContentPacksData> _storedPacks = new(FileName);

    public ContentPacksData contentPacksData => _storedPacks.Record;

    public static Signal ChapterDownloaded { get; } = new();

    public ContentPacksSO()
    {
        if (SaveLoadManager.FileExists(FileName, "Data"))
            LoadData();
        else
            ResetData();
    }

    public void LoadData()
    {
        if (!_storedPacks.Read())
            ResetData();
    }

    public void ResetData()
    {
        var packs = new ContentPacksData();
        for (var chapter = 1; chapter <= DataManager.MAX_GAME_CHAPTERS; chapter++)
            packs.chaptersDataList.Add(new ContentPackChapterStatus { chapterIndex = chapter, isDownloaded = chapter <= BuiltInChapterCount });
        _storedPacks.Replace(packs);
    }

    public void SaveData() => _storedPacks.Save();

    /// <param name="position">Zero-based index of the chapter.</param>
    public void SetDownloadedChapterStatus(int position)
    {
        contentPacksData.chaptersDataList[position].isDownloaded = true;
        SaveData();
        ChapterDownloaded.Raise();
    }

    /// <summary>Updates the status of all chapters, and adds missing entries. Chapters installed with the game always count as downloaded.</summary>
    /// <param name="isDownloaded">Returns whether the chapter with this number is downloaded.</param>
    public void UpdateChapterStatuses(Func<int, bool> isDownloaded)
    {
        var list = contentPacksData.chaptersDataList;
        var hasChanged = false;
        for (var chapter = 1; chapter <= DataManager.MAX_GAME_CHAPTERS; chapter++)
        {
            if (list.Count < chapter)
                list.Add(new ContentPackChapterStatus { chapterIndex = chapter });
            var status = list[chapter - 1];
            var isAvailable = chapter <= BuiltInChapterCount || isDownloaded(chapter);
            if (status.isDownloaded != isAvailable)
            {
                status.isDownloaded = isAvailable;
                hasChanged = true;
            }
        }
        if (hasChanged)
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

    public bool IsTilesetDownloaded(E_TilesetName tileset) => FindTilesetStatus(tileset) is { isDownloaded: true };

    public void MarkTilesetAsDownloaded(E_TilesetName tileset)
    {
        if (FindTilesetStatus(tileset) is { } known)
            known.isDownloaded = true;
        else
            contentPacksData.tileseatDataList.Add(new ContentPackTilesetStatus { tilesetName = tileset, isDownloaded = true });
        SaveData();
    }

    private ContentPackTilesetStatus? FindTilesetStatus(E_TilesetName tileset) =>
        contentPacksData.tileseatDataList.Find(known => known.tilesetName == tileset);
}
