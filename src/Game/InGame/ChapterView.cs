namespace Morvane.Game;

/// <summary>Framed picture of the level's background landscape. Other elements can be placed in front of it.</summary>
/// <param name="middle">Vertical position in the landscape that is shown in the centre of the frame, from 0 (top) to 1 (bottom).</param>
public sealed class ChapterView(float middle) : Behaviour
{
    private const float Frame = 8, Corner = 44;

    /// <summary>Height of a landscape divided by its width.</summary>
    private const float Height = 2688 / 1242f;

    private ShownBackground _picture = null!;

    /// <summary>Container for elements in front of the landscape. They are clipped at the frame.</summary>
    public UIRect Front { get; private set; } = null!;

    protected override void OnCreated()
    {
        Rect.AddBox(Color.Hex("#D9AE75"), Corner).Fill(new Edges(0, 6, 0, -6));
        Rect.AddBox(Color.White, Corner).Fill();
        Front = Rect.AddRect("Land").Fill(new Edges(Frame));
        Front.Add(new Mask { Corner = Corner - Frame });
        var (width, height) = (Front.Width, Front.Width * Height);
        var land = Front.AddImage(null).At(0, Front.Height / 2 - middle * height, width, height);
        land.SpriteOnly = true;
        _picture = land.Object.Add<ShownBackground>();
    }

    /// <summary>Updates the picture to the current background of the level.</summary>
    public void Refresh() => _picture.Address = BackgroundsController.Instance?.CurrentPicture;
}
