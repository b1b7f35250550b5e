using System.Numerics;

namespace Morvane.Engine;

/// <summary>Keys that scroll by a page, or to an end.</summary>
public enum PageKey { Up, Down, Home, End }

public interface IWheelTarget
{
    /// <param name="wheelSteps">Steps of the mouse wheel. Positive values scroll up and to the right.</param>
    /// <returns>False if the target can't scroll in this direction. The wheel targets of its ancestors are then tried.</returns>
    bool TryScroll(Vector2 wheelSteps);
}

/// <summary>
/// Lets the mouse wheel and the page keys scroll the view under the mouse. If there is none, they scroll the only vertical view on the screen.
/// </summary>
public sealed class Scroller(Pointer pointer)
{
    /// <summary>All enabled scroll views, visible or not.</summary>
    internal List<ScrollView> ScrollViews { get; } = [];

    public void ScrollByWheel(Vector2 screenPosition, Vector2 wheelSteps)
    {
        pointer.ScreenPosition = screenPosition;
        if (!pointer.Enabled)
            return;
        // Most mice have only one wheel. If no vertical view under the mouse can be scrolled, use the wheel for a horizontal one.
        if (pointer.GetObjectAt(pointer.WorldPosition) is not { } hitObject
            || !(TryScroll(hitObject, wheelSteps) || (wheelSteps.X == 0 && TryScroll(hitObject, new Vector2(-wheelSteps.Y, 0)))))
            (FindSingleVisibleView() as IWheelTarget)?.TryScroll(wheelSteps);
    }

    /// <summary>Scrolls the view under the mouse or, if there is none, the only visible vertical view.</summary>
    public void Scroll(PageKey key)
    {
        if (pointer.Enabled && (FindViewAt(pointer.WorldPosition) ?? FindSingleVisibleView()) is { } view)
            view.ScrollByKey(key);
    }

    /// <summary>Finds a view that can be scrolled at this position. Prefers a vertical view to a horizontal one inside it.</summary>
    private ScrollView? FindViewAt(Vector2 worldPosition)
    {
        ScrollView? horizontalView = null;
        for (var current = pointer.GetObjectAt(worldPosition); current is not null; current = current.Parent)
            if (current.GetBehaviour<ScrollView>() is { IsActiveAndEnabled: true, MaxOffset: > 0 } view)
            {
                if (!view.IsHorizontal)
                    return view;
                horizontalView ??= view;
            }
        return horizontalView;
    }

    /// <summary>
    /// Returns the visible vertical view if there is exactly one, otherwise null. This view can be scrolled even if the mouse is elsewhere.
    /// </summary>
    private ScrollView? FindSingleVisibleView()
    {
        var visibleViews = ScrollViews.Where(view => !view.IsHorizontal && FindViewAt(view.Rect.WorldBounds.Centre) == view).Take(2).ToArray();
        return visibleViews.Length == 1 ? visibleViews[0] : null;
    }

    private static bool TryScroll(SceneObject hitObject, Vector2 wheelSteps)
    {
        for (var current = hitObject; current is not null; current = current.Parent)
            for (var i = 0; i < current.BehaviourList.Count; i++)
                if (current.BehaviourList[i] is IWheelTarget target && current.BehaviourList[i].IsActiveAndEnabled && target.TryScroll(wheelSteps))
                    return true;
        return false;
    }
}
