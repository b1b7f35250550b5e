namespace Morvane.Player;

/// <summary>Whether players need the leader's approval to join a club.</summary>
public enum E_ClubJoinType { anyone, by_request }
