using System.Numerics;

namespace Morvane.Engine;

/// <summary>Keys that turn the pages of what can be scrolled.</summary>
public enum PageKey { Up, Down, Home, End }

public interface IWheelTarget
{
    /// <summary>False if there is nothing to turn: the next one further out is asked.</summary>
    bool Wheel(Vector2 steps);
}

/// <summary>Finds what the wheel and the keys for pages move: the view under the mouse, or the only one there is.</summary>
public sealed class Scroller(Pointer pointer)
{
    /// <summary>All that are there, in view or not.</summary>
    internal List<ScrollView> Views { get; } = [];

    public void Wheel(Vector2 pixels, Vector2 steps)
    {
        pointer.Screen = pixels;
        if (!pointer.Enabled)
            return;
        // Most mice have one wheel: over a strip that goes sideways, it turns that.
        if (pointer.Under(pointer.World) is not { } hit || !(Turn(hit, steps) || (steps.X == 0 && Turn(hit, new Vector2(-steps.Y, 0)))))
            (FindOnlyView() as IWheelTarget)?.Wheel(steps);
    }

    /// <summary>Turns the pages of the view under the mouse, or of the only one.</summary>
    public void Turn(PageKey key)
    {
        if (pointer.Enabled && (ViewAt(pointer.World) ?? FindOnlyView()) is { } view)
            view.Turn(key);
    }

    /// <summary>Of those that have anywhere to go. A strip in a list leaves the pages to that.</summary>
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

    /// <summary>On a page with one list it is moved from everywhere.</summary>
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
