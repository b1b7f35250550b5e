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
        _levelsRangeLabel = pill.AddLabel("", Theme.StyleText).With(label => (label.FontSize, label.Color) = (46, Color.White)).Fill(new Edges(36, 10));
        pill.SizeToContent();
    }

    public void SetData()
    {
        var chapter = SubchapterOverview.selectedChapter!.chapterIndex;
        var subchapter = SubchapterOverview.selectedSubchapter!.subchapterIndex;
        var isDark = BackgroundsController.Instance is { IsDark: true };
        foreach (var label in (Label[])[_chapterLabel, _subchapterLabel])
        {
            label.StyleForScenery(isDark);
            label.Outline = isDark ? null : new Outline(Theme.Paper.WithAlpha(0.6f), 10);
        }
        if (!isDark)
            _chapterLabel.Color = Theme.SoftInk;
        var isMaster = chapter > DataManager.MAX_GAME_CHAPTERS;
        // Master levels have a single title, which is shown by the larger label.
        (_chapterLabel.Text, _subchapterLabel.Text) = isMaster ? ("", Text("master_levels_upper"))
            : (Text($"chapter_name_{chapter}"), Text($"subchapter_name_{chapter}_{subchapter}"));
        _levelsRangeLabel.Text = isMaster ? ChapterCellview.MasterLevelRangeText : ChapterCellview.FormatLevelRange(
            LevelNumbering.GetInitialSubchapterLevel(chapter, subchapter), LevelNumbering.GetFinalSubchapterLevel(chapter, subchapter));
    }
}
