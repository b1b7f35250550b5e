using Morvane.Rules;

namespace Morvane.Game;

// Animations for everything that is new since the last visit: reached tiers, the progress bar, and the ticket of a purchased pass.
public sealed partial class ZenEventScreen
{
    private const float PauseBetweenTiers = 0.7f;

    private TaskSlot _tiersTask = null!, _barTask = null!, _ticketTask = null!;

    /// <summary>Highest tier that is displayed as reached; -1 if there is none.</summary>
    private int _shownTier;

    private bool _showsNextTierProgress;

    private static int GetReachedTier(int progress) => ZenEvent.GetMaxReachedTierData(progress)?.tierIndex ?? -1;

    private static float NextTierProgress => ZenEvent.GetNextTierData() is { levels: > 0 } next ? ZenEvent.GetLocalTierProgress() / (float)next.levels : 0;

    int IListSource.Count => ZenEvent.TiersData.Count;
    float IListSource.GetCellSize(int index) => ZenEventUITier.TIER_CELLVIEW_HEIGHT;

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new ZenEventUITier(ClaimReward));
        row.SetTier(ZenEvent.TiersData[index], index <= _shownTier, ZenEvent.PlayerPurchasedZenPass, index == ZenEvent.TiersData.Count - 1,
            _showsNextTierProgress && index == _shownTier + 1 ? NextTierProgress : 0);
        return row;
    }

    /// <summary>Tier at the top of the visible list: the first one with an unclaimed reward. If there is none, the highest tier reached.</summary>
    private static int FirstVisibleTier =>
        Math.Max(0, ZenEvent.TiersData.FindIndex(static tier =>
            ZenEvent.CanClaim(tier, E_ZenEventRewardType.free) || ZenEvent.CanClaim(tier, E_ZenEventRewardType.pass))
            is >= 0 and var open ? open : GetReachedTier(ZenEvent.CurrentEventProgress));

    private ZenEventUITier? FindTierRow(int tier) => _list.VisibleCells.FirstOrDefault(cell => cell.Index == tier) as ZenEventUITier;

    private void StopAnimations()
    {
        _tiersTask.Kill();
        _barTask.Kill();
        _ticketTask.Kill();
    }

    /// <summary>
    /// Animates the progress since the last visit. Newly reached tiers are
    /// unlocked in the list. If there are none, the bar is filled level by level.
    /// </summary>
    private void Animate(int from)
    {
        var staysInTier = GetReachedTier(from) == GetReachedTier(ZenEvent.CurrentEventProgress);
        _tiersTask.Run(() => C_VerticalBarsAnimation(from), owner: Object);
        _barTask.Run(() => C_ProgressBar(staysInTier ? from : ZenEvent.CurrentEventProgress), owner: Object);
    }

    private IEnumerator<Wait> C_VerticalBarsAnimation(int from)
    {
        var (start, end) = (GetReachedTier(from), GetReachedTier(ZenEvent.CurrentEventProgress));
        (_shownTier, _showsNextTierProgress) = (start, false);
        _list.Reload();
        _list.ScrollToCell(end > start ? Math.Max(start, 0) : FirstVisibleTier);
        yield return Wait.NextFrame;
        if (end > start)
            _list.ScrollToCell(end, seconds: end - start);
        while (_shownTier < end)
        {
            _shownTier++;
            FindTierRow(_shownTier)?.TriggerUnlockedAnimation(ZenEvent.PlayerPurchasedZenPass);
            yield return Wait.Seconds(PauseBetweenTiers);
        }
        _showsNextTierProgress = true;
        FindTierRow(end + 1)?.TriggerBarProgressAnimation(NextTierProgress);
        if (end > start && FirstVisibleTier < end)
            _list.ScrollToCell(FirstVisibleTier, seconds: 0.5f);
    }

    private IEnumerator<Wait> C_ProgressBar(int from)
    {
        App.Tweens.Kill(_bar);
        ShowProgress(from);
        _bar.Progress = GetTierProgress(from);
        while (from < ZenEvent.CurrentEventProgress)
        {
            from++;
            yield return Wait.For(_bar.AnimateTo(GetTierProgress(from), 1).SetEase(Ease.OutSine));
            ShowProgress(from);
        }

        static float GetTierProgress(int progress) =>
            ZenEvent.GetNextTierData(progress) is { levels: > 0 } next ? ZenEvent.GetLocalTierProgress(progress) / (float)next.levels : 0;

        void ShowProgress(int progress)
        {
            if (ZenEvent.GetNextTierData(progress) is not { } next)
                return;
            _barText.Text = $"{ZenEvent.GetLocalTierProgress(progress)}/{next.levels}";
            _barTierNumber.Text = $"{next.tierIndex}";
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
            yield return Wait.For(ticket.Object.MoveTo(_badge.Position, 0.5f).SetEase(Ease.InSine));
        }
        finally
        {
            ticket.Object.Destroy();
            // The coins were credited with the purchase. Update the displayed balance even if the player leaves during the animation.
            Inventory.RunDelayedCoinsUpdate();
        }
        SidebarTopController.Instance?.ShowShopButtonTimed(2);
        MasterCanvasManager.Instance?.ShowFlyingItems(E_RewardType.coin, 5, _badge, MasterCanvasManager.Instance.coinsIconRectTransform);
        UpdatePassState();
        _badge.ScaleTo(1.1f, 0.2f).SetEase(Ease.InOutSine).SetLoops(2, LoopMode.YoYo).SetId(TweenId);
        var sparks = _badge.AddEffect(Emissions.SparksExplosion);
        sparks.Play();
        yield return Wait.Seconds(2);
        sparks.Object.Destroy();
    }
}
