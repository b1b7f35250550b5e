/*
 * Holds the club's chat in memory and copies it to and from a local file; the properties show
 * saved data only once LoadChatData has finished.
 */
using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The chat of the player's club.</summary>
public sealed class ClubChatSO
{
    public const string CHAT_DATA_FILENAME = "chat_data.qdrz";

    private ChatData _data = new();

    public int MemberCount => _data.member_count;
    public int OnlineCount => _data.online_count;
    /// <summary>
    /// This is the live list, and a load replaces it, so don't keep a reference.
    /// </summary>
    public List<ChatMessage> Chats => _data.chats;
    public List<JoinRequest> JoinRequests => _data.pending;

    public IEnumerator<Wait> LoadChatData()
    {
        var text = SaveLoadManager.LoadFile(CHAT_DATA_FILENAME, "Data");
        yield return Wait.Frame;
        if (Json.TryRead<ChatData>(text, out var saved))
        {
            _data = saved;
            yield break;
        }
        Log.Debug("[ClubChatSO][LoadChatData] chat data file is Null or Empty");
        // If the text can't be read, new data replaces both _data and the file.
        _data = new ChatData();
        SaveChatData();
    }

    public void SaveChatData() => SaveLoadManager.SaveFile(Json.Write(_data), CHAT_DATA_FILENAME, "Data");
    /// <summary>
    /// Leaves _data in memory, so a later SaveChatData recreates the file.
    /// </summary>
    public void DeleteData() => SaveLoadManager.DeleteFile(CHAT_DATA_FILENAME, "Data");
}
