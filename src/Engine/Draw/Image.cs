namespace Morvane.Engine;

/// <summary>A sprite that fills its rectangle; without a sprite, a plain coloured one.</summary>
public sealed class Image : Visual
{
    public Sprite? Sprite { get; set; }

    public override Box Bounds => ((UIRect)Object).Bounds;

    protected internal override void Draw(Painter painter)
    {
        if (Sprite is { } sprite)
            painter.DrawImage(sprite.Image, sprite.Source, Bounds.Drawn, Color);
        else
            painter.DrawBox(Bounds.Drawn, Color);
    }
}
