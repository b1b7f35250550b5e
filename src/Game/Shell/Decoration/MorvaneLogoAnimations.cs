namespace Morvane.Game;

/// <summary>Animates the logo: its three stones grow one after another, followed by their icons, and then by the name.</summary>
/// <param name="stones">Picture of all three stones, shown before and after the animation.</param>
public sealed class MorvaneLogoAnimations(Image stones, Image name) : Behaviour
{
    private sealed record Stone(Picture Sign, float X, float Y, float Tilt, float Scale, float Start);

    /// <summary>
    /// X and Y are the centre of a stone within the picture of all three. Start is the time in seconds at which the stone begins to grow.
    /// </summary>
    private static readonly Stone[] Stones =
    [
        new(Picture.leaf, 120.9f, 127.3f, 10, 0.895f, 0), new(Picture.bell, 480.5f, 126.8f, -10, 0.895f, 0.125f),
        new(Picture.lotus, 300, 104.5f, 0, 1, 0.25f),
    ];

    private static readonly Curve Growth = new((0, 0), (0.6f, 1.12f), (0.8f, 0.97f), (1, 1));

    private Particles _sparks = null!;

    protected override void OnCreated() => _sparks = name.AddEffect(Emissions.Explosion);

    public IEnumerator<Wait> C_StartAnimations()
    {
        stones.Color = name.Color = Color.Clear;
        var parts = stones.Rect.AddRect("Stones").Fill();
        foreach (var stone in Stones)
            Grow(parts, stone);
        yield return Wait.Seconds(0.5f);
        name.FadeTo(1, 0.25f);
        name.Object.ScaleTo(1, 0.5f).From(2.5f).Ease(Ease.OutBack);
        _sparks.Play();
        yield return Wait.Seconds(0.5f);
        stones.Color = Color.White;
        parts.Destroy();
    }

    private static void Grow(UIRect parts, Stone stone)
    {
        var face = parts.AddPicture(Picture.logo_stone).Centred(stone.X, stone.Y);
        (face.Color, face.Object.LocalRotation) = (Color.Clear, stone.Tilt);
        face.FadeTo(1, 0.3f).Delay(stone.Start);
        face.Object.ScaleTo(stone.Scale, 0.5f).From(0).Ease(Growth).Delay(stone.Start);

        var sign = face.AddPicture(stone.Sign).Sized(140.8f, 140.8f).Centred(95.1f, 95.1f);
        sign.Color = Color.Clear;
        sign.FadeTo(1, 0.3f).Delay(stone.Start + 0.3f);
        sign.Object.ScaleTo(1, 0.3f).From(0.5f).Ease(Ease.OutCirc).Delay(stone.Start + 0.4f);
    }
}
