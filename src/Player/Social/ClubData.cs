namespace Morvane.Player;

/// <summary>Roles of club members. The server uses the same names, so they must not change.</summary>
public enum E_ClubPlayerRoleType { none, leader, member }

/// <summary>Data of a club. The name is empty if there is no club, e.g. because the player isn't in one.</summary>
public sealed class ClubData
{
    public int clubId = -1;
    public string name = "";
    public string description = "";
    public int emblemColor = -1;
    public int emblemIcon = -1;
    public int wisdomRequired = -1;
    public E_ClubJoinType joinType;

    /// <summary>Days of absence after which a member is removed; 0 for never.</summary>
    public int autoLeaveDays = 7;
    public int membersCount;
    public int clubWisdom;
    public int helps;
    public List<ClubMember> membersList = [];

    public ClubData Copy() => (ClubData)MemberwiseClone();
}

/// <summary>A club in a list of clubs that can be joined.</summary>
public sealed class ClubDataOnJoinTab
{
    public int clubId = -1;
    public string clubName = "";
    public int clubColor = -1;
    public int clubIcon = -1;
    public E_ClubJoinType joinType;
    public int membersCount = -1;

    /// <summary>True if the player has asked to join this club, and the leader hasn't answered yet.</summary>
    public bool pending;

    /// <summary>Wisdom that players need to join the club. -1 if the server hasn't sent a value, which means that the player can join.</summary>
    public int wisdomRequired = -1;
}

public sealed class ClubMember
{
    public string username = "";
    public int avatar = -1;
    public E_ClubPlayerRoleType role = E_ClubPlayerRoleType.member;

    /// <summary>1 if this member is the player. Any other value means another member.</summary>
    public int isPlayersProfile = -1;
    public int helps = -1;
    public int wisdom = -1;
    public int userId;
    public string avatarURL = "";
    public int crown_level;
}

/// <summary>Saved data about the player's club.</summary>
public sealed class ClubDataExtended
{
    public ClubData playersClubData = new();
    public E_ClubPlayerRoleType playersRoleType = E_ClubPlayerRoleType.member;
}
