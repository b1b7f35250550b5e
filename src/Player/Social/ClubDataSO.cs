using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The player's club, which is stored on this machine, and the clubs that the server has sent since the start of the game.</summary>
public sealed class ClubDataSO
{
    public const string CLUB_DATA_FILE_NAME = "player_club_data.qdrz", NOTIFY_PLAYER_WAS_KICKED_KEY = "notify_player_was_kicked";

    private readonly StoredRecord<ClubDataExtended> _storedClub = new(CLUB_DATA_FILE_NAME);

    /// <summary>Number of calls of <see cref="SaveClubData"/> while the game was loading.</summary>
    private int _saveCallInLoadingScreen;

    /// <summary>Id of the club whose profile is requested next, or was requested last.</summary>
    public int lastClubProfileRequestedId = -1;

    /// <summary>
    /// Index of the tab with which the player's club screen opens: 0 = chat, 1 = members, 2 = search. The screen updates it whenever the player selects a
    /// tab, so that it opens with the same tab again when the player returns from a profile.
    /// </summary>
    public int InitialOverviewTabIndex;

    // The player's own club

    public ClubData PlayersClubData => _storedClub.Record.playersClubData;
    public bool IsPlayerInAClub => !string.IsNullOrEmpty(PlayersClubData.name);
    public E_ClubPlayerRoleType PlayersCurrentRoleType => _storedClub.Record.playersRoleType;
    public bool IsPlayerClanLeader => PlayersCurrentRoleType == E_ClubPlayerRoleType.leader;

    /// <summary>True if the player was removed from the club, and hasn't been informed about it yet.</summary>
    public bool NotifyPlayerWasKicked
    {
        get => MorvaneGame.App.Preferences.GetInt(NOTIFY_PLAYER_WAS_KICKED_KEY) == 1;
        set => MorvaneGame.App.Preferences.SetFlag(NOTIFY_PLAYER_WAS_KICKED_KEY, value);
    }

    // Clubs that the server has sent

    public List<ClubDataOnJoinTab> clubsOnJoinTabList { get; private set; } = [];
    public List<ClubDataOnJoinTab> clubSearchData { get; private set; } = [];

    /// <summary>The last club profile received from the server.</summary>
    public ClubData clubProfileRequestedData { get; private set; } = new();

    /// <summary>
    /// Time from which the player can join the club in <see cref="clubProfileRequestedData"/>. In the past unless that club has recently removed the
    /// player.
    /// </summary>
    public DateTime EarliestRejoinTime { get; internal set; }

    /// <summary>True if the club in <see cref="clubProfileRequestedData"/> has removed the player, and they can't rejoin it yet.</summary>
    public bool MustWaitToRejoin => LocalTime.GetSecondsUntil(EarliestRejoinTime) > 0;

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

    public IEnumerator<Wait> LoadClubInfo()
    {
        yield return Wait.NextFrame;
        _storedClub.Read();
    }

    /// <summary>
    /// Saves the data of the player's club. The first call while the game loads does nothing, as only half of the server's data about the club is
    /// processed by then.
    /// </summary>
    public void SaveClubData()
    {
        var isGameLoading = GameManager.CurrentGameState == E_CurrentGameState.none;
        if (isGameLoading)
            _saveCallInLoadingScreen++;
        if (!isGameLoading || _saveCallInLoadingScreen >= 2)
            _storedClub.Save();
    }

    /// <summary>Removes the data of the player's club, but doesn't save this change.</summary>
    public void ResetData() => _storedClub.Replace(new ClubDataExtended());

    private void SetPlayersClub(ClubData club, E_ClubPlayerRoleType role)
    {
        _storedClub.Record.playersClubData = club;
        _storedClub.Record.playersRoleType = role;
        SaveClubData();
    }

    public void UpdatePlayersClubRole(E_ClubPlayerRoleType role)
    {
        _storedClub.Record.playersRoleType = role;
        SaveClubData();
    }

