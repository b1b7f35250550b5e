using System.Numerics;

namespace Morvane.Engine;

/// <summary>Keys that scroll by a page, or to an end.</summary>
public enum PageKey { Up, Down, Home, End }

public interface IWheelTarget
{
    /// <param name="steps">Steps of the mouse wheel. Positive values scroll up and to the right.</param>
    /// <returns>False if the target can't scroll in this direction. The wheel targets of its ancestors are then tried.</returns>
    bool TryScroll(Vector2 steps);
}

/// <summary>
/// Lets the mouse wheel and the page keys scroll the view under the mouse. If there is none, they scroll the only vertical view on the screen.
/// </summary>
public sealed class Scroller(Pointer pointer)
{
    /// <summary>All enabled scroll views, visible or not.</summary>
    internal List<ScrollView> ScrollViews { get; } = [];

    public void ScrollByWheel(Vector2 screenPosition, Vector2 steps)
    {
        pointer.ScreenPosition = screenPosition;
        if (!pointer.Enabled)
            return;
        // Most mice have only one wheel. If no vertical view under the mouse can be scrolled, use the wheel for a horizontal one.
        if (pointer.GetObjectAt(pointer.WorldPosition) is not { } hit
            || !(Scroll(hit, steps) || (steps.X == 0 && Scroll(hit, new Vector2(-steps.Y, 0)))))
            (FindOnlyVisibleView() as IWheelTarget)?.TryScroll(steps);
    }

    /// <summary>Scrolls the view under the mouse or, if there is none, the only visible vertical view.</summary>
    public void Scroll(PageKey key)
    {
        if (pointer.Enabled && (FindViewAt(pointer.WorldPosition) ?? FindOnlyVisibleView()) is { } view)
            view.ScrollByKey(key);
    }

    /// <summary>Finds a view that can be scrolled at this position. Prefers a vertical view to a horizontal one inside it.</summary>
    private ScrollView? FindViewAt(Vector2 world)
    {
        ScrollView? strip = null;
        for (var at = pointer.GetObjectAt(world); at is not null; at = at.Parent)
            if (at.GetBehaviour<ScrollView>() is { MaxOffset: > 0 } view)
            {
                if (!view.IsHorizontal)
                    return view;
                strip ??= view;
            }
        return strip;
    }

    /// <summary>Returns the visible vertical view if there is exactly one. It can be scrolled wherever the mouse is.</summary>
    private ScrollView? FindOnlyVisibleView()
    {
        var inSight = ScrollViews.Where(view => !view.IsHorizontal && FindViewAt(view.Rect.WorldBounds.Centre) == view).Take(2).ToArray();
        return inSight.Length == 1 ? inSight[0] : null;
    }

    private static bool Scroll(SceneObject hit, Vector2 steps)
    {
        for (var at = hit; at is not null; at = at.Parent)
            for (var i = 0; i < at.BehaviourList.Count; i++)
                if (at.BehaviourList[i] is IWheelTarget target && at.BehaviourList[i].IsActiveAndEnabled && target.TryScroll(steps))
                    return true;
        return false;
    }
}
