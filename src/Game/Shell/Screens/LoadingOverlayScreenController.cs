namespace Morvane.Game;

/// <summary>Covers the whole window with a loading animation, e.g. before a level starts. Open screens stay open behind the overlay.</summary>
public sealed class LoadingOverlayScreenController : ScreenBase
{
    private UIRect _loader = null!;

    protected override void Build(UIRect page)
    {
        _loader = page.AddPicture(Picture.spinner).Sized(200, 200).Centred().Rect;
        _loader.Add<LoadingIconRotation>();
    }

    public override void ShowScreen(bool open)
    {
        if (open && !isScreenOpen)
            darkUnderlayImage!.Color = Color.White.WithAlpha(darkUnderlayImage.Color.A);
        base.ShowScreen(open);
        _loader.Active = open;
    }

    /// <summary>Makes the overlay black until it is next opened.</summary>
    public void SetToSolidBlack()
    {
        App.Tweens.Kill(darkUnderlayImage!);
        darkUnderlayImage!.Color = Color.Black;
    }
}
