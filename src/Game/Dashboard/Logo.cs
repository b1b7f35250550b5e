namespace Morvane.Game;

public static class Logo
{
    /// <summary>How much higher it stands at home than while the game loads.</summary>
    public const float Rise = 87;

    /// <summary>The name of the game below its three stones, where the loading screen has them.</summary>
    public static MorvaneLogoAnimations AddLogo(this UIRect page)
    {
        var logo = page.AddRect("Logo").At(0, 300, 1242, 480).Pin(Side.Top);
        return logo.Add(new MorvaneLogoAnimations(logo.AddPicture(Picture.logo_stones).At(321, 0), logo.AddPicture(Picture.logo).At(31, 206)));
    }
}
