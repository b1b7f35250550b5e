namespace Morvane.Game;

/// <summary>
/// List of a club's members. At first, it scrolls to the player's own row. While the player looks at a profile, it keeps its scroll position.
/// </summary>
public sealed class ClubMembers(RankingList<RankedMember, ClubMemberCellview> list)
{
    private int _club;

    public void Show(ClubData club)
    {
        var stays = club.clubId == _club && list.HasOwnRow == club.membersList.Exists(IsPlayer);
        list.Show(RankedMember.Rank(club.membersList), static ranked => IsPlayer(ranked.Member), stays ? list.List.Progress : 0);
        if (!stays)
            list.BeginWithOwnRow();
        _club = club.clubId;
    }

    private static bool IsPlayer(ClubMember member) => member.isPlayersProfile == 1;

    /// <summary>Called when the page opens. Resets the scroll position, unless the player returns from a profile.</summary>
    public void Open()
    {
        if (GameManager.PreviousGameState != E_CurrentGameState.profile)
            BeginAnew();
    }

    public void BeginAnew() => _club = 0;
}
