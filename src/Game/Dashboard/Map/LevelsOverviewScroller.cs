using Morvane.Rules;

namespace Morvane.Game;

/// <summary>The list of a subchapter: its name, then its levels in rows of two. All master levels are one subchapter here.</summary>
public sealed class LevelsOverviewScroller : Behaviour, IListSource
{
    private List<LevelStatus> _dataList = [];
    private ListView _levelsOverviewGridScroller = null!;

    protected override void OnCreated()
    {
        _levelsOverviewGridScroller = Rect.AddList(this);
        (_levelsOverviewGridScroller.After, _levelsOverviewGridScroller.Fade) = (60, 40);
        Rect.AddScrollBar(_levelsOverviewGridScroller).At(1214, 240, 12, 2388).Pin(Side.Right | Side.TopAndBottom);
        Rect.FitBy(LeaveTheBackButtonFree);
    }

    /// <summary>It stands above the list, or beside it in a wide window.</summary>
    private void LeaveTheBackButtonFree()
    {
        _levelsOverviewGridScroller.Fill(new Edges(0, Wide.Is(App) ? 0 : 176, 0, 0));
        _levelsOverviewGridScroller.Before = Wide.Is(App) ? 60 : 0;
    }

    public void UpdateData()
    {
        if (SubchapterOverview is not { selectedChapter: { } chapter, selectedSubchapter: { } subchapter })
            return;
        if (chapter.chapterIndex <= DataManager.MAX_GAME_CHAPTERS)
        {
            _dataList = [.. Complete(chapter, subchapter)];
            _levelsOverviewGridScroller.Reload(0);
            return;
        }
        var masterChapters = Progress.chaptersStatus.FindAll(status => status.chapterIndex > DataManager.MAX_GAME_CHAPTERS);
        var (last, furthest) = (masterChapters[^1], masterChapters[^1].subchapters[^1]);
        _dataList = [.. masterChapters.SelectMany(status => status.subchapters).SkipLast(1).SelectMany(status => status.levels),
            .. Complete(last, furthest)];
        _levelsOverviewGridScroller.Reload(0);
        // The player's level stands in the second row from the top.
        _levelsOverviewGridScroller.JumpTo(Math.Max(_dataList.FindLastIndex(level => !level.isLocked), 0) / 2);
    }

    /// <summary>With those to come, which are locked.</summary>
    private static IEnumerable<LevelStatus> Complete(ChapterStatus chapter, SubchapterStatus subchapter)
    {
        var levels = subchapter.levels;
        var missing = LevelNumbering.GetNumberOfLevels(chapter.chapterIndex, subchapter.subchapterIndex) - levels.Count;
        var next = levels.Count > 0 ? levels[^1].levelIndex + 1
            : LevelNumbering.GetInitialSubchapterLevel(chapter.chapterIndex, subchapter.subchapterIndex);
        return levels.Concat(Enumerable.Range(next, Math.Max(0, missing)).Select(level => new LevelStatus { levelIndex = level, isLocked = true }));
    }

    int IListSource.Count => _dataList.Count == 0 ? 0 : 1 + (_dataList.Count + 1) / 2;

    float IListSource.SizeOf(int index) => index == 0 ? 310 : 862;

    ListCell IListSource.CellOf(int index, ListView list)
    {
        if (index == 0)
        {
            var info = list.Take<SubchapterOverviewInfoCellview>();
            info.SetData();
            return info;
        }
        var row = list.Take<LevelsOverviewGridCellview>();
        row.SetData(_dataList, 2 * (index - 1));
        return row;
    }
}
