using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// Processes the server's responses about clubs.
public sealed partial class ClubDataSO
{
    /// <summary>
    /// Maximum seconds until a player who was removed from a club can join it again. Used for older servers, which don't send the remaining time.
    /// </summary>
    private const int MaxRejoinWaitSeconds = 7 * 24 * 60 * 60;

    /// <summary>
    /// Time from which the player can join the club whose profile was received last. In the past unless that club has recently removed the player.
    /// </summary>
    public DateTime EarliestRejoinTime { get; internal set; }

    /// <summary>True if the club whose profile was received last has removed the player, and they can't rejoin it yet.</summary>
    public bool MustWaitToRejoin => LocalTime.GetSecondsUntil(EarliestRejoinTime) > 0;

    public List<ClubDataOnJoinTab> clubsOnJoinTabList { get; private set; } = [];
    public List<ClubDataOnJoinTab> clubSearchData { get; private set; } = [];

    // These signals are raised when data for the club screens was received.
    public Signal ClubListReceived { get; } = new();
    public Signal SearchResultsReceived { get; } = new();
    public Signal ClubProfileReceived { get; } = new();

    /// <summary>Raised when the name or emblem of the player's club has changed.</summary>
    public Signal OwnClubChanged { get; } = new();

    // These signals are raised when an action has succeeded, so that the game can open another screen.
    public Signal ClubCreated { get; } = new();
    public Signal ClubJoined { get; } = new();

    /// <summary>
    /// Raised when the player has asked to join a club, and has to wait for its leader's answer. The argument is true if the player has left another
    /// club to do so.
    /// </summary>
    public Signal<bool> JoinRequested { get; } = new();
    public Signal JoinRequestCancelled { get; } = new();
    public Signal PlayerBecameLeader { get; } = new();

    public void ProcessClubsOnJoinTabList(JsonData response)
    {
        clubsOnJoinTabList = ReadClubs(response);
        ClubListReceived.Raise();
    }

    public void ProcessSearchClubData(JsonData response)
    {
        clubSearchData = ReadClubs(response);
        SearchResultsReceived.Raise();
    }

    private static List<ClubDataOnJoinTab> ReadClubs(JsonData response) => [.. response["clubs"].Select(ReadListedClub)];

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

    private static E_ClubJoinType ReadJoinType(JsonData club) =>
        Enum.TryParse<E_ClubJoinType>(club["join_type"].Text, out var type) ? type : E_ClubJoinType.anyone;

    /// <summary>Processes the profile of a club. If it is the player's own club, also updates the player's role.</summary>
    /// <param name="requestedClubId">Id of the requested club, which the response doesn't contain.</param>
    public void ProcessClubProfile(int requestedClubId, JsonData response)
    {
        clubProfileRequestedData = ReadClubProfile(requestedClubId, response);
        EarliestRejoinTime = ReadEarliestRejoinTime(response);
        var wasLeader = IsPlayerClanLeader;
        if (requestedClubId == PlayersClubData.clubId)
            UpdateOwnClub(clubProfileRequestedData);
        var hasBecomeLeader = IsPlayerClanLeader && !wasLeader;
        ClubProfileReceived.Raise();
        if (hasBecomeLeader)
            PlayerBecameLeader.Raise();
    }

    private void UpdateOwnClub(ClubData club)
    {
        var isLeader = club.membersList.Exists(static member => member is { isPlayersProfile: 1, role: E_ClubPlayerRoleType.leader });
        _storedClub.Record.playersClubData = club;
        // Also reset the role if the player no longer leads the club, e.g. because an absent leader has returned.
        _storedClub.Record.playersRoleType = isLeader ? E_ClubPlayerRoleType.leader : E_ClubPlayerRoleType.member;
        SaveClubData();
    }

    private static ClubData ReadClubProfile(int clubId, JsonData response) => new()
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

    private static DateTime ReadEarliestRejoinTime(JsonData response)
    {
        var wasKickedRecently = response["kicked_recently"].Int == 1;
        if (!wasKickedRecently)
            return default;
        var wait = response["kicked_wait"];
        return LocalTime.GetTimeFromNow(wait.Exists ? wait.Int : MaxRejoinWaitSeconds);
    }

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

    /// <param name="club">The club that the player wants to join.</param>
    /// <param name="response">Contains the club's id and join type. Older servers don't send the join type.</param>
    /// <param name="leftAnotherClub">Whether the player has left another club for this one.</param>
    public void ProcessClubJoined(ClubData club, JsonData response, bool leftAnotherClub)
    {
        var joinType = response["join_type"].Exists ? ReadJoinType(response) : club.joinType;
        if (joinType == E_ClubJoinType.by_request)
        {
            JoinRequested.Raise(leftAnotherClub);
            return;
        }
        SetPlayersClub(club, response["club_id"].Int, E_ClubPlayerRoleType.member);
        ClubJoined.Raise();
    }

    public void ProcessClubCreated(ClubData club, JsonData response)
    {
        SetPlayersClub(club, response["club_id"].Int, E_ClubPlayerRoleType.leader);
        ClubCreated.Raise();
    }

    private void SetPlayersClub(ClubData club, int clubId, E_ClubPlayerRoleType role)
    {
        var own = club.Copy();
        own.clubId = clubId;
        _storedClub.Record.playersClubData = own;
        _storedClub.Record.playersRoleType = role;
        SaveClubData();
    }

    public void ProcessClubLeave()
    {
        ResetData();
        SaveClubData();
    }

    /// <summary>Saves the leader's changes to the club after the server has accepted them. Keeps the current members and statistics.</summary>
    public void SetClubData(ClubData changedClub)
    {
        Log.Debug($"[ClubDataSaved] {changedClub.autoLeaveDays}");
        var previous = PlayersClubData;
        changedClub.membersCount = previous.membersCount;
        changedClub.clubWisdom = previous.clubWisdom;
        changedClub.helps = previous.helps;
        changedClub.membersList = previous.membersList;
        _storedClub.Record.playersClubData = changedClub;
        SaveClubData();
        OwnClubChanged.Raise();
    }

    public void ProcessRequestCanceled() => JoinRequestCancelled.Raise();

    /// <summary>Returns the text for the number of days after which absent members are removed.</summary>
    public static string GetAutoLeaveTranslation(int days) => days is 7 or 30
        ? Text("auto_leave_days", ("num", days))
        : Text("never_capital");
}
