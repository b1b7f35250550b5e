using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Shows a part of larger content. The player scrolls by dragging, by a flick or with the wheel. Add parts to
/// <see cref="Content"/>, and set its length.
/// </summary>
public class ScrollView : Behaviour, IPointerTarget, IDragTarget, IWheelTarget, IUpdate, ILayout
{
    /// <summary>Friction after a flick, and after a turn of the wheel. After a second, e^-friction of the speed is left.</summary>
    private const double FlickFriction = 2, WheelFriction = 12;

    /// <summary>Strength of the spring that pulls the content back from beyond its ends.</summary>
    private const double Spring = 15;

    /// <summary>Speed in units per second below which scrolling stops.</summary>
    private const double Still = 10;

    /// <summary>Minimum length in units of a wheel step, and of the scroll bar.</summary>
    private const float ShortestStep = 180, ShortestBar = 90;

    /// <summary>Fraction of the view that a page key scrolls, and the duration of that movement in seconds.</summary>
    private const float MostOfView = 0.8f, PageSeconds = 0.25f;

    private double _speed, _friction, _dragged, _last, _goal;
    private Vector2 _grabbed;
    private bool _dragging;
    private Tween? _glide;

    public bool Horizontal { get; init; }

    /// <summary>Whether scrolling continues after a flick.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>Units per wheel step. Longer content has longer steps: a hundred lead from end to end, but none exceeds a page.</summary>
    public float WheelStep => (float)Math.Clamp(Range / 100, ShortestStep, Math.Max(ShortestStep, MostOfView * ViewLength));

    public UIRect Content { get; private set; } = null!;
    public Mask Mask { get; private set; } = null!;

    /// <summary>Length in units over which the content fades out at the ends of the view, if there is more content beyond them.</summary>
    public float Fade
    {
        get;
        set
        {
            field = value;
            ShowEnds();
        }
    }

    /// <summary>
    /// The scroll bar. Its position in its parent (the groove) shows which part of the content is in view. The bar and the groove are
    /// hidden while all of the content is in view.
    /// </summary>
    public UIRect? Bar
    {
        get;
        set
        {
            field = value;
            ShowEnds();
        }
    }

    /// <summary>Distance from the start of the groove to the bar.</summary>
    internal float BarStart { get; private set; }

    /// <summary>Raised whenever the scroll position has changed, by the player or by code.</summary>
    public event Action? Scrolled;

    protected float ViewLength => Horizontal ? Rect.Width : Rect.Height;
    protected virtual double Length => Horizontal ? Content.Width : Content.Height;

    /// <summary>Largest possible <see cref="Offset"/>, at which the end of the content is in view.</summary>
    public double Range => Math.Max(Length - ViewLength, 0);

    /// <summary>Scroll position in units: distance from the start of the content to that of the view. Setting it stops all motion.</summary>
    public double Offset
    {
        get => Place;
        set
        {
            Stop();
            MoveTo(Math.Clamp(value, 0, Range));
        }
    }

    /// <summary>Scroll position from 0 (top or left) to 1 (end).</summary>
    public double Progress
    {
        get => Range > 0 ? Place / Range : 0;
        set => Offset = value * Range;
    }

    /// <summary>Scrolls smoothly to an offset. A press on the view stops the motion.</summary>
    public Tween ScrollTo(double offset, float seconds)
    {
        Stop();
        var from = Place;
        _goal = offset;
        return _glide = App.Tweens.Value(0, 1, seconds, part => MoveTo(from + (Math.Clamp(offset, 0, Range) - from) * part)).On(this);
    }

    /// <summary>Scrolls by a page, or to an end. If the key is pressed again while the view is still moving, it scrolls a page further.</summary>
    internal void Turn(PageKey key)
    {
        var (at, page) = (_glide is { Running: true } ? _goal : Place, MostOfView * ViewLength);
        ScrollTo(Math.Clamp(key switch { PageKey.Up => at - page, PageKey.Down => at + page, PageKey.Home => 0, _ => Range }, 0, Range), PageSeconds);
    }

    /// <summary>Current scroll position, which can be pulled beyond the ends.</summary>
    protected virtual double Place
    {
        get => Horizontal ? -Content.AnchoredPosition.X : Content.AnchoredPosition.Y;
        set => Content.AnchoredPosition = Horizontal ? new Vector2((float)-value, 0) : new Vector2(0, (float)value);
    }

    private void MoveTo(double place)
    {
        if (place == Place)
            return;
        Place = place;
        ShowEnds();
        Scrolled?.Invoke();
    }

    private void ShowEnds()
    {
        if (Fade > 0)
        {
            var (start, end) = ((float)Math.Clamp(Place, 0, Fade), (float)Math.Clamp(Range - Place, 0, Fade));
            Mask.Fade = Horizontal ? new Edges(start, 0, end, 0) : new Edges(0, start, 0, end);
        }
        if (Bar is not null)
        {
            var groove = ((UIRect)Bar.Parent!).Size is var size && Horizontal ? size.X : size.Y;
            var part = MathF.Min(MathF.Max((float)(ViewLength / Math.Max(Length, 1)), ShortestBar / MathF.Max(groove, 1)), 1);
            var start = (float)Math.Clamp(Progress, 0, 1) * (1 - part);
            var end = start + part;
            BarStart = start * groove;
            (Bar.AnchorMin, Bar.AnchorMax) = Horizontal ? (new Vector2(start, 0), new Vector2(end, 1)) : (new Vector2(0, 1 - end), new Vector2(1, 1 - start));
            (Bar.SizeDelta, Bar.AnchoredPosition) = (Vector2.Zero, Vector2.Zero);
            Bar.Parent!.Active = Range > 0;
        }
    }

