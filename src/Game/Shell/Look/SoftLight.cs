using System.Numerics;

namespace Morvane.Game;

/// <summary>Two layers of sun rays behind a picture. They slowly rotate in opposite directions.</summary>
/// <param name="turns">Whether the rays rotate. Use false if many of them are visible at once, because only moving rays have to be redrawn.</param>
public sealed class SoftLight(bool turns) : Behaviour
{
    private const float Smaller = 0.84f, Apart = 14;

    private UIRect _large = null!, _small = null!;

    protected override void OnCreated()
    {
        var size = Rect.Width;
        _large = Rect.AddPicture(Picture.sun_rays).Sized(size, size).Centred().Rect;
        _small = Rect.AddPicture(Picture.sun_rays).Sized(Smaller * size, Smaller * size).Centred().Rect;
        _small.LocalRotation = Apart;
    }

    protected override void OnEnabled()
    {
        if (!turns)
            return;
        Turn(_large, 90);
        Turn(_small, -90);
    }

    private void Turn(UIRect rays, float degrees) => rays.RotateTo(degrees, 15).Relative().Ease(Ease.Linear).Loops(-1, Loop.Increment).On(this);

    protected override void OnDisabled() => App.Tweens.Kill(this);
}

public static partial class Look
{
    /// <summary>Adds sun rays behind the main element of a page: <c>page.AddSoftLight(new(621, 970), 2300, Look.Gold.Face)</c>.</summary>
    public static SoftLight AddSoftLight(this IRect parent, Vector2 centre, float size, Color tint, bool turns = true)
    {
        var light = parent.Rect.AddRect("Light").Sized(size, size).Centred(centre.X, centre.Y).Add(new SoftLight(turns));
        foreach (var rays in light.Object.GetAll<Image>())
            (rays.Grey, rays.Color) = (true, tint.WithAlpha(0.8f));
        return light;
    }
}
