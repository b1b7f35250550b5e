using System.Numerics;

namespace Morvane.Engine;

/// <summary>
/// Shows a part of something larger, which is moved by dragging, by a flick and by the wheel. Put what it shows below
/// <see cref="Content"/>, and give that its length.
/// </summary>
public class ScrollView : Behaviour, IPointerTarget, IDragTarget, IWheelTarget, IUpdate, ILayout
{
    /// <summary>How fast a flick (a wheel) slows down: the part of its speed that is lost in a moment, per second.</summary>
    private const double FlickFriction = 2, WheelFriction = 12;

    /// <summary>How hard the ends pull back.</summary>
    private const double Spring = 15;

    /// <summary>Below this speed, in units a second, it stands.</summary>
    private const double Still = 10;

    /// <summary>Of the wheel, and of the bar.</summary>
    private const float ShortestStep = 180, ShortestBar = 90;

    /// <summary>How much of the view a page is, and how long it takes to turn it.</summary>
    private const float MostOfView = 0.8f, PageSeconds = 0.25f;

    private double _speed, _friction, _dragged, _last, _goal;
    private Vector2 _grabbed;
    private bool _dragging;
    private Tween? _glide;

    /// <summary>Decided when it is made.</summary>
    public bool Horizontal { get; init; }

    /// <summary>Goes on after a flick.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>Units for one step of the wheel. Long ways have longer ones: a hundred lead from end to end, if these leave something in view.</summary>
    public float WheelStep => (float)Math.Clamp(Range / 100, ShortestStep, Math.Max(ShortestStep, MostOfView * ViewLength));

    public UIRect Content { get; private set; } = null!;
    public Mask Mask { get; private set; } = null!;

    /// <summary>How far from an end its content fades out, as long as there is more beyond.</summary>
    public float Fade
    {
        get;
        set
        {
            field = value;
            ShowEnds();
        }
    }

    /// <summary>Tells where the view stands: it covers that part of its own parent, which is the groove. Both are gone while all is in view.</summary>
    public UIRect? Bar
    {
        get;
        set
        {
            field = value;
            ShowEnds();
        }
    }

    /// <summary>How far the bar stands from the start of its groove.</summary>
    internal float BarStart { get; private set; }

    /// <summary>After each move, by whomever.</summary>
    public event Action? Scrolled;

    protected float ViewLength => Horizontal ? Rect.Width : Rect.Height;
    protected virtual double Length => Horizontal ? Content.Width : Content.Height;

    /// <summary>The last offset: there its content ends.</summary>
    public double Range => Math.Max(Length - ViewLength, 0);

    /// <summary>How much of the content lies before the view, in units. Setting it stops all motion.</summary>
    public double Offset
    {
        get => Place;
        set
        {
            Stop();
            MoveTo(Math.Clamp(value, 0, Range));
        }
    }

    /// <summary>The same as a part: 0 at the start (top or left), 1 at the end.</summary>
    public double Progress
    {
        get => Range > 0 ? Place / Range : 0;
        set => Offset = value * Range;
    }

    /// <summary>Glides there. A touch ends it.</summary>
    public Tween ScrollTo(double offset, float seconds)
    {
        Stop();
        var from = Place;
        _goal = offset;
        return _glide = App.Tweens.Value(0, 1, seconds, part => MoveTo(from + (Math.Clamp(offset, 0, Range) - from) * part)).On(this);
    }

    /// <summary>By a key. Who presses it again before the view has arrived means the next page.</summary>
    internal void Turn(PageKey key)
    {
        var (at, page) = (_glide is { Running: true } ? _goal : Place, MostOfView * ViewLength);
        ScrollTo(Math.Clamp(key switch { PageKey.Up => at - page, PageKey.Down => at + page, PageKey.Home => 0, _ => Range }, 0, Range), PageSeconds);
    }

    /// <summary>Where the content is kept; beyond the ends while it is pulled there.</summary>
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

    /// <summary>The view or its content has another size.</summary>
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
            // A pause before letting go takes the swing out of a flick.
            _speed += ((Place - _last) / seconds - _speed) * (1 - Math.Exp(-25 * seconds));
            _last = Place;
            return;
        }
        var beyond = Place - Math.Clamp(Place, 0, Range);
        if (_speed == 0 && beyond == 0)
            return;
        if (beyond != 0)
        {
            // A spring that comes to rest without swinging.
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

    /// <summary>Beyond the ends the content follows the finger less and less, and never further than the view is long.</summary>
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
