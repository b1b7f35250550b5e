using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// All active visuals, sorted back to front. Draws them, and finds the visual under the pointer. Most frames only move existing visuals, so the
/// scene tree is only searched again after visuals were added or removed.
/// </summary>
public sealed class DrawList(App app)
{
    /// <summary>Entry in the sort order: a whole <see cref="SortingGroup"/>, or a single visual outside of such groups.</summary>
    private struct SortUnit : IComparable<SortUnit>
    {
        public int Layer, Order, X, Y, Sequence, First, Count;

        public readonly int CompareTo(SortUnit other)
        {
            var comparison = Layer.CompareTo(other.Layer);
            if (comparison == 0)
                comparison = Order.CompareTo(other.Order);
            if (comparison == 0)
                comparison = other.Y.CompareTo(Y);
            if (comparison == 0)
                comparison = X.CompareTo(other.X);
            return comparison != 0 ? comparison : Sequence.CompareTo(other.Sequence);
        }
    }

    private readonly record struct Item(Visual Visual, int UnitIndex, int ClipIndex, float Alpha, bool ReceivesInput);
    private readonly record struct Clip(Mask Mask, int OuterIndex);
    private readonly record struct State(int UnitIndex, int ClipIndex, float Alpha, bool ReceivesInput);

    /// <summary>Item found in the scene tree: either a visual, or a group or mask, whose contents get a state of their own.</summary>
    private readonly record struct Shown(Visual? Visual, Behaviour? GroupOrMask, int OuterState, int State);

    private readonly List<Shown> _shown = [];
    private readonly List<State> _states = [];
    private bool _isStale = true;
    private readonly List<SortUnit> _units = [];
    private readonly List<Item> _items = [];
    private readonly List<Clip> _clips = [];
    private readonly Painter _painter = new();
    private readonly ChangeTracker _tracker = new();
    private readonly SKNoDrawCanvas _nullCanvas = new(1, 1);
    private Color _lastBackground;
    private int[] _sortedIndices = [];

    /// <summary>Number of visuals in the last frame.</summary>
    public int Count => _items.Count;

    /// <summary>Updates the list. Call this before <see cref="HitTest"/> if anything has moved since the last frame.</summary>
    public void Update()
    {
        app.Layouts.ArrangeAll();
        if (_isStale)
            CollectVisuals();
        _units.Clear();
        _items.Clear();
        _clips.Clear();
        var states = CollectionsMarshal.AsSpan(_states);
        foreach (var (visual, other, outer, at) in CollectionsMarshal.AsSpan(_shown))
        {
            var state = states[outer];
            if (visual is null)
                states[at] = state.Alpha > 0 ? GetInnerState(other!, state) : state;
            else if (state.Alpha > 0)
            {
                var unit = state.UnitIndex >= 0 ? state.UnitIndex : AddSortUnit(visual.Object, app.GetLayerIndex(visual.SortingLayer), visual.SortingOrder);
                _items.Add(new Item(visual, unit, state.ClipIndex, state.Alpha, state.ReceivesInput));
            }
        }
        Sort();
    }

    /// <summary>Returns the state for everything inside a group or mask.</summary>
    private State GetInnerState(Behaviour behaviour, State state)
    {
        switch (behaviour)
        {
            case CanvasGroup group:
                return state with { Alpha = state.Alpha * group.Alpha, ReceivesInput = state.ReceivesInput && group.ReceivesInput };
            case SortingGroup group:
                var layer = group.SortingLayer is null && state.UnitIndex >= 0 ? _units[state.UnitIndex].Layer : app.GetLayerIndex(group.SortingLayer);
                return state with { UnitIndex = AddSortUnit(group.Object, layer, group.SortingOrder), ClipIndex = -1 };
            default:
                _clips.Add(new Clip((Mask)behaviour, state.ClipIndex));
                return state with { ClipIndex = _clips.Count - 1 };
        }
    }

    /// <summary>Must be called when a visual, group or mask was added, removed, enabled, disabled or moved within the tree.</summary>
    internal void Invalidate() => _isStale = true;

    private void CollectVisuals()
    {
        _isStale = false;
        _shown.Clear();
        _states.Clear();
        _states.Add(new State(-1, -1, 1, true));
        for (var i = 0; i < app.Scenes.Loaded.Count; i++)
            Visit(app.Scenes.Loaded[i].Root, 0);
        Visit(app.Scenes.PersistentScene.Root, 0);
    }

    private void Visit(SceneObject sceneObject, int state)
    {
        if (!sceneObject.Active)
            return;
        var behaviours = sceneObject.BehaviourList;
        // Process groups first, because a group applies to all visuals of the object, even to visuals that were added before the group.
        foreach (var behaviour in behaviours)
            if (behaviour is { Role: Behaviour.DrawRole.Group, IsActiveAndEnabled: true })
                state = AddGroupOrMask(behaviour, state);
        var inner = state;
        foreach (var behaviour in behaviours)
            if (behaviour is { Role: Behaviour.DrawRole.Visual, IsActiveAndEnabled: true })
                _shown.Add(new Shown((Visual)behaviour, null, state, 0));
            else if (behaviour is { Role: Behaviour.DrawRole.Mask, IsActiveAndEnabled: true })
                inner = AddGroupOrMask(behaviour, state);
        foreach (var child in sceneObject.ChildList)
            Visit(child, inner);
    }

