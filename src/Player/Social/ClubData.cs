namespace Morvane.Player;

/// <summary>The names are the server's.</summary>
public enum E_ClubPlayerRoleType { none, leader, member }

/// <summary>A club; without a name it is none.</summary>
public sealed class ClubData
{
    public int clubId = -1;
    public string name = "";
    public string description = "";
    public int emblemColor = -1;
    public int emblemIcon = -1;
    public int wisdomRequired = -1;
    public E_ClubJoinType joinType;

    /// <summary>Who stays away for so long leaves; 0 for never.</summary>
    public int autoLeaveDays = 7;
    public int membersCount;
    public int clubWisdom;
    public int helps;
    public List<ClubMember> membersList = [];

    public ClubData Copy() => (ClubData)MemberwiseClone();
}

/// <summary>A club in a list of those that can be joined.</summary>
public sealed class ClubDataOnJoinTab
{
    public int clubId = -1;
    public string clubName = "";
    public int clubColor = -1;
    public int clubIcon = -1;
    public E_ClubJoinType joinType;
    public int membersCount = -1;

    /// <summary>The player has asked to be let in.</summary>
    public bool pending;

    /// <summary>-1 where the server only names clubs that the player can join.</summary>
    public int wisdomRequired = -1;
}

public sealed class ClubMember
{
    public string username = "";
    public int avatar = -1;
    public E_ClubPlayerRoleType role = E_ClubPlayerRoleType.member;

    /// <summary>1 for the player.</summary>
    public int isPlayersProfile = -1;
    public int helps = -1;
    public int wisdom = -1;
    public int userId;
    public string avatarURL = "";
    public int crown_level;
}

/// <summary>The player's club as it is saved.</summary>
public sealed class ClubDataExtended
{
    public ClubData playersClubData = new();
    public E_ClubPlayerRoleType playersRoleType = E_ClubPlayerRoleType.member;
}
