namespace Morvane.Game;

/// <summary>Progress bar with a segment for each step. A gift covers its right end, which is only filled by the last step.</summary>
public sealed class SegmentedProgressBar : Behaviour
{
    private const float RESERVED_SPACED_FOR_GIFT_ICON = 29, DividerWidth = 7.5f;

    private readonly List<UIRect> _dividers = [];
    private Image _filling = null!;

    /// <summary>Filled part of the bar, from 0 to 1.</summary>
    public float Fill => _filling.Fill;

    protected override void OnCreated()
    {
        _filling = Rect.AddPicture(Picture.filling_jade).Fill();
        _filling.Fill = 0;
    }

    /// <summary>Sets the number of segments, and how many of them are filled.</summary>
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

    /// <summary>Returns the fraction of the bar to fill. 0 if there are no segments.</summary>
    private float PartOf(int segments, int of, float room) => of <= 0 ? 0 : (float)segments / of * room / Rect.Width;
}
