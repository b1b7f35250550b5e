using System.Numerics;

namespace Morvane.Engine;

/// <summary>Keys that scroll by a page, or to an end.</summary>
public enum PageKey { Up, Down, Home, End }

public interface IWheelTarget
{
    /// <summary>Returns false if the target can't scroll in this direction. The next target above it in the tree is tried then.</summary>
    bool Wheel(Vector2 steps);
}

/// <summary>Sends the mouse wheel and the page keys to the scroll view under the mouse, or to the only one that is visible.</summary>
public sealed class Scroller(Pointer pointer)
{
    /// <summary>All enabled scroll views, visible or not.</summary>
    internal List<ScrollView> Views { get; } = [];

    public void Wheel(Vector2 pixels, Vector2 steps)
    {
        pointer.Screen = pixels;
        if (!pointer.Enabled)
            return;
        // Most mice have only one wheel. If no vertical view under the mouse can be scrolled, use the wheel for a horizontal one.
        if (pointer.Under(pointer.World) is not { } hit || !(Turn(hit, steps) || (steps.X == 0 && Turn(hit, new Vector2(-steps.Y, 0)))))
            (FindOnlyView() as IWheelTarget)?.Wheel(steps);
    }

    /// <summary>Scrolls the view under the mouse, or the only one that is visible.</summary>
    public void Turn(PageKey key)
    {
        if (pointer.Enabled && (ViewAt(pointer.World) ?? FindOnlyView()) is { } view)
            view.Turn(key);
    }

    /// <summary>Finds a view that can be scrolled at this position. Prefers a vertical view to a horizontal one inside it.</summary>
    private ScrollView? ViewAt(Vector2 world)
    {
        ScrollView? strip = null;
        for (var at = pointer.Under(world); at is not null; at = at.Parent)
            if (at.Get<ScrollView>() is { Range: > 0 } view)
            {
                if (!view.Horizontal)
                    return view;
                strip ??= view;
            }
        return strip;
    }

    /// <summary>Returns the vertical view in sight if there is only one. It can be scrolled from anywhere on the screen.</summary>
    private ScrollView? FindOnlyView()
    {
        var inSight = Views.Where(view => !view.Horizontal && ViewAt(view.Rect.WorldBounds.Centre) == view).Take(2).ToArray();
        return inSight.Length == 1 ? inSight[0] : null;
    }

    private static bool Turn(SceneObject hit, Vector2 steps)
    {
        for (var at = hit; at is not null; at = at.Parent)
            for (var i = 0; i < at.BehaviourList.Count; i++)
                if (at.BehaviourList[i] is IWheelTarget target && at.BehaviourList[i].Running && target.Wheel(steps))
                    return true;
        return false;
    }
}
