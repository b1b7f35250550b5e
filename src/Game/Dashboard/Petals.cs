namespace Morvane.Game;

public static class Petals
{
    /// <summary>They come from above the upper edge and fall all over the page, since long before anybody looked.</summary>
    public static Particles AddPetals(this UIRect page)
    {
        var drift = page.AddRect("Petals").At(-100, -80, 1442, 40).Pin(Side.Top).AddEffect(Emissions.Petals);
        drift.Play();
        for (var second = 0; second < 15; second++)
            drift.Update(1);
        return drift;
    }
}
