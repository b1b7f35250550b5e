using System.Numerics;

namespace Morvane.Game;

/// <summary>The gift at the end of a subchapter's progress bar. When the bar is full, the gift moves to the centre and opens.</summary>
public sealed class SubchapterGift : Behaviour
{
    /// <summary>Width and height of the closed box at the end of the bar. Positions inside the box are given for a box of this size.</summary>
    private const float BoxSize = 262;
    private const float OpenBoxScale = 480 / BoxSize, LidOffset = 160, RewardSize = 360 / OpenBoxScale;

    private static readonly Vector2 _openBoxOffset = new(-319, -55);

    /// <summary>Position inside the box from which the reward rises, relative to the centre of the box.</summary>
    private static readonly Vector2 _rewardStartPosition = new(0, -30);

    /// <summary>Position at which the reward stays after it has risen, relative to the centre of the box.</summary>
    private static readonly Vector2 _finalRewardPosition = new(0, 99);

    private UIRect _lid = null!;

    /// <summary>Pictures that form the box, without the reward in it.</summary>
    private Image[] _boxParts = [];
    private Vector2 _closedBoxPosition;

    private UIRect _reward = null!;
    private CanvasGroup _rewardGroup = null!, _amountGroup = null!;

    /// <summary>Picture of the reward.</summary>
    private Image _resultRewardImage = null!;

    /// <summary>Amount of the reward.</summary>
    private Label _resultRewardLabel = null!;

    /// <summary>Rays of light behind the open box.</summary>
    private CanvasGroup _lightGroup = null!;
    private Particles _sparkles = null!, _starExplosion = null!, _rewardSparkles = null!;

    /// <summary>The gift box. Collected rewards fly from here to their counter.</summary>
    public UIRect BoxRect { get; private set; } = null!;

    protected override void OnCreated()
    {
        Rect.Sized(1242, 2688);
        BuildLight();
        BuildBox();
        _sparkles = BoxRect.AddEffect(Emissions.Twinkle);
        _starExplosion = BoxRect.AddEffect(Emissions.Explosion);
        _rewardSparkles = Rect.AddRect("Shines").At(240, 1370, 762, 420).AddEffect(Emissions.Twinkle);
    }

    private void BuildLight()
    {
        var light = Rect.AddRect("Light").At(116, 920, 1010, 1108);
        light.Add(new Mask { CornerRadius = 50 });
        _lightGroup = light.Add(new CanvasGroup { Alpha = 0 });
        light.AddPicture(Picture.sun_rays).Sized(1060, 1060).Centred(505, 720).Object.Add<SlowRotation>();
        light.AddPicture(Picture.medal_glow).Sized(660, 660).Centred(505, 720);
    }

    private void BuildBox()
    {
        BoxRect = Rect.AddRect("Box").Centred(940, 1760, BoxSize, BoxSize);
        _closedBoxPosition = BoxRect.AnchoredPosition;
        var body = BoxRect.AddPicture(Picture.gift_coral_body).Fill();
        // The reward is inside the box, behind its front.
        BuildReward();
        var front = BoxRect.AddPicture(Picture.gift_coral_front).Fill();
        _lid = BoxRect.AddRect("Lid").Centred(BoxSize / 2, BoxSize / 2, BoxSize, BoxSize);
        var cover = _lid.AddPicture(Picture.gift_coral_lid).Fill();
        var bow = _lid.AddPicture(Picture.gift_coral_bow).Fill();
        _boxParts = [body, front, cover, bow];
    }

    private void BuildReward()
    {
        _reward = BoxRect.AddRect("Reward").Centred(BoxSize / 2, BoxSize / 2, RewardSize, RewardSize);
        _rewardGroup = _reward.Add<CanvasGroup>();
        _resultRewardImage = _reward.AddImage(null).Fill();
        _resultRewardImage.KeepsAspectRatio = true;
        var amount = _reward.AddRect("Amount").Centred(RewardSize / 2, RewardSize / 2 + 150, 400, 90);
        _amountGroup = amount.Add<CanvasGroup>();
        _resultRewardLabel = amount.AddLabel("", Theme.StyleHeading).Fill();
        _resultRewardLabel.FontSize = 132 / OpenBoxScale;
        _resultRewardLabel.Outline = new Outline(Theme.Paper, 13 / OpenBoxScale);
    }

