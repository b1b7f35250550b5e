namespace Morvane.Game;

/// <summary>
/// List of a club's members. Scrolls to the player's own row when it opens. Keeps its scroll position while the player views a profile.
/// </summary>
public sealed class ClubMemberList(RankingList<RankedMember, ClubMemberCellview> rankingList)
{
    private int _clubId;

    public void Show(ClubData club)
    {
        var keepsScrollPosition = club.clubId == _clubId && rankingList.HasOwnRow == club.membersList.Exists(IsSelf);
        rankingList.Show(RankedMember.AssignPlaces(club.membersList), static ranked => IsSelf(ranked.Member),
            keepsScrollPosition ? rankingList.List.Progress : 0);
        if (!keepsScrollPosition)
            rankingList.ScrollToOwnRow();
        _clubId = club.clubId;
    }

    private static bool IsSelf(ClubMember member) => member.isPlayersProfile == 1;

    /// <summary>Called when the page opens. Resets the scroll position, unless the player is returning from a profile.</summary>
    public void OnPageOpened()
    {
        if (GameManager.PreviousGameState != E_CurrentGameState.profile)
            ResetScrollPosition();
    }

    /// <summary>Makes the list scroll to the player's own row the next time it is shown.</summary>
    public void ResetScrollPosition() => _clubId = 0;
}
