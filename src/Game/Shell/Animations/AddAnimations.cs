namespace Morvane.Game;

public static class AddAnimations
{
    /// <summary>
    /// Lets a part of a screen come and go with a movement: call <see cref="UIElementAnimation.Show"/>. What pops up swings a little
    /// beyond its size. Comes after the place.
    /// </summary>
    public static UIElementAnimation AddAnimation(this IRect part, E_ElementAppearAnimationType type, bool startHidden = true,
        float movingDistance = 300) =>
        part.Rect.Add(new UIElementAnimation
        {
            animationType = type,
            startHidden = startHidden,
            movingDistance = movingDistance,
            showEaseType = type == E_ElementAppearAnimationType.popUp ? Ease.OutBack : Ease.OutSine,
        });
}
