using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>
/// The chat of the player's club. The player's own messages appear immediately, even while offline. When the server sends them back, the received
/// messages replace the local ones.
/// </summary>
public sealed class ClubChatSO
{
    public const string CHAT_DATA_FILENAME = "chat_data.qdrz";

    /// <summary>Seconds between two requests for help.</summary>
    public const int HELP_REQUEST_WAIT = ClubHelp.SecondsBetweenRequests;

    /// <summary>Value of <see cref="ChatMessage.chat_id"/> for messages that the server hasn't confirmed yet.</summary>
    public const string UnconfirmedId = "-1";

    /// <summary>Scroll position to restore when the chat is shown again, from 0 (end) to 1 (start).</summary>
    public float NormalizedScrollerPosition;

    private readonly StoredRecord<ChatData> _storedChat = new(CHAT_DATA_FILENAME);

    /// <summary>Messages that the player has sent since the start of the game, and that the server hasn't sent back yet.</summary>
    private readonly List<ChatMessage> _unconfirmedMessages = [];

    /// <summary>Raised when the server has changed the chat by a push message. The argument is true if that is one of the player's own messages.</summary>
    public static Signal<bool> OnMessageReceived { get; } = new();

    public int MemberCount => _storedChat.Record.member_count;
    public int OnlineCount => _storedChat.Record.online_count;
    public List<ChatMessage> Chats => _storedChat.Record.chats;
    public List<JoinRequest> JoinRequests => _storedChat.Record.pending;

    public bool ThereIsHelpRequestInfoAvailable => LocalTime.TryParse(_storedChat.Record.help_request_available_again_date, out _);

    /// <summary>Whole seconds until the player may ask for help again; negative once that is possible.</summary>
    public int HelpRequestAvailableTimeLeft => LocalTime.GetSecondsUntil(LocalTime.Parse(_storedChat.Record.help_request_available_again_date));

    public IEnumerator<Wait> LoadChatData() => _storedChat.Load("[ClubChatSO][LoadChatData] chat data file is Null or Empty");
    public void SaveChatData() => _storedChat.Save();

    /// <summary>Processes the response to "club_chats". If the response is invalid, the chat is empty.</summary>
    public void UpdateChatData(string response)
    {
        if (Json.TryRead<ChatData>(response, out var chat))
        {
            foreach (var message in chat.chats)
                message.date_time = LocalTime.Format(LocalTime.Now.AddSeconds(-message.time_ago));
            chat.chats.RemoveAll(IsCompletedRequestOfOther);
            _storedChat.Replace(chat);
            SetHelpRequestWait(chat.help_request_wait);
        }
        else
            _storedChat.Replace(new ChatData());
        SaveChatData();
    }

    /// <summary>
    /// Removes the messages, join requests and member counts of the club that the player has left. Otherwise, they would appear in the next club if its chat
    /// can't be loaded. The time until the player may ask for help again stays.
    /// </summary>
    public void RemoveFormerClub()
    {
        var chat = _storedChat.Record;
        chat.chats.Clear();
        chat.pending.Clear();
        chat.member_count = 0;
        chat.online_count = 0;
        _unconfirmedMessages.Clear();
        SaveChatData();
    }

    /// <summary>Whether another member has asked for help, but the player can't help them any more.</summary>
    private static bool IsCompletedRequestOfOther(ChatMessage message)
    {
        var isRequestOfOther = message is { chat_type: "help", self: false };
        return isRequestOfOther && (message.data.already_helped || message.data.received >= ClubHelp.RequiredHelpers);
    }

    private void SetHelpRequestWait(int seconds)
    {
        _storedChat.Record.help_request_wait = seconds;
        _storedChat.Record.help_request_available_again_date = LocalTime.Format(LocalTime.GetTimeFromNow(seconds));
    }

    /// <summary>Adds a message from the server. If the player has sent this message, it replaces the local, unconfirmed message.</summary>
    /// <param name="message">The message.</param>
    /// <param name="onlineCount">Number of members who are online; null if it is unknown.</param>
    public void AddAsyncMessage(ChatMessage message, int? onlineCount = null)
    {
        var isOwn = message.self || message.user_id == DataManager.Instance.UserId;
        if (isOwn)
            RemoveUnconfirmedCopy(message);
        // The server no longer accepts help for members who have left.
        if (message.chat_type is "leave" or "kick")
            Chats.RemoveAll(shown => shown.chat_type == "help" && shown.user_id == message.user_id);
        Chats.Add(message);
        UpdateMemberCounts(message.chat_type, onlineCount);
        SaveChatData();
        OnMessageReceived.Raise(message.self);
    }

