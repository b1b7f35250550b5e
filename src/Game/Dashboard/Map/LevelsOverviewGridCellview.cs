namespace Morvane.Game;

/// <summary>Row with two levels side by side.</summary>
public sealed class LevelsOverviewGridCellview : ListCell
{
    /// <summary>The two cards of this row, from left to right.</summary>
    private LevelOverviewCardController[] _levelOverviewCardList = [];

    protected override void OnCreated()
    {
        var container = Rect.AddRect("Cards").At(0, 0, 1242, 862);
        container.Add(new PopInAnimation("SubchapterBoxJump"));
        _levelOverviewCardList = [AddCard(48), AddCard(634)];

        LevelOverviewCardController AddCard(float x) => container.AddRect("Card").At(x, 10, 560, 842).Add<LevelOverviewCardController>();
    }

    public void SetData(List<LevelStatus> levels, int firstIndex)
    {
        for (var i = 0; i < _levelOverviewCardList.Length; i++)
            _levelOverviewCardList[i].SetData(levels.ElementAtOrDefault(firstIndex + i));
    }
}
