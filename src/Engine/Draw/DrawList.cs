using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// All active visuals, sorted back to front. Draws them, and finds the visual under the pointer. Most frames only move existing visuals, so the
/// scene tree is only searched again after visuals were added or removed.
/// </summary>
public sealed class DrawList
{
    /// <summary>Entry in the sort order: a whole <see cref="SortingGroup"/>, or a single visual outside of such groups.</summary>
    private struct SortEntry : IComparable<SortEntry>
    {
        public int LayerIndex, Order, X, Y, OriginalIndex, ItemCount;

        public readonly int CompareTo(SortEntry other)
        {
            var comparison = LayerIndex.CompareTo(other.LayerIndex);
            if (comparison == 0)
                comparison = Order.CompareTo(other.Order);
            if (comparison == 0)
                comparison = other.Y.CompareTo(Y);
            if (comparison == 0)
                comparison = X.CompareTo(other.X);
            return comparison != 0 ? comparison : OriginalIndex.CompareTo(other.OriginalIndex);
        }
    }

    private readonly record struct Item(Visual Visual, int SortIndex, int MaskIndex, float Alpha, bool ReceivesInput);

    /// <summary>What a visual inherits from the groups and masks that contain it.</summary>
    /// <param name="SortIndex">Index of the sorting group's entry before the entries are sorted; -1 outside of sorting groups.</param>
    /// <param name="MaskIndex">Index of the innermost mask in the <see cref="MaskList"/>.</param>
    private readonly record struct InheritedState(int SortIndex, int MaskIndex, float Alpha, bool ReceivesInput);

    /// <summary>A visual, group or mask in the scene tree. Either <paramref name="Visual"/> or <paramref name="GroupOrMask"/> is null.</summary>
    /// <param name="StateIndex">Index of the state that the item inherits.</param>
    /// <param name="ContentStateIndex">Index of the state that the contents of a group or mask inherit.</param>
    private readonly record struct TreeItem(Visual? Visual, Behaviour? GroupOrMask, int StateIndex, int ContentStateIndex);

    private readonly App _app;
    private readonly List<TreeItem> _treeItems = [];
    private readonly List<InheritedState> _inheritedStates = [];
    private bool _areTreeItemsStale = true;
    private readonly List<SortEntry> _sortEntries = [];
    private readonly List<Item> _items = [];
    private readonly Painter _painter = new();
    private readonly MaskList _masks;
    private readonly ChangeTracker _tracker = new();

    /// <summary>Canvas without pixels. Drawing a frame here first shows which areas have changed.</summary>
    private readonly SKNoDrawCanvas _nullCanvas = new(1, 1);
    private Color _lastBackgroundColor;
    private int[] _sortedItemIndices = [];

    internal DrawList(App app)
    {
        _app = app;
        _masks = new MaskList(_painter);
    }

    /// <summary>Number of visuals in the last frame.</summary>
    public int Count => _items.Count;

    /// <summary>Updates the list. Call this before <see cref="HitTest"/> if anything has moved since the last frame.</summary>
    public void Update()
    {
        _app.LayoutQueue.ArrangeAll();
        if (_areTreeItemsStale)
            CollectVisuals();
        _sortEntries.Clear();
        _items.Clear();
        _masks.Clear();
        var states = CollectionsMarshal.AsSpan(_inheritedStates);
        foreach (var (visual, groupOrMask, stateIndex, contentStateIndex) in CollectionsMarshal.AsSpan(_treeItems))
        {
            var state = states[stateIndex];
            if (visual is null)
                states[contentStateIndex] = state.Alpha > 0 ? CreateContentState(groupOrMask!, state) : state;
            else if (state.Alpha > 0)
            {
                var index = state.SortIndex >= 0 ? state.SortIndex : AddSortEntry(visual.Object, _app.GetLayerIndex(visual.SortingLayer), visual.SortingOrder);
                _items.Add(new Item(visual, index, state.MaskIndex, state.Alpha, state.ReceivesInput));
            }
        }
        Sort();
    }

    /// <summary>Returns the state that the contents of a group or mask inherit.</summary>
    private InheritedState CreateContentState(Behaviour groupOrMask, InheritedState state)
    {
        switch (groupOrMask)
        {
            case CanvasGroup group:
                return state with { Alpha = state.Alpha * group.Alpha, ReceivesInput = state.ReceivesInput && group.ReceivesInput };
            case SortingGroup group:
                var layer = group.SortingLayer is null && state.SortIndex >= 0
                    ? _sortEntries[state.SortIndex].LayerIndex : _app.GetLayerIndex(group.SortingLayer);
                return state with { SortIndex = AddSortEntry(group.Object, layer, group.SortingOrder), MaskIndex = MaskList.None };
            default:
                return state with { MaskIndex = _masks.Add((Mask)groupOrMask, state.MaskIndex) };
        }
    }