    /// <summary>Removes the local copy of a message that the server has now confirmed.</summary>
    private void RemoveUnconfirmedCopy(ChatMessage confirmed)
    {
        var sentMessage = _unconfirmedMessages.Find(sent => sent.chat_type == confirmed.chat_type);
        if (sentMessage is null)
            return;
        _unconfirmedMessages.Remove(sentMessage);
        // Remove the message whose text matches, not simply the oldest one. The server drops messages if there are too many per minute, so the oldest one
        // may never be confirmed.
        var copies = Chats.FindAll(shown => shown.chat_type == confirmed.chat_type && shown is { chat_id: UnconfirmedId, self: true });
        var copy = copies.Find(shown => shown.data.data == confirmed.data.data) ?? copies.FirstOrDefault();
        if (copy is not null)
            Chats.Remove(copy);
    }

    /// <summary>Updates the number of members if a message says that somebody has joined or left, and the number of those who are online.</summary>
    private void UpdateMemberCounts(string messageType, int? onlineCount)
    {
        var change = messageType switch
        {
            "join" => 1,
            "leave" or "kick" => -1,
            _ => 0,
        };
        var chat = _storedChat.Record;
        chat.member_count += change;
        // If the number is unknown, assume that members who join or leave are online.
        var newOnlineCount = onlineCount ?? chat.online_count + change;
        chat.online_count = Math.Clamp(newOnlineCount, 0, Math.Max(0, chat.member_count));
    }

    /// <summary>Updates the number of members who have helped with a request.</summary>
    public void UpdateHelperCount(ChatMessage request, int helperCount)
    {
        request.data.received = helperCount;
        SaveChatData();
        OnMessageReceived.Raise(false);
    }

    public void SendMessage(string text)
    {
        AddOwnMessage(CreateOwnMessage("text", text));
        SaveChatData();
        APIManager.ClubChatAPI.SendChat(text);
    }

    private static ChatMessage CreateOwnMessage(string type, string text)
    {
        var profile = Profile.selfPlayerProfileData;
        return new ChatMessage
        {
            chat_id = UnconfirmedId,
            user_id = DataManager.Instance.UserId,
            username = profile.playerName,
            self = true,
            avatar = profile.PlayerAvatarIndex,
            chat_type = type,
            data = new ChatMessageData { data = text },
            date_time = LocalTime.Format(LocalTime.Now),
            crown_level = Profile.CurrentCrownLevel,
        };
    }

    private void AddOwnMessage(ChatMessage message)
    {
        _unconfirmedMessages.Add(message);
        Chats.Add(message);
    }

    /// <summary>
    /// Asks the club for help. If the chat contains an earlier request by the player, moves that request to the end, and keeps the help received so far.
    /// </summary>
    public void SendHelpRequest()
    {
        var request = Chats.Find(static message => message.chat_type == "help" && message.user_id == DataManager.Instance.UserId);
        if (request is null)
            request = CreateOwnMessage("help", "");
        else
        {
            Chats.Remove(request);
            request.chat_id = UnconfirmedId;
        }
        AddOwnMessage(request);
        SetHelpRequestWait(HELP_REQUEST_WAIT);
        SaveChatData();
        ObjectivesRegistry.RequestHelpOnChat();
        APIManager.ClubChatAPI.RequestHelp();
    }

    /// <summary>Helps another member. Their request disappears from the chat.</summary>
    /// <param name="memberId">Id of the member who needs help.</param>
    public void ProvideHelp(string memberId)
    {
        if (!TryRemove(Chats, message => message is { chat_type: "help", self: false } && message.user_id == memberId))
            return;
        ObjectivesRegistry.HelpProvidedOnChat();
        APIManager.ClubChatAPI.Help(memberId);
    }

    /// <summary>Removes the player's completed request for help, and requests the reward.</summary>
    /// <param name="requestId">Id of the request. Five members must have helped.</param>
    public void CollectHelpRequest(string requestId)
    {
        if (TryRemove(Chats, message => message.chat_id == requestId))
            APIManager.ClubChatAPI.ClubHelpCollect();
    }

    /// <summary>Called when another player wants to join the club that this player leads.</summary>
    public void AddJoinRequest(JoinRequest request)
    {
        if (JoinRequests.Exists(known => known.user_id == request.user_id))
            return;
        JoinRequests.Add(request);
        SaveChatData();
        OnMessageReceived.Raise(false);
    }

    public void AcceptRequest(string applicantId)
    {
        if (TryRemove(JoinRequests, request => request.user_id == applicantId))
            APIManager.ClubChatAPI.AcceptRequest(applicantId);
    }

    public void RejectRequest(string applicantId)
    {
        if (TryRemove(JoinRequests, request => request.user_id == applicantId))
            APIManager.ClubChatAPI.RejectRequest(applicantId);
    }

    private bool TryRemove<T>(List<T> list, Predicate<T> predicate)
    {
        var index = list.FindIndex(predicate);
        if (index < 0)
            return false;
        list.RemoveAt(index);
        SaveChatData();
        return true;
    }
}
