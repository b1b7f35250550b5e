using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The blurred garden in the light of an hour, as the ground of a page. It covers its rectangle, whatever its shape.</summary>
public sealed class Backdrop(Gradient light) : SpriteVisual
{
    public static readonly Gradient Dusk = new(Color.Hex("#4B3563").WithAlpha(0.78f), Color.Hex("#3A2552").WithAlpha(0.86f)),
        Mist = new(Color.Hex("#DDF0EC").WithAlpha(0.3f), Color.Hex("#F6EBD8").WithAlpha(0.4f));

    public override Box Bounds => Rect.Bounds;

    protected override void OnCreated() => this.Show(Picture.garden_soft);

    protected override void Draw(Painter painter)
    {
        if (Sprite is not { } garden)
            return;
        var scale = MathF.Max(Bounds.Size.X / garden.Size.X, Bounds.Size.Y / garden.Size.Y);
        DrawSprite(painter, garden, Box.Around(Bounds.Centre, scale * garden.Size).Drawn);
        painter.DrawBox(Bounds.Drawn, light, Color);
    }
}
