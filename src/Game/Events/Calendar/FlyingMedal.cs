using System.Numerics;

namespace Morvane.Game;

/// <summary>Medal of a newly won daily challenge: a star that appears above the play button, and then flies to its day in the calendar.</summary>
internal sealed class FlyingMedal
{
    private const string AnimationId = "EarnedMedalAnimation";

    private static readonly Vector2 InitialSize = new(217, 229), FinalSize = new(138, 146);

    private readonly UIRect _medal;
    private readonly Image _image;

    /// <summary>Glow behind the medal when it arrives at its day.</summary>
    private readonly UIRect _dayGlow;

    /// <summary>Vertical position of the medal above the play button, as the distance of its centre from the top of the page's design.</summary>
    public float StartY { get; set; }

    public FlyingMedal(UIRect page)
    {
        _dayGlow = page.AddPicture(Picture.medal_glow).Sized(150, 150).Rect;
        _medal = page.AddRect("Medal").Sized(InitialSize.X, InitialSize.Y);
        _image = _medal.AddPicture(Picture.day_star).Fill();
        _image.KeepsAspectRatio = true;
        _medal.Active = false;
        _dayGlow.Active = false;
    }

    /// <summary>Shows the medal above the play button.</summary>
    public void Show()
    {
        _medal.Active = true;
        // Pin the medal to the bottom, like the play button.
        _medal.Sized(InitialSize.X, InitialSize.Y).Centred(621, StartY).Pin(Side.Bottom);
        _image.FadeTo(1, 0.5f).From(0);
    }

    public void Hide() => _medal.Active = false;

    public IEnumerator<Wait> C_FlyToDay(UIRect day)
    {
        // The glow is still visible if the player left while it was shining.
        _dayGlow.Active = false;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_daily_challenge_medal_won);
        yield return Wait.Seconds(0.4f);
        _medal.MoveAnchoredYTo(15, 0.4f).SetRelative().SetEase(Ease.OutBack).SetId(AnimationId);
        yield return Wait.Seconds(0.4f);
        // Don't read the day's position earlier: it changes while the screen is still growing.
        yield return Wait.For(MoveTo(day.Position));
        _dayGlow.Active = false;
    }

    private Tween MoveTo(Vector2 target)
    {
        _dayGlow.Position = target;
        _dayGlow.LocalScale = default;
        _dayGlow.LocalRotation = 0;
        _dayGlow.Active = true;
        return _medal.App.Tweens.CreateSequence().SetId(AnimationId)
            .Insert(0, _medal.MoveTo(target, 0.7f).SetEase(Ease.InOutCubic))
            .Insert(0, _medal.SizeTo(FinalSize, 0.4f))
            .Insert(0.6f, _dayGlow.ScaleTo(2.5f, 0.25f).SetLoops(2, LoopMode.YoYo))
            .Insert(0.6f, _dayGlow.RotateTo(90, 0.5f).SetRelative())
            .InsertCallback(0.7f, static () => AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_medal_won_twinkle));
    }

    public void StopAnimation() => _medal.App.Tweens.Kill(AnimationId);
}
