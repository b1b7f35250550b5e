using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Layout for windows that are broader than a phone. Their height limits the size of the tiles, so as much as possible is placed beside the board.
// In wide windows (see WideLayout), that includes the title. In windows of medium width, the title is above the board.
public sealed partial class MainGameUIController
{
    /// <summary>Scale of the queue bar in wide windows, where the tiles are larger, too.</summary>
    private const float QueueBarScale = 1.2f;

    /// <summary>Vertical gaps between the edges of the window, the queue bar and the board.</summary>
    private const float EdgeToBarGap = 20, BarToBoardGap = 16, BoardToEdgeGap = 24;

    /// <summary>Height that is reserved below the queue bar for its <see cref="LowOnSpace"/> warning, if there is no space beside the bar.</summary>
    private const float HeightReservedForWarning = 76;

    /// <summary>In wide windows, elements to the left of the queue bar must end at this x coordinate of the page.</summary>
    private const float LeftSpaceEndX = -134;

    /// <summary>In wide windows, elements to the left of the board must end at this x coordinate of the page, so that even the widest board fits.</summary>
    internal const float LeftSpaceEndXAtWidestBoard = -195;

    /// <summary>Minimum width for a title beside the buttons in the corner. If there is less space, the title is below these buttons.</summary>
    private const float MinTitleWidth = 480;

    /// <summary>Height of the title, and the additional heights of the stars and the timer.</summary>
    private const float TitleHeight = 222, StarsHeight = 68, TimerHeight = 68;

    private const float
        // Distance from the top of the header down to the centre of the timer. Not used in windows of medium width.
        TimerYBelowStars = 311,
        // Distance from the centre of the timer down to the queue bar or the board, in windows of medium width.
        TimerToBarDistance = 38;

    /// <summary>Height that the boosters need if they are below the board.</summary>
    private const float BoostersHeight = 318;

    /// <summary>Heights of the containers at the top and the bottom of the window.</summary>
    private const float TopContainerHeight = 312, BottomContainerHeight = 546;

    private const float
        // Distance between the two counters in the column beside the board.
        CounterSpacing = 120,
        // Distance between the first counter and a queue bar above the column.
        BarToCounterDistance = 55;

    private void PlaceCounters()
    {
        if (!SideColumnLayout.HasSideColumn(App))
        {
            // In broader windows, the counters move outward with the buttons and the coins above them.
            var outward = MathF.Max(0, WideLayout.GetSideMargin(App));
            _goldenTilesContainer.Centred(189 - outward, 246);
            _thunderContainer.Centred(1053 + outward, 246);
            return;
        }
        // In windows of medium width, a queue bar at the top reaches into the column. Place the counters below the bar.
        var first = WideLayout.IsActive(App) || !Settings.queueBarOnTop ? 420 : GetTitleHeight(true) + QueueBarVisualController.Height + BarToCounterDistance;
        _goldenTilesContainer.Centred(SideColumnLayout.GetColumnCentreX(App), first);
        _thunderContainer.Centred(SideColumnLayout.GetColumnCentreX(App), first + CounterSpacing);
    }

    /// <summary>Whether the level needs space for the counter of golden tiles or of thunderbolts.</summary>
    private static bool MustReserveSpaceForCounters =>
        Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0;

    /// <summary>Height of everything above the board and the queue bar, in windows that aren't wide.</summary>
    private static float GetTitleHeight(bool hasSideColumn) =>
        TitleHeight + GetStarsHeight(hasSideColumn) + (Progress.IsCurrentLevelTimerChallenge ? TimerHeight : 0);

    /// <summary>Height of the row with the stars. The counters are in this row, too, unless they are in a column beside the board.</summary>
    private static float GetStarsHeight(bool hasSideColumn) => DoesLevelAwardStars || (MustReserveSpaceForCounters && !hasSideColumn) ? StarsHeight : 0;

    /// <summary>Height that is left for the board, in windows that aren't wide.</summary>
    internal static float GetBoardHeight(App app, bool hasSideColumn) => app.Camera.CanvasSize.Y - GetTitleHeight(hasSideColumn)
        - QueueBarVisualController.Height - BarToBoardGap - BoardToEdgeGap - (hasSideColumn ? 0 : BoostersHeight) - GetAdHeight(app);

