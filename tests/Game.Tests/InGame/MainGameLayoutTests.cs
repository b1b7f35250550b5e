namespace Morvane.Game.Tests.InGame;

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
    public void Board_queue_bar_and_praise_have_the_right_positions_in_each_layout(bool isOnTop, bool hasTimer, bool hasPraise, float topY, float bottomY,
        float barY, float praiseY)
    {
        var previousLayout = new MainGameLayoutResult(default, default, new(0, 7), new(0, 8), default);
        var layout = MainGameLayoutResult.ResolveMainGameLayout(new(isOnTop, hasTimer), hasPraise, previousLayout);
        Assert.Equal((topY, bottomY, praiseY), (layout.BoardTopRefPos.Y, layout.BoardBottomRefPos.Y, layout.EncouragementContainerPos.Y));
        Assert.Equal(isOnTop ? (barY, 8) : (7, barY), (layout.TopQueueBarRefPos.Y, layout.BottomQueueBarRefPos.Y));
    }
}
