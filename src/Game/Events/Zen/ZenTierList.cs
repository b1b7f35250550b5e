namespace Morvane.Game;

/// <summary>List of the tiers in the zen event. Tiers that the player has reached since the last visit are unlocked one after the other.</summary>
internal sealed class ZenTierList : IListSource
{
    private const float SecondsBetweenTiers = 0.7f;

    private readonly ListView _list;
    private readonly Action<int, E_ZenEventRewardType> _onClaim;

    /// <summary>
    /// Highest tier that is displayed as reached; -1 if there is none. Until the new tiers have been unlocked, this is lower than the highest tier that
    /// the player has reached.
    /// </summary>
    private int _highestShownTier = -1;

    /// <summary>Whether the path towards the next tier shows the player's progress. False until all reached tiers have been unlocked.</summary>
    private bool _showsNextTierProgress;

    /// <param name="page">Page of the event, to which the list is added.</param>
    /// <param name="footerHeight">Height of the panel that covers the lower end of the list.</param>
    /// <param name="onClaim">Called with the index of the tier and the type of the reward when the player claims it.</param>
    public ZenTierList(UIRect page, float footerHeight, Action<int, E_ZenEventRewardType> onClaim)
    {
        _onClaim = onClaim;
        // Extend the list behind the footer. Otherwise, the path below the last visible tier would be missing: it is part of the next row, which is
        // drawn only if it is inside the list.
        _list = page.AddList(this).At(0, 800, 1242, 1888).Pin(Side.All);
        _list.FadeLength = 24;
        _list.SpaceBefore = 12;
        _list.SpaceAfter = footerHeight + 20;
        // The list takes a second to scroll past each new tier. Let the player claim rewards in the meantime.
        _list.AcceptsPressesWhileScrolling = true;
    }

    int IListSource.CellCount => ZenEvent.TiersData.Count;
    float IListSource.GetCellSize(int index) => ZenEventUITier.TIER_CELLVIEW_HEIGHT;

    ListCell IListSource.GetCell(int index, ListView list)
    {
        var row = list.GetCell("", () => new ZenEventUITier(_onClaim));
        var isNextTier = index == _highestShownTier + 1;
        row.SetTier(ZenEvent.TiersData[index],
            isReached: index <= _highestShownTier,
            hasPass: ZenEvent.PlayerPurchasedZenPass,
            isLast: index == ZenEvent.TiersData.Count - 1,
            progress: isNextTier && _showsNextTierProgress ? ZenEvent.GetProgressToNextTier(ZenEvent.CurrentEventProgress) : 0);
        return row;
    }

    /// <summary>Shows the tiers as they were at an earlier progress, and then unlocks those that the player has reached since.</summary>
    public IEnumerator<Wait> C_VerticalBarsAnimation(int previousProgress)
    {
        var previousTier = ZenEvent.GetHighestReachedTier(previousProgress);
        var currentTier = ZenEvent.GetHighestReachedTier(ZenEvent.CurrentEventProgress);
        var hasNewTiers = currentTier > previousTier;
        _highestShownTier = previousTier;
        _showsNextTierProgress = false;
        _list.Reload();
        _list.ScrollToCell(hasNewTiers ? Math.Max(previousTier, 0) : GetFirstVisibleTier());
        _list.WasScrolledByPlayer = false;
        yield return Wait.NextFrame;
        if (hasNewTiers)
            _list.ScrollToCell(currentTier, seconds: currentTier - previousTier);
        while (_highestShownTier < currentTier)
        {
            _highestShownTier++;
            FindRow(_highestShownTier)?.TriggerUnlockedAnimation(ZenEvent.PlayerPurchasedZenPass);
            yield return Wait.Seconds(SecondsBetweenTiers);
        }
        _showsNextTierProgress = true;
        FindRow(currentTier + 1)?.TriggerBarProgressAnimation(ZenEvent.GetProgressToNextTier(ZenEvent.CurrentEventProgress));
        if (!hasNewTiers)
            yield break;
        // Let the player see the rewards of the last tier being unlocked before the list returns to earlier ones.
        yield return Wait.Seconds(SecondsBetweenTiers);
        if (GetFirstVisibleTier() < currentTier && !_list.WasScrolledByPlayer)
            _list.ScrollToCell(GetFirstVisibleTier(), seconds: 0.5f);
    }

    /// <summary>Returns the tier to show at the top of the list: the first one with an unclaimed reward. If there is none, the highest tier reached.</summary>
    private static int GetFirstVisibleTier()
    {
        var firstUnclaimedTier = ZenEvent.TiersData.FindIndex(static tier =>
            ZenEvent.CanClaim(tier, E_ZenEventRewardType.free) || ZenEvent.CanClaim(tier, E_ZenEventRewardType.pass));
        if (firstUnclaimedTier >= 0)
            return firstUnclaimedTier;
        return Math.Max(0, ZenEvent.GetHighestReachedTier(ZenEvent.CurrentEventProgress));
    }

    /// <summary>Returns the row of a tier; null if the row isn't visible.</summary>
    private ZenEventUITier? FindRow(int tier) => _list.VisibleCells.FirstOrDefault(cell => cell.CellIndex == tier) as ZenEventUITier;
}
