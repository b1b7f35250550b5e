using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Layout of a level in windows that are broader than a phone. Their height limits the size of the tiles, so as much as possible is placed beside the
/// board. In wide windows (see <see cref="WideLayout"/>), that includes the title. In windows of medium width, the title is above the board.
/// </summary>
internal static class TabletLayout
{
    /// <summary>Maximum aspect ratio of a phone (9:16).</summary>
    private const float MaxPhoneAspect = 0.5625f;

    /// <summary>Vertical gaps between the edges of the window, the queue bar and the board.</summary>
    private const float EdgeToBarGap = 20, BarToBoardGap = 16, BoardToEdgeGap = 24;

    /// <summary>
    /// Distance from the upper end of the space for the board down to the centre of a word of praise, in windows
    /// of medium width. With a smaller distance, the word would cover the lower edge of the queue bar or the title.
    /// </summary>
    private const float BoardTopToPraiseDistance = 85;

    /// <summary>Height that is reserved below the queue bar for its <see cref="LowOnSpace"/> warning, if there is no space beside the bar.</summary>
    private const float HeightReservedForWarning = 76;

    /// <summary>In wide windows, elements to the left of the queue bar must end at this x coordinate of the page.</summary>
    public const float LeftSpaceEndX = -134;

    /// <summary>In wide windows, elements to the left of the board must end at this x coordinate of the page, so that even the widest board fits.</summary>
    public const float LeftSpaceEndXAtWidestBoard = -195;

    /// <summary>Height of the title, and the additional heights of the stars and the timer.</summary>
    private const float TitleHeight = 222, StarsHeight = 68, TimerHeight = 68;

    /// <summary>Height that the boosters need if they are below the board.</summary>
    private const float BoostersHeight = 318;

    /// <summary>Whether the level needs space for the counter of golden tiles or of thunderbolts.</summary>
    private static bool HasCounters =>
        Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0;

    public static bool IsActive(App app) => app.Camera.AspectRatio > MaxPhoneAspect;

    /// <summary>Returns the positions of the queue bar, the space for the board, and the words of praise.</summary>
    public static MainGameLayoutResult Resolve(App app)
    {
        const float TopContainerHeight = MainGameUIController.TopContainerHeight, BottomContainerHeight = MainGameUIController.BottomContainerHeight;
        var isWide = WideLayout.IsActive(app);
        var isBarOnTop = Settings.queueBarOnTop;
        var (above, below) = GetMargins(isWide, SideColumnLayout.HasSideColumn(app), isBarOnTop);
        var barHeight = GetQueueBarScale(app) * QueueBarVisualController.Height;
        var barSpaceAbove = isBarOnTop ? barHeight + BarToBoardGap : 0;
        var barSpaceBelow = isBarOnTop ? 0 : barHeight + BarToBoardGap;
        var boardTop = new Vector2(0, TopContainerHeight - above - barSpaceAbove);
        // In wide windows, show words of praise to the left of the board, where nothing else is.
        var praiseInWideWindow = new Vector2(LeftSpaceEndX - GetWidthLeftOfQueueBar(app) / 2 - 621, TopContainerHeight - 700);
        return new MainGameLayoutResult
        {
            BoardTopRefPos = boardTop,
            BoardBottomRefPos = new Vector2(0, below + barSpaceBelow - BottomContainerHeight),
            TopQueueBarRefPos = new Vector2(0, TopContainerHeight - above - barHeight / 2),
            BottomQueueBarRefPos = new Vector2(0, below + barHeight / 2 - BottomContainerHeight),
            EncouragementContainerPos = isWide ? praiseInWideWindow : boardTop - new Vector2(0, BoardTopToPraiseDistance),
        };
    }

    /// <summary>Returns the heights above and below the board and the queue bar.</summary>
    private static (float Above, float Below) GetMargins(bool isWide, bool hasSideColumn, bool isBarOnTop)
    {
        // In wide windows, the title is beside the board.
        var titleHeight = isWide ? 0 : GetTitleHeight(hasSideColumn);
        var above = MathF.Max(titleHeight, isBarOnTop ? EdgeToBarGap : BoardToEdgeGap);
        var below = isBarOnTop ? BoardToEdgeGap : EdgeToBarGap;
        if (!hasSideColumn)
            below += BoostersHeight;
        else if (!isBarOnTop && !isWide)
            below = HeightReservedForWarning;
        return (above, below);
    }

    /// <summary>Returns the scale of the queue bar. It is larger in wide windows, where the tiles are larger, too.</summary>
    public static float GetQueueBarScale(App app) => WideLayout.IsActive(app) ? 1.2f : 1;

    /// <summary>Returns the height that is left for the board, in windows that aren't wide.</summary>
    public static float GetBoardHeight(App app, bool hasSideColumn)
    {
        var boostersHeight = hasSideColumn ? 0 : BoostersHeight;
        return app.Camera.CanvasSize.Y - GetTitleHeight(hasSideColumn)
            - QueueBarVisualController.Height - BarToBoardGap - BoardToEdgeGap - boostersHeight - GetAdHeight(app);
    }

    /// <summary>Returns the height of everything above the board and the queue bar, in windows that aren't wide.</summary>
    public static float GetTitleHeight(bool hasSideColumn)
    {
        // The counters are in the row of the stars, unless they are in a column beside the board.
        var hasRowOfStars = LevelLoader.AwardsStars(Progress.CurrentlyPlayingLevel) || (HasCounters && !hasSideColumn);
        var starsHeight = hasRowOfStars ? StarsHeight : 0;
        var timerHeight = Progress.IsCurrentLevelTimerChallenge ? TimerHeight : 0;
        return TitleHeight + starsHeight + timerHeight;
    }

    /// <summary>Returns the height that an ad takes away from the board. 0 in wide windows, where the ad is beside the board.</summary>
    public static float GetAdHeight(App app)
    {
        var isAdBelowBoard = BannersController.ShouldReserveSpace && !WideLayout.IsActive(app);
        return isAdBelowBoard ? AdBanner.GetReservedHeight(app) : 0;
    }

    /// <summary>Returns the width of the free space to the left of the queue bar, in a wide window.</summary>
    public static float GetWidthLeftOfQueueBar(App app) => LeftSpaceEndX + WideLayout.GetSideMargin(app);
}
