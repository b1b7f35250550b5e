using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Sends requests for the chat of the player's club, and handles push messages about what other members do.</summary>
public sealed class ClubChatAPI : APIModule
{
    /// <summary>Requests that report what the player has done in the chat.</summary>
    private static readonly string[] _reports =
        ["club_chat", "club_help_request", "club_help", "club_help_collect", "club_accept", "club_reject"];

    private readonly TaskSlot _chatReloadTask = new(MorvaneGame.App);

    /// <summary>Value of <see cref="Clock.ElapsedSeconds"/> at which the last flying coins reach the displayed balance.</summary>
    private double _coinArrivalTime;

    public ClubChatAPI()
    {
        foreach (var request in (string[])["club_chat", "club_help_request", "club_accept", "club_reject"])
            RegisterReceiver(request, _ => APIManager.Trace($"{request} was answered"));
        RegisterReceiver("club_activity", ClubActivityCallback);
        RegisterReceiver("club_application", OnApplicationReceived);
        RegisterReceiver("club_help", _ => CreditCoins(CoinRewards.Help));
        RegisterReceiver("club_help_collect", _ => CreditCoins(CoinRewards.CompletedHelpRequest));
        RegisterReceiver("user_reload", OnPlayerDataReceived);
    }

    /// <summary>Raised when the chat has been updated or the request has failed.</summary>
    public static Signal OnChatDataReceived { get; } = new();

    /// <summary>Raised when the player was removed from the club.</summary>
    public static Signal OnPlayerWasKicked { get; } = new();

    /// <summary>Raised when a club has accepted the player's application.</summary>
    public static Signal OnPlayerWasAccepted { get; } = new();

    /// <summary>Raised when another member has joined, left or been removed.</summary>
    public static Signal OnMemberListChanged { get; } = new();

    /// <summary>True while the server hasn't confirmed everything that the player has done in the chat.</summary>
    private static bool HasUnconfirmedChanges => _reports.Any(APIManager.IsQueued);

    public void GetChat()
    {
        InternetRequiredRequest("club_chats", OnChatReceived,
            noInternetCallback: () => OnChatDataReceived.Raise(),
            openNoInternetConnectionPopUp: false);

        void OnChatReceived(JsonData response)
        {
            if (ClubsAPI.IsLeaveUnconfirmed)
                return;
            // If the player has done something in the chat since this request, the response is outdated. For example, it still contains another member's
            // request for help, although the player has just helped. Keep the stored chat until the server is up to date.
            if (HasUnconfirmedChanges)
                _chatReloadTask.Run(C_GetChatWhenServerIsUpToDate, OverlapMode.Drop);
            else
                Chat.UpdateChatData(response.ToString());
            OnChatDataReceived.Raise();
        }
    }

    private IEnumerator<Wait> C_GetChatWhenServerIsUpToDate()
    {
        yield return Wait.Until(static () => !HasUnconfirmedChanges || !APIManager.IsConnected);
        if (APIManager.IsConnected)
            GetChat();
    }

    public void SendChat(string text) => APIManager.QueueRequestAndSend("club_chat", new() { ["text"] = text });
    public void RequestHelp() => APIManager.QueueRequestAndSend("club_help_request");
    public void AcceptRequest(string applicantId) => APIManager.QueueRequestAndSend("club_accept", new() { ["user_id"] = applicantId });
    public void RejectRequest(string applicantId) => APIManager.QueueRequestAndSend("club_reject", new() { ["user_id"] = applicantId });

    /// <summary>Reports that the player helps another member. Called when the coin for that begins to fly to the displayed balance.</summary>
    public void Help(string memberId)
    {
        SetCoinArrivalTime();
        APIManager.QueueRequestAndSend("club_help", new() { ["user_id"] = memberId });
    }

    /// <summary>Collects the reward for the player's own request for help. Called when its coins begin to fly to the displayed balance.</summary>
    public void ClubHelpCollect()
    {
        SetCoinArrivalTime();
        APIManager.QueueRequestAndSend("club_help_collect");
    }

