using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Layout for windows that are broader than a phone. Their height limits the size of the tiles, so as much as possible is placed beside the board.
// In wide windows (see WideLayout), that includes the title. In windows of medium width, the title is above the board.
public sealed partial class MainGameUIController
{
    /// <summary>Vertical gaps between the edges of the window, the queue bar and the board.</summary>
    private const float EdgeToBarGap = 20, BarToBoardGap = 16, BoardToEdgeGap = 24;

    /// <summary>Height that is reserved below the queue bar for its <see cref="LowOnSpace"/> warning, if there is no space beside the bar.</summary>
    private const float HeightReservedForWarning = 76;

    /// <summary>In wide windows, elements to the left of the queue bar must end at this x coordinate of the page.</summary>
    private const float LeftSpaceEndX = -134;

    /// <summary>In wide windows, elements to the left of the board must end at this x coordinate of the page, so that even the widest board fits.</summary>
    internal const float LeftSpaceEndXAtWidestBoard = -195;

    /// <summary>Height of the title, and the additional heights of the stars and the timer.</summary>
    private const float TitleHeight = 222, StarsHeight = 68, TimerHeight = 68;

    /// <summary>Height that the boosters need if they are below the board.</summary>
    private const float BoostersHeight = 318;

    /// <summary>Whether the level needs space for the counter of golden tiles or of thunderbolts.</summary>
    private static bool MustReserveSpaceForCounters =>
        Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0;

    /// <summary>Places the two counters below the buttons and the coins in the upper corners, or one below the other in the column beside the board.</summary>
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
        var x = SideColumnLayout.GetColumnCentreX(App);
        var y = 420f;
        // In windows of medium width, a queue bar at the top reaches into the column. Place the counters below the bar.
        if (Settings.queueBarOnTop && !WideLayout.IsActive(App))
            y = GetTitleHeight(hasSideColumn: true) + QueueBarVisualController.Height + 55;
        _goldenTilesContainer.Centred(x, y);
        _thunderContainer.Centred(x, y + 120);
    }

    /// <summary>Places the queue bar and the space for the board, in windows that are broader than a phone.</summary>
    private void ApplyTabletLayout()
    {
        var isWide = WideLayout.IsActive(App);
        var hasSideColumn = SideColumnLayout.HasSideColumn(App);
        var isBarOnTop = Settings.queueBarOnTop;
        // In wide windows, the title is beside the board.
        var titleHeight = isWide ? 0 : GetTitleHeight(hasSideColumn);
        if (!isWide)
            levelTimer.Rect.Centred(621, titleHeight - 38);

        // Heights above and below the board and the queue bar.
        var above = MathF.Max(titleHeight, isBarOnTop ? EdgeToBarGap : BoardToEdgeGap);
        var below = isBarOnTop ? BoardToEdgeGap : EdgeToBarGap;
        if (!hasSideColumn)
            below += BoostersHeight;
        else if (!isBarOnTop && !isWide)
            below = HeightReservedForWarning;

        var barHeight = (isWide ? QueueBarScale : 1) * QueueBarVisualController.Height;
        var barSpaceAbove = isBarOnTop ? barHeight + BarToBoardGap : 0;
        var barSpaceBelow = isBarOnTop ? 0 : barHeight + BarToBoardGap;
        topQueueBarRefPos.AnchoredPosition = new Vector2(0, TopContainerHeight - above - barHeight / 2);
        boardSpaceTopRefPos.AnchoredPosition = new Vector2(0, TopContainerHeight - above - barSpaceAbove);
        boardSpaceBottomRefPos.AnchoredPosition = new Vector2(0, below + barSpaceBelow - BottomContainerHeight);
        queueBarRefPos.AnchoredPosition = new Vector2(0, below + barHeight / 2 - BottomContainerHeight);
        encouragementContainerRT.AnchoredPosition = boardSpaceTopRefPos.AnchoredPosition;
    }

    /// <summary>Height that is left for the board, in windows that aren't wide.</summary>
    internal static float GetBoardHeight(App app, bool hasSideColumn)
    {
        var boostersHeight = hasSideColumn ? 0 : BoostersHeight;
        return app.Camera.CanvasSize.Y - GetTitleHeight(hasSideColumn)
            - QueueBarVisualController.Height - BarToBoardGap - BoardToEdgeGap - boostersHeight - GetAdHeight(app);
    }

    /// <summary>Height of everything above the board and the queue bar, in windows that aren't wide.</summary>
    private static float GetTitleHeight(bool hasSideColumn)
    {
        // The counters are in the row of the stars, unless they are in a column beside the board.
        var hasRowOfStars = DoesLevelAwardStars || (MustReserveSpaceForCounters && !hasSideColumn);
        var starsHeight = hasRowOfStars ? StarsHeight : 0;
        var timerHeight = Progress.IsCurrentLevelTimerChallenge ? TimerHeight : 0;
        return TitleHeight + starsHeight + timerHeight;
    }

    /// <summary>Height that an ad takes away from the board. 0 in wide windows, where the ad is beside the board.</summary>
    private static float GetAdHeight(App app)
    {
        var isAdBelowBoard = BannersController.ShouldReserveSpace && !WideLayout.IsActive(app);
        return isAdBelowBoard ? AdBanner.GetReservedHeight(app) : 0;
    }

    /// <summary>Places the copyright notice of the background picture in the lower left corner, below the boosters or beside the board.</summary>
    private void PlaceCopyrightNotice()
    {
        var canvasWidth = App.Camera.CanvasSize.X;
        var availableWidth = SideColumnLayout.HasSideColumn(App) ? (canvasWidth - SideColumnLayout.GetBoardWidth(App)) / 2 : canvasWidth;
        var isAboveAd = WideLayout.IsActive(App) && BannersController.ShouldReserveSpace;
        var adHeight = isAboveAd ? AdBanner.GetReservedHeight(App) : 0;
        var x = 621 - canvasWidth / 2 + BoardToEdgeGap;
        var y = BottomContainerHeight - 130 - adHeight;
        _copyrightLabel.At(x, y, availableWidth - 2 * BoardToEdgeGap, 110).AutoFit(20, 28);
    }

    /// <summary>
    /// Places the title of a wide window between the buttons in the corner and the queue bar, or below these buttons if there is too little space.
    /// </summary>
    private void PlaceTitle()
    {
        const float MinTitleWidth = 480;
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
        var timerScale = MathF.Min(1, (right - left) / (LevelTimer.Width + 60));
        levelTimer.Rect.LocalScale = new Vector2(timerScale);
        _header.AnchoredPosition = new Vector2((left + right) / 2 - 621, isBelowButtons ? -162 : 18);
        // Show words of praise to the left of the board, where nothing else is.
        encouragementContainerRT.AnchoredPosition = new Vector2(LeftSpaceEndX - GetWidthLeftOfQueueBar(App) / 2 - 621, TopContainerHeight - 700);
    }

    /// <summary>Returns the width of the free space to the left of the queue bar, in a wide window.</summary>
    internal static float GetWidthLeftOfQueueBar(App app) => LeftSpaceEndX + WideLayout.GetSideMargin(app);
}
