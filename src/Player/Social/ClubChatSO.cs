using Morvane.Engine;

namespace Morvane.Player;

/// <summary>The chat of the player's club.</summary>
public sealed class ClubChatSO
{
    public const string CHAT_DATA_FILENAME = "chat_data.qdrz";

    private readonly StoredRecord<ChatData> _file = new(CHAT_DATA_FILENAME);

    public int MemberCount => _file.Record.member_count;
    public int OnlineCount => _file.Record.online_count;
    public List<ChatMessage> Chats => _file.Record.chats;
    public List<JoinRequest> JoinRequests => _file.Record.pending;

    public IEnumerator<Wait> LoadChatData() => _file.Load("[ClubChatSO][LoadChatData] chat data file is Null or Empty");
    public void SaveChatData() => _file.Save();
    public void DeleteData() => _file.Delete();
}
