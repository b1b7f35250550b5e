using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Finds the areas of the screen that have changed since the last frame. A visual has changed if the hash of what it draws is different.
/// </summary>
internal sealed class ChangeTracker
{
    /// <summary>Maximum number of areas that are redrawn separately. With more areas, the overhead would exceed the savings.</summary>
    private const int MaxAreas = 20;

    /// <summary>Cost of redrawing one more area, as the number of pixels that could be drawn in the same time.</summary>
    private const int AreaOverheadInPixels = 4096;

    /// <summary>If at least this fraction of the screen has changed, the whole screen is redrawn.</summary>
    private const float MaxChangedFraction = 0.7f;

    private record struct DrawnVisual(Visual Visual, ulong Hash, int FirstArea, int AreaCount, SKRectI Bounds);

    private List<DrawnVisual> _drawnVisuals = [], _lastDrawnVisuals = [];
    private List<SKRectI> _drawnAreas = [], _lastDrawnAreas = [];
    private readonly List<SKRectI> _changedAreas = new(MaxAreas);
    private SKRectI _screenBounds;

    /// <summary>
    /// Number of the current frame. The first frame has the number 2, so that visuals with the number 0, which were never drawn, don't count as drawn
    /// in the previous frame.
    /// </summary>
    private int _frameNumber = 1;

    /// <summary>Areas of the screen that must be redrawn, because they have changed. Valid after <see cref="UpdateChangedAreas"/>.</summary>
    public List<SKRectI> ChangedAreas => _changedAreas;

    public void BeginFrame(SKRectI screenBounds)
    {
        (_drawnVisuals, _lastDrawnVisuals) = (_lastDrawnVisuals, _drawnVisuals);
        (_drawnAreas, _lastDrawnAreas) = (_lastDrawnAreas, _drawnAreas);
        _drawnVisuals.Clear();
        _drawnAreas.Clear();
        _screenBounds = screenBounds;
        _frameNumber++;
    }

    /// <summary>Records an area in which a visual draws. The next call of <see cref="Add"/> assigns it to that visual.</summary>
    public void AddDrawnArea(SKRectI area)
    {
        area.Intersect(_screenBounds);
        if (area is { Width: > 0, Height: > 0 })
            _drawnAreas.Add(area);
    }

    /// <summary>Adds a visual. All areas recorded since the last call belong to this visual.</summary>
    public void Add(Visual visual, ulong hash)
    {
        var first = _drawnVisuals.Count > 0 ? _drawnVisuals[^1].FirstArea + _drawnVisuals[^1].AreaCount : 0;
        var box = SKRectI.Empty;
        for (var i = first; i < _drawnAreas.Count; i++)
            box = i == first ? _drawnAreas[i] : SKRectI.Union(box, _drawnAreas[i]);
        _drawnVisuals.Add(new DrawnVisual(visual, hash, first, _drawnAreas.Count - first, box));
    }

    /// <summary>Whether a visual's bounds overlap an area of the screen.</summary>
    /// <param name="drawOrder">Number of visuals that were added before this one in the current frame.</param>
    public bool IsVisualInArea(int drawOrder, SKRectI area) => _drawnVisuals[drawOrder].Bounds.IntersectsWith(area);

    /// <param name="redrawAll">True if the last frame is lost, so that the whole screen must be redrawn.</param>
    public void UpdateChangedAreas(bool redrawAll)
    {
        _changedAreas.Clear();
        var highestIndex = -1;
        for (var i = 0; i < _drawnVisuals.Count; i++)
        {
            var drawn = _drawnVisuals[i];
            var visual = drawn.Visual;
            var last = drawn.Visual.LastDrawnFrame == _frameNumber - 1 ? drawn.Visual.LastDrawOrder : -1;
            visual.LastDrawnFrame = _frameNumber;
            visual.LastDrawOrder = i;
            // Visuals whose order has changed look different where they overlap, even if their hashes are the same.
            if (last > highestIndex && _lastDrawnVisuals[last].Hash == drawn.Hash)
                highestIndex = last;
            else
            {
                AddChangedArea(_drawnAreas, drawn);
                if (last >= 0)
                    AddChangedArea(_lastDrawnAreas, _lastDrawnVisuals[last]);
            }
        }
        foreach (var drawn in _lastDrawnVisuals)
            if (drawn.Visual.LastDrawnFrame != _frameNumber)
                AddChangedArea(_lastDrawnAreas, drawn);
        var size = 0;
        foreach (var part in _changedAreas)
            size += GetPixelCount(part);
        if (!redrawAll && size < MaxChangedFraction * GetPixelCount(_screenBounds))
            return;
        _changedAreas.Clear();
        _changedAreas.Add(_screenBounds);
    }

    private void AddChangedArea(List<SKRectI> areas, in DrawnVisual drawn)
    {
        for (var i = drawn.FirstArea; i < drawn.FirstArea + drawn.AreaCount; i++)
            AddChangedArea(areas[i]);
    }

    /// <summary>
    /// Adds an area to the changed ones. Merges it with a nearby area if redrawing both separately would cost more, or if there are too many areas.
    /// </summary>
    private void AddChangedArea(SKRectI area)
    {
        while (true)
        {
            var nearest = -1;
            var lowestCost = _changedAreas.Count < MaxAreas ? AreaOverheadInPixels : int.MaxValue;
            for (var i = 0; i < _changedAreas.Count; i++)
            {
                var cost = GetPixelCount(SKRectI.Union(_changedAreas[i], area)) - GetPixelCount(_changedAreas[i]) - GetPixelCount(area);
                if (cost < lowestCost)
                {
                    nearest = i;
                    lowestCost = cost;
                }
            }
            if (nearest < 0)
            {
                _changedAreas.Add(area);
                return;
            }
            area = SKRectI.Union(_changedAreas[nearest], area);
            _changedAreas.RemoveAt(nearest);
        }
    }

    private static int GetPixelCount(SKRectI area) => area.Width * area.Height;
}
