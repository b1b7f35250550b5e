using System.Numerics;

namespace Morvane.Game;

/// <summary>Speech bubble of a tutorial. It points at the explained element, which has a soft glow behind it.</summary>
/// <param name="onConfirm">Called when the bubble's button is pressed.</param>
public sealed class TutorialBubble(Action onConfirm) : Behaviour
{
    private const float FrameWidth = 28, ButtonHeight = 142, AnimationDuration = 0.2f;

    /// <summary>Space between the text and the frame of the bubble.</summary>
    private const float TextMarginX = 62, TextMarginY = 36;

    /// <summary>Light behind the explained element.</summary>
    private Image _glow = null!;

    private Image _bubble = null!;

    /// <summary>Dark field with the text.</summary>
    private Image _well = null!;
    private Label _text = null!;
    private Button _confirmButton = null!;

    /// <summary>Pictures that point from the bubble to the element. Only one of them is visible.</summary>
    private Image _arrow = null!, _tail = null!;

    /// <summary>The tutorial and its explained element. Null while the bubble is hidden.</summary>
    private (Tutorial Tutorial, UIRect Element)? _current;

    protected override void OnCreated()
    {
        _glow = Rect.AddPicture(Picture.glow);
        _glow.Color = Color.FromHex("#FFF3C4");
        _bubble = Rect.AddPicture(Picture.tutorial_bubble);
        _tail = _bubble.AddPicture(Picture.tutorial_bubble_tail);
        _arrow = _bubble.AddPicture(Picture.hint_arrow);
        _well = _bubble.AddPicture(Picture.well);
        _text = _well.AddLabel("", Theme.StyleText);
        _text.FontSize = 52;
        _text.Color = Color.White;
        _text.LineSpacing = 1.12f;
        _confirmButton = _bubble.AddButton(Theme.Jade, Text("got_it_upper"), onConfirm).Sized(430, ButtonHeight).Named("GotIt");
        Object.Active = false;
        // After a resize, wait until all other elements have moved before placing the bubble.
        Rect.AddWindowLayout(() => App.Tasks.RunDelayed(0, UpdatePosition, Object));
    }

    public void Show(Tutorial tutorial, UIRect element)
    {
        App.Tweens.Kill(this);
        Object.Active = true;
        SetText(tutorial);
        _current = (tutorial, element);
        UpdatePosition();
        _bubble.Object.ScaleTo(1, AnimationDuration).From(0).SetEase(Ease.OutBack).SetTarget(this);
        _glow.FadeTo(1, AnimationDuration).From(0).SetTarget(this);
    }

    /// <summary>Sets the text, and fits the bubble to it.</summary>
    private void SetText(Tutorial tutorial)
    {
        _text.Text = Text(tutorial.Text, ("open_color_tag", "<color=#FFE200>"), ("close_color_tag", "</color>"));
        var maxBubbleWidth = tutorial.Pointer == TutorialPointer.SidewaysTail ? 860 : 1000;
        var textSize = _text.WrapEvenly(maxBubbleWidth - 2 * (FrameWidth + TextMarginX)).Measure();
        var buttonSpace = tutorial.HasConfirmButton ? ButtonHeight + 14 : 0;
        _bubble.Sized(textSize.X + 2 * (FrameWidth + TextMarginX), textSize.Y + 2 * (FrameWidth + TextMarginY) + buttonSpace + 8);
        _well.At(FrameWidth, FrameWidth, textSize.X + 2 * TextMarginX, textSize.Y + 2 * TextMarginY);
        _text.Centred();
        _confirmButton.Object.Active = tutorial.HasConfirmButton;
        _confirmButton.Centred(_bubble.Rect.Width / 2, _bubble.Rect.Height - 30 - ButtonHeight / 2);
    }

    /// <summary>Places the bubble again after the explained element has moved.</summary>
    public void UpdatePosition()
    {
        if (_current is not { } current || !current.Element.IsAlive())
            return;
        var worldBounds = current.Element.WorldBounds;
        var elementBounds = new Box(Rect.WorldToLocal(worldBounds.Min), Rect.WorldToLocal(worldBounds.Max));
        _glow.Rect.LocalPosition = elementBounds.Centre;
        _glow.Sized(elementBounds.Size.X + 230, elementBounds.Size.Y + 230);

        var pointer = current.Tutorial.Pointer;
        var direction = GetDirectionToBubble(pointer, elementBounds);
        var bubblePosition = GetBubblePosition(pointer, elementBounds, direction);
        _bubble.Rect.LocalPosition = bubblePosition;
        PlacePointer(pointer, direction, bubbleToElement: elementBounds.Centre - bubblePosition);
    }

    /// <summary>Returns the direction from the element to the bubble, as a vector of length 1. The bubble is on the side with more space.</summary>
    private static Vector2 GetDirectionToBubble(TutorialPointer pointer, Box elementBounds)
    {
        if (pointer == TutorialPointer.SidewaysTail)
            return new Vector2(elementBounds.Centre.X < 0 ? 1 : -1, 0);
        return new Vector2(0, elementBounds.Centre.Y > 0 ? -1 : 1);
    }

    private Vector2 GetBubblePosition(TutorialPointer pointer, Box elementBounds, Vector2 direction)
    {
        var size = _bubble.Rect.Size;
        var distance = pointer == TutorialPointer.Arrow ? 212 : 84;
        var position = elementBounds.Centre + direction * (elementBounds.Size / 2 + new Vector2(distance) + size / 2);
        // Keep the whole bubble inside the window.
        var limit = App.Camera.CanvasSize / 2 - new Vector2(38) - size / 2;
        return Vector2.Clamp(position, -limit, limit);
    }

    /// <summary>Places the arrow or the tail at the edge of the bubble that faces the element.</summary>
    private void PlacePointer(TutorialPointer pointer, Vector2 direction, Vector2 bubbleToElement)
    {
        var hasArrow = pointer == TutorialPointer.Arrow;
        _arrow.Object.Active = hasArrow;
        _tail.Object.Active = !hasArrow;
        var image = hasArrow ? _arrow : _tail;
        image.Rect.LocalRotation = GetPointerRotation(direction);
        var distanceFromBubble = hasArrow ? 96 : 20;
        // Move the pointer along the edge until it is in line with the element.
        var alongEdge = (Vector2.One - Vector2.Abs(direction)) * bubbleToElement;
        image.Rect.LocalPosition = alongEdge - direction * (_bubble.Rect.Size / 2 + new Vector2(distanceFromBubble));
        App.Tweens.Kill(_arrow);
        if (hasArrow)
            _arrow.Rect.MoveYTo(_arrow.Rect.LocalPosition.Y + 10, 0.5f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(_arrow);
    }

    /// <summary>Returns the rotation of a picture that points down without rotation.</summary>
    /// <param name="direction">Direction from the element to the bubble.</param>
    private static float GetPointerRotation(Vector2 direction)
    {
        if (direction.X != 0)
            return -90 * direction.X;
        return direction.Y < 0 ? 180 : 0;
    }

    public void Hide()
    {
        _current = null;
        if (!Object.Active)
            return;
        App.Tweens.Kill(this);
        _glow.FadeTo(0, AnimationDuration).SetTarget(this);
        _bubble.Object.ScaleTo(0, AnimationDuration).SetTarget(this).OnComplete(() => Object.Active = false);
    }
}
