using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// What this player has told a shared server, in the order in which that took it. One that goes on with an older copy of its world hears again
/// what came after it: it would take the player's levels and purchases since then from him.
/// </summary>
/// <remarks>
/// A line is the signature of a request, by which the server names it, and the message. Without a message it is only a place: the question that
/// ends each login.
/// </remarks>
internal static class ToldRequests
{
    private const string File = "told.qdrz", FileBefore = "told_before.qdrz";

    /// <summary>Bytes of a file, before another begins: some days of much play.</summary>
    private const int Long = 1 << 20;

    public static void Add(string request, string message)
    {
        var isTold = GameWorld.IsTold(request);
        // The world at home knows what the player has by his own files.
        if (!MorvaneGame.Settings.HasServer || !isTold && request != APIManager.UserReload || !Envelope.IsWellFormed(message))
            return;
        if (MorvaneGame.App.Files.Size($"{RequestQueue.Folder}/{File}") > Long)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(File, RequestQueue.Folder), FileBefore, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        }
        var sent = Envelope.SignedWith(MorvaneGame.Settings.Salt, message);
        SaveLoadManager.AppendFile(MorvaneGame.App.Secrets.Protect($"{Envelope.SignatureIn(sent)} {(isTold ? sent : "")}") + "\n", File, RequestQueue.Folder);
    }

    /// <param name="last">The signature of the last request that the server knows of the player; empty if it doesn't say.</param>
    /// <returns>The messages behind that one. None if it is not from here: he has played elsewhere since.</returns>
    public static List<string> After(string last)
    {
        var later = new List<string>();
        if (last.Length == 0)
            return later;
        foreach (var file in (string[])[File, FileBefore])
            foreach (var line in SaveLoadManager.LoadFile(file, RequestQueue.Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries).Reverse())
            {
                // A damaged line costs what is in it, and no more.
                if (MorvaneGame.App.Secrets.Read(line)?.Split(' ', 2) is not [var signature, var message])
                    continue;
                if (signature == last)
                {
                    later.Reverse();
                    return later;
                }
                if (message.Length > 0)
                    later.Add(message);
            }
        return [];
    }

    public static void Forget()
    {
        SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        SaveLoadManager.DeleteFile(FileBefore, RequestQueue.Folder);
    }
}
