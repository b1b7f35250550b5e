namespace Morvane.Game;

/// <summary>
/// List of a club's members. Scrolls to the player's own row when it opens. Keeps its scroll position while the player views a profile.
/// </summary>
public sealed class ClubMemberList(RankingList<RankedMember, ClubMemberCellview> rankingList)
{
    /// <summary>Id of the club whose members were shown last. 0 if the list has to scroll to the player's own row.</summary>
    private int _clubId;

    /// <summary>Offset of the list after it last scrolled to the player's own row. If the list still has this offset, the player hasn't scrolled.</summary>
    private double _offsetAtOwnRow;

    public void Show(ClubData club)
    {
        var members = RankedMember.AssignPlaces(club.membersList);
        var hasJoinedOrLeft = rankingList.HasOwnRow != club.membersList.Exists(IsSelf);
        // The page first shows the members of the last visit. If the player's rank has changed since, scroll to their new place.
        var hasPlayerScrolled = Math.Abs(rankingList.List.Offset - _offsetAtOwnRow) > 1;
        var keepsScrollPosition = club.clubId == _clubId && !hasJoinedOrLeft && hasPlayerScrolled;
        var scrollPosition = keepsScrollPosition ? rankingList.List.Progress : 0;
        rankingList.Show(members, static ranked => IsSelf(ranked.Member), scrollPosition);
        if (!keepsScrollPosition)
        {
            rankingList.ScrollToOwnRow();
            _offsetAtOwnRow = rankingList.List.Offset;
        }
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
