using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Badge with the icon and the amount of a reward, in front of turning rays.</summary>
public sealed class EventUIGenericReward : Behaviour
{
    private const float IconSize = 260;

    private UIRect _shine = null!;
    private Image _icon = null!;
    private Label _amountLabel = null!;
    private Particles _sparks = null!;

    protected override void OnCreated()
    {
        Rect.Sized(IconSize, IconSize);
        _shine = Rect.AddPicture(Picture.sun_rays).Sized(2 * IconSize, 2 * IconSize).Centred().Rect;
        _icon = Rect.AddImage(null).Fill();
        _icon.KeepsAspectRatio = true;
        _amountLabel = Rect.AddLabel("", Theme.StyleTitle).Centred(IconSize / 2, IconSize + 50, 500, 120);
        _amountLabel.Outline = new Outline(Theme.Paper, 11);
        _sparks = Rect.AddEffect(Emissions.Twinkle);
    }

    protected override void OnDisabled()
    {
        App.Tweens.Kill(this);
        _shine.LocalRotation = 0;
    }

    public void SetReward(E_RewardType type, int amount)
    {
        _icon.Show(RewardSprites.GetRewardSprite(type));
        _amountLabel.Text = Rewards.FormatAmount(type, amount);
    }

    /// <summary>Hides the badge, and moves it to the position from which <see cref="Animate"/> starts.</summary>
    /// <param name="position">Relative to the centre of the parent, with y pointing up.</param>
    public void SetInitialValues(Vector2 position)
    {
        App.Tweens.Kill(this);
        _sparks.Stop();
        Rect.LocalScale = default;
        Rect.LocalPosition = position;
    }

    /// <summary>Makes the badge grow while it moves to a position.</summary>
    /// <param name="target">Relative to the centre of the parent, with y pointing up.</param>
    /// <param name="delay">Seconds until the badge appears.</param>
    public void Animate(Vector2 target, float delay)
    {
        _sparks.Play();
        Rect.ScaleTo(1, 1).SetDelay(delay).SetTarget(this);
        Rect.MoveXTo(target.X, 1).SetEase(Ease.InOutSine).SetDelay(delay).SetTarget(this);
        Rect.MoveYTo(target.Y, 1).SetEase(Ease.OutBack).SetDelay(delay).SetTarget(this);
        _shine.LocalRotation = 0;
        _shine.RotateTo(-90, 5).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetTarget(this);
    }

    /// <summary>Changes the displayed amount.</summary>
    /// <param name="displayedAmount">Amount in the unit that players see, from <see cref="PlayerInventorySO.GetDisplayableAmount"/>.</param>
    /// <param name="bump">Whether the amount grows for a moment, to draw attention to it.</param>
    public void SetRewardAmountAndBump(int displayedAmount, bool bump)
    {
        _amountLabel.Text = Rewards.FormatAmount(displayedAmount);
        if (bump)
            _amountLabel.Object.ScaleTo(1.5f, 0.25f).From(1).SetEase(Ease.InOutSine).SetLoops(2, LoopMode.YoYo).SetTarget(this);
    }

    /// <summary>Counts the displayed amount up or down.</summary>
    public void AnimateNumber(int from, int to, float seconds, Action onComplete) =>
        App.Tweens.AnimateNumber(from, to, seconds, amount => SetRewardAmountAndBump(amount, bump: false))
            .SetEase(Ease.OutQuad).SetTarget(this).OnComplete(onComplete);
}
