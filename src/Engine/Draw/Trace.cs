using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// Records what each visual has drawn in the last two frames, to find the parts of the screen that have changed. A visual has changed if
/// the hash of what it draws is different.
/// </summary>
internal sealed class Trace
{
    /// <summary>Maximum number of parts that are redrawn separately. With more parts, the overhead would exceed the savings.</summary>
    private const int MostParts = 20;

    /// <summary>Overhead of redrawing a separate part, expressed in pixels that could be drawn in the same time.</summary>
    private const int PartCost = 4096;

    /// <summary>If at least this fraction of the screen has changed, the whole screen is redrawn.</summary>
    private const float Most = 0.7f;

    private record struct Mark(Visual Visual, ulong Number, int First, int Count, SKRectI Box);

    private List<Mark> _marks = [], _lastMarks = [];
    private List<SKRectI> _places = [], _lastPlaces = [];
    private readonly List<SKRectI> _changed = new(MostParts);
    private SKRectI _screen;

    /// <summary>Number of the current frame. Starts at 1, because 0 marks visuals that were never drawn.</summary>
    private int _frame = 1;

    /// <summary>Parts of the screen that differ from the last frame. Valid after <see cref="Compare"/>.</summary>
    public List<SKRectI> Changed => _changed;

    public void Begin(SKRectI screen)
    {
        (_marks, _lastMarks) = (_lastMarks, _marks);
        (_places, _lastPlaces) = (_lastPlaces, _places);
        _marks.Clear();
        _places.Clear();
        _screen = screen;
        _frame++;
    }

    /// <summary>Records an area that a visual draws on. <see cref="Add"/> is called with the visual afterwards.</summary>
    public void Touch(SKRectI place)
    {
        place.Intersect(_screen);
        if (place is { Width: > 0, Height: > 0 })
            _places.Add(place);
    }

    /// <summary>Adds a visual. All areas recorded since the last call belong to it.</summary>
    public void Add(Visual visual, ulong number)
    {
        var first = _marks.Count > 0 ? _marks[^1].First + _marks[^1].Count : 0;
        var box = SKRectI.Empty;
        for (var i = first; i < _places.Count; i++)
            box = i == first ? _places[i] : SKRectI.Union(box, _places[i]);
        _marks.Add(new Mark(visual, number, first, _places.Count - first, box));
    }

    /// <summary>Whether a visual of this frame, given by its index, draws in a part of the screen.</summary>
    public bool Meets(int order, SKRectI part) => _marks[order].Box.IntersectsWith(part);

    /// <param name="all">True if the last frame is lost, so that the whole screen must be redrawn.</param>
    public void Compare(bool all)
    {
        _changed.Clear();
        var highest = -1;
        for (var i = 0; i < _marks.Count; i++)
        {
            var mark = _marks[i];
            var (visual, last) = (mark.Visual, mark.Visual.TracedFrame == _frame - 1 ? mark.Visual.TracedOrder : -1);
            (visual.TracedFrame, visual.TracedOrder) = (_frame, i);
            // Visuals whose order has changed look different where they overlap, even if their hashes are the same.
            if (last > highest && _lastMarks[last].Number == mark.Number)
                highest = last;
            else
            {
                AddChanged(_places, mark);
                if (last >= 0)
                    AddChanged(_lastPlaces, _lastMarks[last]);
            }
        }
        foreach (var mark in _lastMarks)
            if (mark.Visual.TracedFrame != _frame)
                AddChanged(_lastPlaces, mark);
        var size = 0;
        foreach (var part in _changed)
            size += Size(part);
        if (!all && size < Most * Size(_screen))
            return;
        _changed.Clear();
        _changed.Add(_screen);
    }

    private void AddChanged(List<SKRectI> places, in Mark mark)
    {
        for (var i = mark.First; i < mark.First + mark.Count; i++)
            AddChanged(places[i]);
    }

    /// <summary>Adds an area to the changed parts. It is merged with nearby parts if that costs less than redrawing it separately.</summary>
    private void AddChanged(SKRectI place)
    {
        while (true)
        {
            var (nearest, least) = (-1, _changed.Count < MostParts ? PartCost : int.MaxValue);
            for (var i = 0; i < _changed.Count; i++)
            {
                var more = Size(SKRectI.Union(_changed[i], place)) - Size(_changed[i]) - Size(place);
                if (more < least)
                    (nearest, least) = (i, more);
            }
            if (nearest < 0)
            {
                _changed.Add(place);
                return;
            }
            place = SKRectI.Union(_changed[nearest], place);
            _changed.RemoveAt(nearest);
        }
    }

    private static int Size(SKRectI place) => place.Width * place.Height;
}
