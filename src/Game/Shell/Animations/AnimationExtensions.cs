namespace Morvane.Game;

public static class AnimationExtensions
{
    /// <summary>
    /// Adds a <see cref="UIElementAnimation"/> to show and hide a part of a screen. Position the part first: its current position becomes the
    /// visible one.
    /// </summary>
    public static UIElementAnimation AddAnimation(this IRect element, E_ElementAppearAnimationType type, bool startHidden = true,
        float movingDistance = 300) =>
        element.Rect.Add(new UIElementAnimation
        {
            animationType = type,
            startHidden = startHidden,
            movingDistance = movingDistance,
            showEaseType = type == E_ElementAppearAnimationType.popUp ? Ease.OutBack : Ease.OutSine,
        });
}
