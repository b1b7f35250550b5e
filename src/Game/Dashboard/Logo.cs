namespace Morvane.Game;

public static class Logo
{
    /// <summary>How much higher it stands at home than while the game loads.</summary>
    public const float Rise = 87;

    /// <summary>
    /// The name of the game below its three stones, where the loading screen has them. In a wide window it is smaller and higher: the
    /// garden stays free.
    /// </summary>
    public static MorvaneLogoAnimations AddLogo(this UIRect page)
    {
        var head = page.AddRect("Head").Fill();
        head.Pivot = new(0.5f, 1);
        head.FitBy(() =>
        {
            var wide = Wide.Is(head.App);
            (head.LocalScale, head.AnchoredPosition) = (new(wide ? 0.9f : 1), new(0, wide ? 172 : 0));
        });
        var logo = head.AddRect("Logo").At(0, 300, 1242, 480).Pin(Side.Top);
        return logo.Add(new MorvaneLogoAnimations(logo.AddPicture(Picture.logo_stones).At(321, 0), logo.AddPicture(Picture.logo).At(31, 206)));
    }
}
