using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Sends requests for the chat of the player's club, and handles push messages about what other members do.</summary>
public sealed class ClubChatAPI : APIModule
{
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

    public void GetChat()
    {
        InternetRequiredRequest("club_chats", OnChatReceived,
            noInternetCallback: () => OnChatDataReceived.Raise(),
            openNoInternetConnectionPopUp: false);

        static void OnChatReceived(JsonData response)
        {
            Chat.UpdateChatData(response.ToString());
            OnChatDataReceived.Raise();
        }
    }

    public void SendChat(string text) => APIManager.QueueRequestAndSend("club_chat", new() { ["text"] = text });
    public void RequestHelp() => APIManager.QueueRequestAndSend("club_help_request");
    public void Help(string memberId) => APIManager.QueueRequestAndSend("club_help", new() { ["user_id"] = memberId });
    public void ClubHelpCollect() => APIManager.QueueRequestAndSend("club_help_collect");
    public void AcceptRequest(string applicantId) => APIManager.QueueRequestAndSend("club_accept", new() { ["user_id"] = applicantId });
    public void RejectRequest(string applicantId) => APIManager.QueueRequestAndSend("club_reject", new() { ["user_id"] = applicantId });

    /// <summary>Credits coins immediately, but only updates the displayed balance when the flying coins reach it.</summary>
    private static void CreditCoins(int coins)
    {
        Inventory.IncreaseCoins(coins, updateUI: false, save: true);
        Inventory.RunDelayedCoinsUpdate();
    }

    private static void OnPlayerDataReceived(JsonData response)
    {
        if (response["new_club_activity"].Int == 1)
            ExclamationMarks.EnableExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Handles the push message that somebody wants to join the player's club.</summary>
    private static void OnApplicationReceived(JsonData push)
    {
        Chat.AddJoinRequest(Json.Read<JoinRequest>(push.ToString()));
        ExclamationMarks.EnableExclamationMark(ExclamationMarkType.club_activity);
    }

    /// <summary>Handles a push message for the chat: a text, a request for help, or news about members.</summary>
    private static void ClubActivityCallback(JsonData push)
    {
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
            OnPlayerWasKicked.Raise();
        }
        else if (isAboutPlayer && kind == "join")
        {
            var club = message.data;
            Club.UpdateClub(club.club_id, club.club_name, club.club_color, club.club_icon);
            OnPlayerWasAccepted.Raise();
        }
        else if (kind is not ("club_is_full" or "help_is_full"))
            Chat.AddAsyncMessage(message);
        if (!isAboutPlayer && kind is "kick" or "join" or "leave")
            OnMemberListChanged.Raise();
        ExclamationMarks.EnableExclamationMark(ExclamationMarkType.club_activity);
    }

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
