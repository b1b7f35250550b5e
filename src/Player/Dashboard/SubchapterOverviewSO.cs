namespace Morvane.Player;

/// <summary>The subchapter that the player has opened on the map.</summary>
public sealed class SubchapterOverviewSO
{
    public ChapterStatus? selectedChapter { get; private set; }
    public SubchapterStatus? selectedSubchapter { get; private set; }

    public void SetSelectedData(ChapterStatus chapter, SubchapterStatus subchapter)
    {
        selectedChapter = chapter;
        selectedSubchapter = subchapter;
    }
}
