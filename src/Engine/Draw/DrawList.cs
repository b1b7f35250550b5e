using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// All active visuals, sorted back to front, for drawing and for finding the visual under the pointer. The scene tree is only walked again after
/// visuals were added or removed, because most frames only move existing ones.
/// </summary>
public sealed class DrawList(App app)
{
    /// <summary>What is sorted as a whole: a <see cref="SortingGroup"/>, or a single visual outside of such groups.</summary>
    private struct Unit : IComparable<Unit>
    {
        public int Layer, Order, X, Y, Sequence, First, Count;

        public readonly int CompareTo(Unit other)
        {
            var by = Layer.CompareTo(other.Layer);
            if (by == 0)
                by = Order.CompareTo(other.Order);
            if (by == 0)
                by = other.Y.CompareTo(Y);
            if (by == 0)
                by = X.CompareTo(other.X);
            return by != 0 ? by : Sequence.CompareTo(other.Sequence);
        }
    }

    private readonly record struct Item(Visual Visual, int Unit, int Clip, float Alpha, bool Touchable);
    private readonly record struct Clip(Mask Mask, int Outer);
    private readonly record struct State(int Unit, int Clip, float Alpha, bool Touchable);

    /// <summary>What was found in the scene tree: a visual, or a group or mask that creates a new <see cref="State"/> for its contents.</summary>
    private readonly record struct Shown(Visual? Visual, Behaviour? Other, int Outer, int State);

    private readonly List<Shown> _shown = [];
    private readonly List<State> _states = [];
    private bool _isStale = true;
    private readonly List<Unit> _units = [];
    private readonly List<Item> _items = [];
    private readonly List<Clip> _clips = [];
    private readonly Painter _painter = new();
    private readonly Trace _trace = new();
    private readonly SKNoDrawCanvas _nothing = new(1, 1);
    private Color _ground;
    private int[] _sorted = [];

    /// <summary>Number of visuals in the last frame.</summary>
    public int Count => _items.Count;

    /// <summary>Updates the list. Call this before <see cref="At"/> if anything has moved since the last frame.</summary>
    public void Collect()
    {
        app.Layouts.Settle();
        if (_isStale)
            Walk();
        _units.Clear();
        _items.Clear();
        _clips.Clear();
        var states = CollectionsMarshal.AsSpan(_states);
        foreach (var (visual, other, outer, at) in CollectionsMarshal.AsSpan(_shown))
        {
            var state = states[outer];
            if (visual is null)
                states[at] = state.Alpha > 0 ? Inside(other!, state) : state;
            else if (state.Alpha > 0)
            {
                var unit = state.Unit >= 0 ? state.Unit : AddUnit(visual.Object, app.LayerIndex(visual.Layer), visual.Order);
                _items.Add(new Item(visual, unit, state.Clip, state.Alpha, state.Touchable));
            }
        }
        Sort();
    }

    /// <summary>Returns the state for everything inside a group or mask.</summary>
    private State Inside(Behaviour behaviour, State state)
    {
        switch (behaviour)
        {
            case CanvasGroup group:
                return state with { Alpha = state.Alpha * group.Alpha, Touchable = state.Touchable && group.TakesTouch };
            case SortingGroup group:
                var layer = group.Layer is null && state.Unit >= 0 ? _units[state.Unit].Layer : app.LayerIndex(group.Layer);
                return state with { Unit = AddUnit(group.Object, layer, group.Order), Clip = -1 };
            default:
                _clips.Add(new Clip((Mask)behaviour, state.Clip));
                return state with { Clip = _clips.Count - 1 };
        }
    }

    /// <summary>Must be called when a visual, group or mask was added, removed or moved within the tree.</summary>
    internal void Forget() => _isStale = true;

    private void Walk()
    {
        _isStale = false;
        _shown.Clear();
        _states.Clear();
        _states.Add(new State(-1, -1, 1, true));
        for (var i = 0; i < app.Scenes.Loaded.Count; i++)
            Visit(app.Scenes.Loaded[i].Root, 0);
        Visit(app.Scenes.Lasting.Root, 0);
    }