    /// <summary>Must be called when a visual, group or mask was added, removed, enabled, disabled or moved within the tree.</summary>
    internal void Invalidate() => _areTreeItemsStale = true;

    private void CollectVisuals()
    {
        _areTreeItemsStale = false;
        _treeItems.Clear();
        _inheritedStates.Clear();
        _inheritedStates.Add(new InheritedState(SortIndex: -1, MaskList.None, Alpha: 1, ReceivesInput: true));
        for (var i = 0; i < _app.Scenes.Loaded.Count; i++)
            CollectVisualsIn(_app.Scenes.Loaded[i].Root, 0);
        CollectVisualsIn(_app.Scenes.PersistentScene.Root, 0);
    }

    private void CollectVisualsIn(SceneObject sceneObject, int stateIndex)
    {
        if (!sceneObject.Active)
            return;
        var behaviours = sceneObject.BehaviourList;
        // Process groups first, because a group applies to all visuals of the object, even to visuals that were added before the group.
        foreach (var behaviour in behaviours)
            if (behaviour is { Role: Behaviour.DrawRole.Group, IsActiveAndEnabled: true })
                stateIndex = AddGroupOrMask(behaviour, stateIndex);
        var contentStateIndex = stateIndex;
        foreach (var behaviour in behaviours)
            if (behaviour is { Role: Behaviour.DrawRole.Visual, IsActiveAndEnabled: true })
                _treeItems.Add(new TreeItem((Visual)behaviour, null, stateIndex, 0));
            else if (behaviour is { Role: Behaviour.DrawRole.Mask, IsActiveAndEnabled: true })
                contentStateIndex = AddGroupOrMask(behaviour, stateIndex);
        foreach (var child in sceneObject.ChildList)
            CollectVisualsIn(child, contentStateIndex);
    }

    /// <returns>Index of the state that the contents of the group or mask inherit.</returns>
    private int AddGroupOrMask(Behaviour groupOrMask, int stateIndex)
    {
        _treeItems.Add(new TreeItem(null, groupOrMask, stateIndex, _inheritedStates.Count));
        _inheritedStates.Add(default);
        return _inheritedStates.Count - 1;
    }

    /// <returns>Index of the new entry before the entries are sorted.</returns>
    private int AddSortEntry(SceneObject sceneObject, int layerIndex, int order)
    {
        var at = sceneObject is UICanvas ? Vector2.Zero : sceneObject.Position;
        // Round to thousandths, otherwise rounding errors would decide the order of visuals that are placed in one row.
        _sortEntries.Add(new SortEntry
        {
            LayerIndex = layerIndex, Order = order, X = (int)MathF.Round(at.X * 1000), Y = (int)MathF.Round(at.Y * 1000),
            OriginalIndex = _sortEntries.Count,
        });
        return _sortEntries.Count - 1;
    }

    /// <summary>Sorts the items back to front. Items of one <see cref="SortEntry"/> keep their order in the scene tree.</summary>
    private void Sort()
    {
        var entries = CollectionsMarshal.AsSpan(_sortEntries);
        foreach (var item in _items)
            entries[item.SortIndex].ItemCount++;
        entries.Sort();
        if (_sortedItemIndices.Length < _items.Count)
            _sortedItemIndices = new int[Math.Max(_items.Count, _sortedItemIndices.Length * 2)];
        // For each entry, the index in the sorted list at which its next item goes.
        Span<int> nextPlaces = entries.Length <= 4096 ? stackalloc int[entries.Length] : new int[entries.Length];
        var place = 0;
        foreach (var entry in entries)
        {
            nextPlaces[entry.OriginalIndex] = place;
            place += entry.ItemCount;
        }
        for (var i = 0; i < _items.Count; i++)
            _sortedItemIndices[nextPlaces[_items[i].SortIndex]++] = i;
    }

    /// <returns>Hash of everything drawn. Two frames with the same hash look the same.</returns>
    public ulong DrawAndHash(SKCanvas canvas)
    {
        Update();
        return DrawAndHashArea(canvas, tracker: null, area: null);
    }

