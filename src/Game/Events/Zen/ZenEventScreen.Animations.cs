using Morvane.Rules;

namespace Morvane.Game;

// Animations for everything that is new since the last visit: reached tiers, the progress bar, and the ticket of a purchased pass.
public sealed partial class ZenEventScreen
{
    private const float SecondsBetweenTiers = 0.7f;

    private TaskSlot _tierAnimationTask = null!, _barAnimationTask = null!, _ticketAnimationTask = null!;

    /// <summary>Highest tier that is displayed as reached; -1 if there is none.</summary>
    private int _highestShownTier;

    private bool _showsNextTierProgress;

    private static int GetHighestReachedTier(int progress) => ZenEvent.GetMaxReachedTierData(progress)?.tierIndex ?? -1;

    private static float ProgressToNextTier => ZenEvent.GetNextTierData() is { levels: > 0 } next ? ZenEvent.GetLocalTierProgress() / (float)next.levels : 0;

    int IListSource.CellCount => ZenEvent.TiersData.Count;
    float IListSource.GetCellSize(int index) => ZenEventUITier.TIER_CELLVIEW_HEIGHT;

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new ZenEventUITier(ClaimReward));
        row.SetTier(ZenEvent.TiersData[index], index <= _highestShownTier, ZenEvent.PlayerPurchasedZenPass, index == ZenEvent.TiersData.Count - 1,
            _showsNextTierProgress && index == _highestShownTier + 1 ? ProgressToNextTier : 0);
        return row;
    }

    /// <summary>Tier at the top of the visible list: the first one with an unclaimed reward. If there is none, the highest tier reached.</summary>
    private static int FirstVisibleTier =>
        Math.Max(0, ZenEvent.TiersData.FindIndex(static tier =>
            ZenEvent.CanClaim(tier, E_ZenEventRewardType.free) || ZenEvent.CanClaim(tier, E_ZenEventRewardType.pass))
            is >= 0 and var open ? open : GetHighestReachedTier(ZenEvent.CurrentEventProgress));

    private ZenEventUITier? FindTierRow(int tier) => _tierList.VisibleCells.FirstOrDefault(cell => cell.CellIndex == tier) as ZenEventUITier;

    private void StopAnimations()
    {
        _tierAnimationTask.Kill();
        _barAnimationTask.Kill();
        _ticketAnimationTask.Kill();
    }

    /// <summary>
    /// Animates the progress since the last visit. If the player has reached new tiers, they are unlocked in the list. Otherwise, the progress bar grows by
    /// one step for each level won.
    /// </summary>
    private void AnimateProgress(int previousProgress)
    {
        var staysInTier = GetHighestReachedTier(previousProgress) == GetHighestReachedTier(ZenEvent.CurrentEventProgress);
        _tierAnimationTask.Run(() => C_VerticalBarsAnimation(previousProgress), owner: Object);
        _barAnimationTask.Run(() => C_ProgressBar(staysInTier ? previousProgress : ZenEvent.CurrentEventProgress), owner: Object);
    }

    private IEnumerator<Wait> C_VerticalBarsAnimation(int previousProgress)
    {
        var start = GetHighestReachedTier(previousProgress);
        var end = GetHighestReachedTier(ZenEvent.CurrentEventProgress);
        _highestShownTier = start;
        _showsNextTierProgress = false;
        _tierList.Reload();
        _tierList.ScrollToCell(end > start ? Math.Max(start, 0) : FirstVisibleTier);
        yield return Wait.NextFrame;
        if (end > start)
            _tierList.ScrollToCell(end, seconds: end - start);
        while (_highestShownTier < end)
        {
            _highestShownTier++;
            FindTierRow(_highestShownTier)?.TriggerUnlockedAnimation(ZenEvent.PlayerPurchasedZenPass);
            yield return Wait.Seconds(SecondsBetweenTiers);
        }
        _showsNextTierProgress = true;
        FindTierRow(end + 1)?.TriggerBarProgressAnimation(ProgressToNextTier);
        if (end > start && FirstVisibleTier < end)
            _tierList.ScrollToCell(FirstVisibleTier, seconds: 0.5f);
    }

    private IEnumerator<Wait> C_ProgressBar(int progress)
    {
        App.Tweens.Kill(_bar);
        ShowProgress(progress);
        _bar.Progress = GetTierProgress(progress);
        while (progress < ZenEvent.CurrentEventProgress)
        {
            progress++;
            yield return Wait.For(_bar.AnimateTo(GetTierProgress(progress), 1).SetEase(Ease.OutSine));
            ShowProgress(progress);
        }

        static float GetTierProgress(int progress) =>
            ZenEvent.GetNextTierData(progress) is { levels: > 0 } next ? ZenEvent.GetLocalTierProgress(progress) / (float)next.levels : 0;

        void ShowProgress(int progress)
        {
            if (ZenEvent.GetNextTierData(progress) is not { } next)
                return;
            _barText.Text = $"{ZenEvent.GetLocalTierProgress(progress)}/{next.levels}";
            _nextTierLabel.Text = $"{next.tierIndex}";
            _barMedal.Show(next.tierIndex == ZenEvent.TiersData.Count - 1 ? Picture.tier_medal_last : Picture.tier_medal);
        }
    }

    private IEnumerator<Wait> C_PurchaseZenTicketAnimation()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_daily_challenge_medal_won);
        var ticket = _content.Rect.AddPicture(Picture.zen_pass).Centred(621, 1240, 480, 384);
        try
        {
            ticket.FadeTo(1, 0.5f).From(0);
            yield return Wait.For(ticket.Object.ScaleTo(1.3f, 0.5f).SetEase(Ease.OutSine));
            ticket.Object.ScaleTo(0.25f, 0.5f);
            yield return Wait.For(ticket.Object.MoveTo(_activePassBadge.Position, 0.5f).SetEase(Ease.InSine));
        }
        finally
        {
            ticket.Object.Destroy();
            // The coins were credited with the purchase. Update the displayed balance even if the player leaves during the animation.
            Inventory.RunDelayedCoinsUpdate();
        }
        SidebarTopController.Instance?.ShowShopButtonTimed(2);
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, 5, _activePassBadge, MasterCanvasManager.Instance.coinsIconRectTransform);
        UpdatePassState();
        _activePassBadge.ScaleTo(1.1f, 0.2f).SetEase(Ease.InOutSine).SetLoops(2, LoopMode.YoYo).SetId(TweenId);
        var sparks = _activePassBadge.AddEffect(Emissions.SparkExplosion);
        sparks.Play();
        yield return Wait.Seconds(2);
        sparks.Object.Destroy();
    }
}
