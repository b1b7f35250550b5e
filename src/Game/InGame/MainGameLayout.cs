using System.Numerics;

namespace Morvane.Game;

/// <summary>Conditions that determine the layout around the board in phone-shaped windows.</summary>
/// <param name="IsTimerChallenge">Whether the level has a time limit. The remaining time then needs space above the board.</param>
public readonly record struct MainGameLayoutContext(bool QueueBarOnTop, bool IsTimerChallenge);

/// <summary>
/// Positions of the queue bar, the words of praise and the space for the board. The two "Bottom" positions are offsets
/// from the upper edge of the area with the boosters. All others are offsets from the lower edge of the area with the title.
/// </summary>
public readonly record struct MainGameLayoutResult(Vector2 BoardTopRefPos, Vector2 BoardBottomRefPos, Vector2 TopQueueBarRefPos,
    Vector2 BottomQueueBarRefPos, Vector2 EncouragementContainerPos)
{
    /// <param name="hasPraise">Whether words of praise can appear during the level. They only need additional space if there is a time limit.</param>
    /// <param name="previous">
    /// Previous layout. The result has one position for a queue bar above the board, and one for a bar
    /// below it. The position that isn't used is copied from the previous layout.
    /// </param>
    public static MainGameLayoutResult ResolveMainGameLayout(MainGameLayoutContext context, bool hasPraise, MainGameLayoutResult previous)
    {
        var hasTimer = context.IsTimerChallenge;
        var layout = context.QueueBarOnTop ? ResolveQueueOnTopLayout(hasTimer, previous) : ResolveQueueOnBottomLayout(hasTimer, previous);
        if (hasPraise && hasTimer)
            layout = layout with { BoardTopRefPos = layout.BoardTopRefPos - new Vector2(0, 130) };
        float praiseHeightAboveBoard = (context.QueueBarOnTop, hasTimer) switch
        {
            (true, true) => 48.5f,
            (true, false) => -100,
            (false, true) => 65,
            (false, false) => -65,
        };
        return layout with { EncouragementContainerPos = layout.BoardTopRefPos + new Vector2(0, praiseHeightAboveBoard) };
    }

    private static MainGameLayoutResult ResolveQueueOnTopLayout(bool hasTimer, MainGameLayoutResult previous)
    {
        var timerHeight = hasTimer ? 56.5f : 0;
        return previous with
        {
            BoardTopRefPos = new Vector2(0, -175 - timerHeight),
            BoardBottomRefPos = new Vector2(0, -155),
            TopQueueBarRefPos = new Vector2(0, -84 - timerHeight),
        };
    }

    private static MainGameLayoutResult ResolveQueueOnBottomLayout(bool hasTimer, MainGameLayoutResult previous)
    {
        var timerHeight = hasTimer ? 53.5f : 0;
        return previous with
        {
            BoardTopRefPos = new Vector2(0, -10 - timerHeight),
            BoardBottomRefPos = new Vector2(0, 20),
            BottomQueueBarRefPos = new Vector2(0, -60),
        };
    }
}
