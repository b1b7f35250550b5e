namespace Morvane.Engine;

/// <summary>Arranges the children of a rectangle, or fits a rectangle to its content.</summary>
public interface ILayout
{
    void Arrange();
}

/// <summary>
/// Queue of rectangles whose layout is outdated. All of them are arranged as soon as any position or size is read, at the latest before drawing.
/// </summary>
public sealed class Layouts(App app)
{
    /// <summary>
    /// Maximum number of times that a rectangle is arranged in one pass. Arranging one rectangle can change others, and two of them could affect
    /// each other endlessly.
    /// </summary>
    private const int MostRounds = 100;
    private readonly List<UIRect> _waiting = [];
    private bool _settling;

    internal void Mark(UIRect rect)
    {
        // A rectangle stays marked as waiting while it is arranged, so that moving its children doesn't queue it again.
        if (rect.LayoutWaits || rect.LayoutRounds == MostRounds)
            return;
        rect.LayoutWaits = true;
        _waiting.Add(rect);
    }

    internal void Settle()
    {
        if (_waiting.Count == 0 || _settling)
            return;
        _settling = true;
        try
        {
            for (var i = 0; i < _waiting.Count; i++)
            {
                var rect = _waiting[i];
                if (!rect.Destroyed)
                    Arrange(rect);
                rect.LayoutWaits = false;
                rect.LayoutRounds++;
            }
        }
        finally
        {
            foreach (var rect in _waiting)
                (rect.LayoutWaits, rect.LayoutRounds) = (false, 0);
            _waiting.Clear();
            _settling = false;
        }
    }

    /// <summary>Arranges a rectangle. Reports errors instead of throwing, because the caller may only have read a position.</summary>
    private void Arrange(UIRect rect)
    {
        try
        {
            rect.Fit?.Arrange();
            rect.Layout?.Arrange();
        }
        catch (Exception error)
        {
            app.Report(error);
        }
    }
}
