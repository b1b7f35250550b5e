namespace Morvane.Game.Tests;

public class MainGameLayoutTests
{
    // Each row begins with the conditions: queue bar on top, time limit, words of praise. The expected vertical positions follow: upper and lower end of
    // the board's space, queue bar, words of praise.
    [Theory]
    [InlineData(true, false, false, -175, -155, -84, -275)]
    [InlineData(true, true, false, -231.5, -155, -140.5, -183)]
    [InlineData(false, false, false, -10, 20, -60, -75)]
    [InlineData(false, true, false, -63.5, 20, -60, 1.5)]
    [InlineData(true, false, true, -175, -155, -84, -275)]
    [InlineData(false, true, true, -193.5, 20, -60, -128.5)]
    public void Board_queue_bar_and_praise_have_the_right_positions_in_each_layout(bool onTop, bool timer, bool words, float top, float bottom,
        float bar, float praise)
    {
        var last = new MainGameLayoutResult(default, default, new(0, 7), new(0, 8), default);
        var layout = MainGameLayoutResult.ResolveMainGameLayout(new(onTop, timer), words, last);
        Assert.Equal((top, bottom, praise), (layout.BoardTopRefPos.Y, layout.BoardBottomRefPos.Y, layout.EncouragementContainerPos.Y));
        Assert.Equal(onTop ? (bar, 8) : (7, bar), (layout.TopQueueBarRefPos.Y, layout.BottomQueueBarRefPos.Y));
    }
}
