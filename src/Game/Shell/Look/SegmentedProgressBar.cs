namespace Morvane.Game;

/// <summary>
/// A groove in equal parts, one for each step of the way. The right end belongs to the gift that hangs there: it fills with the
/// last step only.
/// </summary>
public sealed class SegmentedProgressBar : Behaviour
{
    private const float RESERVED_SPACED_FOR_GIFT_ICON = 29, DividerWidth = 7.5f;

    private readonly List<UIRect> _dividers = [];
    private Image _filling = null!;

    /// <summary>How much of the groove is filled, from 0 to 1.</summary>
    public float Fill => _filling.Fill;

    protected override void OnCreated()
    {
        _filling = Rect.AddPicture(Picture.filling_jade).Fill();
        _filling.Fill = 0;
    }

    /// <summary>Divides the bar, and fills as many parts.</summary>
    public void InitializeBar(int initialAmountOfSegments, int maxAmountOfSegments)
    {
        App.Tweens.Kill(_filling);
        _filling.Fill = PartOf(initialAmountOfSegments, maxAmountOfSegments, Rect.Width - RESERVED_SPACED_FOR_GIFT_ICON);
        Divide(maxAmountOfSegments);
    }

    private void Divide(int count)
    {
        if (_dividers.Count == Math.Max(count - 1, 0))
            return;
        _dividers.ForEach(static divider => divider.Destroy());
        _dividers.Clear();
        var segment = (Rect.Width - (count - 1) * DividerWidth - RESERVED_SPACED_FOR_GIFT_ICON) / count;
        for (var i = 1; i < count; i++)
            _dividers.Add(Rect.AddBox(Look.Paper).At(i * segment + (i - 1) * DividerWidth, 0, DividerWidth, Rect.Height).Rect);
    }

    public void AnimateBarSize(int currentProgressLevel, int maxProgressLevel, bool instant = false)
    {
        var room = currentProgressLevel == maxProgressLevel ? Rect.Width : Rect.Width - RESERVED_SPACED_FOR_GIFT_ICON;
        App.Tweens.Kill(_filling);
        _filling.FillTo(PartOf(currentProgressLevel, maxProgressLevel, room), instant ? 0 : 0.3f).Ease(Ease.Linear);
    }

    /// <summary>A way without steps is not begun.</summary>
    private float PartOf(int segments, int of, float room) => of <= 0 ? 0 : (float)segments / of * room / Rect.Width;
}
