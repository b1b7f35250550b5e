using System.Numerics;

namespace Morvane.Game;

/// <summary>The piggy bank in pink light, with sparks around it.</summary>
internal sealed class PiggyBankPicture
{
    private const float CentreX = 621, CentreY = 970, PageCentreY = 1344, Width = 1010;

    /// <summary>Positions and sizes of the sparks.</summary>
    private static readonly (float X, float Y, float Size)[] _sparkPositions =
        [(150, 660, 84), (400, 520, 56), (880, 480, 60), (1100, 600, 108), (120, 1100, 64), (1130, 1140, 72)];

    private readonly object _tweenTarget;

    /// <summary>The piggy bank with the light around it.</summary>
    private readonly UIRect _area;
    private readonly UIRect _piggy, _sparks;
    private readonly Image _picture;

    /// <summary>Target of the coins that fly into the piggy bank.</summary>
    public UIRect CoinSlot { get; }

    /// <param name="tweenTarget">Target of all tweens, by which the screen ends them when it closes.</param>
    public PiggyBankPicture(UIRect page, object tweenTarget)
    {
        _tweenTarget = tweenTarget;
        _area = page.AddRect("Stage").Centred(CentreX, CentreY, 10, 10);
        // Darken the page behind the piggy bank. Otherwise, the pink light would look grey on a green garden, and texts would show through.
        _area.AddPicture(Picture.glow).Sized(4200, 4200).Centred(5, 5).Color = Color.FromHex("#5A2A6E");
        _area.AddPicture(Picture.glow).Sized(2100, 2100).Centred(5, 5).Color = Color.FromHex("#F08FB0");
        _area.AddSunRays(new Vector2(5, 5), 2300, Color.FromHex("#FFD3DF"));
        _piggy = _area.AddRect("Piggy").Centred(5, 5, 10, 10);
        _picture = _piggy.AddPicture(Picture.piggy_start);
        CoinSlot = _piggy.AddRect("Slot").Centred(20, -260, 10, 10);
        _sparks = page.AddRect("Sparks").Fill();
        foreach (var (x, y, size) in _sparkPositions)
            _sparks.AddPicture(Picture.spark).Sized(size, size).Centred(x, y);
    }

    /// <summary>Shows the piggy bank without sparks, at its usual place and size.</summary>
    public void Show(PiggyBankState state)
    {
        _picture.Show(state switch
        {
            PiggyBankState.readyToBuy => Picture.piggy_half,
            PiggyBankState.maxedOut => Picture.piggy_full,
            _ => Picture.piggy_start,
        });
        _picture.Sized(Width, Width * _picture.Rect.Height / _picture.Rect.Width).Centred(5, 5);
        _area.Centred(CentreX, CentreY);
        _piggy.LocalScale = Vector2.One;
        // The screen may have been closed during a shake.
        _picture.Rect.LocalScale = Vector2.One;
        _sparks.Active = false;
    }

    /// <summary>Shows the sparks, which glitter until the screen closes.</summary>
    public void PlaySparkles()
    {
        _sparks.Active = true;
        var delay = 0f;
        foreach (var spark in _sparks.Children)
        {
            delay += 0.17f;
            spark.ScaleTo(1, 0.8f).From(0.2f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetDelay(delay).SetTarget(_tweenTarget);
        }
    }

    public void Shake(float delay) => _picture.Object.ShakeScale(0.1f, 0.1f, vibrato: 3).SetDelay(delay).SetTarget(_tweenTarget);

    /// <summary>Makes the piggy bank larger for a moment.</summary>
    public Tween Pulse() => _piggy.ScaleTo(1.12f, 0.15f).SetLoops(2, LoopMode.YoYo).SetTarget(_tweenTarget);

    public Tween MoveToPageCentre() =>
        _area.MoveAnchoredYTo(CentreY - PageCentreY, 0.6f).SetRelative().SetEase(Ease.OutSine).SetTarget(_tweenTarget);

    public Tween Shrink() => _piggy.ScaleTo(0, 0.4f).SetEase(Ease.InBack).SetTarget(_tweenTarget);
}
