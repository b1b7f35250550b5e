using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The last requests that a shared server has answered. One that goes on with an older copy of its world hears again what happened after that:
/// it would take the player's levels and purchases since then from him.
/// </summary>
internal static class ToldRequests
{
    private const string File = "told.qdrz", FileBefore = "told_before.qdrz";

    /// <summary>Bytes of a file, before another begins: some days of much play.</summary>
    private const int Long = 1 << 20;

    /// <summary>They are nothing that has happened to the player.</summary>
    private static readonly string[] _questions = ["user_reload", "account_recover"];

    /// <summary>Stands before each message: others may have played here.</summary>
    private static string Owner => $"{DataManager.Instance.UserId} ";

    public static void Add(RequestQueueRecord record)
    {
        // The world at home knows what the player has by his own files.
        if (!MorvaneGame.Settings.HasServer || _questions.Contains(record.request))
            return;
        var files = MorvaneGame.App.Files;
        if (files.Size($"{RequestQueue.Folder}/{File}") > Long)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(File, RequestQueue.Folder), FileBefore, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        }
        SaveLoadManager.AppendFile(MorvaneGame.App.Secrets.Protect(Owner + record.request_message) + "\n", File, RequestQueue.Folder);
    }

    /// <param name="last">The signature of the last request that the server knows of the player.</param>
    /// <returns>The messages that it had answered later. None if that one is not from here: he has played elsewhere since.</returns>
    public static List<string> After(string last)
    {
        if (last.Length == 0)
            return [];
        var (owner, later) = (Owner, new List<string>());
        foreach (var file in (string[])[File, FileBefore])
            foreach (var line in SaveLoadManager.LoadFile(file, RequestQueue.Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries).Reverse())
            {
                if (MorvaneGame.App.Secrets.Read(line) is not { } message || !message.StartsWith(owner, StringComparison.Ordinal))
                    return [];
                if (message.Contains(last, StringComparison.Ordinal))
                {
                    later.Reverse();
                    return later;
                }
                later.Add(message[owner.Length..]);
            }
        return [];
    }

    public static void Forget()
    {
        SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        SaveLoadManager.DeleteFile(FileBefore, RequestQueue.Folder);
    }
}
