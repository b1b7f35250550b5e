namespace Morvane.Player;

/// <summary>A club's chat, as sent by the server and as saved.</summary>
public sealed class ChatData
{
    public int member_count;
    public int online_count;
    public List<ChatMessage> chats = [];

    /// <summary>Join requests that the club's leader hasn't answered yet.</summary>
    public List<JoinRequest> pending = [];

    /// <summary>Seconds until the player may ask for help again.</summary>
    public int help_request_wait;

    /// <summary>Local time at which the player may ask for help again.</summary>
    public string help_request_available_again_date = "";
}

public sealed class ChatMessage
{
    /// <summary>Id of the message; "-1" until the server has confirmed it.</summary>
    public string chat_id = "";
    public string user_id = "";
    public string username = "";
    public bool self;
    public int avatar;
    public string avatar_url = "";

    /// <summary>Type of the message: "text", "help", "join", "leave" or "kick".</summary>
    public string chat_type = "";
    public ChatMessageData data = new();

    /// <summary>Age of the message in seconds at the time of the server's response.</summary>
    public int time_ago;

    /// <summary>Local time at which the message was written.</summary>
    public string date_time = "";
    public float chatBubbleHeight;
    public int crown_level;
}

public sealed class ChatMessageData
{
    /// <summary>Text of a message of the type "text".</summary>
    public string data = "";

    /// <summary>Number of members who have helped with the request.</summary>
    public int received;
    public bool already_helped;
    public int club_id;
    public string club_name = "";
    public int club_color;
    public int club_icon;
    public string club_role = "";
}

/// <summary>A player who wants to join the club.</summary>
public sealed class JoinRequest
{
    public string username = "";
    public string user_id = "";
    public int avatar;
    public string avatar_url = "";
    public int crown_level;
}