    /// <summary>Updates the player's club from a message that contains only its name and emblem.</summary>
    /// <param name="clubId">Id of the club; 0 or less if the player isn't in one.</param>
    public void UpdateClub(int clubId, string name, int color, int icon)
    {
        var isInAClub = clubId > 0;
        var hasLeftClub = IsPlayerInAClub && clubId != PlayersClubData.clubId;
        if (hasLeftClub)
            Chat.RemoveFormerClub();
        // Don't mix the data of two clubs.
        if (!isInAClub || clubId != PlayersClubData.clubId)
            _storedClub.Record.playersClubData = new ClubData();
        if (isInAClub)
        {
            PlayersClubData.clubId = clubId;
            PlayersClubData.name = name;
            PlayersClubData.emblemColor = color;
            PlayersClubData.emblemIcon = icon;
        }
        SaveClubData();
    }

    public void ProcessClubsOnJoinTabList(JsonData response)
    {
        clubsOnJoinTabList = ClubResponses.ReadList(response);
        ClubListReceived.Raise();
    }

    public void ProcessSearchClubData(JsonData response)
    {
        clubSearchData = ClubResponses.ReadList(response);
        SearchResultsReceived.Raise();
    }

    /// <summary>Processes the profile of a club. If it is the player's own club, also updates the player's role.</summary>
    /// <param name="requestedClubId">Id of the requested club, which the response doesn't contain.</param>
    public void ProcessClubProfile(int requestedClubId, JsonData response)
    {
        clubProfileRequestedData = ClubResponses.ReadProfile(requestedClubId, response);
        EarliestRejoinTime = ClubResponses.ReadEarliestRejoinTime(response);
        var wasLeader = IsPlayerClanLeader;
        if (requestedClubId == PlayersClubData.clubId)
            // Also resets the role if the player no longer leads the club, e.g. because an absent leader has returned.
            SetPlayersClub(clubProfileRequestedData, GetPlayersRole(clubProfileRequestedData));
        var hasBecomeLeader = IsPlayerClanLeader && !wasLeader;
        ClubProfileReceived.Raise();
        if (hasBecomeLeader)
            PlayerBecameLeader.Raise();
    }

    private static E_ClubPlayerRoleType GetPlayersRole(ClubData club)
    {
        var isLeader = club.membersList.Exists(static member => member is { isPlayersProfile: 1, role: E_ClubPlayerRoleType.leader });
        return isLeader ? E_ClubPlayerRoleType.leader : E_ClubPlayerRoleType.member;
    }

    /// <param name="club">The club that the player wants to join.</param>
    /// <param name="response">Contains the club's id and join type. Older servers don't send the join type.</param>
    /// <param name="leftAnotherClub">Whether the player has left another club for this one.</param>
    public void ProcessClubJoined(ClubData club, JsonData response, bool leftAnotherClub)
    {
        var joinType = response["join_type"].Exists ? ClubResponses.ReadJoinType(response) : club.joinType;
        if (joinType == E_ClubJoinType.by_request)
        {
            JoinRequested.Raise(leftAnotherClub);
            return;
        }
        SetPlayersClub(CopyWithId(club, response["club_id"].Int), E_ClubPlayerRoleType.member);
        ClubJoined.Raise();
    }

    public void ProcessClubCreated(ClubData club, JsonData response)
    {
        SetPlayersClub(CopyWithId(club, response["club_id"].Int), E_ClubPlayerRoleType.leader);
        ClubCreated.Raise();
    }

    private static ClubData CopyWithId(ClubData club, int clubId)
    {
        var copy = club.Copy();
        copy.clubId = clubId;
        return copy;
    }

    public void ProcessClubLeave()
    {
        ResetData();
        SaveClubData();
        Chat.RemoveFormerClub();
        // News of the former club doesn't matter any more.
        ExclamationMarks.DisableExclamationMark(ExclamationMarkType.club_activity);
    }

    public void PlayerWasKicked()
    {
        NotifyPlayerWasKicked = true;
        ProcessClubLeave();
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
