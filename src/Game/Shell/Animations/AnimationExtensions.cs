namespace Morvane.Game;

public static class AnimationExtensions
{
    /// <summary>
    /// Adds a <see cref="UIElementAnimation"/> to show and hide an element. If the animation moves the element, position the element before this call,
    /// because it returns to that position whenever it is shown.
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
