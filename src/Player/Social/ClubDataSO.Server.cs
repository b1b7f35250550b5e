using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// What the server answers about clubs.
public sealed partial class ClubDataSO
{
    /// <summary>The longest time for which a club shuts somebody out. Older servers don't tell how much of it is left.</summary>
    private const int LongestWait = 7 * 24 * 60 * 60;

    /// <summary>When the club that is looked at lets the player in again, if it has put him out.</summary>
    public DateTime OpenAgain { get; internal set; }

    /// <summary>The player was in this club until recently, and not by his own will left it.</summary>
    public bool KickedRecently => LocalTime.SecondsUntil(OpenAgain) > 0;

    public List<ClubDataOnJoinTab> clubsOnJoinTabList { get; private set; } = [];
    public List<ClubDataOnJoinTab> clubSearchData { get; private set; } = [];

    // For the screens: what has come.
    public Signal ClubsOnJoinTabListArrived { get; } = new();
    public Signal SearchDataArrived { get; } = new();
    public Signal ClubProfileArrived { get; } = new();

    /// <summary>The player's own club has another name or face.</summary>
    public Signal OwnClubChanged { get; } = new();

    // For the way of the player: what he did has worked.
    public Signal ClubWasCreated { get; } = new();
    public Signal ClubWasJoined { get; } = new();

    /// <summary>The club's leader has to decide. True: the player has left his own club for this one.</summary>
    public Signal<bool> JoinWasRequested { get; } = new();
    public Signal RequestWasCancelled { get; } = new();
    public Signal BecameLeader { get; } = new();

    public void ProcessClubsOnJoinTabList(JsonData answer)
    {
        clubsOnJoinTabList = ReadClubs(answer);
        ClubsOnJoinTabListArrived.Raise();
    }

    public void ProcessSearchClubData(JsonData answer)
    {
        clubSearchData = ReadClubs(answer);
        SearchDataArrived.Raise();
    }

    private static List<ClubDataOnJoinTab> ReadClubs(JsonData answer) => [.. answer["clubs"].Select(club => new ClubDataOnJoinTab
    {
        clubId = club["club_id"].Int,
        clubName = club["club_name"].Text,
        clubColor = club["club_color"].Int,
        clubIcon = club["club_icon"].Int,
        joinType = ReadJoinType(club),
        membersCount = club["member_count"].Int,
        pending = club["pending"].Int == 1,
        wisdomRequired = club["wisdom_required"].Exists ? club["wisdom_required"].Int : -1,
    })];

    private static E_ClubJoinType ReadJoinType(JsonData club) =>
        Enum.TryParse<E_ClubJoinType>(club["join_type"].Text, out var type) ? type : E_ClubJoinType.anyone;

    /// <param name="club">The one that was asked for.</param>
    public void ProcessClubProfile(int club, JsonData answer)
    {
        var profile = clubProfileRequestedData = new ClubData
        {
            clubId = club,
            name = answer["club_name"].Text,
            description = answer["club_description"].Text,
            emblemColor = answer["club_color"].Int,
            emblemIcon = answer["club_icon"].Int,
            joinType = ReadJoinType(answer),
            autoLeaveDays = answer["auto_leave"].Int,
            membersCount = answer["member_count"].Int,
            wisdomRequired = answer["wisdom_required"].Int,
            clubWisdom = answer["club_wisdom"].Int,
            helps = answer["helps"].Int,
            membersList = [.. answer["members"].Select(ReadMember)],
        };
        OpenAgain = answer["kicked_recently"].Int != 1 ? default
            : LocalTime.In(answer["kicked_wait"].Exists ? answer["kicked_wait"].Int : LongestWait);
        if (club != PlayersClubData.clubId)
        {
            ClubProfileArrived.Raise();
            return;
        }
        _file.Record.playersClubData = profile;
        var leads = profile.membersList.Exists(static member => member is { isPlayersProfile: 1, role: E_ClubPlayerRoleType.leader });
        var isNew = leads && !IsPlayerClanLeader;
        // Who led the club while its leader was away does so no more.
        _file.Record.playersRoleType = leads ? E_ClubPlayerRoleType.leader : E_ClubPlayerRoleType.member;
        SaveClubData();
        ClubProfileArrived.Raise();
        if (isNew)
            BecameLeader.Raise();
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

    /// <param name="club">The one that the player wanted.</param>
    /// <param name="answer">Names it, and tells how it is joined now. Older servers don't.</param>
    /// <param name="leftAnother">The player has left his own club for it.</param>
    public void ProcessClubJoined(ClubData club, JsonData answer, bool leftAnother)
    {
        if ((answer["join_type"].Exists ? ReadJoinType(answer) : club.joinType) == E_ClubJoinType.by_request)
        {
            JoinWasRequested.Raise(leftAnother);
            return;
        }
        TakeClub(club, answer["club_id"].Int, E_ClubPlayerRoleType.member);
        ClubWasJoined.Raise();
    }

    public void ProcessClubCreated(ClubData club, JsonData answer)
    {
        TakeClub(club, answer["club_id"].Int, E_ClubPlayerRoleType.leader);
        ClubWasCreated.Raise();
    }

    private void TakeClub(ClubData club, int id, E_ClubPlayerRoleType role)
    {
        var own = club.Copy();
        own.clubId = id;
        (_file.Record.playersClubData, _file.Record.playersRoleType) = (own, role);
        SaveClubData();
    }

    public void ProcessClubLeave()
    {
        ResetData();
        SaveClubData();
    }

    /// <summary>The server has taken what the leader changed. What the club has stays.</summary>
    public void SetClubData(ClubData changed)
    {
        Log.Debug($"[ClubDataSaved] {changed.autoLeaveDays}");
        var former = PlayersClubData;
        (changed.membersCount, changed.clubWisdom, changed.helps, changed.membersList) =
            (former.membersCount, former.clubWisdom, former.helps, former.membersList);
        _file.Record.playersClubData = changed;
        SaveClubData();
        OwnClubChanged.Raise();
    }

    public void ProcessRequestCanceled() => RequestWasCancelled.Raise();

    /// <summary>What a club does with members who don't come any more.</summary>
    public static string GetAutoLeaveTranslation(int days) => days is 7 or 30
        ? Text("auto_leave_days", ("num", days))
        : Text("never_capital");
}
