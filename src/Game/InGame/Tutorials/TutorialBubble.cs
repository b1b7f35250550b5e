using System.Numerics;

namespace Morvane.Game;

/// <summary>Speech bubble that points at the explained element, with a soft glow behind that element.</summary>
/// <param name="gotIt">Called when the bubble's button is pressed.</param>
public sealed class TutorialBubble(Action gotIt) : Behaviour
{
    private const float Widest = 1000, WidestBesideColumn = 860, Margin = 38, Frame = 28, Padding = 62, TextHeightMargin = 36, Light = 230,
        TailHeight = 56, TailOnBubble = 8, ButtonHeight = 142, Moving = 0.2f;

    private static readonly Color _warmLight = Color.Hex("#FFF3C4");

    private Image _light = null!, _bubble = null!, _well = null!, _arrow = null!, _tail = null!;
    private Label _text = null!;
    private Button _gotIt = null!;
    private Action? _place;

    protected override void OnCreated()
    {
        _light = Rect.AddPicture(Picture.glow);
        _light.Color = _warmLight;
        _bubble = Rect.AddPicture(Picture.tutorial_bubble);
        _tail = _bubble.AddPicture(Picture.tutorial_bubble_tail);
        _arrow = _bubble.AddPicture(Picture.hint_arrow);
        _well = _bubble.AddPicture(Picture.well);
        _text = _well.AddLabel("", Look.Text).With(label => (label.Size, label.Color, label.LineSpacing) = (52, Color.White, 1.12f));
        _gotIt = _bubble.AddPebble(Look.Jade, Text("got_it_upper"), gotIt).Sized(430, ButtonHeight).Named("GotIt");
        Object.Active = false;
        // After a resize, place the bubble only when all other elements have moved.
        Rect.FitBy(() => App.Tasks.Call(0, UpdatePosition, Object));
    }

    public void Hide()
    {
        _place = null;
        if (!Object.Active)
            return;
        App.Tweens.Kill(this);
        _light.FadeTo(0, Moving).On(this);
        _bubble.Object.ScaleTo(0, Moving).On(this).OnComplete(() => Object.Active = false);
    }

    /// <summary>Places the bubble and its arrow again, after the element that they point at has moved.</summary>
    public void UpdatePosition() => _place?.Invoke();

    public void Show(Tutorial tutorial, UIRect thing)
    {
        App.Tweens.Kill(this);
        Object.Active = true;
        Write(tutorial);
        _place = () =>
        {
            if (thing.IsAlive())
                Place(tutorial.Pointer, Local(thing.WorldBounds));
        };
        _place();
        _bubble.Object.ScaleTo(1, Moving).From(0).Ease(Ease.OutBack).On(this);
        _light.FadeTo(1, Moving).From(0).On(this);
    }

    /// <summary>Sets the text, and fits the bubble to it.</summary>
    private void Write(Tutorial tutorial)
    {
        _text.Text = Text(tutorial.Text, ("open_color_tag", "<color=#FFE200>"), ("close_color_tag", "</color>"));
        var widest = tutorial.Pointer == TutorialPointer.SidewaysTail ? WidestBesideColumn : Widest;
        var size = _text.Balance(widest - 2 * (Frame + Padding)).Measure();
        var button = tutorial.HasGotIt ? ButtonHeight + 14 : 0;
        _bubble.Sized(size.X + 2 * (Frame + Padding), size.Y + 2 * (Frame + TextHeightMargin) + button + 8);
        _well.At(Frame, Frame, size.X + 2 * Padding, size.Y + 2 * TextHeightMargin);
        _text.Centred();
        _gotIt.Object.Active = tutorial.HasGotIt;
        _gotIt.Centred(_bubble.Rect.Width / 2, _bubble.Rect.Height - 30 - ButtonHeight / 2);
    }

    private Box Local(Box world) => new(Rect.ToLocal(world.Min), Rect.ToLocal(world.Max));

    private void Place(TutorialPointer pointer, Box thing)
    {
        _light.Rect.LocalPosition = thing.Centre;
        _light.Sized(thing.Size.X + Light, thing.Size.Y + Light);
        var (size, room) = (_bubble.Rect.Size, App.Camera.CanvasSize / 2 - new Vector2(Margin));
        var sideways = pointer == TutorialPointer.SidewaysTail;
        // Direction from the element to the bubble.
        var way = sideways ? new Vector2(thing.Centre.X < 0 ? 1 : -1, 0) : new Vector2(0, thing.Centre.Y > 0 ? -1 : 1);
        var (sign, distance, fromBubble) = pointer == TutorialPointer.Arrow ? (_arrow, 212, 96) : (_tail, 84, TailHeight / 2 - TailOnBubble);
        var at = thing.Centre + way * (thing.Size / 2 + new Vector2(distance) + size / 2);
        _bubble.Rect.LocalPosition = at = Vector2.Clamp(at, size / 2 - room, room - size / 2);

        (_arrow.Object.Active, _tail.Object.Active) = (sign == _arrow, sign == _tail);
        sign.Rect.LocalRotation = sideways ? -90 * way.X : way.Y < 0 ? 180 : 0;
        sign.Rect.LocalPosition = (Vector2.One - Vector2.Abs(way)) * (thing.Centre - at) - way * (size / 2 + new Vector2(fromBubble));
        App.Tweens.Kill(_arrow);
        if (sign == _arrow)
            _arrow.Rect.MoveYTo(_arrow.Rect.LocalPosition.Y + 10, 0.5f).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo).On(_arrow);
    }
}