    private void SetCoinArrivalTime() => _coinArrivalTime = MorvaneGame.App.Clock.ElapsedSeconds + PlayerInventorySO.RewardFlightSeconds;

    /// <summary>
    /// Credits coins immediately, but only updates the displayed balance when the flying coins have reached it. If the server responds later than that,
    /// updates the balance at once.
    /// </summary>
    private void CreditCoins(int coins)
    {
        Inventory.IncreaseCoins(coins, updateUI: false, save: true);
        var flightSecondsLeft = _coinArrivalTime - MorvaneGame.App.Clock.ElapsedSeconds;
        Inventory.RunDelayedCoinsUpdate((float)Math.Max(0, flightSecondsLeft));
    }

    private static void OnPlayerDataReceived(JsonData response)
    {
        if (response["new_club_activity"].Int == 1)
            ExclamationMarks.EnableExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Handles the push message that somebody wants to join the player's club.</summary>
    private static void OnApplicationReceived(JsonData push)
    {
        if (ClubsAPI.IsLeaveUnconfirmed)
            return;
        Chat.AddJoinRequest(Json.Read<JoinRequest>(push.ToString()));
        ExclamationMarks.EnableExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Handles a push message for the chat: a text, a request for help, or news about members.</summary>
    private static void ClubActivityCallback(JsonData push)
    {
        if (ClubsAPI.IsLeaveUnconfirmed)
            return;
        var id = push["chat_id"].Text;
        var kind = push["chat_type"].Text;
        // Never ignore "join", as it may inform the player that a club has accepted them.
        var knownMessage = kind == "join" ? null : Chat.Chats.Find(message => message.chat_id == id);
        if (knownMessage is not null)
        {
            var helperCount = push["data"]["received"].Int;
            if (kind == "help" && helperCount > knownMessage.data.received)
                Chat.UpdateHelperCount(knownMessage, helperCount);
            APIManager.Trace($"Received and ignored message {id}");
            return;
        }

        var message = ReadMessage(push);
        var isAboutPlayer = message.user_id == DataManager.Instance.UserId;
        if (isAboutPlayer && kind == "kick")
        {
            Club.PlayerWasKicked();
            Tournaments.PlayerJoinOrLeftClub();
            OnPlayerWasKicked.Raise();
        }
        else if (isAboutPlayer && kind == "join")
        {
            var club = message.data;
            Club.UpdateClub(club.club_id, club.club_name, club.club_color, club.club_icon);
            OnPlayerWasAccepted.Raise();
        }
        else if (kind is not ("club_is_full" or "help_is_full"))
            Chat.AddAsyncMessage(message, ReadOnlineCount(push));
        if (!isAboutPlayer && kind is "kick" or "join" or "leave")
            OnMemberListChanged.Raise();
        ExclamationMarks.EnableExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Number of members who are online; null if an older server doesn't send it.</summary>
    private static int? ReadOnlineCount(JsonData push) => push["online_count"].Exists ? push["online_count"].Int : null;

    private static ChatMessage ReadMessage(JsonData push)
    {
        var data = push["data"];
        var userId = push["user_id"].Text;
        var isOwnMessage = push["self"].Exists ? push["self"].Int == 1 : userId == DataManager.Instance.UserId;
        return new ChatMessage
        {
            chat_id = push["chat_id"].Text,
            user_id = userId,
            username = push["username"].Text,
            self = isOwnMessage,
            avatar = push["avatar"].Int,
            avatar_url = push["avatar_url"].Text,
            chat_type = push["chat_type"].Text,
            time_ago = push["time_ago"].Int,
            date_time = LocalTime.Format(LocalTime.Now.AddSeconds(-push["time_ago"].Int)),
            crown_level = push["crown_level"].Int,
            data = new ChatMessageData
            {
                data = data["data"].Text,
                received = data["received"].Int,
                already_helped = data["already_helped"].Int == 1,
                club_id = data["club_id"].Int,
                club_name = data["club_name"].Text,
                club_color = data["club_color"].Int,
                club_icon = data["club_icon"].Int,
                club_role = data["club_role"].Text,
            },
        };
    }
}
