using System.Numerics;

namespace Morvane.Game;

/// <summary>The gift at the end of a subchapter's progress bar. When the bar is full, the gift moves to the centre and opens.</summary>
public sealed class SubchapterGift : Behaviour
{
    /// <summary>Width of the closed box at the end of the bar. Its parts are positioned for this size.</summary>
    private const float Size = 262;
    private const float OpenedScale = 480 / Size, LidWay = 160, RewardSize = 360 / OpenedScale;

    private static readonly Vector2 _toTheMiddle = new(-319, -55);

    /// <summary>Final position of the reward, and position in the box from which it rises. Both are relative to the centre of the box.</summary>
    private static readonly Vector2 _rewardPlace = new(0, 99), _rewardInBox = new(0, -30);

    private UIRect _lid = null!, _reward = null!;
    private Image[] _box = [];
    private Vector2 _rest;
    private CanvasGroup _rewardFade = null!, _amountFade = null!, _light = null!;
    private Image _resultRewardImage = null!;
    private Label _resultRewardLabel = null!;
    private Particles _waiting = null!, _stars = null!, _shines = null!;

    /// <summary>The box, from which collected rewards fly to their counter.</summary>
    public UIRect Box { get; private set; } = null!;

    protected override void OnCreated()
    {
        Rect.Sized(1242, 2688);
        BuildLight();
        Box = Rect.AddRect("Box").Centred(940, 1760, Size, Size);
        _rest = Box.AnchoredPosition;
        var body = Box.AddPicture(Picture.gift_coral_body).Fill();
        BuildReward();
        var front = Box.AddPicture(Picture.gift_coral_front).Fill();
        _lid = Box.AddRect("Lid").Centred(Size / 2, Size / 2, Size, Size);
        _box = [body, front, _lid.AddPicture(Picture.gift_coral_lid).Fill(), _lid.AddPicture(Picture.gift_coral_bow).Fill()];
        _waiting = Box.AddEffect(Emissions.Twinkle);
        _stars = Box.AddEffect(Emissions.Explosion);
        _shines = Rect.AddRect("Shines").At(240, 1370, 762, 420).AddEffect(Emissions.Twinkle);
    }

    private void BuildLight()
    {
        var light = Rect.AddRect("Light").At(116, 920, 1010, 1108);
        light.Add(new Mask { Corner = 50 });
        _light = light.Add(new CanvasGroup { Alpha = 0 });
        light.AddPicture(Picture.sun_rays).Sized(1060, 1060).Centred(505, 720).Object.Add<SlowTurn>();
        light.AddPicture(Picture.medal_glow).Sized(660, 660).Centred(505, 720);
    }

    private void BuildReward()
    {
        _reward = Box.AddRect("Reward").Centred(Size / 2, Size / 2, RewardSize, RewardSize);
        _rewardFade = _reward.Add<CanvasGroup>();
        _resultRewardImage = _reward.AddImage(null).Fill().With(image => image.KeepAspect = true);
        var amount = _reward.AddRect("Amount").Centred(RewardSize / 2, RewardSize / 2 + 150, 400, 90);
        _amountFade = amount.Add<CanvasGroup>();
        _resultRewardLabel = amount.AddLabel("", Look.Heading).Fill().With(label =>
            (label.Size, label.Outline) = (132 / OpenedScale, new Outline(Look.Paper, 13 / OpenedScale)));
    }

    /// <summary>Fills and closes the box, and moves it back to the end of the bar.</summary>
    public void Init(SubchapterRewardData? reward)
    {
        App.Tweens.Kill(this);
        _waiting.Stop();
        _shines.Stop();
        if (reward is not null)
        {
            _resultRewardImage.Show(RewardSprites.GetRewardSprite(reward.rewardType));
            _resultRewardLabel.Text = Rewards.Count(reward.rewardType, reward.amount);
        }
        (Box.AnchoredPosition, Box.LocalScale, _lid.LocalPosition) = (_rest, default, default);
        foreach (var part in _box)
            part.Color = Color.White;
        (_reward.LocalPosition, _reward.LocalScale) = (_rewardInBox, new Vector2(0.6f));
        _rewardFade.Alpha = _amountFade.Alpha = _light.Alpha = 0;
    }

    public void Appear(Curve ease) => Box.ScaleTo(1, 0.3f).Delay(0.35f).Ease(ease).On(this);

    /// <summary>Plays an effect that draws attention to the gift.</summary>
    public void Sparkle() => _waiting.Play();

    /// <summary>Opens the box. The reward rises out of it and stays visible.</summary>
    public IEnumerator<Wait> C_Open()
    {
        _waiting.Stop();
        Box.MoveAnchoredTo(_rest + _toTheMiddle, 0.5f).Ease(Ease.OutQuad).On(this);
        yield return Wait.Seconds(0.3f);
        Box.ScaleTo(OpenedScale, 0.5f).On(this);
        yield return Wait.Seconds(0.7f);
        _lid.MoveLocalTo(new Vector2(0, LidWay), 0.3f).Ease(Ease.OutQuad).On(this);
        _light.FadeTo(1, 0.3f).On(this);
        Shine();
        yield return Wait.Seconds(0.2f);
        _rewardFade.FadeTo(1, 0.3f).On(this);
        yield return Wait.Seconds(0.2f);
        _reward.MoveLocalTo(_rewardPlace, 0.4f).Ease(Ease.Linear).On(this);
        _reward.ScaleTo(0.7f, 0.4f).Ease(Ease.OutQuad).On(this);
        yield return Wait.Seconds(0.3f);
        foreach (var part in _box)
            part.FadeTo(0, 0.4f).On(this);
        yield return Wait.Seconds(0.3f);
        _amountFade.FadeTo(1, 0.3f).On(this);
        _reward.ScaleTo(1, 0.3f).Ease(Ease.OutQuad).On(this);
        yield return Wait.Seconds(0.25f);
    }

    private void Shine()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_collect_reward);
        _stars.Play();
        _shines.Play();
    }

    public void ShowAtOnce(bool opened)
    {
        App.Tweens.Kill(this);
        _waiting.Stop();
        Box.LocalScale = new Vector2(opened ? OpenedScale : 1);
        if (!opened)
            return;
        Box.AnchoredPosition = _rest + _toTheMiddle;
        foreach (var part in _box)
            part.Color = Color.White.WithAlpha(0);
        (_reward.LocalPosition, _reward.LocalScale) = (_rewardPlace, Vector2.One);
        // If the box was already opening, its effects have been played: don't repeat them.
        if (_light.Alpha == 0)
            Shine();
        _rewardFade.Alpha = _amountFade.Alpha = _light.Alpha = 1;
    }
}
