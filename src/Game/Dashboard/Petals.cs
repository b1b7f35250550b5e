namespace Morvane.Game;

public static class Petals
{
    /// <summary>
    /// Adds petals that fall from the upper edge of a page. Simulates the first 15 seconds in advance, so that there are petals everywhere from the
    /// beginning.
    /// </summary>
    public static Particles AddPetals(this UIRect page)
    {
        var drift = page.AddRect("Petals").At(-100, -80, 1442, 40).Pin(Side.Top).AddEffect(Emissions.Petals);
        drift.Play();
        for (var second = 0; second < 15; second++)
            drift.Update(1);
        return drift;
    }
}