    /// <returns>Index of the state for everything inside the group or mask.</returns>
    private int AddGroupOrMask(Behaviour groupOrMask, int outerState)
    {
        _shown.Add(new Shown(null, groupOrMask, outerState, _states.Count));
        _states.Add(default);
        return _states.Count - 1;
    }

    /// <returns>Index of the new entry in the sort order.</returns>
    private int AddSortUnit(SceneObject sceneObject, int layer, int order)
    {
        var at = sceneObject is UICanvas ? Vector2.Zero : sceneObject.Position;
        // Round to thousandths, otherwise rounding errors would decide the order of visuals that are placed in one row.
        _units.Add(new SortUnit
        {
            Layer = layer, Order = order, X = (int)MathF.Round(at.X * 1000), Y = (int)MathF.Round(at.Y * 1000), Sequence = _units.Count,
        });
        return _units.Count - 1;
    }

    /// <summary>Sorts the items by their entries in the sort order. Items of the same entry keep the order of the scene tree.</summary>
    private void Sort()
    {
        var units = CollectionsMarshal.AsSpan(_units);
        foreach (var item in _items)
            units[item.UnitIndex].Count++;
        units.Sort();
        if (_sortedIndices.Length < _items.Count)
            _sortedIndices = new int[Math.Max(_items.Count, _sortedIndices.Length * 2)];
        var first = 0;
        Span<int> places = units.Length <= 4096 ? stackalloc int[units.Length] : new int[units.Length];
        for (var i = 0; i < units.Length; i++)
        {
            units[i].First = first;
            places[units[i].Sequence] = first;
            first += units[i].Count;
        }
        for (var i = 0; i < _items.Count; i++)
            _sortedIndices[places[_items[i].UnitIndex]++] = i;
    }

    /// <returns>Hash of everything drawn. Two frames with the same hash look the same.</returns>
    public ulong Draw(SKCanvas canvas)
    {
        Update();
        return Draw(canvas, null, SKRectI.Empty);
    }

    /// <summary>Redraws only the areas that have changed since the last frame. The canvas must still contain that frame.</summary>
    /// <param name="redrawAll">True if the canvas has lost the last frame, so that everything must be redrawn.</param>
    /// <returns>The redrawn areas. Empty if nothing has changed.</returns>
    internal List<SKRectI> DrawChanges(SKCanvas canvas, bool redrawAll)
    {
        Update();
        var screen = new SKRectI(0, 0, (int)app.Camera.ScreenSize.X, (int)app.Camera.ScreenSize.Y);
        redrawAll |= app.Camera.BackgroundColor != _lastBackground;
        _lastBackground = app.Camera.BackgroundColor;
        _tracker.BeginFrame(screen);
        Draw(_nullCanvas, _tracker, screen);
        _tracker.FindChanges(redrawAll);
        foreach (var part in _tracker.ChangedAreas)
        {
            canvas.Save();
            canvas.ClipRect(part);
            Draw(canvas, null, part);
            canvas.Restore();
        }
        return _tracker.ChangedAreas;
    }

    /// <param name="tracker">Records which visual draws where. Null records nothing.</param>
    /// <param name="part">
    /// Visuals outside of this area are skipped. Empty draws all visuals. Before an area can be drawn, a call with a tracker must have recorded the frame.
    /// </param>
    private ulong Draw(SKCanvas canvas, ChangeTracker? tracker, SKRectI part)
    {
        canvas.Clear(app.Camera.BackgroundColor.SkiaColor);
        _painter.BeginFrame(canvas, app.Camera.ScreenSize, app.Clock.FrameCount, tracker);
        _painter.AddToHash(app.Camera.BackgroundColor);
        _painter.EndHashPart();
        var toScreen = app.Camera.WorldToScreenMatrix;
        var (clip, fadingClip) = (-1, -1);
        var initialSaveCount = canvas.Save();
        var inner = initialSaveCount;
        var (clipHash, order) = (0ul, 0);
        for (var i = 0; i < _items.Count; i++)
        {
            ref readonly var item = ref CollectionsMarshal.AsSpan(_items)[_sortedIndices[i]];
            if (item.Visual.Tint.A <= 0 || tracker is null && !part.IsEmpty && !_tracker.IsVisualInArea(order++, part))
                continue;
            if (item.ClipIndex != clip)
            {
                clip = item.ClipIndex;
                if (FindFadingClip(clip) is var next && next != fadingClip)
                {
                    canvas.RestoreToCount(inner);
                    FadeOut(fadingClip, toScreen);
                    canvas.RestoreToCount(initialSaveCount);
                    canvas.Save();
                    _painter.InvalidateMatrix();
                    ApplyClip(next, toScreen);
                    inner = next < 0 ? initialSaveCount : SaveLayer(canvas, _clips[next].Mask.Alpha) + 1;
                    fadingClip = next;
                }
                canvas.RestoreToCount(inner);
                canvas.Save();
                _painter.InvalidateMatrix();
                _painter.EndHashPart();
                ApplyClip(clip, toScreen);
                clipHash = _painter.EndHashPart();
            }
            _painter.BeginVisual(item.Visual.Object.WorldMatrix * toScreen, item.Alpha, item.Visual.Tint);
            Draw(item.Visual);
            tracker?.Add(item.Visual, _painter.EndHashPart() ^ clipHash);
        }
        canvas.RestoreToCount(inner);
        FadeOut(fadingClip, toScreen);
        canvas.RestoreToCount(initialSaveCount);
        return _painter.FrameHash;
    }

