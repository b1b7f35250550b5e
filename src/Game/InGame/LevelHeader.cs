using System.Numerics;

namespace Morvane.Game;

/// <summary>Title of a level, with the stars and the remaining time below it.</summary>
internal sealed class LevelHeader
{
    /// <summary>Width of the title between the buttons and the coins, in a window that is as narrow as a phone.</summary>
    private const float PhoneTitleWidth = 456;

    /// <summary>Distance from the top of the header down to the centre of the timer. Not used in windows of medium width.</summary>
    private const float TimerYBelowStars = 311;

    private readonly UIRect _container;

    public LevelHeader(UIRect top)
    {
        _container = top.AddRect("Head").Fill();
        Title = _container.AddRect("Title").At(0, 0, 1242, 230).Add<MainGameTopDisplayer>();
        Stars = _container.AddRect("Stars").At(451, 242, StarsPanelUI.FullWidth, 30).Add<StarsPanelUI>();
        Timer = _container.AddRect("Time").Centred(621, TimerYBelowStars, LevelTimer.Width, LevelTimer.Height).Add<LevelTimer>();
    }

    public MainGameTopDisplayer Title { get; }
    public StarsPanelUI Stars { get; }
    public LevelTimer Timer { get; }

    private App App => _container.App;

    /// <summary>Adapts the header to the window.</summary>
    public void Arrange()
    {
        if (WideLayout.IsActive(App))
            PlaceBesideBoard();
        else
            PlaceAboveBoard();
    }

    private void PlaceAboveBoard()
    {
        _container.AnchoredPosition = Vector2.Zero;
        Title.AvailableWidth = PhoneTitleWidth + 2 * MathF.Max(0, WideLayout.GetSideMargin(App));
        var timerY = TabletLayout.IsActive(App) ? TabletLayout.GetTitleHeight(SideColumnLayout.HasSideColumn(App)) - 38 : TimerYBelowStars;
        Timer.Rect.Centred(621, timerY).LocalScale = Vector2.One;
    }

    /// <summary>Places the header between the buttons in the corner and the queue bar, or below these buttons if there is too little space.</summary>
    private void PlaceBesideBoard()
    {
        const float MinTitleWidth = 480;
        var left = 340 - WideLayout.GetSideMargin(App);
        var right = TabletLayout.LeftSpaceEndX;
        var isBelowButtons = right - left < MinTitleWidth;
        if (isBelowButtons)
        {
            left = 48 - WideLayout.GetSideMargin(App);
            right = TabletLayout.LeftSpaceEndXAtWidestBoard;
        }
        _container.AnchoredPosition = new Vector2((left + right) / 2 - 621, isBelowButtons ? -162 : 18);
        Title.AvailableWidth = MathF.Min(right - left, 800);
        // The icon of a clock at the left end of the timer needs space, too.
        var timerScale = MathF.Min(1, (right - left) / (LevelTimer.Width + 60));
        Timer.Rect.Centred(621, TimerYBelowStars).LocalScale = new Vector2(timerScale);
    }
}
