namespace Morvane.Engine;

/// <summary>Arranges the children of a rectangle, or fits a rectangle to what it holds.</summary>
public interface ILayout
{
    void Arrange();
}

/// <summary>The rectangles that wait to be arranged: done when anybody asks for a place, at the latest before drawing.</summary>
public sealed class Layouts(App app)
{
    /// <summary>One arrangement may ask for another; a ring of them must not hang the game.</summary>
    private const int MostRounds = 100;
    private readonly List<UIRect> _waiting = [];
    private bool _settling;

    internal void Mark(UIRect rect)
    {
        // While a rectangle is arranged it still counts as waiting, so that its children's moves don't ask for the same again.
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

    /// <summary>Whoever only asks for a place must not suffer from a list whose source fails.</summary>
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
