/*
 * Creates tweens by handing Tweens.To a getter, a setter, an end value and a duration, with the
 * animated object as the target. To builds the tween, whose constructor registers it for later
 * updates, so callers only chain options onto the result. The getter supplies the start value when
 * the tween begins, not when the method is called. Because the object is the target, Tweens.Kill
 * can find the tween by it, and a tween whose speed is being changed ends the speed change when it
 * ends itself.
 */
using System.Numerics;

namespace Morvane.Engine;

/// <summary>Tweens for the common properties of objects, visuals and sounds.</summary>
public static class TweenExtensions
{
    // Position

    public static Tween<Vector2> MoveTo(this SceneObject target, Vector2 worldPosition, float seconds) =>
        target.App.Tweens.To(target, static o => o.Position, static (o, v) => o.Position = v, worldPosition, seconds);

    /// <summary>
    /// Sets both coordinates on each update. If it overlaps with MoveXTo or MoveYTo on the same
    /// object, the tween updated last decides the shared axis. PunchPosition, JumpTo and FollowPath
    /// build on this tween and replace its interpolation.
    /// </summary>
    public static Tween<Vector2> MoveLocalTo(this SceneObject target, Vector2 localPosition, float seconds) =>
        target.App.Tweens.To(target, static o => o.LocalPosition, static (o, v) => o.LocalPosition = v, localPosition, seconds);

    /// <summary>
    /// The setter copies the position as it is at that moment and replaces only X: at (3, 5), a
    /// value of 4 gives (4, 5). MoveYTo can therefore run at the same time with its own duration
    /// and ease.
    /// </summary>
    public static Tween<float> MoveXTo(this SceneObject target, float localX, float seconds) => target.App.Tweens.To(target,
        static o => o.LocalPosition.X, static (o, x) => o.LocalPosition = o.LocalPosition with { X = x }, localX, seconds);

    public static Tween<float> MoveYTo(this SceneObject target, float localY, float seconds) => target.App.Tweens.To(target,
        static o => o.LocalPosition.Y, static (o, y) => o.LocalPosition = o.LocalPosition with { Y = y }, localY, seconds);

    public static Tween<Vector2> MoveAnchoredTo(this UIRect rect, Vector2 anchoredPosition, float seconds) =>
        rect.App.Tweens.To(rect, static r => r.AnchoredPosition, static (r, v) => r.AnchoredPosition = v, anchoredPosition, seconds);

    public static Tween<float> MoveAnchoredXTo(this UIRect rect, float x, float seconds) => rect.App.Tweens.To(rect,
        static r => r.AnchoredPosition.X, static (r, x) => r.AnchoredPosition = r.AnchoredPosition with { X = x }, x, seconds);

    public static Tween<float> MoveAnchoredYTo(this UIRect rect, float y, float seconds) => rect.App.Tweens.To(rect,
        static r => r.AnchoredPosition.Y, static (r, y) => r.AnchoredPosition = r.AnchoredPosition with { Y = y }, y, seconds);

    // Size and rotation

    public static Tween<Vector2> ScaleTo(this SceneObject target, Vector2 scale, float seconds) =>
        target.App.Tweens.To(target, static o => o.LocalScale, static (o, v) => o.LocalScale = v, scale, seconds);

    public static Tween<Vector2> ScaleTo(this SceneObject target, float scale, float seconds) => target.ScaleTo(new Vector2(scale), seconds);

    /// <summary>
    /// Lets a uniform scale start from a plain number: ScaleTo(1, 0.5f).From(0) starts at (0, 0).
    /// It accepts any Vector2 tween, so after MoveTo it sets both coordinates to the same number.
    /// </summary>
    public static Tween<Vector2> From(this Tween<Vector2> tween, float value) => tween.From(new Vector2(value));

    public static Tween<float> ScaleXTo(this SceneObject target, float scale, float seconds) => target.App.Tweens.To(target,
        static o => o.LocalScale.X, static (o, x) => o.LocalScale = o.LocalScale with { X = x }, scale, seconds);

    public static Tween<float> ScaleYTo(this SceneObject target, float scale, float seconds) => target.App.Tweens.To(target,
        static o => o.LocalScale.Y, static (o, y) => o.LocalScale = o.LocalScale with { Y = y }, scale, seconds);

    public static Tween<Vector2> SizeTo(this UIRect rect, Vector2 size, float seconds) =>
        rect.App.Tweens.To(rect, static r => r.Size, static (r, v) => r.Size = v, size, seconds);

    public static Tween<float> WidthTo(this UIRect rect, float width, float seconds) =>
        rect.App.Tweens.To(rect, static r => r.Width, static (r, v) => r.Width = v, width, seconds);

    /// <summary>
    /// Rotates to an angle, which can include full turns: rotating from 0 to 720 makes two turns. If the angle is below 360, full turns are
    /// first removed from the current rotation.
    /// </summary>
    public static Tween<float> RotateTo(this SceneObject target, float degrees, float seconds)
    {
        // The remainder keeps its sign and looks the same on screen: 725 becomes 5, so rotating to
        // 90 turns by 85 degrees instead of back by 635. It doesn't pick the shorter way round:
        // 350 to 10 still turns back by 340. This runs at the call, even if the tween has a delay.
        if (MathF.Abs(degrees) < 360)
            target.LocalRotation %= 360;
        // Full turns gained after the call stay in the start value. In a sequence that rotates to
        // 720 and then to 90, the second tween turns back by 630 degrees.
        return target.App.Tweens.To(target, static o => o.LocalRotation, static (o, v) => o.LocalRotation = v, degrees, seconds);
    }

    // Appearance

    public static Tween<Color> ColorTo(this Visual visual, Color color, float seconds) =>
        visual.App.Tweens.To(visual, static v => v.Color, static (v, c) => v.Color = c, color, seconds);

    /// <summary>
    /// Replaces only the alpha of the current colour, so other code can change red, green and blue
    /// during the fade. ColorTo sets the whole colour, alpha included, and would compete with it.
    /// </summary>
    public static Tween<float> FadeTo(this Visual visual, float alpha, float seconds) => visual.App.Tweens.To(visual,
        static v => v.Color.A, static (v, a) => v.Color = v.Color with { A = a }, alpha, seconds);

    public static Tween<float> FadeTo(this CanvasGroup group, float alpha, float seconds) =>
        group.App.Tweens.To(group, static g => g.Alpha, static (g, a) => g.Alpha = a, alpha, seconds);

    public static Tween<float> FillTo(this Image image, float amount, float seconds) =>
        image.App.Tweens.To(image, static i => i.FillAmount, static (i, part) => i.FillAmount = part, amount, seconds);

    /// <summary>
    /// Only the volume changes. Nothing here stops playback when it reaches 0, so use OnComplete
    /// for that.
    /// </summary>
    public static Tween<float> FadeTo(this AudioSource source, float volume, float seconds) =>
        source.App.Tweens.To(source, static s => s.Volume, static (s, v) => s.Volume = v, volume, seconds);

    /// <summary>Gradually changes the speed of another tween.</summary>
    public static Tween<float> ChangeSpeedTo(this Tween tween, float speed, float seconds) =>
        tween.App.Tweens.To(tween, static t => t.Speed, static (t, v) => t.Speed = v, speed, seconds);
}
