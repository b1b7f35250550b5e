using System.Numerics;

namespace Morvane.Game;

/// <summary>Speech bubble of a tutorial. It points at the explained element, which has a soft glow behind it.</summary>
/// <param name="onConfirm">Called when the bubble's button is pressed.</param>
public sealed class TutorialBubble(Action onConfirm) : Behaviour
{
    private const float MaxWidth = 1000, MaxWidthBesideColumn = 860, Margin = 38, FrameWidth = 28, Padding = 62, TextHeightMargin = 36, GlowMargin = 230,
        TailHeight = 56, TailOverlap = 8, ButtonHeight = 142, AnimationDuration = 0.2f;

    private static readonly Color _warmLight = Color.FromHex("#FFF3C4");

    private Image _glow = null!, _bubble = null!, _well = null!, _arrow = null!, _tail = null!;
    private Label _text = null!;
    private Button _confirmButton = null!;
    private Action? _updatePosition;

    protected override void OnCreated()
    {
        _glow = Rect.AddPicture(Picture.glow);
        _glow.Color = _warmLight;
        _bubble = Rect.AddPicture(Picture.tutorial_bubble);
        _tail = _bubble.AddPicture(Picture.tutorial_bubble_tail);
        _arrow = _bubble.AddPicture(Picture.hint_arrow);
        _well = _bubble.AddPicture(Picture.well);
        _text = _well.AddLabel("", Theme.StyleText).With(label => (label.FontSize, label.Color, label.LineSpacing) = (52, Color.White, 1.12f));
        _confirmButton = _bubble.AddButton(Theme.Jade, Text("got_it_upper"), onConfirm).Sized(430, ButtonHeight).Named("GotIt");
        Object.Active = false;
        // After a resize, wait until all other elements have moved before placing the bubble.
        Rect.AddWindowLayout(() => App.Tasks.RunDelayed(0, UpdatePosition, Object));
    }

    public void Hide()
    {
        _updatePosition = null;
        if (!Object.Active)
            return;
        App.Tweens.Kill(this);
        _glow.FadeTo(0, AnimationDuration).SetTarget(this);
        _bubble.Object.ScaleTo(0, AnimationDuration).SetTarget(this).OnComplete(() => Object.Active = false);
    }

    /// <summary>Places the bubble again after the explained element has moved.</summary>
    public void UpdatePosition() => _updatePosition?.Invoke();

    public void Show(Tutorial tutorial, UIRect element)
    {
        App.Tweens.Kill(this);
        Object.Active = true;
        SetText(tutorial);
        _updatePosition = () =>
        {
            if (element.IsAlive())
                Place(tutorial.Pointer, ToLocal(element.WorldBounds));
        };
        _updatePosition();
        _bubble.Object.ScaleTo(1, AnimationDuration).From(0).SetEase(Ease.OutBack).SetTarget(this);
        _glow.FadeTo(1, AnimationDuration).From(0).SetTarget(this);
    }

    /// <summary>Sets the text, and fits the bubble to it.</summary>
    private void SetText(Tutorial tutorial)
    {
        _text.Text = Text(tutorial.Text, ("open_color_tag", "<color=#FFE200>"), ("close_color_tag", "</color>"));
        var maxWidth = tutorial.Pointer == TutorialPointer.SidewaysTail ? MaxWidthBesideColumn : MaxWidth;
        var size = _text.WrapEvenly(maxWidth - 2 * (FrameWidth + Padding)).Measure();
        var button = tutorial.HasConfirmButton ? ButtonHeight + 14 : 0;
        _bubble.Sized(size.X + 2 * (FrameWidth + Padding), size.Y + 2 * (FrameWidth + TextHeightMargin) + button + 8);
        _well.At(FrameWidth, FrameWidth, size.X + 2 * Padding, size.Y + 2 * TextHeightMargin);
        _text.Centred();
        _confirmButton.Object.Active = tutorial.HasConfirmButton;
        _confirmButton.Centred(_bubble.Rect.Width / 2, _bubble.Rect.Height - 30 - ButtonHeight / 2);
    }

    private Box ToLocal(Box world) => new(Rect.WorldToLocal(world.Min), Rect.WorldToLocal(world.Max));

    private void Place(TutorialPointer pointer, Box elementBounds)
    {
        _glow.Rect.LocalPosition = elementBounds.Centre;
        _glow.Sized(elementBounds.Size.X + GlowMargin, elementBounds.Size.Y + GlowMargin);
        var size = _bubble.Rect.Size;
        var maxOffset = App.Camera.CanvasSize / 2 - new Vector2(Margin);
        var sideways = pointer == TutorialPointer.SidewaysTail;
        // Direction from the element to the bubble.
        var direction = sideways ? new Vector2(elementBounds.Centre.X < 0 ? 1 : -1, 0) : new Vector2(0, elementBounds.Centre.Y > 0 ? -1 : 1);
        var (pointerImage, distance, fromBubble) = pointer == TutorialPointer.Arrow ? (_arrow, 212, 96) : (_tail, 84, TailHeight / 2 - TailOverlap);
        var position = elementBounds.Centre + direction * (elementBounds.Size / 2 + new Vector2(distance) + size / 2);
        _bubble.Rect.LocalPosition = position = Vector2.Clamp(position, size / 2 - maxOffset, maxOffset - size / 2);

        _arrow.Object.Active = pointerImage == _arrow;
        _tail.Object.Active = pointerImage == _tail;
        pointerImage.Rect.LocalRotation = sideways ? -90 * direction.X : direction.Y < 0 ? 180 : 0;
        pointerImage.Rect.LocalPosition = (Vector2.One - Vector2.Abs(direction)) * (elementBounds.Centre - position)
            - direction * (size / 2 + new Vector2(fromBubble));
        App.Tweens.Kill(_arrow);
        if (pointerImage == _arrow)
            _arrow.Rect.MoveYTo(_arrow.Rect.LocalPosition.Y + 10, 0.5f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(_arrow);
    }
}
