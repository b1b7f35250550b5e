using Morvane.Base;

namespace Morvane.Player;

/// <summary>Reads clubs from the server's responses. Missing numbers are read as 0.</summary>
internal static class ClubResponses
{
    /// <summary>
    /// Maximum seconds until a player who was removed from a club can join it again. Used for older servers, which don't send the remaining time.
    /// </summary>
    private const int MaxRejoinWaitSeconds = 7 * 24 * 60 * 60;

    /// <summary>Reads a list of clubs that can be joined, or that match a search.</summary>
    public static List<ClubDataOnJoinTab> ReadList(JsonData response) => [.. response["clubs"].Select(ReadListedClub)];

    private static ClubDataOnJoinTab ReadListedClub(JsonData club) => new()
    {
        clubId = club["club_id"].Int,
        clubName = club["club_name"].Text,
        clubColor = club["club_color"].Int,
        clubIcon = club["club_icon"].Int,
        joinType = ReadJoinType(club),
        membersCount = club["member_count"].Int,
        pending = club["pending"].Int == 1,
        wisdomRequired = club["wisdom_required"].Exists ? club["wisdom_required"].Int : -1,
    };

    /// <summary>Reads who can join a club. Anyone can, if the type is missing or unknown.</summary>
    public static E_ClubJoinType ReadJoinType(JsonData club) =>
        Enum.TryParse<E_ClubJoinType>(club["join_type"].Text, out var type) ? type : E_ClubJoinType.anyone;

    /// <param name="clubId">Id of the requested club, which the response doesn't contain.</param>
    public static ClubData ReadProfile(int clubId, JsonData response) => new()
    {
        clubId = clubId,
        name = response["club_name"].Text,
        description = response["club_description"].Text,
        emblemColor = response["club_color"].Int,
        emblemIcon = response["club_icon"].Int,
        joinType = ReadJoinType(response),
        autoLeaveDays = response["auto_leave"].Int,
        membersCount = response["member_count"].Int,
        wisdomRequired = response["wisdom_required"].Int,
        clubWisdom = response["club_wisdom"].Int,
        helps = response["helps"].Int,
        membersList = [.. response["members"].Select(ReadMember)],
    };

    private static ClubMember ReadMember(JsonData member) => new()
    {
        username = member["username"].Text,
        userId = member["user_id"].Int,
        avatar = member["avatar"].Int,
        role = Enum.TryParse<E_ClubPlayerRoleType>(member["role"].Text, out var role) ? role : E_ClubPlayerRoleType.none,
        isPlayersProfile = member["self"].Int,
        helps = member["helps"].Int,
        wisdom = member["wisdom"].Int,
        avatarURL = member["avatar_url"].Text,
        crown_level = member["crown_level"].Int,
    };

    /// <summary>
    /// Reads the earliest time at which the player can join a club, from the club's profile. The time is in the past unless the club has recently
    /// removed the player.
    /// </summary>
    public static DateTime ReadEarliestRejoinTime(JsonData response)
    {
        var wasKickedRecently = response["kicked_recently"].Int == 1;
        if (!wasKickedRecently)
            return default;
        var wait = response["kicked_wait"];
        return LocalTime.GetTimeFromNow(wait.Exists ? wait.Int : MaxRejoinWaitSeconds);
    }
}
