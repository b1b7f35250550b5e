using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Shows a part of larger content. The player scrolls by dragging, by a flick or with the wheel. Add parts to
/// <see cref="Content"/>, and set its height (or its width, if the view is horizontal).
/// </summary>
public class ScrollView : Behaviour, IPointerTarget, IDragTarget, IWheelTarget, IUpdate, ILayout
{
    /// <summary>Friction after a flick. Every second, the speed is multiplied by e^-friction.</summary>
    private const double FlickFriction = 2;

    /// <summary>Friction after a turn of the mouse wheel.</summary>
    private const double WheelFriction = 12;

    /// <summary>Strength of the spring that pulls the content back after overscrolling.</summary>
    private const double SpringStrength = 15;

    /// <summary>Speed in design units per second below which scrolling stops.</summary>
    private const double MinSpeed = 10;

    /// <summary>Minimum distance that a wheel step scrolls, in design units.</summary>
    private const float MinWheelStep = 180;

    /// <summary>Minimum length of the scroll bar in design units.</summary>
    private const float MinBarLength = 90;

    /// <summary>Fraction of the view's length that a page key scrolls.</summary>
    private const float PageScrollFraction = 0.8f;
    private const float PageScrollSeconds = 0.25f;

    private double _speed, _friction, _dragStartOffset, _lastOffset, _targetOffset;
    private Vector2 _grabPosition;
    private bool _isDragging;
    private Tween? _scrollTween;

    public bool IsHorizontal { get; init; }

    /// <summary>Whether scrolling continues after a flick.</summary>
    public bool HasInertia { get; set; } = true;

    /// <summary>
    /// Whether a press that stops <see cref="ScrollTo"/> also reaches the button under the pointer. By default, it only stops the motion.
    /// </summary>
    public bool AcceptsPressesWhileScrolling { get; set; }

    /// <summary>
    /// Distance that a wheel step scrolls, in design units: a hundredth of <see cref="MaxOffset"/>, but at most a page and at least
    /// <see cref="MinWheelStep"/>.
    /// </summary>
    public float WheelStep => (float)Math.Clamp(MaxOffset / 100, MinWheelStep, Math.Max(MinWheelStep, PageScrollFraction * ViewLength));

    /// <summary>Whether the player has scrolled the view since this property was last set to false. Scrolling by code doesn't count.</summary>
    public bool WasScrolledByPlayer { get; set; }

    public UIRect Content { get; private set; } = null!;
    public Mask Mask { get; private set; } = null!;

    /// <summary>Length in design units over which the content fades out at the ends of the view, if there is more content beyond them.</summary>
    public float FadeLength
    {
        get;
        set
        {
            field = value;
            UpdateEdgeFade();
            UpdateScrollBar();
        }
    }

    /// <summary>
    /// The scroll bar. Its position in its parent (the track) shows which part of the content is in view. The bar and the track are hidden while all of
    /// the content is in view.
    /// </summary>
    public UIRect? Bar
    {
        get;
        set
        {
            field = value;
            UpdateEdgeFadeAndScrollBar();
        }
    }

    /// <summary>Distance from the start of the track to the scroll bar.</summary>
    internal float BarStart { get; private set; }

    /// <summary>Raised whenever the scroll position has changed, by the player or by code.</summary>
    public event Action? Scrolled;

    protected float ViewLength => IsHorizontal ? Rect.Width : Rect.Height;
    protected virtual double ContentLength => IsHorizontal ? Content.Width : Content.Height;

    /// <summary>Largest possible <see cref="Offset"/>, at which the end of the content is in view.</summary>
    public double MaxOffset => Math.Max(ContentLength - ViewLength, 0);

    /// <summary>Scroll position in design units: distance from the start of the content to the start of the view. Setting it stops all motion.</summary>
    public double Offset
    {
        get => UnclampedOffset;
        set
        {
            StopScrolling();
            SetUnclampedOffset(Math.Clamp(value, 0, MaxOffset));
        }
    }

    /// <summary>Scroll position from 0 (top or left) to 1 (end).</summary>
    public double Progress
    {
        get => MaxOffset > 0 ? UnclampedOffset / MaxOffset : 0;
        set => Offset = value * MaxOffset;
    }

    /// <summary>Scrolls smoothly to an offset. A press on the view stops the motion.</summary>
    public Tween ScrollTo(double offset, float seconds)
    {
        StopScrolling();
        var from = UnclampedOffset;
        _targetOffset = offset;
        return _scrollTween = App.Tweens.AnimateValue(0, 1, seconds, part => SetUnclampedOffset(from + (Math.Clamp(offset, 0, MaxOffset) - from) * part))
            .SetTarget(this);
    }

