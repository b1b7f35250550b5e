using System.Numerics;

namespace Morvane.Game;

/// <summary>Two layers of sun rays behind a picture. They slowly rotate in opposite directions.</summary>
/// <param name="isRotating">
/// Whether the rays rotate. Use false if many are visible at once, because rotating rays have to be redrawn in each frame.
/// </param>
public sealed class SunRays(bool isRotating) : Behaviour
{
    private const float SmallRaysScale = 0.84f, SmallRaysDegrees = 14;

    private UIRect _largeRays = null!, _smallRays = null!;

    protected override void OnCreated()
    {
        var size = Rect.Width;
        _largeRays = Rect.AddPicture(Picture.sun_rays).Sized(size, size).Centred().Rect;
        _smallRays = Rect.AddPicture(Picture.sun_rays).Sized(SmallRaysScale * size, SmallRaysScale * size).Centred().Rect;
        _smallRays.LocalRotation = SmallRaysDegrees;
    }

    protected override void OnEnabled()
    {
        if (!isRotating)
            return;
        RotateRays(_largeRays, 90);
        RotateRays(_smallRays, -90);
    }

    private void RotateRays(UIRect rays, float degrees) =>
        rays.RotateTo(degrees, 15).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);
}

public static partial class Theme
{
    /// <summary>Adds sun rays to a page. Call this before adding the element in front of them.</summary>
    /// <example><c>page.AddSunRays(new(621, 970), 2300, Theme.Gold.MainColor)</c></example>
    public static SunRays AddSunRays(this IRect parent, Vector2 centre, float size, Color tint, bool isRotating = true)
    {
        var light = parent.Rect.AddRect("Light").Sized(size, size).Centred(centre.X, centre.Y).Add(new SunRays(isRotating));
        foreach (var rays in light.Object.GetBehavioursInTree<Image>())
        {
            rays.IsGrey = true;
            rays.Color = tint.WithAlpha(0.8f);
        }
        return light;
    }
}
