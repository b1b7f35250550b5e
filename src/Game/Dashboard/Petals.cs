using Morvane.Engine;

namespace Morvane.Game;

/// <summary>Petals in the morning wind, as soon as their pictures are there.</summary>
public sealed class Petals : Behaviour
{
    private HeldArt _art = null!;
    private Particles _drift = null!;

    protected override void OnCreated()
    {
        _art = Object.Add(new HeldArt("effects"));
        _drift = Object.Add(new Particles());
    }

    protected override void OnEnabled()
    {
        Art.Arrived += Begin;
        Begin();
    }

    protected override void OnDisabled() => Art.Arrived -= Begin;

    private void Begin()
    {
        if (!_art.Ready || _drift.Playing)
            return;
        _drift.Emission = new Emission
        {
            Sprites = [Art.Sprite(Picture.petal_1)!, Art.Sprite(Picture.petal_2)!, Art.Sprite(Picture.petal_3)!],
            Rate = 3,
            Life = (12, 18),
            Direction = (-110, -60),
            Speed = (120, 260),
            Size = (20, 44),
            Rotation = (0, 360),
            Spin = (-60, 60),
            Fade = new Curve((0, 0), (0.05f, 1), (0.9f, 1), (1, 0)),
        };
        _drift.Play();
        // They have been falling since long before anybody looked.
        for (var second = 0; second < 15; second++)
            _drift.Update(1);
    }
}

public static class AddPetalsTo
{
    /// <summary>They come from above the upper edge and fall all over the page.</summary>
    public static Petals AddPetals(this UIRect page) => page.AddRect("Petals").At(-100, -80, 1442, 40).Pin(Side.Top).Add<Petals>();
}