    /// <summary>Draws a visual. If it throws an exception, it is disabled, so that the game goes on and the error isn't reported in each frame.</summary>
    private void Draw(Visual visual)
    {
        try
        {
            visual.Draw(_painter);
        }
        catch (Exception error)
        {
            visual.Enabled = false;
            app.ReportError(error);
        }
    }

    /// <summary>
    /// Finds the outermost mask that fades a clip, which can be the clip's own mask. Returns -1 if there is none. Masks inside a fading mask only clip,
    /// and don't fade.
    /// </summary>
    private int FindFadingClip(int clip)
    {
        var fadingClip = -1;
        for (; clip >= 0; clip = _clips[clip].OuterIndex)
            if (_clips[clip].Mask.NeedsLayer)
                fadingClip = clip;
        return fadingClip;
    }

    private static int SaveLayer(SKCanvas canvas, float alpha)
    {
        using var paint = new SKPaint { ColorF = new SKColorF(1, 1, 1, alpha) };
        return canvas.SaveLayer(paint);
    }

    private void FadeOut(int clip, in Matrix3x2 toScreen)
    {
        if (clip < 0 || _clips[clip].Mask.FadeWidths == default)
            return;
        var mask = _clips[clip].Mask;
        _painter.InvalidateMatrix();
        _painter.BeginVisual(mask.Object.WorldMatrix * toScreen, 1, Color.White);
        _painter.FadeOut(mask.Bounds.SkiaRect, mask.FadeWidths);
    }

    private void ApplyClip(int index, in Matrix3x2 toScreen)
    {
        if (index < 0)
            return;
        ApplyClip(_clips[index].OuterIndex, toScreen);
        var mask = _clips[index].Mask;
        _painter.BeginVisual(mask.Object.WorldMatrix * toScreen, 1, Color.White);
        var box = mask.Bounds.SkiaRect;
        var canvas = _painter.OpenCanvas();
        _painter.AddToHash(box);
        _painter.AddToHash(mask.CornerRadius);
        _painter.AddToHash(mask.FadeWidths);
        _painter.AddToHash(mask.Alpha);
        if (mask.CornerRadius <= 0)
            canvas.ClipRect(box, SKClipOperation.Intersect, true);
        else
        {
            mask.RoundedRect.SetRect(box, mask.CornerRadius, mask.CornerRadius);
            canvas.ClipRoundRect(mask.RoundedRect, SKClipOperation.Intersect, true);
        }
    }

    /// <summary>Returns the topmost visual that takes pointer input at a point in the world, or null.</summary>
    public Visual? HitTest(Vector2 world)
    {
        for (var i = _items.Count - 1; i >= 0; i--)
        {
            var item = _items[_sortedIndices[i]];
            // A visual scaled to 0 can't be hit, as its matrix has no inverse.
            if (item.ReceivesInput && item.Visual.ReceivesInput && item.Visual.IsActiveAndEnabled && item.Visual.Object.WorldMatrix.GetDeterminant() != 0
                && item.Visual.Contains(item.Visual.Object.WorldToLocal(world)) && IsInsideClip(item.ClipIndex, world))
                return item.Visual;
        }
        return null;
    }

    /// <summary>Returns all visible visuals, back to front, each with the visible part of its bounding box in world space.</summary>
    public IEnumerable<(Visual Visual, Box Box)> GetVisibleVisuals()
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var item = _items[_sortedIndices[i]];
            var box = item.Visual.Bounds.Transform(item.Visual.Object.WorldMatrix).Intersect(app.Camera.ViewBounds);
            for (var clip = item.ClipIndex; clip >= 0; clip = _clips[clip].OuterIndex)
                box = box.Intersect(((UIRect)_clips[clip].Mask.Object).WorldBounds);
            if (!box.IsEmpty)
                yield return (item.Visual, box);
        }
    }

    private bool IsInsideClip(int clip, Vector2 world)
    {
        for (; clip >= 0; clip = _clips[clip].OuterIndex)
            if (!_clips[clip].Mask.Bounds.Contains(_clips[clip].Mask.Object.WorldToLocal(world)))
                return false;
        return true;
    }
}
