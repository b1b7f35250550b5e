using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Requests to create, find, join, lead and leave clubs.</summary>
public sealed class ClubsAPI : APIModule
{
    private const string CreateRequest = "club_create", EditRequest = "club_edit", LeaveRequest = "club_leave";

    /// <summary>The player's club with the last changes that the player wanted to save.</summary>
    private ClubData _editedClub = new();

    public ClubsAPI()
    {
        RegisterReceiver("user_reload", OnPlayerDataReceived);
        RegisterReceiver("club_changed", OnClubChanged);
    }

    /// <summary>Raised when the player whose profile is open was removed from the club.</summary>
    public Signal onPlayerWasKicked { get; } = new();
    public static Signal onPlayerLeftClub { get; } = new();

    /// <summary>Raised when a club profile has been received, or any club request has failed.</summary>
    public static Signal onProfileResponseReceived { get; } = new();

    /// <summary>Raised if the player can't join, because the club has changed since it was shown.</summary>
    public static Signal JoinRefused { get; } = new();

    /// <summary>
    /// True until the server has confirmed that the player has left their club. Chats and push messages that arrive before that are from the former club.
    /// </summary>
    internal static bool IsLeaveUnconfirmed => APIManager.IsQueued(LeaveRequest);

    public void GetClubsList() => SendRequest("club_list", Club.ProcessClubsOnJoinTabList, showNoInternetPopup: false);

    /// <param name="onFailed">Called if there is no response in time.</param>
    public void ClubSearch(string name, bool showNoInternetPopup, Action onFailed)
    {
        InternetRequiredRequest("club_search", Club.ProcessSearchClubData, new() { ["club_name"] = name }, noInternetCallback: OnNoResponse,
            openNoInternetConnectionPopUp: showNoInternetPopup);

        void OnNoResponse()
        {
            NoInternetCallback();
            onFailed();
        }
    }

    /// <summary>Requests the profile of the club in <see cref="ClubDataSO.lastClubProfileRequestedId"/>.</summary>
    public void GetClubProfile(bool showNoInternetPopUp)
    {
        var clubId = Club.lastClubProfileRequestedId;
        SendRequest("club_profile", OnProfileReceived, new() { ["club_id"] = $"{clubId}" }, showNoInternetPopUp);

        void OnProfileReceived(JsonData response)
        {
            Club.ProcessClubProfile(clubId, response);
            onProfileResponseReceived.Raise();
        }
    }

    /// <summary>Joins the club whose profile is shown, or asks its leader for permission if the club requires that.</summary>
    /// <param name="leftAnotherClub">Whether the player has just left another club to join this one.</param>
    public void ClubJoin(bool leftAnotherClub = false)
    {
        var club = Club.clubProfileRequestedData;
        SendRequest("club_join", OnJoined, new() { ["club_id"] = $"{club.clubId}" }, onRefused: () => JoinRefused.Raise());

        void OnJoined(JsonData response)
        {
            ObjectivesRegistry.UserCreatedOrJoinedAClub();
            Club.ProcessClubJoined(club, response, leftAnotherClub);
            Tournaments.PlayerJoinOrLeftClub();
        }
    }

    /// <summary>Withdraws the player's application to a club.</summary>
    public void ClubCancel(int clubId) => SendRequest("club_cancel", _ => Club.ProcessRequestCanceled(), new() { ["club_id"] = $"{clubId}" });

    /// <summary>Creates a club. Disables all buttons until the server has answered, so that a double click doesn't create two clubs.</summary>
    public void CreateClub(ClubData club)
    {
        var isEarlierAttemptUnanswered = HasReceiver(CreateRequest);
        if (APIManager.IsConnected && APIManager.playerUpdated && !isEarlierAttemptUnanswered)
            SendCreateRequest(club);
        else
            // The server may have created a club in an earlier attempt whose response was late or lost. Another request would replace that club with a
            // second one. The game knows the player's club once "hello" is answered, as the server answers in order, and sends the player's data after
            // each login.
            APIManager.InternetChecker(OnConnected, NoInternetCallback, timeoutSeconds: 2);

        void OnConnected(JsonData response)
        {
            if (!Club.IsPlayerInAClub)
                SendCreateRequest(club);
        }
    }

