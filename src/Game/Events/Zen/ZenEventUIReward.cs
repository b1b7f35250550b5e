using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Reward of a tier in the zen event. It is locked, ready to be claimed, or claimed.</summary>
/// <param name="isPassReward">Whether only players with the zen pass get the reward.</param>
/// <param name="onClaim">Called to credit the reward when the player claims it.</param>
public sealed class ZenEventUIReward(bool isPassReward, Action onClaim) : Behaviour
{
    private enum RewardState { Locked, Claimable, Claimed }

    private Image _card = null!, _icon = null!;
    private Label _amount = null!;

    // One of these is visible, depending on the state. While the lock drops, the claim button is visible, too.
    private Image _lock = null!;
    private Button _claimButton = null!;
    private Image _check = null!;

    // These effects show that the reward can be claimed.
    private Image _glow = null!;
    private Particles _sparkle = null!;

    private E_RewardType _rewardType;
    private int _count;

    private string TweenId => $"ZenReward{Object.Id}";

    protected override void OnCreated()
    {
        _card = Rect.AddPicture(Picture.card_white).Fill();
        var light = Rect.AddRect("Light").Fill(new Edges(4, 4, 4, 10));
        light.Add(new Mask { CornerRadius = 40 });
        _glow = light.AddPicture(Picture.medal_glow).Centred(142, 112, 420, 420);
        var line = Rect.AddRow(spacing: 22).At(20, 30, 420, 172);
        _icon = line.AddPicture(Picture.coin).Sized(172, 172);
        _icon.KeepsAspectRatio = true;
        _amount = line.AddLabel("", Theme.StyleTitle);
        _amount.FontSize = 78;
        _lock = Rect.AddPicture(Picture.lock_plate).Centred(230, 264, 106, 106);
        _check = Rect.AddRoundIcon(Picture.check, 50, Theme.Jade).Centred(230, 264);
        _claimButton = Rect.AddButton(Theme.Gold, Text("claim_upper"), Claim, fontSize: 58).Centred(230, 266, 348, 122).ExtendTapArea(Rect);
        _sparkle = light.AddEffect(Emissions.Twinkle);
    }

    protected override void OnDisabled() => App.Tweens.Kill(TweenId);

    /// <param name="rewardName">The server's name for the reward.</param>
    /// <param name="isLocked">Whether the reward can't be claimed yet.</param>
    /// <param name="isTierLocked">Whether the player hasn't reached the tier of the reward yet.</param>
    public void SetZenReward(string rewardName, int amount, bool isLocked, bool isClaimed, bool isTierLocked)
    {
        App.Tweens.Kill(TweenId);
        _rewardType = RewardNames.Parse(rewardName);
        _count = amount;
        _amount.Text = Rewards.FormatAmount(_rewardType, amount);
        _icon.Show(RewardSprites.GetRewardSprite(_rewardType));
        if (isPassReward)
            _card.Show(Picture.card_lavender);
        else
            _card.Show(isTierLocked ? Picture.card_dim : Picture.card_white);
        SetDimmed(isTierLocked);

        // Undo the changes that earlier animations have made.
        _lock.Color = Color.White;
        _lock.Rect.AnchoredPosition = new(230, -264);
        _check.Object.LocalScale = new(1);
        // The list reuses its rows, so another reward may still have sparkled here.
        if (isClaimed || isLocked)
            _sparkle.Clear();

        if (isClaimed)
            ShowState(RewardState.Claimed);
        else
            ShowState(isLocked ? RewardState.Locked : RewardState.Claimable);
    }

    private void SetDimmed(bool isDimmed)
    {
        _icon.Color = Color.White.WithAlpha(isDimmed ? 0.4f : 1);
        _amount.Color = Theme.Ink.WithAlpha(isDimmed ? 0.5f : 1);
        if (isPassReward)
            _card.Color = Color.White.WithAlpha(isDimmed ? 0.6f : 1);
    }

    private void ShowState(RewardState state)
    {
        var isClaimable = state == RewardState.Claimable;
        _lock.Object.Active = state == RewardState.Locked;
        _claimButton.Object.Active = isClaimable;
        _check.Object.Active = state == RewardState.Claimed;
        _glow.Object.Active = isClaimable;
        if (isClaimable)
            StartClaimAnimation();
        else
            _sparkle.Stop();
    }

    private void StartClaimAnimation()
    {
        _claimButton.Object.LocalScale = new(1);
        _claimButton.Object.ScaleTo(1.06f, 1.2f).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetId(TweenId);
        _glow.Object.LocalRotation = 0;
        _glow.Object.RotateTo(-10, 0.5f).SetRelative().SetEase(Ease.Linear).SetLoops(-1, LoopMode.Increment).SetId(TweenId);
        _sparkle.Play();
    }

    private void Claim()
    {
        // The player may claim the reward while it is being unlocked. Complete that animation, otherwise the icon would stay out of place.
        App.Tweens.Kill(TweenId, complete: true);
        onClaim();
        ClaimRewardAction();
    }

    /// <summary>Shows the reward, which is already credited, flying to the balance.</summary>
    public void ClaimRewardAction()
    {
        App.Tweens.Kill(TweenId);
        ShowState(RewardState.Claimed);
        _check.Object.ScaleTo(1, 0.5f).From(0).SetEase(Ease.OutBack).SetId(TweenId);
        Rewards.AnimateRewardAndUpdateBalance(_rewardType, _count, _icon.Object);
    }

    /// <summary>Removes the dimming. Call this when the player reaches the tier.</summary>
    public void Brighten()
    {
        if (!isPassReward)
            _card.Show(Picture.card_white);
        SetDimmed(false);
    }

    /// <summary>Shows that the reward can be claimed now: the lock drops, and the button appears.</summary>
    public void UnlockRewardAnimation()
    {
        App.Tweens.Kill(TweenId);
        Brighten();
        _lock.Object.Active = true;
        _claimButton.Object.Active = true;
        _glow.Object.Active = true;
        _lock.Rect.MoveAnchoredYTo(-110, 0.7f).SetRelative().SetEase(Ease.InBack).SetId(TweenId);
        _lock.FadeTo(0, 0.5f).SetDelay(0.1f).SetId(TweenId);
        _icon.Object.MoveYTo(15, 0.3f).SetRelative().SetEase(Ease.InOutSine).SetLoops(2, LoopMode.YoYo).SetId(TweenId);
        _claimButton.Object.ScaleTo(1, 0.6f).From(0).SetEase(Ease.OutBack).SetId(TweenId)
            .OnComplete(() => ShowState(RewardState.Claimable));
    }
}
