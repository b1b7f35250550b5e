namespace Morvane.Engine;

/// <summary>Arranges the children of a rectangle, or fits a rectangle to its content.</summary>
public interface ILayout
{
    void Arrange();
}

/// <summary>
/// Queue of rectangles whose layout is outdated. All of them are arranged as soon as any position or size is read, at the latest before drawing.
/// </summary>
public sealed class LayoutQueue(App app)
{
    /// <summary>
    /// Maximum number of times that each rectangle is arranged during one <see cref="ArrangeAll"/>. Arranging one rectangle can change others, and two
    /// of them could affect each other endlessly.
    /// </summary>
    private const int MaxArrangeCallsPerRect = 100;
    private readonly List<UIRect> _queuedRects = [];
    private bool _isArranging;

    internal void Enqueue(UIRect rect)
    {
        // A rectangle stays marked as queued while it is arranged, so that moving its children doesn't queue it again.
        if (rect.IsLayoutQueued || rect.ArrangeCallCount == MaxArrangeCallsPerRect)
            return;
        rect.IsLayoutQueued = true;
        _queuedRects.Add(rect);
    }

    internal void ArrangeAll()
    {
        if (_queuedRects.Count == 0 || _isArranging)
            return;
        _isArranging = true;
        try
        {
            for (var i = 0; i < _queuedRects.Count; i++)
            {
                var rect = _queuedRects[i];
                if (!rect.IsDestroyed)
                    Arrange(rect);
                rect.IsLayoutQueued = false;
                rect.ArrangeCallCount++;
            }
        }
        finally
        {
            foreach (var rect in _queuedRects)
            {
                rect.IsLayoutQueued = false;
                rect.ArrangeCallCount = 0;
            }
            _queuedRects.Clear();
            _isArranging = false;
        }
    }

    /// <summary>
    /// Arranges a rectangle. Reports errors instead of throwing them, because merely reading a position can trigger this method.
    /// </summary>
    private void Arrange(UIRect rect)
    {
        try
        {
            rect.ContentFitter?.Arrange();
            rect.Layout?.Arrange();
        }
        catch (Exception error)
        {
            app.ReportError(error);
        }
    }
}
