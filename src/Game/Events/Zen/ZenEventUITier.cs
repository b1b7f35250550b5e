namespace Morvane.Game;

/// <summary>Row for a tier of the zen event: the free reward, a medal on the path, and the reward for players with the pass.</summary>
/// <param name="onClaim">Called with the index of the tier and the type of the reward when the player claims it.</param>
public sealed class ZenEventUITier(Action<int, E_ZenEventRewardType> onClaim) : ListCell
{
    public const float TIER_CELLVIEW_HEIGHT = 384.7371f;

    /// <summary>Horizontal centres of the two columns with rewards.</summary>
    public const float FreeRewardX = 274, PassRewardX = 968;

    private const float CentreY = TIER_CELLVIEW_HEIGHT / 2, MedalToPathDistance = 67;

    /// <summary>Length of the visible path between two medals.</summary>
    private const float VisiblePathLength = 250;

    /// <summary>Length of the whole path, including the part that is hidden behind the lower medal.</summary>
    private const float FullPathLength = TIER_CELLVIEW_HEIGHT - MedalToPathDistance + 40;

    private ZenEventUIReward _freeReward = null!, _passReward = null!;
    private Image _medal = null!;
    private Label _number = null!;

    /// <summary>Stones that mark the way from the previous tier. The player's path grows over them.</summary>
    private UIRect _stones = null!;
    private Image _pathImage = null!;
    private int _tierIndex;
    private bool _isLast;

    private string TweenId => $"ZenTier{Object.Id}";

    protected override void OnCreated()
    {
        _freeReward = AddReward("Free", FreeRewardX, E_ZenEventRewardType.free);
        _passReward = AddReward("Pass", PassRewardX, E_ZenEventRewardType.pass);
        _stones = Rect.AddRect("Stones").At(0, 0, 1242, 1);
        const float top = CentreY - TIER_CELLVIEW_HEIGHT + MedalToPathDistance;
        for (var i = 0; i < 5; i++)
            _stones.AddPicture(Picture.way_stone).Centred(621, top + 25 + 50 * i);
        _pathImage = Rect.AddPicture(Picture.way).At(599, top, 44, FullPathLength);
        _medal = Rect.AddPicture(Picture.tier_medal).Centred(621, CentreY, 164, 164);
        _number = _medal.AddLabel("").StyleForColor(Theme.Violet, 70).Centred(82, 80, 110, 90);
    }

    private ZenEventUIReward AddReward(string name, float centreX, E_ZenEventRewardType type)
    {
        var isPassReward = type == E_ZenEventRewardType.pass;
        return Rect.AddRect(name).At(centreX - 230, CentreY - 172, 460, 344).Add(new ZenEventUIReward(isPassReward, () => onClaim(_tierIndex, type)));
    }

    protected override void OnDisabled() => App.Tweens.Kill(TweenId);

    /// <param name="hasPass">Whether the player can also claim the rewards of the pass.</param>
    /// <param name="progress">Progress towards this tier, from 0 to 1. Always 0 unless this is the next tier to reach.</param>
    public void SetTier(ZenEventTierData tier, bool isReached, bool hasPass, bool isLast, float progress)
    {
        App.Tweens.Kill(TweenId);
        _tierIndex = tier.tierIndex;
        _isLast = isLast;
        _number.Text = $"{_tierIndex}";
        _freeReward.SetZenReward(tier.freeItemName, tier.freeItemAmount, isLocked: !isReached, tier.claimedFree, isTierLocked: !isReached);
        _passReward.SetZenReward(tier.passItemName, tier.passItemAmount, isLocked: !isReached || !hasPass, tier.claimedPass, isTierLocked: !isReached);
        _stones.Active = _tierIndex > 0;
        ShowMedal(isReached);
        _medal.Object.LocalScale = new(1);
        SetPathLength(isReached ? FullPathLength : GetPathLength(progress));
    }

    private void ShowMedal(bool isReached)
    {
        if (_isLast)
            _medal.Show(Picture.tier_medal_last);
        else
            _medal.Show(isReached ? Picture.tier_medal : Picture.tier_medal_locked);
    }

    /// <summary>
    /// Returns the length of the path for a progress from 0 to 1. If the tier is only partly completed, the path always ends visibly between the medals.
    /// </summary>
    private static float GetPathLength(float progress) => progress switch
    {
        <= 0 => 0,
        < 1 => MathF.Max(progress * VisiblePathLength - 20, 44),
        _ => VisiblePathLength,
    };

    private void SetPathLength(float length)
    {
        // No path leads to the first tier.
        _pathImage.Object.Active = _tierIndex > 0 && length > 0;
        _pathImage.Sized(0, length);
    }

    /// <summary>Animates a tier that the player has just reached: the path grows to its medal, and the rewards are unlocked.</summary>
    public void TriggerUnlockedAnimation(bool hasPass)
    {
        Log.Debug($"[TriggerUnlockedAnimation] triggerUnlocked of tier {_tierIndex}");
        AnimatePath(VisiblePathLength).OnComplete(() =>
        {
            SetPathLength(FullPathLength);
            ShowMedal(isReached: true);
            _medal.Object.ScaleTo(1.3f, 0.3f).SetEase(Ease.InSine).SetLoops(2, LoopMode.YoYo).SetId(TweenId);
            _freeReward.UnlockRewardAnimation();
            if (hasPass)
                _passReward.UnlockRewardAnimation();
            else
                _passReward.Brighten();
        });
    }

    /// <summary>Animates the progress towards this tier.</summary>
    public void TriggerBarProgressAnimation(float progress) => AnimatePath(GetPathLength(progress));

    private Tween AnimatePath(float length) => App.Tweens.AnimateValue(0, length, 0.6f, SetPathLength).SetEase(Ease.OutSine).SetId(TweenId);
}
