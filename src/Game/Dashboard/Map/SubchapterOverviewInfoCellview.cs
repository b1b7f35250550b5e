using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Header of the level list, with the names of the chapter and subchapter and the range of levels.</summary>
public sealed class SubchapterOverviewInfoCellview : ListCell
{
    private Label _chapterLabel = null!, _subchapterLabel = null!, _levelsRangeLabel = null!;

    protected override void OnCreated()
    {
        _chapterLabel = Rect.AddLabel("", Theme.StyleText).AutoFit(36, 52).At(221, 6, 800, 66);
        _subchapterLabel = Rect.AddLabel("", Theme.StyleTitle).AutoFit(50, 92).At(181, 60, 880, 120);
        var pill = Rect.AddPicture(Picture.pill_dark).Centred(621, 232, 100, 80);
        _levelsRangeLabel = pill.AddLabel("", Theme.StyleText).Fill(new Edges(36, 10));
        _levelsRangeLabel.FontSize = 46;
        _levelsRangeLabel.Color = Color.White;
        pill.SizeToContent();
    }

    /// <summary>Shows the subchapter that the player has selected on the map.</summary>
    public void SetData()
    {
        AdaptTitleToBackground();
        var chapter = SubchapterOverview.selectedChapter!.chapterIndex;
        var subchapter = SubchapterOverview.selectedSubchapter!.subchapterIndex;
        var isMaster = chapter > DataManager.MAX_GAME_CHAPTERS;
        if (isMaster)
        {
            // Master levels have a single title, which is shown by the larger label.
            _chapterLabel.Text = "";
            _subchapterLabel.Text = Text("master_levels_upper");
            _levelsRangeLabel.Text = ChapterCellview.MasterLevelRangeText;
        }
        else
        {
            _chapterLabel.Text = Text($"chapter_name_{chapter}");
            _subchapterLabel.Text = Text($"subchapter_name_{chapter}_{subchapter}");
            _levelsRangeLabel.Text = ChapterCellview.FormatLevelRange(
                LevelNumbering.GetInitialSubchapterLevel(chapter, subchapter), LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter));
        }
    }

    private void AdaptTitleToBackground()
    {
        var isDark = BackgroundsController.Instance is { IsDark: true };
        foreach (var label in (Label[])[_chapterLabel, _subchapterLabel])
        {
            label.StyleForScenery(isDark);
            label.Outline = isDark ? null : new Outline(Theme.Paper.WithAlpha(0.6f), 10);
        }
        if (!isDark)
            _chapterLabel.Color = Theme.SoftInk;
    }
}