    /// <summary>Scrolls by a page, or to an end. While the view is still scrolling to a target, the page is counted from that target.</summary>
    internal void ScrollByKey(PageKey key)
    {
        var at = _scrollTween is { IsRunning: true } ? _targetOffset : UnclampedOffset;
        var page = PageScrollFraction * ViewLength;
        var offset = key switch { PageKey.Up => at - page, PageKey.Down => at + page, PageKey.Home => 0, _ => MaxOffset };
        ScrollTo(Math.Clamp(offset, 0, MaxOffset), PageScrollSeconds);
        WasScrolledByPlayer = true;
    }

    /// <summary>Like <see cref="Offset"/>, but can be set to a value beyond the ends of the content, for overscrolling.</summary>
    protected virtual double UnclampedOffset
    {
        get => IsHorizontal ? -Content.AnchoredPosition.X : Content.AnchoredPosition.Y;
        set => Content.AnchoredPosition = IsHorizontal ? new Vector2((float)-value, 0) : new Vector2(0, (float)value);
    }

    private void SetUnclampedOffset(double offset)
    {
        if (offset == UnclampedOffset)
            return;
        UnclampedOffset = offset;
        UpdateEdgeFadeAndScrollBar();
        Scrolled?.Invoke();
    }

    private void UpdateEdgeFadeAndScrollBar()
    {
        if (FadeLength > 0)
            UpdateEdgeFade();
        UpdateScrollBar();
    }

    private void UpdateEdgeFade()
    {
        var start = (float)Math.Clamp(UnclampedOffset, 0, FadeLength);
        var end = (float)Math.Clamp(MaxOffset - UnclampedOffset, 0, FadeLength);
        Mask.FadeWidths = IsHorizontal ? new Edges(start, 0, end, 0) : new Edges(0, start, 0, end);
    }

    private void UpdateScrollBar()
    {
        if (Bar is not { } bar)
            return;
        var track = (UIRect)bar.Parent!;
        var trackLength = IsHorizontal ? track.Width : track.Height;
        // Length of the bar, and the positions of its ends, as fractions of the track.
        var length = MathF.Min(MathF.Max((float)(ViewLength / Math.Max(ContentLength, 1)), MinBarLength / MathF.Max(trackLength, 1)), 1);
        var start = (float)Math.Clamp(Progress, 0, 1) * (1 - length);
        var end = start + length;
        BarStart = start * trackLength;
        bar.AnchorMin = IsHorizontal ? new Vector2(start, 0) : new Vector2(0, 1 - end);
        bar.AnchorMax = IsHorizontal ? new Vector2(end, 1) : new Vector2(1, 1 - start);
        bar.SizeDelta = Vector2.Zero;
        bar.AnchoredPosition = Vector2.Zero;
        track.Active = MaxOffset > 0;
    }

    private void StopScrolling()
    {
        _speed = 0;
        _scrollTween?.Kill();
        _scrollTween = null;
    }

    protected override void OnCreated()
    {
        Object.Add<TouchArea>();
        Mask = Object.Add<Mask>();
        Content = Rect.AddRect("Content");
        Content.AnchorMin = IsHorizontal ? Vector2.Zero : new Vector2(0, 1);
        Content.AnchorMax = IsHorizontal ? new Vector2(0, 1) : Vector2.One;
        Content.Pivot = Content.ResizePivot = IsHorizontal ? new Vector2(0, 0.5f) : new Vector2(0.5f, 1);
        Content.SizeDelta = Vector2.Zero;
        Rect.Layout = this;
    }

    protected override void OnEnabled()
    {
        Rect.InvalidateLayout();
        App.Scroller.ScrollViews.Add(this);
    }

    protected override void OnDisabled()
    {
        App.Scroller.ScrollViews.Remove(this);
        _isDragging = false;
        StopScrolling();
    }

    /// <summary>Called when the size of the view or its content has changed.</summary>
    public virtual void Arrange()
    {
        if (!_isDragging && _speed == 0)
            SetUnclampedOffset(Math.Clamp(UnclampedOffset, 0, MaxOffset));
        UpdateEdgeFadeAndScrollBar();
    }

    public void Update(float seconds)
    {
        if (seconds <= 0)
            return;
        if (_isDragging)
        {
            // Use a smoothed speed. If the player pauses before letting go, the view then stays where it is.
            _speed += ((UnclampedOffset - _lastOffset) / seconds - _speed) * (1 - Math.Exp(-25 * seconds));
            _lastOffset = UnclampedOffset;
            return;
        }
        var overscroll = UnclampedOffset - Math.Clamp(UnclampedOffset, 0, MaxOffset);
        if (overscroll != 0)
            PullBack(overscroll, seconds);
        else if (_speed != 0)
            Glide(seconds);
    }

