using System.Numerics;

namespace Morvane.Game;

/// <summary>Glow in a slot of the queue bar after its tile has vanished.</summary>
public sealed class BurstMatchTileYellowGlowEffect : Behaviour
{
    private static readonly Color _yellow = Color.FromHex("#FFE16B"), _hiddenColor = _yellow.WithAlpha(0);
    private SpriteView _yellowGlowSprite = null!;

    protected override void OnCreated() =>
        _yellowGlowSprite = Object.Add(new SpriteView { Size = new Vector2(3), Color = _hiddenColor }).Show(Picture.glow);

    public void Animate()
    {
        App.Tweens.Kill(Object);
        App.Tweens.Kill(_yellowGlowSprite);
        _yellowGlowSprite.Color = _hiddenColor;
        Object.LocalScale = new Vector2(0.25f);
        Object.ScaleTo(0.5f, 0.5f);
        App.Tweens.CreateSequence().Append(_yellowGlowSprite.ColorTo(_yellow, 0.3f)).Append(_yellowGlowSprite.ColorTo(_hiddenColor, 0.2f));
    }
}

public sealed class TileSlotGlowPool(Func<SceneObject, BurstMatchTileYellowGlowEffect> factory) : GenericPool<BurstMatchTileYellowGlowEffect>(factory);