    /// <summary>Fills and closes the box, moves it back to the end of the bar, and hides it until its animation begins.</summary>
    public void Init(SubchapterRewardData? reward)
    {
        App.Tweens.Kill(this);
        _sparkles.Stop();
        _rewardSparkles.Stop();
        if (reward is not null)
        {
            _resultRewardImage.Show(RewardSprites.GetRewardSprite(reward.rewardType));
            _resultRewardLabel.Text = Rewards.FormatAmount(reward.rewardType, reward.amount);
        }
        BoxRect.AnchoredPosition = _closedBoxPosition;
        BoxRect.LocalScale = default;
        _lid.LocalPosition = default;
        foreach (var part in _boxParts)
            part.Color = Color.White;
        _reward.LocalPosition = _rewardStartPosition;
        _reward.LocalScale = new Vector2(0.6f);
        _rewardGroup.Alpha = 0;
        _amountGroup.Alpha = 0;
        _lightGroup.Alpha = 0;
    }

    public void AnimateIn(Curve ease) => BoxRect.ScaleTo(1, 0.3f).SetDelay(0.35f).SetEase(ease).SetTarget(this);

    /// <summary>Plays an effect that draws attention to the gift.</summary>
    public void PlaySparkles() => _sparkles.Play();

    /// <summary>Opens the box. The reward rises out of it and stays visible, while the box disappears.</summary>
    public IEnumerator<Wait> C_OpenBox()
    {
        _sparkles.Stop();
        BoxRect.MoveAnchoredTo(_closedBoxPosition + _openBoxOffset, 0.5f).SetEase(Ease.OutQuad).SetTarget(this);
        yield return Wait.Seconds(0.3f);
        BoxRect.ScaleTo(OpenBoxScale, 0.5f).SetTarget(this);
        yield return Wait.Seconds(0.7f);
        _lid.MoveLocalTo(new Vector2(0, LidOffset), 0.3f).SetEase(Ease.OutQuad).SetTarget(this);
        _lightGroup.FadeTo(1, 0.3f).SetTarget(this);
        PlayOpeningEffects();
        yield return Wait.Seconds(0.2f);
        _rewardGroup.FadeTo(1, 0.3f).SetTarget(this);
        yield return Wait.Seconds(0.2f);
        _reward.MoveLocalTo(_finalRewardPosition, 0.4f).SetEase(Ease.Linear).SetTarget(this);
        _reward.ScaleTo(0.7f, 0.4f).SetEase(Ease.OutQuad).SetTarget(this);
        yield return Wait.Seconds(0.3f);
        foreach (var part in _boxParts)
            part.FadeTo(0, 0.4f).SetTarget(this);
        yield return Wait.Seconds(0.3f);
        _amountGroup.FadeTo(1, 0.3f).SetTarget(this);
        _reward.ScaleTo(1, 0.3f).SetEase(Ease.OutQuad).SetTarget(this);
        yield return Wait.Seconds(0.25f);
    }

    private void PlayOpeningEffects()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        _starExplosion.Play();
        _rewardSparkles.Play();
    }

    /// <summary>Skips the animation of the gift.</summary>
    /// <param name="isOpen">Whether the player gets the gift now. If not, the closed box stays at the end of the bar.</param>
    public void ShowFinalState(bool isOpen)
    {
        App.Tweens.Kill(this);
        BoxRect.LocalScale = new Vector2(isOpen ? OpenBoxScale : 1);
        if (!isOpen)
        {
            PlaySparkles();
            return;
        }
        _sparkles.Stop();
        BoxRect.AnchoredPosition = _closedBoxPosition + _openBoxOffset;
        foreach (var part in _boxParts)
            part.Color = Color.White.WithAlpha(0);
        _reward.LocalPosition = _finalRewardPosition;
        _reward.LocalScale = Vector2.One;
        // Don't repeat the effects if the box was already opening.
        if (_lightGroup.Alpha == 0)
            PlayOpeningEffects();
        _rewardGroup.Alpha = 1;
        _amountGroup.Alpha = 1;
        _lightGroup.Alpha = 1;
    }
}