    /// <summary>Redraws only the areas that have changed since the last frame. The canvas must still contain that frame.</summary>
    /// <param name="redrawAll">True if the canvas has lost the last frame, so that everything must be redrawn.</param>
    /// <returns>The redrawn areas. Empty if nothing has changed.</returns>
    internal List<SKRectI> DrawChanges(SKCanvas canvas, bool redrawAll)
    {
        Update();
        var screen = new SKRectI(0, 0, (int)_app.Camera.ScreenSize.X, (int)_app.Camera.ScreenSize.Y);
        redrawAll |= _app.Camera.BackgroundColor != _lastBackgroundColor;
        _lastBackgroundColor = _app.Camera.BackgroundColor;
        _tracker.BeginFrame(screen);
        DrawAndHashArea(_nullCanvas, _tracker, area: null);
        _tracker.UpdateChangedAreas(redrawAll);
        foreach (var area in _tracker.ChangedAreas)
        {
            canvas.Save();
            canvas.ClipRect(area);
            DrawAndHashArea(canvas, tracker: null, area);
            canvas.Restore();
        }
        return _tracker.ChangedAreas;
    }

    /// <param name="tracker">Records which visual draws where, if not null.</param>
    /// <param name="area">
    /// If not null, visuals outside of this area are skipped. This requires an earlier call with a tracker in the same frame, which has recorded where
    /// each visual draws.
    /// </param>
    /// <returns>Hash of everything drawn.</returns>
    private ulong DrawAndHashArea(SKCanvas canvas, ChangeTracker? tracker, SKRectI? area)
    {
        canvas.Clear(_app.Camera.BackgroundColor.SkiaColor);
        _painter.BeginFrame(canvas, _app.Camera.ScreenSize, _app.Clock.FrameCount, tracker);
        _painter.AddToHash(_app.Camera.BackgroundColor);
        _painter.GetAndResetPartialFrameHash();
        var toScreen = _app.Camera.WorldToScreenMatrix;
        _masks.BeginDrawing(canvas, toScreen);
        var drawOrder = 0;
        for (var i = 0; i < _items.Count; i++)
        {
            ref readonly var item = ref CollectionsMarshal.AsSpan(_items)[_sortedItemIndices[i]];
            if (item.Visual.Tint.A <= 0)
                continue;
            if (area is { } redrawnArea && !_tracker.IsVisualInArea(drawOrder++, redrawnArea))
                continue;
            var maskHash = _masks.ClipTo(item.MaskIndex);
            _painter.BeginVisual(item.Visual.Object.WorldMatrix * toScreen, item.Alpha, item.Visual.Tint);
            DrawVisual(item.Visual);
            tracker?.Add(item.Visual, _painter.GetAndResetPartialFrameHash() ^ maskHash);
        }
        _masks.EndDrawing();
        return _painter.FrameHash;
    }

    /// <summary>Draws a visual. Disables a visual that throws an exception, so that the game goes on and the error isn't reported in each frame.</summary>
    private void DrawVisual(Visual visual)
    {
        try
        {
            visual.Draw(_painter);
        }
        catch (Exception error)
        {
            visual.Enabled = false;
            _app.ReportError(error);
        }
    }

    /// <summary>Returns the topmost visual that takes pointer input at a point in the world, or null.</summary>
    public Visual? HitTest(Vector2 worldPosition)
    {
        for (var i = _items.Count - 1; i >= 0; i--)
        {
            var item = _items[_sortedItemIndices[i]];
            // A visual scaled to 0 can't be hit, as its matrix has no inverse.
            if (item.ReceivesInput && item.Visual.ReceivesInput && item.Visual.IsActiveAndEnabled && item.Visual.Object.WorldMatrix.GetDeterminant() != 0
                && item.Visual.Contains(item.Visual.Object.WorldToLocal(worldPosition)) && _masks.Contains(item.MaskIndex, worldPosition))
                return item.Visual;
        }
        return null;
    }

    /// <summary>Returns all visible visuals, back to front, each with the visible part of its bounding box in world space.</summary>
    public IEnumerable<(Visual Visual, Box Box)> GetVisibleVisuals()
    {
        for (var i = 0; i < _items.Count; i++)
        {
            var item = _items[_sortedItemIndices[i]];
            var box = item.Visual.Bounds.Transform(item.Visual.Object.WorldMatrix).Intersect(_app.Camera.ViewBounds);
            box = _masks.Intersect(item.MaskIndex, box);
            if (!box.IsEmpty)
                yield return (item.Visual, box);
        }
    }
}
