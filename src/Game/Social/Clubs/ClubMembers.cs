namespace Morvane.Game;

/// <summary>The members of a club. It begins with the player himself, and stays where it is while he looks at somebody.</summary>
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

    /// <summary>Its page opens: only who comes back from somebody's profile goes on where he was.</summary>
    public void Open()
    {
        if (GameManager.PreviousGameState != E_CurrentGameState.profile)
            BeginAnew();
    }

    public void BeginAnew() => _club = 0;
}