    private void Visit(SceneObject thing, int state)
    {
        if (!thing.Active)
            return;
        var behaviours = thing.BehaviourList;
        // Process groups first: they apply to all visuals of the object, even to those that were added before them.
        foreach (var behaviour in behaviours)
            if (behaviour is { Shows: Behaviour.Part.Group, Running: true })
                state = Add(behaviour, state);
        var inner = state;
        foreach (var behaviour in behaviours)
            if (behaviour is { Shows: Behaviour.Part.Visual, Running: true })
                _shown.Add(new Shown((Visual)behaviour, null, state, 0));
            else if (behaviour is { Shows: Behaviour.Part.Mask, Running: true })
                inner = Add(behaviour, state);
        foreach (var child in thing.ChildList)
            Visit(child, inner);
    }

    private int Add(Behaviour groupOrMask, int outer)
    {
        _shown.Add(new Shown(null, groupOrMask, outer, _states.Count));
        _states.Add(default);
        return _states.Count - 1;
    }

    private int AddUnit(SceneObject thing, int layer, int order)
    {
        var at = thing is UICanvas ? Vector2.Zero : thing.Position;
        // Round to thousandths, otherwise rounding errors would decide the order of visuals that are placed in one row.
        _units.Add(new Unit
        {
            Layer = layer, Order = order, X = (int)MathF.Round(at.X * 1000), Y = (int)MathF.Round(at.Y * 1000), Sequence = _units.Count,
        });
        return _units.Count - 1;
    }

    /// <summary>Sorts the items by their unit. Within each unit, they keep the order of the scene tree.</summary>
    private void Sort()
    {
        var units = CollectionsMarshal.AsSpan(_units);
        foreach (var item in _items)
            units[item.Unit].Count++;
        units.Sort();
        if (_sorted.Length < _items.Count)
            _sorted = new int[Math.Max(_items.Count, _sorted.Length * 2)];
        var first = 0;
        Span<int> places = units.Length <= 4096 ? stackalloc int[units.Length] : new int[units.Length];
        for (var i = 0; i < units.Length; i++)
        {
            units[i].First = first;
            places[units[i].Sequence] = first;
            first += units[i].Count;
        }
        for (var i = 0; i < _items.Count; i++)
            _sorted[places[_items[i].Unit]++] = i;
    }

    /// <returns>Hash of everything drawn. Equal pictures have equal hashes.</returns>
    public ulong Draw(SKCanvas canvas)
    {
        Collect();
        return Draw(canvas, null, SKRectI.Empty);
    }

    /// <summary>Redraws only the areas that have changed since the last frame. The canvas must still contain that frame.</summary>
    /// <param name="all">True if the canvas has lost the last frame, so that everything must be redrawn.</param>
    /// <returns>The redrawn areas. Empty if nothing has changed.</returns>
    internal List<SKRectI> DrawChanges(SKCanvas canvas, bool all)
    {
        Collect();
        var screen = new SKRectI(0, 0, (int)app.Camera.Screen.X, (int)app.Camera.Screen.Y);
        all |= app.Camera.Background != _ground;
        _ground = app.Camera.Background;
        _trace.Begin(screen);
        Draw(_nothing, _trace, screen);
        _trace.Compare(all);
        foreach (var part in _trace.Changed)
        {
            canvas.Save();
            canvas.ClipRect(part);
            Draw(canvas, null, part);
            canvas.Restore();
        }
        return _trace.Changed;
    }

    /// <param name="trace">Records what is drawn, if not null.</param>
    /// <param name="part">Area to draw. Empty draws everything. Otherwise, a trace must already have recorded this frame.</param>
    private ulong Draw(SKCanvas canvas, Trace? trace, SKRectI part)
    {
        canvas.Clear(app.Camera.Background.Skia);
        _painter.Begin(canvas, app.Camera.Screen, app.Clock.Frame, trace);
        _painter.Note(app.Camera.Background);
        _painter.EndPart();
        var toScreen = app.Camera.ToScreen;
        var (clip, fading) = (-1, -1);
        var untouched = canvas.Save();
        var inner = untouched;
        var (clipped, order) = (0ul, 0);
        for (var i = 0; i < _items.Count; i++)
        {
            ref readonly var item = ref CollectionsMarshal.AsSpan(_items)[_sorted[i]];
            if (item.Visual.Tint.A <= 0 || trace is null && !part.IsEmpty && !_trace.Meets(order++, part))
                continue;
            if (item.Clip != clip)
            {
                clip = item.Clip;
                if (FadingClip(clip) is var next && next != fading)
                {
                    canvas.RestoreToCount(inner);
                    FadeOut(fading, toScreen);
                    canvas.RestoreToCount(untouched);
                    canvas.Save();
                    _painter.ForgetMatrix();
                    ApplyClip(next, toScreen);
                    inner = next < 0 ? untouched : SaveLayer(canvas, _clips[next].Mask.Alpha) + 1;
                    fading = next;
                }
                canvas.RestoreToCount(inner);
                canvas.Save();
                _painter.ForgetMatrix();
                _painter.EndPart();
                ApplyClip(clip, toScreen);
                clipped = _painter.EndPart();
            }
            _painter.Next(item.Visual.Object.ToWorld * toScreen, item.Alpha, item.Visual.Tint);
            Draw(item.Visual);
            trace?.Add(item.Visual, _painter.EndPart() ^ clipped);
        }
        canvas.RestoreToCount(inner);
        FadeOut(fading, toScreen);
        canvas.RestoreToCount(untouched);
        return _painter.Drawn;
    }

