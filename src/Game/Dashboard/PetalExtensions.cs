namespace Morvane.Game;

public static class PetalExtensions
{
    /// <summary>
    /// Adds petals that fall from the upper edge of a page. Simulates the first 15 seconds in advance, so that there are petals all over the page
    /// from the start.
    /// </summary>
    public static Particles AddPetals(this UIRect page)
    {
        var particles = page.AddRect("Petals").At(-100, -80, 1442, 40).Pin(Side.Top).AddEffect(Emissions.Petals);
        particles.Play();
        for (var second = 0; second < 15; second++)
            particles.Update(1);
        return particles;
    }
}
