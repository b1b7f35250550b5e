namespace Morvane.Game;

/// <summary>Progress bar with a segment for each step. Its right end is covered by a gift, and only filled by the last step.</summary>
public sealed class SegmentedProgressBar : Behaviour
{
    private const float RESERVED_SPACED_FOR_GIFT_ICON = 29, DividerWidth = 7.5f;

    private readonly List<UIRect> _dividers = [];
    private Image _fillImage = null!;

    /// <summary>Filled part of the bar, from 0 to 1.</summary>
    public float Progress => _fillImage.FillAmount;

    protected override void OnCreated()
    {
        _fillImage = Rect.AddPicture(Picture.filling_jade).Fill();
        _fillImage.FillAmount = 0;
    }

    /// <summary>Sets the number of segments, and how many of them are filled.</summary>
    public void InitializeBar(int initialAmountOfSegments, int maxAmountOfSegments)
    {
        App.Tweens.Kill(_fillImage);
        _fillImage.FillAmount = GetFillFraction(initialAmountOfSegments, maxAmountOfSegments, Rect.Width - RESERVED_SPACED_FOR_GIFT_ICON);
        UpdateDividers(maxAmountOfSegments);
    }

    private void UpdateDividers(int segmentCount)
    {
        if (_dividers.Count == Math.Max(segmentCount - 1, 0))
            return;
        _dividers.ForEach(static divider => divider.Destroy());
        _dividers.Clear();
        var segmentWidth = (Rect.Width - (segmentCount - 1) * DividerWidth - RESERVED_SPACED_FOR_GIFT_ICON) / segmentCount;
        for (var i = 1; i < segmentCount; i++)
        {
            var left = i * segmentWidth + (i - 1) * DividerWidth;
            var divider = Rect.AddBox(Theme.Paper).At(left, 0, DividerWidth, Rect.Height);
            _dividers.Add(divider.Rect);
        }
    }

    public void AnimateBarSize(int currentProgressLevel, int maxProgressLevel, bool instant = false)
    {
        var isComplete = currentProgressLevel == maxProgressLevel;
        var width = isComplete ? Rect.Width : Rect.Width - RESERVED_SPACED_FOR_GIFT_ICON;
        var fillFraction = GetFillFraction(currentProgressLevel, maxProgressLevel, width);
        App.Tweens.Kill(_fillImage);
        _fillImage.FillTo(fillFraction, instant ? 0 : 0.3f).SetEase(Ease.Linear);
    }

    /// <summary>Returns the fraction of the whole bar to fill. 0 if there are no segments.</summary>
    /// <param name="totalWidth">Width of all segments together, which can be less than that of the bar.</param>
    private float GetFillFraction(int filledCount, int totalCount, float totalWidth) =>
        totalCount <= 0 ? 0 : (float)filledCount / totalCount * totalWidth / Rect.Width;
}
