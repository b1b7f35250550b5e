using System.Numerics;

namespace Morvane.Game;

// A window that lies has room beside the board: title and counters go there, so that the stones get all of its height.
public sealed partial class MainGameUIController
{
    /// <summary>How much larger the queue bar is, as are the stones.</summary>
    private const float BarScale = 1.2f;

    // From the window's edge at which the bar stands: its middle, and the board's room behind it. At the other edge the room goes on.
    private const float BarMiddle = 140, BoardBehindBar = 276, BoardAtEdge = 24;

    /// <summary>The middle of all that stands to the right of the board, on the page.</summary>
    internal const float BesideBoard = 1561;

    /// <summary>The widest boards leave this free at both sides.</summary>
    private const float LeftOfBoard = -134;

    /// <summary>Top and bottom of the level's interface are sheets of their own, as high as this.</summary>
    private const float TopHeight = 312, BottomHeight = 546;

    private void SetWidePlaces()
    {
        var wide = Wide.Is(App);
        queueBarVisualController.Rect.LocalScale = new Vector2(wide ? BarScale : 1);
        _goldenTiles.Centred(wide ? BesideBoard : 189, wide ? 420 : 246);
        _thundersPlace.Centred(wide ? BesideBoard : 1053, wide ? 540 : 246);
        encouragementContainerRT.LocalScale = Vector2.One;

        // The title stands between the buttons in the corner and the bar.
        var (from, to) = (340 - Wide.Beside(App), LeftOfBoard);
        topDisplayer.Room = wide ? MathF.Min(to - from, 800) : null;
        _head.AnchoredPosition = wide ? new Vector2((from + to) / 2 - 621, 18) : Vector2.Zero;
        if (!wide)
            return;

        var onTop = Settings.queueBarOnTop;
        boardSpaceTopRefPos.AnchoredPosition = new(0, TopHeight - (onTop ? BoardBehindBar : BoardAtEdge));
        boardSpaceBottomRefPos.AnchoredPosition = new(0, (onTop ? BoardAtEdge : BoardBehindBar) - BottomHeight);
        topQueueBarRefPos.AnchoredPosition = new(0, TopHeight - BarMiddle);
        queueBarRefPos.AnchoredPosition = new(0, BarMiddle - BottomHeight);
        // Praise has the room left of the board for itself.
        var room = LeftOfBoard + Wide.Beside(App);
        encouragementContainerRT.AnchoredPosition = new(LeftOfBoard - room / 2 - 621, TopHeight - 700);
        encouragementContainerRT.LocalScale = new Vector2(MathF.Min(1.2f, room / 1130));
    }
}
