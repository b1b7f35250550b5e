namespace Morvane.Game;

public static class Logo
{
    /// <summary>Distance by which the logo is higher on the dashboard than on the loading screen, in design units.</summary>
    public const float DashboardOffsetY = 87;

    /// <summary>
    /// Adds the logo at its position on the loading screen. The logo consists of three stones above the name of the game. In wide windows, the logo is
    /// smaller and further up, so that it covers less of the garden.
    /// </summary>
    public static MorvaneLogoAnimations AddLogo(this UIRect page)
    {
        var logoContainer = page.AddRect("Head").Fill();
        logoContainer.Pivot = new(0.5f, 1);
        logoContainer.AddWindowLayout(() =>
        {
            var isWide = WideLayout.IsActive(logoContainer.App);
            logoContainer.LocalScale = new(isWide ? 0.9f : 1);
            logoContainer.AnchoredPosition = new(0, isWide ? 172 : 0);
        });
        var logo = logoContainer.AddRect("Logo").At(0, 300, 1242, 480).Pin(Side.Top);
        var stones = logo.AddPicture(Picture.logo_stones).At(321, 0);
        var name = logo.AddPicture(Picture.logo).At(31, 206);
        return logo.Add(new MorvaneLogoAnimations(stones, name));
    }
}
