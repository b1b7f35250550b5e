namespace Morvane.Game;

/// <summary>Background picture that shows the koi pond from above.</summary>
internal sealed class PondBackground : SpriteVisual
{
    private const int Chapter = 2, Subchapter = 1;

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated()
    {
        Object.Add(new BackgroundLoader { BackgroundFillsWindow = true });
        ContentPacksManager.LoadBackgroundAsync(Chapter, Subchapter, this);
    }

    protected override void Draw(Painter painter)
    {
        if (Sprite is null)
            return;
        // Cover the whole window, and cut off what doesn't fit.
        var size = Sprite.Size;
        var scale = MathF.Max(Bounds.Size.X / size.X, Bounds.Size.Y / size.Y);
        DrawSprite(painter, Sprite, Box.FromCentre(Bounds.Centre, scale * size).SkiaRect);
    }
}
