namespace Morvane.Game;

/// <summary>Row for a tier of the zen event: the free reward, a medal on the path, and the reward for players with the pass.</summary>
public sealed class ZenEventUITier(Action<int, E_ZenEventRewardType> claim) : ListCell
{
    public const float TIER_CELLVIEW_HEIGHT = 384.7371f;

    private const float Middle = TIER_CELLVIEW_HEIGHT / 2, WayFromMedal = 67;

    /// <summary>Length of the path between two medals, and its full length, including the part hidden behind the lower medal.</summary>
    private const float Gap = 250, Full = TIER_CELLVIEW_HEIGHT - WayFromMedal + 40;

    private ZenEventUIReward _free = null!, _pass = null!;
    private UIRect _stones = null!;
    private Image _way = null!, _medal = null!;
    private Label _number = null!;
    private int _tier;
    private bool _isLast;

    private string TweenId => $"ZenTier{Object.Id}";

    protected override void OnCreated()
    {
        _free = AddReward("Free", 44, E_ZenEventRewardType.free);
        _pass = AddReward("Pass", 738, E_ZenEventRewardType.pass);
        _stones = Rect.AddRect("Stones").At(0, 0, 1242, 1);
        const float top = Middle - TIER_CELLVIEW_HEIGHT + WayFromMedal;
        for (var i = 0; i < 5; i++)
            _stones.AddPicture(Picture.way_stone).Centred(621, top + 25 + 50 * i);
        _way = Rect.AddPicture(Picture.way).At(599, top, 44, Full);
        _medal = Rect.AddPicture(Picture.tier_medal).Centred(621, Middle, 164, 164);
        _number = _medal.AddLabel("").On(Look.Violet, 70).Centred(82, 80, 110, 90);
    }

    private ZenEventUIReward AddReward(string name, float x, E_ZenEventRewardType type) => Rect.AddRect(name)
        .At(x, Middle - 172, 460, 344).Add(new ZenEventUIReward(type == E_ZenEventRewardType.pass, () => claim(_tier, type)));

    protected override void OnDisabled() => App.Tweens.Kill(TweenId);

    /// <param name="hasPass">Whether the player can also claim the rewards of the pass.</param>
    /// <param name="part">Progress towards this tier from 0 to 1, if it is the next one.</param>
    public void SetTier(ZenEventTierData tier, bool reached, bool hasPass, bool isLast, float part)
    {
        App.Tweens.Kill(TweenId);
        (_tier, _isLast) = (tier.tierIndex, isLast);
        _number.Text = $"{_tier}";
        _free.SetZenReward(tier.freeItemName, tier.freeItemAmount, !reached, tier.claimedFree, !reached);
        _pass.SetZenReward(tier.passItemName, tier.passItemAmount, !reached || !hasPass, tier.claimedPass, !reached);
        _stones.Active = _way.Object.Active = _tier > 0;
        ShowMedal(reached);
        _medal.Object.LocalScale = new(1);
        SetWay(reached ? Full : LengthOf(part));
    }

    private void ShowMedal(bool reached) =>
        _medal.Show(_isLast ? Picture.tier_medal_last : reached ? Picture.tier_medal : Picture.tier_medal_locked);

    /// <summary>Length of the path for a progress from 0 to 1. The end of an unfinished path is always visible between the medals.</summary>
    private static float LengthOf(float part) => part <= 0 ? 0 : part < 1 ? MathF.Max(part * Gap - 20, 44) : Gap;

    private void SetWay(float length)
    {
        _way.Object.Active = _tier > 0 && length > 0;
        _way.Sized(0, length);
    }

    /// <summary>Animates a tier that the player has just reached: the path grows to its medal, and the rewards are unlocked.</summary>
    public void TriggerUnlockedAnimation(bool hasPass)
    {
        Log.Debug($"[TriggerUnlockedAnimation] triggerUnlocked of tier {_tier}");
        Grow(Gap).OnComplete(() =>
        {
            SetWay(Full);
            ShowMedal(true);
            _medal.Object.ScaleTo(1.3f, 0.3f).Ease(Ease.InSine).Loops(2, Loop.YoYo).Id(TweenId);
            _free.UnlockRewardAnimation();
            if (hasPass)
                _pass.UnlockRewardAnimation();
            else
                _pass.Brighten();
        });
    }

    /// <summary>Animates the progress towards this tier.</summary>
    public void TriggerBarProgressAnimation(float part) => Grow(LengthOf(part));

    private Tween Grow(float length) => App.Tweens.Value(0, length, 0.6f, SetWay).Ease(Ease.OutSine).Id(TweenId);
}
