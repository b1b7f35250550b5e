namespace Morvane.Game;

/// <summary>
/// List of a club's members. Scrolls to the player's own row when it opens. Keeps its scroll position while the player views a profile.
/// </summary>
public sealed class ClubMemberList(RankingList<RankedMember, ClubMemberCellview> list)
{
    private int _clubId;

    public void Show(ClubData club)
    {
        var keepsPosition = club.clubId == _clubId && list.HasOwnRow == club.membersList.Exists(IsSelf);
        list.Show(RankedMember.Rank(club.membersList), static ranked => IsSelf(ranked.Member), keepsPosition ? list.List.Progress : 0);
        if (!keepsPosition)
            list.ScrollToOwnRow();
        _clubId = club.clubId;
    }

    private static bool IsSelf(ClubMember member) => member.isPlayersProfile == 1;

    /// <summary>Called when the page opens. Resets the scroll position, unless the player is returning from a profile.</summary>
    public void OnPageOpened()
    {
        if (GameManager.PreviousGameState != E_CurrentGameState.profile)
            ResetPosition();
    }

    /// <summary>Makes the list scroll to the player's own row the next time it is shown.</summary>
    public void ResetPosition() => _clubId = 0;
}
