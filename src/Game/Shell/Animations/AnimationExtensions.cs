namespace Morvane.Game;

public static class AnimationExtensions
{
    /// <summary>
    /// Adds a <see cref="UIElementAnimation"/> to show and hide an element. Position the element first: whenever it is shown, it returns to its current
    /// position.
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
