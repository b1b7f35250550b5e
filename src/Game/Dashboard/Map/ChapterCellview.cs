/*
 * Builds a cell's parts once, then refills them for whichever chapter the list assigns. OnCreated
 * makes the texts, the medal and a fixed row of cards, and SetData overwrites their content from a
 * ChapterStatus. As the list can reuse a cell, SetData must set both the shown and the hidden
 * state of the medal and the cards.
 */
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>A chapter on the map, with its name, its range of levels, and a card for each subchapter.</summary>
public sealed class ChapterCellview : ListCell
{
    private const int CardCount = 5;

    private readonly List<SubchapterOverviewCardController> _subchapterCardControllersList = [];
    private Label _chapterTitleLabel = null!, _chapterLevelsRangeLabel = null!;
    private Image _backgroundImage = null!, _medalObject = null!;

    protected override void OnCreated()
    {
        var box = Rect.AddPicture(Picture.map_card).At(40, 18, 1162, 638);
        box.Object.Add(new PopInAnimation("ChapterBoxJump"));
        // Only the background lies inside the mask, so the rounded corners clip neither the texts
        // nor the medal and cards, which are children of the box.
        var face = box.Rect.AddRect("Face").At(9, 9, 1144, 606);
        face.Add(new Mask { CornerRadius = 44 });
        _backgroundImage = face.AddImage(null).Fill();
        _chapterTitleLabel = box.AddLabel("", Theme.StyleTitle).AutoFit(44, 74).At(181, 22, 800, 96);
        _chapterLevelsRangeLabel = box.AddLabel("", Theme.StyleText).At(181, 110, 800, 60);
        _medalObject = box.AddPicture(Picture.rosette).Centred(1056, 92, 150, 150);
        for (var position = 0; position < CardCount; position++)
        {
            // Cards are 202 wide with gaps of 17. The last one ends at 918 + 202 = 1120, which
            // leaves the same margin of 42 as on the left.
            var card = box.Rect.AddRect("Card").At(42 + 219 * position, 190, 202, 396);
            _subchapterCardControllersList.Add(card.Add<SubchapterOverviewCardController>());
        }
    }

    public void SetData(ChapterStatus status)
    {
        var chapter = status.chapterIndex;
        _chapterTitleLabel.Text = Text($"chapter_name_{chapter}");
        _chapterLevelsRangeLabel.Text = FormatLevelRange(LevelNumbering.GetInitialChapterLevel(chapter), LevelNumbering.GetFinalChapterLevel(chapter));
        ContentPacksManager.Instance.LoadChapterGradientAsync(chapter, _backgroundImage);
        // A chapter that the player hasn't reached has an empty list, which hides the medal
        // without checking for completion.
        _medalObject.Object.Active = status.subchapters.Count > 0 && PlayerProgressSO.IsChapterCompletelyFinished(status);
        ShowSubchapters(status);
    }

    private void ShowSubchapters(ChapterStatus status)
    {
        // The first chapter has only three subchapters, which are centred.
        var isFirstChapter = status.chapterIndex == 1;
        var subchapterCount = isFirstChapter ? 3 : CardCount;
        var firstPosition = isFirstChapter ? 1 : 0;
        for (var position = 0; position < CardCount; position++)
        {
            var card = _subchapterCardControllersList[position];
            // In the first chapter, positions 0 to 4 give -1 to 3, so the two outer cards are
            // hidden.
            var subchapter = position - firstPosition;
            if (subchapter >= 0 && subchapter < subchapterCount)
                card.SetData(status.subchapters.ElementAtOrDefault(subchapter), status);
            else
                card.EnableSubchapter(false);
        }
    }

    internal static string FormatLevelRange(int first, int last) => FormatLevelRange($"{Notation.SpacedNumber(first)} - {Notation.SpacedNumber(last)}");

    /// <summary>
    /// This bound is fixed text and doesn't follow LevelNumbering.
    /// </summary>
    internal static string MasterLevelRangeText => FormatLevelRange("10 000+");

    private static string FormatLevelRange(string range) => Text("subchapter_levels_range", ("range_vale", range));
}
