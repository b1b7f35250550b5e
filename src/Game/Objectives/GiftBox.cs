using System.Numerics;

namespace Morvane.Game;

/// <summary>Gift box with a bow, drawn in layers.</summary>
/// <param name="colour">Colour of the box: blue, coral, gold or lavender.</param>
public sealed class GiftBox(string colour) : Behaviour
{
    private UIRect _lid = null!;

    /// <summary>All pictures of the box, including its lid.</summary>
    private Image[] _layers = [];

    /// <summary>Parent for the content, which is drawn between the back and the front of the box.</summary>
    public UIRect ContentContainer { get; private set; } = null!;

    protected override void OnCreated()
    {
        var back = AddLayer(Rect, "body");
        ContentContainer = Rect.AddRect("Inside").Fill();
        var front = AddLayer(Rect, "front");
        _lid = Rect.AddRect("Lid").Sized(Rect.Width, Rect.Height).Centred();
        var lid = AddLayer(_lid, "lid");
        var bow = AddLayer(_lid, "bow");
        _layers = [back, front, lid, bow];
    }

    private Image AddLayer(UIRect parent, string layer) => parent.AddPicture(Picture.Find($"gift_{colour}_{layer}")!).Fill();

    /// <summary>Shows the closed box again, without an animation.</summary>
    public void Close()
    {
        App.Tweens.Kill(this);
        _lid.LocalPosition = default;
        _lid.LocalRotation = 0;
        SetAlpha(1);
    }

    private void SetAlpha(float alpha)
    {
        foreach (var layer in _layers)
            layer.Color = Color.White.WithAlpha(alpha);
    }

    public Tween LiftLid(float distance, float seconds) => _lid.MoveLocalTo(new Vector2(0, distance), seconds).SetEase(Ease.OutQuad).SetTarget(this);

    /// <summary>Throws the lid up. It falls to the ground on the left of the box.</summary>
    public Tween ThrowLidOff() => App.Tweens.CreateSequence()
        .Insert(0, _lid.MoveXTo(-350, 0.7f).SetEase(Ease.InOutSine))
        .Insert(0, _lid.MoveYTo(500, 0.35f).SetEase(Ease.InOutSine))
        .Insert(0.3f, _lid.MoveYTo(-200, 0.35f).SetEase(Ease.InOutSine))
        .Insert(0, _lid.RotateTo(45, 0.35f).SetEase(Ease.InOutSine))
        .Insert(0.35f, _lid.RotateTo(0, 0.35f).SetEase(Ease.InOutSine))
        .SetTarget(this);

    /// <summary>Fades the box, but not its content.</summary>
    public Tween FadeTo(float alpha, float seconds)
    {
        var fade = App.Tweens.CreateSequence();
        foreach (var layer in _layers)
            fade.Insert(0, layer.FadeTo(alpha, seconds));
        return fade.SetTarget(this);
    }
}

public static class GiftBoxExtensions
{
    public static GiftBox AddGiftBox(this IRect parent, string colour, float size) =>
        parent.Rect.AddRect($"Box {colour}").Sized(size, size).Add(new GiftBox(colour));
}
