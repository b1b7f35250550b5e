using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

// In windows broader than a phone the height is what the stones lack: all that can stands beside them, and the rest closer together.
public sealed partial class MainGameUIController
{
    /// <summary>How much larger the queue bar is in a window that lies, as are the stones.</summary>
    private const float BarScale = 1.2f;

    /// <summary>From the window's edge to the bar, from there to the board's room, and from that to the other edge.</summary>
    private const float BarAtEdge = 20, BoardAtBar = 16, BoardAtEdge = 24;

    /// <summary>"One slot left" hangs on a bar at the lower edge, where there is no room at its end.</summary>
    private const float RoomForWarning = 76;

    /// <summary>The widest boards leave this free at both sides.</summary>
    private const float LeftOfBoard = -134, LeftOfWidestStones = -195;

    /// <summary>With less room than this beside the buttons in the corner, the title stands under them.</summary>
    private const float RoomForTitle = 480;

    /// <summary>How high the title is, and how much of it stars and the time take.</summary>
    private const float TitleHeight = 222, StarsHeight = 68, TimeHeight = 68;

    /// <summary>The middle of the time: as far from the second line of a long name as from the bar.</summary>
    private const float TimeBelowStars = 311, TimeAboveBar = 38;

    /// <summary>What the boosters take of the height where they stand below the board.</summary>
    private const float BoostersHeight = 318;

    /// <summary>Top and bottom of the level's interface are sheets of their own, as high as this.</summary>
    private const float TopHeight = 312, BottomHeight = 546;

    /// <summary>From one counter of the column to the next, and from a bar above them to the first.</summary>
    private const float CounterStep = 120, CounterBelowBar = 55;

    private void PutCountersBeside()
    {
        if (!BesideBoard.HasRoom(App))
        {
            // Below what stands in the corners.
            var outward = MathF.Max(0, Wide.Beside(App));
            _goldenTiles.Centred(189 - outward, 246);
            _thundersPlace.Centred(1053 + outward, 246);
            return;
        }
        // In a narrow window the bar reaches into the column.
        var first = Wide.Is(App) || !Settings.queueBarOnTop ? 420 : HeightOfTitle(true) + QueueBarVisualController.Height + CounterBelowBar;
        _goldenTiles.Centred(BesideBoard.Column(App), first);
        _thundersPlace.Centred(BesideBoard.Column(App), first + CounterStep);
    }

    private static bool HasCounters => Tournaments.IsTournamentActiveAndCurrentLevelParticipates || Inventory.GetBoosterAmount(E_BoosterName.thunder) > 0;

    /// <summary>What stands above the bar in a window that does not lie.</summary>
    private static float HeightOfTitle(bool boostersBeside) =>
        TitleHeight + HeightOfStars(boostersBeside) + (Progress.IsCurrentLevelTimerChallenge ? TimeHeight : 0);

    /// <summary>The counters stand beside the stars, where they have no column.</summary>
    private static float HeightOfStars(bool boostersBeside) => CountsStars || (HasCounters && !boostersBeside) ? StarsHeight : 0;

    /// <summary>What a window that does not lie leaves for the board.</summary>
    internal static float HeightForBoard(App app, bool boostersBeside) => app.Camera.CanvasSize.Y - HeightOfTitle(boostersBeside)
        - QueueBarVisualController.Height - BoardAtBar - BoardAtEdge - (boostersBeside ? 0 : BoostersHeight) - HeightOfAd(app);

    /// <summary>A window that lies has room for an ad beside the board.</summary>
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

    /// <summary>Whose picture stands behind the board: below the boosters, or below what stands left of the board.</summary>
    private void PutCreditIntoCorner()
    {
        var outside = BesideBoard.HasRoom(App) ? (App.Camera.CanvasSize.X - BesideBoard.RoomBetween(App)) / 2 : App.Camera.CanvasSize.X;
        var aboveAd = Wide.Is(App) && BannersController.HasRoom ? AdBanner.Offset(App) : 0;
        _credit.At(621 - App.Camera.CanvasSize.X / 2 + BoardAtEdge, BottomHeight - 130 - aboveAd, outside - 2 * BoardAtEdge, 110).AutoFit(20, 28);
    }

    /// <summary>Between the buttons in the corner and the bar, or below these buttons.</summary>
    private void PutTitleBeside()
    {
        var (left, right) = (340 - Wide.Beside(App), LeftOfBoard);
        var under = right - left < RoomForTitle;
        if (under)
            (left, right) = (2 * BoardAtEdge - Wide.Beside(App), LeftOfWidestStones);
        topDisplayer.Room = MathF.Min(right - left, 800);
        // The clock at its end needs some room, too.
        levelTimer.Rect.LocalScale = new Vector2(MathF.Min(1, (right - left) / (LevelTimer.Width + 60)));
        _head.AnchoredPosition = new Vector2((left + right) / 2 - 621, under ? -162 : 18);
        // Praise has the room left of the board for itself.
        encouragementContainerRT.AnchoredPosition = new(LeftOfBoard - LeftRoom(App) / 2 - 621, TopHeight - 700);
    }

    /// <summary>From the edge of a window that lies to the board.</summary>
    internal static float LeftRoom(App app) => LeftOfBoard + Wide.Beside(app);
}
