namespace Morvane.Game;

/// <summary>
/// Darkens the covered quarters of a tile. When they change, one sprite with the old shade fades out, and another with the new shade fades in.
/// </summary>
internal sealed class TileShade(SceneObject parent)
{
    private SpriteView _previousShade = AddSprite(parent), _shade = AddSprite(parent);

    /// <summary>Bit mask of the shaded quarters, with one bit per <see cref="Rules.Corner"/>.</summary>
    public int QuartersMask { get; private set; }

    private static SpriteView AddSprite(SceneObject parent) =>
        parent.AddChild("Shade").Add(new SpriteView { Size = MorvaneTile.Size, Enabled = false });

    public void FadeTo(int quartersMask, float duration)
    {
        QuartersMask = quartersMask;
        (_shade, _previousShade) = (_previousShade, _shade);
        FadeSprite(_previousShade, 0, duration);
        _shade.Sprite = StonesLocaldatabase.GetShadeSprite(quartersMask);
        _shade.Color = Color.Clear;
        FadeSprite(_shade, quartersMask == 0 ? 0 : 1, duration);
    }

    private static void FadeSprite(SpriteView sprite, float alpha, float duration)
    {
        sprite.App.Tweens.Kill(sprite);
        sprite.Enabled = true;
        if (duration > 0)
            sprite.FadeTo(alpha, duration).SetEase(Ease.InOutSine).OnComplete(() => sprite.Enabled = alpha > 0);
        else
        {
            sprite.Color = Color.White.WithAlpha(alpha);
            sprite.Enabled = alpha > 0;
        }
    }

    /// <summary>Loads the sprite of the current tileset.</summary>
    public void UpdateSprite()
    {
        _shade.Sprite = StonesLocaldatabase.GetShadeSprite(QuartersMask);
        _previousShade.Enabled = false;
    }
}