    /// <summary>Height that an ad takes away from the board. 0 in wide windows, where the ad is beside the board.</summary>
    private static float GetAdHeight(App app) => BannersController.ShouldReserveSpace && !WideLayout.IsActive(app) ? AdBanner.GetReservedHeight(app) : 0;

    private void ApplyTabletLayout()
    {
        var hasSideColumn = SideColumnLayout.HasSideColumn(App);
        var title = 0f;
        var scale = QueueBarScale;
        if (!WideLayout.IsActive(App))
        {
            title = GetTitleHeight(hasSideColumn);
            scale = 1;
            levelTimer.Rect.Centred(621, title - TimerToBarDistance);
        }
        var onTop = Settings.queueBarOnTop;
        var height = scale * QueueBarVisualController.Height;
        var (above, below) = onTop ? (MathF.Max(title, EdgeToBarGap), BoardToEdgeGap) : (MathF.Max(title, BoardToEdgeGap), EdgeToBarGap);
        if (!hasSideColumn)
            below += BoostersHeight;
        else if (!onTop && !WideLayout.IsActive(App))
            below = HeightReservedForWarning;
        topQueueBarRefPos.AnchoredPosition = new(0, TopContainerHeight - above - height / 2);
        queueBarRefPos.AnchoredPosition = new(0, below + height / 2 - BottomContainerHeight);
        boardSpaceTopRefPos.AnchoredPosition = new(0, TopContainerHeight - above - (onTop ? height + BarToBoardGap : 0));
        boardSpaceBottomRefPos.AnchoredPosition = new(0, below + (onTop ? 0 : height + BarToBoardGap) - BottomContainerHeight);
        encouragementContainerRT.AnchoredPosition = boardSpaceTopRefPos.AnchoredPosition;
    }

    /// <summary>Places the copyright notice of the background picture in the lower left corner, below the boosters or beside the board.</summary>
    private void PlaceCopyrightNotice()
    {
        var outside = SideColumnLayout.HasSideColumn(App) ? (App.Camera.CanvasSize.X - SideColumnLayout.GetBoardWidth(App)) / 2 : App.Camera.CanvasSize.X;
        var aboveAd = WideLayout.IsActive(App) && BannersController.ShouldReserveSpace ? AdBanner.GetReservedHeight(App) : 0;
        _copyrightLabel.At(621 - App.Camera.CanvasSize.X / 2 + BoardToEdgeGap, BottomContainerHeight - 130 - aboveAd, outside - 2 * BoardToEdgeGap, 110)
            .AutoFit(20, 28);
    }

    /// <summary>Places the title between the buttons in the corner and the queue bar, or below these buttons if there is too little space.</summary>
    private void PlaceTitle()
    {
        var left = 340 - WideLayout.GetSideMargin(App);
        var right = LeftSpaceEndX;
        var isBelowButtons = right - left < MinTitleWidth;
        if (isBelowButtons)
        {
            left = 2 * BoardToEdgeGap - WideLayout.GetSideMargin(App);
            right = LeftSpaceEndXAtWidestBoard;
        }
        topDisplayer.AvailableWidth = MathF.Min(right - left, 800);
        // The icon of a clock at the left end of the timer needs space, too.
        levelTimer.Rect.LocalScale = new Vector2(MathF.Min(1, (right - left) / (LevelTimer.Width + 60)));
        _header.AnchoredPosition = new Vector2((left + right) / 2 - 621, isBelowButtons ? -162 : 18);
        // Show words of praise to the left of the board, where nothing else is.
        encouragementContainerRT.AnchoredPosition = new(LeftSpaceEndX - GetWidthLeftOfQueueBar(App) / 2 - 621, TopContainerHeight - 700);
    }

    /// <summary>Returns the width of the free space to the left of the queue bar, in a wide window.</summary>
    internal static float GetWidthLeftOfQueueBar(App app) => LeftSpaceEndX + WideLayout.GetSideMargin(app);
}
