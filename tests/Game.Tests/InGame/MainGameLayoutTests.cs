namespace Morvane.Game.Tests;

public class MainGameLayoutTests
{
    // Bar on top, tablet, time limit, words of praise; then the heights of the board's room, the bar and the words.
    [Theory]
    [InlineData(true, false, false, false, -175, -155, -84, -275)]
    [InlineData(true, false, true, false, -231.5, -155, -140.5, -183)]
    [InlineData(true, true, false, false, -235, -155, -110, -186.5)]
    [InlineData(true, true, true, false, -291.5, -155, -166.5, -243)]
    [InlineData(false, false, false, false, -10, 20, -60, -75)]
    [InlineData(false, false, true, false, -63.5, 20, -60, 1.5)]
    [InlineData(false, true, false, false, -10, 56, -45, 55)]
    [InlineData(false, true, true, false, -63.5, 56, -45, 1.5)]
    [InlineData(true, false, false, true, -175, -155, -84, -275)]
    [InlineData(true, true, true, true, -421.5, -155, -166.5, -373)]
    [InlineData(false, false, true, true, -193.5, 20, -60, -128.5)]
    public void Board_bar_and_words_have_their_places(bool onTop, bool tablet, bool timer, bool words, float top, float bottom, float bar, float praise)
    {
        var last = new MainGameLayoutResult(default, default, new(0, 7), new(0, 8), default);
        var layout = MainGameLayoutResult.ResolveMainGameLayout(new(onTop, tablet, timer), words, last);
        Assert.Equal((top, bottom, praise), (layout.BoardTopRefPos.Y, layout.BoardBottomRefPos.Y, layout.EncouragementContainerPos.Y));
        Assert.Equal(onTop ? (bar, 8) : (7, bar), (layout.TopQueueBarRefPos.Y, layout.BottomQueueBarRefPos.Y));
    }
}
