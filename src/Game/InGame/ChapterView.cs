namespace Morvane.Game;

/// <summary>Framed picture of the level's background landscape, with space for other elements in front of it.</summary>
/// <param name="centreY">Vertical position in the landscape that is shown in the centre of the frame, from 0 (top) to 1 (bottom).</param>
public sealed class ChapterView(float centreY) : Behaviour
{
    private const float FrameWidth = 8, CornerRadius = 44;

    /// <summary>Height of a background picture divided by its width.</summary>
    private const float HeightToWidthRatio = 2688 / 1242f;

    private BackgroundLoader _backgroundLoader = null!;

    /// <summary>Container for elements in front of the landscape. They are clipped at the frame.</summary>
    public UIRect ForegroundRect { get; private set; } = null!;

    protected override void OnCreated()
    {
        Rect.AddBox(Color.FromHex("#D9AE75"), CornerRadius).Fill(new Edges(0, 6, 0, -6));
        Rect.AddBox(Color.White, CornerRadius).Fill();
        ForegroundRect = Rect.AddRect("Land").Fill(new Edges(FrameWidth));
        ForegroundRect.Add(new Mask { CornerRadius = CornerRadius - FrameWidth });
        var width = ForegroundRect.Width;
        var height = ForegroundRect.Width * HeightToWidthRatio;
        var land = ForegroundRect.AddImage(null).At(0, ForegroundRect.Height / 2 - centreY * height, width, height);
        land.HidesWithoutSprite = true;
        _backgroundLoader = land.Object.Add<BackgroundLoader>();
    }

    /// <summary>Updates the picture to the current background of the level.</summary>
    public void Refresh() => _backgroundLoader.Address = BackgroundsController.Instance?.CurrentBackgroundAddress;
}
