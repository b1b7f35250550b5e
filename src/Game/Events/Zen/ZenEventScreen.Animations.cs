using Morvane.Rules;

namespace Morvane.Game;

// Animations for everything that is new since the last visit: reached tiers, the progress bar, and the ticket of a purchased pass.
public sealed partial class ZenEventScreen
{
    private const float SecondsBetweenTiers = 0.7f;

    private TaskSlot _tierAnimationTask = null!, _barAnimationTask = null!, _ticketAnimationTask = null!;

    /// <summary>Highest tier that is displayed as reached; -1 if there is none. Lower than the real one until the new tiers have been unlocked.</summary>
    private int _highestShownTier;

    /// <summary>Whether the path towards the next tier shows the player's progress. False until all reached tiers have been unlocked.</summary>
    private bool _showsNextTierProgress;

    private static int GetHighestReachedTier(int progress) => ZenEvent.GetMaxReachedTierData(progress)?.tierIndex ?? -1;

    /// <summary>Returns how much of the next tier is completed, from 0 to 1.</summary>
    private static float GetProgressToNextTier(int progress)
    {
        var nextTier = ZenEvent.GetNextTierData(progress);
        return nextTier is { levels: > 0 } ? ZenEvent.GetLocalTierProgress(progress) / (float)nextTier.levels : 0;
    }

    int IListSource.CellCount => ZenEvent.TiersData.Count;
    float IListSource.GetCellSize(int index) => ZenEventUITier.TIER_CELLVIEW_HEIGHT;

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new ZenEventUITier(ClaimReward));
        var isNextTier = index == _highestShownTier + 1;
        row.SetTier(ZenEvent.TiersData[index],
            isReached: index <= _highestShownTier,
            hasPass: ZenEvent.PlayerPurchasedZenPass,
            isLast: index == ZenEvent.TiersData.Count - 1,
            progress: isNextTier && _showsNextTierProgress ? GetProgressToNextTier(ZenEvent.CurrentEventProgress) : 0);
        return row;
    }

    /// <summary>Returns the tier to show at the top of the list: the first one with an unclaimed reward. If there is none, the highest tier reached.</summary>
    private static int GetFirstVisibleTier()
    {
        var firstUnclaimedTier = ZenEvent.TiersData.FindIndex(static tier =>
            ZenEvent.CanClaim(tier, E_ZenEventRewardType.free) || ZenEvent.CanClaim(tier, E_ZenEventRewardType.pass));
        if (firstUnclaimedTier >= 0)
            return firstUnclaimedTier;
        return Math.Max(0, GetHighestReachedTier(ZenEvent.CurrentEventProgress));
    }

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
        var currentProgress = ZenEvent.CurrentEventProgress;
        var hasNewTiers = GetHighestReachedTier(currentProgress) != GetHighestReachedTier(previousProgress);
        _tierAnimationTask.Run(() => C_VerticalBarsAnimation(previousProgress), owner: Object);
        _barAnimationTask.Run(() => C_ProgressBar(hasNewTiers ? currentProgress : previousProgress), owner: Object);
    }

    private IEnumerator<Wait> C_VerticalBarsAnimation(int previousProgress)
    {
        var previousTier = GetHighestReachedTier(previousProgress);
        var currentTier = GetHighestReachedTier(ZenEvent.CurrentEventProgress);
        var hasNewTiers = currentTier > previousTier;
        _highestShownTier = previousTier;
        _showsNextTierProgress = false;
        _tierList.Reload();
        _tierList.ScrollToCell(hasNewTiers ? Math.Max(previousTier, 0) : GetFirstVisibleTier());
        yield return Wait.NextFrame;
        if (hasNewTiers)
            _tierList.ScrollToCell(currentTier, seconds: currentTier - previousTier);
        while (_highestShownTier < currentTier)
        {
            _highestShownTier++;
            FindTierRow(_highestShownTier)?.TriggerUnlockedAnimation(ZenEvent.PlayerPurchasedZenPass);
            yield return Wait.Seconds(SecondsBetweenTiers);
        }
        _showsNextTierProgress = true;
        FindTierRow(currentTier + 1)?.TriggerBarProgressAnimation(GetProgressToNextTier(ZenEvent.CurrentEventProgress));
        if (hasNewTiers && GetFirstVisibleTier() < currentTier)
            _tierList.ScrollToCell(GetFirstVisibleTier(), seconds: 0.5f);
    }

    /// <summary>Moves the progress bar from an earlier progress to the current one.</summary>
    private IEnumerator<Wait> C_ProgressBar(int progress)
    {
        App.Tweens.Kill(_bar);
        ShowProgressText(progress);
        _bar.Progress = GetProgressToNextTier(progress);
        while (progress < ZenEvent.CurrentEventProgress)
        {
            progress++;
            yield return Wait.For(_bar.AnimateTo(GetProgressToNextTier(progress), 1).SetEase(Ease.OutSine));
            ShowProgressText(progress);
        }
    }

    private void ShowProgressText(int progress)
    {
        var nextTier = ZenEvent.GetNextTierData(progress);
        if (nextTier is null)
            return;
        _barText.Text = $"{ZenEvent.GetLocalTierProgress(progress)}/{nextTier.levels}";
        _nextTierLabel.Text = $"{nextTier.tierIndex}";
        var isLastTier = nextTier.tierIndex == ZenEvent.TiersData.Count - 1;
        _barMedal.Show(isLastTier ? Picture.tier_medal_last : Picture.tier_medal);
    }

    /// <summary>Shows the purchased pass, which flies to its badge, and the coins that come with it.</summary>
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
        var canvas = MasterCanvasManager.Instance;
        canvas?.ShowFlyingItems(E_RewardType.coin, amount: 5, _activePassBadge, canvas.coinsIconRectTransform);
        UpdatePassState();
        _activePassBadge.ScaleTo(1.1f, 0.2f).SetEase(Ease.InOutSine).SetLoops(2, LoopMode.YoYo).SetId(TweenId);
        var sparks = _activePassBadge.AddEffect(Emissions.SparkExplosion);
        sparks.Play();
        yield return Wait.Seconds(2);
        sparks.Object.Destroy();
    }
}
