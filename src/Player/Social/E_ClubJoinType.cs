namespace Morvane.Player;

/// <summary>Who can join a club without being let in by its leader.</summary>
public enum E_ClubJoinType { anyone, by_request }
