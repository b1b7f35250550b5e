namespace Morvane.Player;

/// <summary>A club's chat, as the server tells it and as it is saved.</summary>
public sealed class ChatData
{
    public int member_count;
    public int online_count;
    public List<ChatMessage> chats = [];
    public List<JoinRequest> pending = [];

    /// <summary>Seconds until the player may ask for help again.</summary>
    public int help_request_wait;

    /// <summary>When that is, by the local clock.</summary>
    public string help_request_available_again_date = "";
}

public sealed class ChatMessage
{
    /// <summary>-1 until the server has confirmed it.</summary>
    public string chat_id = "";
    public string user_id = "";
    public string username = "";
    public bool self;
    public int avatar;
    public string avatar_url = "";

    /// <summary>"text", "help", "join", "leave" or "kick".</summary>
    public string chat_type = "";
    public ChatMessageData data = new();

    /// <summary>Seconds, when the server sent it.</summary>
    public int time_ago;
    public string date_time = "";
    public float chatBubbleHeight;
    public int crown_level;
}

public sealed class ChatMessageData
{
    public string data = "";

    /// <summary>Helps that a request has had.</summary>
    public int received;
    public bool already_helped;
    public int club_id;
    public string club_name = "";
    public int club_color;
    public int club_icon;
    public string club_role = "";
}

/// <summary>Somebody who wants to join the club.</summary>
public sealed class JoinRequest
{
    public string username = "";
    public string user_id = "";
    public int avatar;
    public string avatar_url = "";
    public int crown_level;
}
