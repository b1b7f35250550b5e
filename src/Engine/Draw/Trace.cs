using SkiaSharp;

namespace Morvane.Engine;

/// <summary>
/// What the last two frames have drawn, thing by thing, and so which parts of the screen have changed between them. A thing is told
/// from itself by one number for all that it draws.
/// </summary>
internal sealed class Trace
{
    /// <summary>More parts cost more than they spare.</summary>
    private const int MostParts = 20;

    /// <summary>Pixels that a part costs beside its own.</summary>
    private const int PartCost = 4096;

    /// <summary>From here on, all is drawn at once.</summary>
    private const float Most = 0.7f;

    private record struct Mark(Visual Visual, ulong Number, int First, int Count, SKRectI Box);

    private List<Mark> _marks = [], _lastMarks = [];
    private List<SKRectI> _places = [], _lastPlaces = [];
    private readonly List<SKRectI> _changed = new(MostParts);
    private SKRectI _screen;

    /// <summary>Things that were never drawn have 0.</summary>
    private int _frame = 1;

    /// <summary>Parts of the screen that don't look as in the frame before, after <see cref="Compare"/>.</summary>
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

    /// <summary>The next thing draws here.</summary>
    public void Touch(SKRectI place)
    {
        place.Intersect(_screen);
        if (place is { Width: > 0, Height: > 0 })
            _places.Add(place);
    }

    /// <summary>The thing to which the places since the last one belong.</summary>
    public void Add(Visual visual, ulong number)
    {
        var first = _marks.Count > 0 ? _marks[^1].First + _marks[^1].Count : 0;
        var box = SKRectI.Empty;
        for (var i = first; i < _places.Count; i++)
            box = i == first ? _places[i] : SKRectI.Union(box, _places[i]);
        _marks.Add(new Mark(visual, number, first, _places.Count - first, box));
    }

    /// <summary>Whether a thing of this frame, by its order, draws in a part of the screen.</summary>
    public bool Meets(int order, SKRectI part) => _marks[order].Box.IntersectsWith(part);

    /// <param name="all">Nothing of the last frame is there any more.</param>
    public void Compare(bool all)
    {
        _changed.Clear();
        var highest = -1;
        for (var i = 0; i < _marks.Count; i++)
        {
            var mark = _marks[i];
            var (visual, last) = (mark.Visual, mark.Visual.TracedFrame == _frame - 1 ? mark.Visual.TracedOrder : -1);
            (visual.TracedFrame, visual.TracedOrder) = (_frame, i);
            // What lies behind something now that lay before it looks different, too.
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

    /// <summary>Grows a part that is near enough, and lays parts together that have met by that.</summary>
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
