using System.Numerics;

namespace Morvane.Game;

/// <summary>Closed gift box in front of turning sun rays. When it opens, it stretches and throws off its lid.</summary>
/// <param name="colour">Colour of the box: blue, coral, gold or lavender.</param>
public sealed class GiftBoxUI(string colour) : Behaviour
{
    public const float BoxSize = 424;

    private Image _sunrays = null!;
    private GiftBox _box = null!;

    /// <summary>Container of the box. Its pivot is at the bottom, so that the box stays on the ground while its height changes.</summary>
    private UIRect _body = null!;

    protected override void OnCreated()
    {
        _sunrays = Rect.AddPicture(Picture.sun_rays).Sized(2 * BoxSize, 2 * BoxSize).Centred();
        _body = Rect.AddRect("Body").Sized(BoxSize, BoxSize);
        _body.Pivot = new(0.5f, 0);
        _body.Centred();
        _box = _body.AddGiftBox(colour, BoxSize).Centred();
    }

    protected override void OnEnabled() => _sunrays.FadeTo(1, 1).From(0).SetTarget(_sunrays);
    protected override void OnDisabled() => CancelIdleAnim();

    /// <summary>Shows the closed box again, without an animation.</summary>
    public void ResetPose()
    {
        CancelIdleAnim();
        _box.Close();
        _sunrays.Color = Color.White;
    }

    /// <summary>Makes the box breathe and the rays turn until the box is opened.</summary>
    public void StartIdleAnim()
    {
        _body.ScaleYTo(0.95f, 0.5f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetTarget(_body);
        _sunrays.Object.LocalRotation = 0;
        _sunrays.Object.RotateTo(-90, 5).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(_sunrays);
    }

    /// <summary>Stops the box and the rays immediately.</summary>
    public void CancelIdleAnim()
    {
        App.Tweens.Kill(_body);
        App.Tweens.Kill(_sunrays);
        _body.LocalScale = new(1);
    }

    /// <summary>Opens the box. If it is already opening, starts again with the closed box.</summary>
    public void OpenGiftAnimation()
    {
        App.Tweens.Kill(_body);
        _box.Close();
        _sunrays.FadeTo(0, 0.5f).SetTarget(_sunrays).OnComplete(() => App.Tweens.Kill(_sunrays));
        App.Tweens.CreateSequence()
            // The box ducks, jumps up, and comes to rest.
            .Insert(0, _body.ScaleTo(new Vector2(1.05f, 0.8f), 0.6f).SetEase(Ease.OutSine))
            .Insert(0.6f, _body.ScaleTo(new Vector2(0.8f, 1.3f), 0.3f).SetEase(Ease.OutSine))
            .Insert(0.9f, _body.ScaleTo(1, 0.3f).SetEase(Ease.OutSine))
            .InsertCallback(0.7f, () => _box.ThrowLidOff())
            .SetTarget(_body);
    }
}