    private void Stop()
    {
        _speed = 0;
        _glide?.Kill();
        _glide = null;
    }

    protected override void OnCreated()
    {
        Object.Add<TouchArea>();
        Mask = Object.Add<Mask>();
        Content = Rect.AddRect("Content");
        Content.AnchorMin = Horizontal ? Vector2.Zero : new Vector2(0, 1);
        Content.AnchorMax = Horizontal ? new Vector2(0, 1) : Vector2.One;
        Content.Pivot = Content.Grip = Horizontal ? new Vector2(0, 0.5f) : new Vector2(0.5f, 1);
        Content.SizeDelta = Vector2.Zero;
        Rect.Layout = this;
    }

    protected override void OnEnabled()
    {
        Rect.MarkLayout();
        App.Scroller.Views.Add(this);
    }

    protected override void OnDisabled()
    {
        App.Scroller.Views.Remove(this);
        _dragging = false;
        Stop();
    }

    /// <summary>Called when the size of the view or its content has changed.</summary>
    public virtual void Arrange()
    {
        if (!_dragging && _speed == 0)
            MoveTo(Math.Clamp(Place, 0, Range));
        ShowEnds();
    }

    public void Update(float seconds)
    {
        if (seconds <= 0)
            return;
        if (_dragging)
        {
            // Use a smoothed speed. If the player pauses before letting go, the view then stays where it is.
            _speed += ((Place - _last) / seconds - _speed) * (1 - Math.Exp(-25 * seconds));
            _last = Place;
            return;
        }
        var beyond = Place - Math.Clamp(Place, 0, Range);
        if (_speed == 0 && beyond == 0)
            return;
        if (beyond != 0)
        {
            // Critically damped spring.
            var (pull, decay) = (_speed + Spring * beyond, Math.Exp(-Spring * seconds));
            var next = (beyond + pull * seconds) * decay;
            _speed = (_speed - pull * Spring * seconds) * decay;
            if (Math.Abs(next) < 0.5 && Math.Abs(_speed) < Still || Math.Sign(next) != Math.Sign(beyond))
                (next, _speed) = (0, 0);
            MoveTo(Place - beyond + next);
            return;
        }
        var kept = Math.Exp(-_friction * seconds);
        if (Math.Abs(_speed) * kept < Still)
            kept = 0;
        MoveTo(Place + _speed * (1 - kept) / _friction);
        _speed *= kept;
    }

    // Pointer

    bool IDragTarget.Catch(in Touch touch)
    {
        var moving = Math.Abs(_speed) > 20 * Still || _glide is { Running: true };
        Stop();
        return moving;
    }

    bool IDragTarget.Follows(Vector2 direction) =>
        Range > 0 && Math.Abs(direction.X) > Math.Abs(direction.Y) == Horizontal;

    void IDragTarget.DragBegin(in Touch touch)
    {
        Stop();
        (_dragging, _grabbed, _last) = (true, Rect.ToLocal(touch.World), Place);
        var end = Math.Clamp(Place, 0, Range);
        _dragged = end + Math.Sign(Place - end) * Unsoften(Math.Abs(Place - end));
    }

    void IDragTarget.Drag(in Touch touch)
    {
        var way = Rect.ToLocal(touch.World) - _grabbed;
        var place = _dragged + (Horizontal ? -way.X : way.Y);
        var end = Math.Clamp(place, 0, Range);
        MoveTo(end + Math.Sign(place - end) * Soften(Math.Abs(place - end)));
    }

    void IDragTarget.DragEnd(in Touch touch)
    {
        _dragging = false;
        _friction = FlickFriction;
        if (!Inertia || Math.Abs(_speed) < 10 * Still)
            _speed = 0;
    }

    /// <summary>How far the content moves if it is pulled beyond an end. The resistance grows, and the view's length is the limit.</summary>
    private double Soften(double pulled) => ViewLength * (1 - 1 / (pulled * 0.55 / ViewLength + 1));

    private double Unsoften(double beyond) => (1 / Math.Max(1 - beyond / ViewLength, 0.01) - 1) * ViewLength / 0.55;

    bool IWheelTarget.Wheel(Vector2 steps)
    {
        var by = Horizontal ? steps.X : -steps.Y;
        if (by == 0 || _dragging || (by < 0 ? Place <= 0 : Place >= Range))
            return false;
        if (_friction != WheelFriction || _glide is not null || Math.Sign(by) != Math.Sign(_speed))
            Stop();
        _friction = WheelFriction;
        _speed += by * WheelStep * WheelFriction;
        return true;
    }
}
