using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// Layout for windows that are broader than a phone. In these, the height limits
// the size of the tiles, so as much as possible is placed beside the board.
public sealed partial class MainGameUIController
{
    /// <summary>Scale of the queue bar in wide windows, in which the tiles are larger, too.</summary>
    private const float BarScale = 1.2f;

    /// <summary>
    /// Gaps between the window's edge and the queue bar, between the bar and the board, and between the board and the opposite edge.
    /// </summary>
    private const float BarAtEdge = 20, BoardAtBar = 16, BoardAtEdge = 24;

    /// <summary>Space for the <see cref="LowOnSpace"/> warning below the queue bar, if there is none at its end.</summary>
    private const float RoomForWarning = 76;

    /// <summary>Right end of the free space to the left of the queue bar, and to the left of the widest boards, in page coordinates.</summary>
    private const float LeftOfBoard = -134, LeftOfWidestStones = -195;

    /// <summary>Minimum width for a title beside the buttons in the corner. If there is less, the title is below these buttons.</summary>
    private const float RoomForTitle = 480;

    /// <summary>Height of the title, and additional heights for the stars and for the remaining time.</summary>
    private const float TitleHeight = 222, StarsHeight = 68, TimeHeight = 68;

    /// <summary>
    /// Vertical centre of the remaining time below the stars, and its distance above the queue bar or the board in windows of medium width.
    /// </summary>
    private const float TimeBelowStars = 311, TimeAboveBar = 38;

    /// <summary>Height that the boosters need if they are below the board.</summary>
    private const float BoostersHeight = 318;

    /// <summary>Heights of the containers at the top and the bottom of the window.</summary>
    private const float TopHeight = 312, BottomHeight = 546;

    /// <summary>Distance between two counters in the column beside the board, and between the first counter and a queue bar above it.</summary>
    private const float CounterStep = 120, CounterBelowBar = 55;

    private void PutCountersBeside()
    {
        if (!BesideBoard.HasRoom(App))
        {
            // Place the counters below the elements in the window's corners.
            var outward = MathF.Max(0, Wide.Beside(App));
            _goldenTiles.Centred(189 - outward, 246);
            _thundersPlace.Centred(1053 + outward, 246);
            return;
        }
        // In windows that aren't wide, a queue bar at the top reaches into the column: start below it.
        var first = Wide.Is(App) || !Settings.queueBarOnTop ? 420 : HeightOfTitle(true) + QueueBarVisualController.Height + CounterBelowBar;
        _goldenTiles.Centred(BesideBoard.Column(App), first);
        _thundersPlace.Centred(BesideBoard.Column(App), first + CounterStep);
    }

    private static bool HasCounters => Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0;

    /// <summary>Height of everything above the queue bar, in windows that aren't wide.</summary>
    private static float HeightOfTitle(bool boostersBeside) =>
        TitleHeight + HeightOfStars(boostersBeside) + (Progress.IsCurrentLevelTimerChallenge ? TimeHeight : 0);

    /// <summary>Height of the row with the stars. The counters are in the same row if they have no column beside the board.</summary>
    private static float HeightOfStars(bool boostersBeside) => CountsStars || (HasCounters && !boostersBeside) ? StarsHeight : 0;

    /// <summary>Height that is left for the board, in windows that aren't wide.</summary>
    internal static float HeightForBoard(App app, bool boostersBeside) => app.Camera.CanvasSize.Y - HeightOfTitle(boostersBeside)
        - QueueBarVisualController.Height - BoardAtBar - BoardAtEdge - (boostersBeside ? 0 : BoostersHeight) - HeightOfAd(app);

    /// <summary>Height that an ad takes from the board. In wide windows it takes none, because it is beside the board.</summary>
    private static float HeightOfAd(App app) => BannersController.HasRoom && !Wide.Is(app) ? AdBanner.Offset(app) : 0;

    private void GiveBoardTheHeight()
    {
        var beside = BesideBoard.HasRoom(App);
        var (title, scale) = (0f, BarScale);
        if (!Wide.Is(App))
        {
            (title, scale) = (HeightOfTitle(beside), 1);
            levelTimer.Rect.Centred(621, title - TimeAboveBar);
        }
        var (onTop, height) = (Settings.queueBarOnTop, scale * QueueBarVisualController.Height);
        var (above, below) = onTop ? (MathF.Max(title, BarAtEdge), BoardAtEdge) : (MathF.Max(title, BoardAtEdge), BarAtEdge);
        if (!beside)
            below += BoostersHeight;
        else if (!onTop && !Wide.Is(App))
            below = RoomForWarning;
        topQueueBarRefPos.AnchoredPosition = new(0, TopHeight - above - height / 2);
        queueBarRefPos.AnchoredPosition = new(0, below + height / 2 - BottomHeight);
        boardSpaceTopRefPos.AnchoredPosition = new(0, TopHeight - above - (onTop ? height + BoardAtBar : 0));
        boardSpaceBottomRefPos.AnchoredPosition = new(0, below + (onTop ? 0 : height + BoardAtBar) - BottomHeight);
        encouragementContainerRT.AnchoredPosition = boardSpaceTopRefPos.AnchoredPosition;
    }

    /// <summary>Places the credit for the background picture in the lower left corner, below the boosters or beside the board.</summary>
    private void PutCreditIntoCorner()
    {
        var outside = BesideBoard.HasRoom(App) ? (App.Camera.CanvasSize.X - BesideBoard.RoomBetween(App)) / 2 : App.Camera.CanvasSize.X;
        var aboveAd = Wide.Is(App) && BannersController.HasRoom ? AdBanner.Offset(App) : 0;
        _credit.At(621 - App.Camera.CanvasSize.X / 2 + BoardAtEdge, BottomHeight - 130 - aboveAd, outside - 2 * BoardAtEdge, 110).AutoFit(20, 28);
    }

    /// <summary>Places the title between the buttons in the corner and the queue bar, or below these buttons if there is too little space.</summary>
    private void PutTitleBeside()
    {
        var (left, right) = (340 - Wide.Beside(App), LeftOfBoard);
        var under = right - left < RoomForTitle;
        if (under)
            (left, right) = (2 * BoardAtEdge - Wide.Beside(App), LeftOfWidestStones);
        topDisplayer.Room = MathF.Min(right - left, 800);
        // The clock at the end of the time bar needs space, too.
        levelTimer.Rect.LocalScale = new Vector2(MathF.Min(1, (right - left) / (LevelTimer.Width + 60)));
        _head.AnchoredPosition = new Vector2((left + right) / 2 - 621, under ? -162 : 18);
        // Show words of praise to the left of the board, where nothing else is.
        encouragementContainerRT.AnchoredPosition = new(LeftOfBoard - LeftRoom(App) / 2 - 621, TopHeight - 700);
    }

    /// <summary>Width between the left edge of a wide window and the board.</summary>
    internal static float LeftRoom(App app) => LeftOfBoard + Wide.Beside(app);
}