    /// <summary>Moves content that was scrolled past its start or end back there, like a critically damped spring.</summary>
    /// <param name="overscroll">How far the content is past its end. Negative at the start of the content.</param>
    private void PullBack(double overscroll, float seconds)
    {
        var pull = _speed + SpringStrength * overscroll;
        var decay = Math.Exp(-SpringStrength * seconds);
        var next = (overscroll + pull * seconds) * decay;
        _speed = (_speed - pull * SpringStrength * seconds) * decay;
        var isAtRest = Math.Abs(next) < 0.5 && Math.Abs(_speed) < MinSpeed;
        if (isAtRest || Math.Sign(next) != Math.Sign(overscroll))
        {
            next = 0;
            _speed = 0;
        }
        SetUnclampedOffset(UnclampedOffset - overscroll + next);
    }

    /// <summary>Continues to scroll after a flick or a turn of the wheel, with decreasing speed.</summary>
    private void Glide(float seconds)
    {
        // Fraction of the speed that remains.
        var kept = Math.Exp(-_friction * seconds);
        if (Math.Abs(_speed) * kept < MinSpeed)
            kept = 0;
        SetUnclampedOffset(UnclampedOffset + _speed * (1 - kept) / _friction);
        _speed *= kept;
    }

    // Pointer

    bool IDragTarget.InterceptPress(in Touch touch)
    {
        var isGliding = Math.Abs(_speed) > 20 * MinSpeed;
        var isScrollingByItself = _scrollTween is { IsRunning: true };
        StopScrolling();
        return isGliding || (isScrollingByItself && !AcceptsPressesWhileScrolling);
    }

    bool IDragTarget.CanDrag(Vector2 direction) =>
        MaxOffset > 0 && Math.Abs(direction.X) > Math.Abs(direction.Y) == IsHorizontal;

    void IDragTarget.OnDragBegin(in Touch touch)
    {
        StopScrolling();
        WasScrolledByPlayer = true;
        _isDragging = true;
        _grabPosition = Rect.WorldToLocal(touch.WorldPosition);
        _lastOffset = UnclampedOffset;
        var end = Math.Clamp(UnclampedOffset, 0, MaxOffset);
        _dragStartOffset = end + Math.Sign(UnclampedOffset - end) * GetPullDistance(Math.Abs(UnclampedOffset - end));
    }

    void IDragTarget.OnDrag(in Touch touch)
    {
        // The view was disabled during the drag.
        if (!_isDragging)
            return;
        var movement = Rect.WorldToLocal(touch.WorldPosition) - _grabPosition;
        var place = _dragStartOffset + (IsHorizontal ? -movement.X : movement.Y);
        var end = Math.Clamp(place, 0, MaxOffset);
        SetUnclampedOffset(end + Math.Sign(place - end) * GetOverscroll(Math.Abs(place - end)));
    }

    void IDragTarget.OnDragEnd(in Touch touch)
    {
        _isDragging = false;
        _friction = FlickFriction;
        if (!HasInertia || Math.Abs(_speed) < 10 * MinSpeed)
            _speed = 0;
    }

    /// <summary>
    /// Returns how far the content moves past its end if the player pulls it by this distance. The longer the pull, the greater the resistance.
    /// </summary>
    private double GetOverscroll(double pullDistance) => ViewLength * (1 - 1 / (pullDistance * 0.55 / ViewLength + 1));

    /// <summary>Inverse of <see cref="GetOverscroll"/>: returns how far the player must pull the content to move it this far past its end.</summary>
    private double GetPullDistance(double overscroll) => (1 / Math.Max(1 - overscroll / ViewLength, 0.01) - 1) * ViewLength / 0.55;

    bool IWheelTarget.TryScroll(Vector2 wheelSteps)
    {
        var by = IsHorizontal ? wheelSteps.X : -wheelSteps.Y;
        if (by == 0 || _isDragging || (by < 0 ? UnclampedOffset <= 0 : UnclampedOffset >= MaxOffset))
            return false;
        if (_friction != WheelFriction || _scrollTween is not null || Math.Sign(by) != Math.Sign(_speed))
            StopScrolling();
        _friction = WheelFriction;
        _speed += by * WheelStep * WheelFriction;
        WasScrolledByPlayer = true;
        return true;
    }
}
