namespace Morvane.Game;

/// <summary>A framed view of the land in which the level lies, with other things in front of it.</summary>
/// <param name="middle">Which part of the land's height is in the middle of the frame.</param>
public sealed class ChapterView(float middle) : Behaviour
{
    private const float Frame = 8, Corner = 44;

    /// <summary>How high a land is for its width.</summary>
    private const float Height = 2688 / 1242f;

    private ShownBackground _picture = null!;

    /// <summary>Things in front of the land; nothing of them stands out of the frame.</summary>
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

    /// <summary>Shows what stands behind the level now.</summary>
    public void Refresh() => _picture.Address = BackgroundsController.Instance?.CurrentPicture;
}
