using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Records which content packs are on this device. Chapters are looked up by position: the first entry is chapter 1.</summary>
public sealed class ContentPacksData
{
    public bool isCJKFontDownloaded;
    public bool isHindiFontDownloaded;
    public List<ContentPackChapterStatus> chaptersDataList = [];
    public List<ContentPackTilesetStatus> tileseatDataList = [];
}

public sealed class ContentPackChapterStatus
{
    public int chapterIndex;
    public bool isDownloaded;
}

public sealed class ContentPackTilesetStatus
{
    public E_TilesetName tilesetName;
    public bool isDownloaded;
}