    private void SendCreateRequest(ClubData club)
    {
        SendRequest(CreateRequest, OnCreated, CreateParameters(club), disableButtons: true);

        void OnCreated(JsonData response)
        {
            ObjectivesRegistry.UserCreatedOrJoinedAClub();
            Club.ProcessClubCreated(club, response);
        }
    }

    /// <summary>
    /// The player's club, including changes that the server hasn't confirmed. Failed changes are included until the connection closes, so that the player
    /// can save them again.
    /// </summary>
    public ClubData GetClubToEdit()
    {
        var hasUnconfirmedChanges = HasReceiver(EditRequest) && IsPlayersClub(_editedClub);
        return hasUnconfirmedChanges ? _editedClub : Club.PlayersClubData;
    }

    /// <summary>Changes the name, emblem and rules of the player's club. The local data is only updated after the server has accepted the changes.</summary>
    public void EditClub(ClubData club)
    {
        _editedClub = club;
        // Nothing is blocked in the meantime, so give a slow server time to respond. Otherwise, the player would read that they are offline although the
        // changes are saved.
        InternetRequiredRequest(EditRequest, OnEdited, CreateParameters(club), APIManager.SlowServerTimeoutSeconds, NoInternetCallback);

        void OnEdited(JsonData response)
        {
            if (IsPlayersClub(club))
                Club.SetClubData(club);
        }
    }

    /// <summary>False if the player has left the club in the meantime.</summary>
    private static bool IsPlayersClub(ClubData club) => club.clubId == Club.PlayersClubData.clubId;

    private static OrderedDictionary<string, string?> CreateParameters(ClubData club) => new()
    {
        ["club_name"] = club.name,
        ["club_description"] = club.description,
        ["club_color"] = $"{club.emblemColor}",
        ["club_icon"] = $"{club.emblemIcon}",
        ["wisdom_required"] = $"{club.wisdomRequired}",
        ["join_type"] = $"{club.joinType}",
        ["auto_leave"] = $"{club.autoLeaveDays}",
    };

    /// <summary>Leaves the club. This takes effect immediately, even while offline.</summary>
    public void ClubLeave()
    {
        APIManager.QueueRequestAndSend(LeaveRequest);
        Club.ProcessClubLeave();
        Tournaments.PlayerJoinOrLeftClub();
        onPlayerLeftClub.Raise();
    }

    /// <summary>Removes the player whose profile is open from the club.</summary>
    public void KickPlayer()
    {
        var other = Profile.otherPlayerProfileData;
        if (other is null)
            return;
        SendRequest("club_kick", OnKicked, new() { ["user_id"] = $"{other.playerId}" });

        void OnKicked(JsonData response)
        {
            other.clubName = "";
            other.clubId = -1;
            Log.Debug("PlayerKicked");
            onPlayerWasKicked.Raise();
        }
    }

    private void SendRequest(string request, APIResponseReceiver receiver, OrderedDictionary<string, string?>? parameters = null,
        bool showNoInternetPopup = true, Action? onRefused = null, bool disableButtons = false) =>
        InternetRequiredRequest(request, receiver, parameters, noInternetCallback: NoInternetCallback,
            openNoInternetConnectionPopUp: showNoInternetPopup, onRefused: onRefused, disableCanvasInteraction: disableButtons);

    private static void NoInternetCallback()
    {
        Log.Debug("No connection");
        onProfileResponseReceived.Raise();
    }

    private static void OnPlayerDataReceived(JsonData response)
    {
        // Until the server knows that the player has left, the response still contains the old club. A response without a club id has no information
        // about clubs.
        if (!response["club_id"].Exists || IsLeaveUnconfirmed)
            return;
        var clubId = response["club_id"].Int;
        var wasKicked = clubId == 0 && Club.PlayersClubData.clubId > 0;
        if (wasKicked)
            Club.NotifyPlayerWasKicked = true;
        Club.UpdateClub(clubId, response["club_name"].Text, response["club_color"].Int, response["club_icon"].Int);
    }

    /// <summary>Handles a new name, new rules or a new leader of the player's club.</summary>
    private static void OnClubChanged(JsonData push)
    {
        var clubId = push["club_id"].Int;
        // The player may have left that club in the meantime.
        if (clubId != Club.PlayersClubData.clubId)
            return;
        Club.UpdateClub(clubId, push["club_name"].Text, push["club_color"].Int, push["club_icon"].Int);
        Club.OwnClubChanged.Raise();
    }
}