    /// <summary>Draws a visual. If it throws an exception, it is disabled, so that the game goes on and the error is reported only once.</summary>
    private void Draw(Visual visual)
    {
        try
        {
            visual.Draw(_painter);
        }
        catch (Exception error)
        {
            visual.Enabled = false;
            app.Report(error);
        }
    }

    /// <summary>Index of the outermost fading mask around a clip, or -1. Other fading masks inside that mask only clip, without fading.</summary>
    private int FadingClip(int clip)
    {
        var fading = -1;
        for (; clip >= 0; clip = _clips[clip].Outer)
            if (_clips[clip].Mask.IsPicture)
                fading = clip;
        return fading;
    }

    private static int SaveLayer(SKCanvas canvas, float alpha)
    {
        using var paint = new SKPaint { ColorF = new SKColorF(1, 1, 1, alpha) };
        return canvas.SaveLayer(paint);
    }

    private void FadeOut(int clip, in Matrix3x2 toScreen)
    {
        if (clip < 0 || _clips[clip].Mask.Fade == default)
            return;
        var mask = _clips[clip].Mask;
        _painter.ForgetMatrix();
        _painter.Next(mask.Object.ToWorld * toScreen, 1, Color.White);
        _painter.FadeOut(mask.Bounds.Drawn, mask.Fade);
    }

    private void ApplyClip(int index, in Matrix3x2 toScreen)
    {
        if (index < 0)
            return;
        ApplyClip(_clips[index].Outer, toScreen);
        var mask = _clips[index].Mask;
        _painter.Next(mask.Object.ToWorld * toScreen, 1, Color.White);
        var box = mask.Bounds.Drawn;
        var canvas = _painter.Open();
        _painter.Note(box);
        _painter.Note(mask.Corner);
        _painter.Note(mask.Fade);
        _painter.Note(mask.Alpha);
        if (mask.Corner <= 0)
            canvas.ClipRect(box, SKClipOperation.Intersect, true);
        else
        {
            mask.Shape.SetRect(box, mask.Corner, mask.Corner);
            canvas.ClipRoundRect(mask.Shape, SKClipOperation.Intersect, true);
        }
    }

    /// <summary>Returns the topmost visual that takes pointer input at a point in the world.</summary>
    public Visual? At(Vector2 world)
    {
        for (var i = _items.Count - 1; i >= 0; i--)
        {
            var item = _items[_sorted[i]];
            // A visual scaled to 0 can't be hit, as its matrix has no inverse.
            if (item.Touchable && item.Visual.TakesTouch && item.Visual.Running && item.Visual.Object.ToWorld.GetDeterminant() != 0
                && item.Visual.Contains(item.Visual.Object.ToLocal(world)) && Visible(item.Clip, world))
                return item.Visual;
        }
        return null;
    }

    /// <summary>Returns all visible visuals, back to front, each with the part of its box that isn't clipped (in world space).</summary>
    public IEnumerable<(Visual Visual, Box Box)> Seen()
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var item = _items[_sorted[i]];
            var box = item.Visual.Bounds.Transform(item.Visual.Object.ToWorld).Meet(app.Camera.View);
            for (var clip = item.Clip; clip >= 0; clip = _clips[clip].Outer)
                box = box.Meet(((UIRect)_clips[clip].Mask.Object).WorldBounds);
            if (!box.Empty)
                yield return (item.Visual, box);
        }
    }

    private bool Visible(int clip, Vector2 world)
    {
        for (; clip >= 0; clip = _clips[clip].Outer)
            if (!_clips[clip].Mask.Bounds.Contains(_clips[clip].Mask.Object.ToLocal(world)))
                return false;
        return true;
    }
}
