namespace Morvane.Game;

/// <summary>Animates the logo: its three stones grow one after another, followed by their icons, and then by the name.</summary>
/// <param name="stonesImage">Picture of all three stones, shown before and after the animation.</param>
public sealed class MorvaneLogoAnimations(Image stonesImage, Image nameImage) : Behaviour
{
    /// <param name="X">Distance of the stone's centre from the left edge of the picture with all three stones.</param>
    /// <param name="Y">Distance of the stone's centre from the upper edge of that picture.</param>
    /// <param name="StartTime">Seconds until the stone begins to grow.</param>
    private sealed record Stone(Picture Icon, float X, float Y, float Rotation, float Scale, float StartTime);

    private static readonly Stone[] Stones =
    [
        new(Picture.leaf, 120.9f, 127.3f, Rotation: 10, Scale: 0.895f, StartTime: 0),
        new(Picture.bell, 480.5f, 126.8f, Rotation: -10, Scale: 0.895f, StartTime: 0.125f),
        new(Picture.lotus, 300, 104.5f, Rotation: 0, Scale: 1, StartTime: 0.25f),
    ];

    private static readonly Curve GrowthCurve = new((0, 0), (0.6f, 1.12f), (0.8f, 0.97f), (1, 1));

    private Particles _sparks = null!;

    protected override void OnCreated()
    {
        // The sparks start all over the name, but belong to its parent. Otherwise, they would shrink with the name, and move inwards.
        var nameParent = (UIRect)nameImage.Object.Parent!;
        _sparks = nameParent.AddEffect(Emissions.Explosion with { AreaSize = nameImage.Rect.Size });
        _sparks.Object.LocalPosition = nameImage.Object.LocalPosition;
    }

    public IEnumerator<Wait> C_StartAnimations()
    {
        stonesImage.Color = nameImage.Color = Color.Clear;
        var container = stonesImage.Rect.AddRect("Stones").Fill();
        foreach (var stone in Stones)
            AnimateStone(container, stone);
        yield return Wait.Seconds(0.5f);
        nameImage.FadeTo(1, 0.25f);
        nameImage.Object.ScaleTo(1, 0.5f).From(2.5f).SetEase(Ease.OutBack);
        _sparks.Play();
        yield return Wait.Seconds(0.5f);
        stonesImage.Color = Color.White;
        container.Destroy();
    }

    private static void AnimateStone(UIRect container, Stone stone)
    {
        var image = container.AddPicture(Picture.logo_stone).Centred(stone.X, stone.Y);
        image.Color = Color.Clear;
        image.Object.LocalRotation = stone.Rotation;
        image.FadeTo(1, 0.3f).SetDelay(stone.StartTime);
        image.Object.ScaleTo(stone.Scale, 0.5f).From(0).SetEase(GrowthCurve).SetDelay(stone.StartTime);

        var icon = image.AddPicture(stone.Icon).Sized(140.8f, 140.8f).Centred(95.1f, 95.1f);
        icon.Color = Color.Clear;
        icon.FadeTo(1, 0.3f).SetDelay(stone.StartTime + 0.3f);
        icon.Object.ScaleTo(1, 0.3f).From(0.5f).SetEase(Ease.OutCirc).SetDelay(stone.StartTime + 0.4f);
    }
}
