using Morvane.Engine;
using Morvane.World;

namespace Morvane.Player;

/// <summary>
/// What this player has told a shared server, in the order in which that took it. One that goes on with an older copy of its world hears again
/// what came after it: it would take the player's levels and purchases since then from him.
/// </summary>
/// <remarks>
/// A line is the signature of a request, by which the server names it, and the message. Without a message it is only a place: the question that
/// ends each login, or a request that may never have arrived.
/// </remarks>
internal static class ToldRequests
{
    private const string File = "told.qdrz", FileBefore = "told_before.qdrz";

    /// <summary>Bytes of a file, before another begins: some days of much play.</summary>
    private const int Long = 1 << 20;

    /// <summary>The first place. A server that goes on with a copy from before its update, when it noted none, knows nothing behind it.</summary>
    private const string Beginning = "beginning";

    /// <param name="request">Its name.</param>
    /// <param name="message">As it was made.</param>
    /// <param name="isDone">The server has answered. Else the player may believe that nothing has come of it.</param>
    public static void Add(string request, string message, bool isDone = true)
    {
        var isTold = GameWorld.IsTold(request);
        // The world at home knows what the player has by his own files.
        if (!MorvaneGame.Settings.HasServer || !APIManager.ServerNotesRequests || !isTold && request != APIManager.UserReload || !Envelope.IsWellFormed(message))
            return;
        if (Size(File) + Size(FileBefore) == 0)
        {
            Append(Beginning, "");
            // An older game may have told more, and kept none of it. A copy of the world from then knows this place.
            Append(APIManager.LastNoted, "");
        }
        else if (Size(File) > Long)
        {
            SaveLoadManager.SaveFile(SaveLoadManager.LoadFile(File, RequestQueue.Folder), FileBefore, RequestQueue.Folder);
            SaveLoadManager.DeleteFile(File, RequestQueue.Folder);
        }
        var sent = Envelope.SignedWith(MorvaneGame.Settings.Salt, message);
        Append(Envelope.SignatureIn(sent), isTold && isDone ? sent : "");
    }

    private static long Size(string file) => MorvaneGame.App.Files.Size($"{RequestQueue.Folder}/{file}");

    private static void Append(string signature, string message) =>
        SaveLoadManager.AppendFile(MorvaneGame.App.Secrets.Protect($"{signature} {message}") + "\n", File, RequestQueue.Folder);

    /// <param name="last">What the server has noted: by their signatures, the last new request of the player, and the last stored one since.</param>
    /// <returns>The messages behind those. None if they are not from here: he has played elsewhere since.</returns>
    public static List<string> After(string last)
    {
        var (later, known) = (new List<string>(), last.Split(' ').Select(static one => one.Length > 0 ? one : Beginning).ToList());
        // If one of them still waits, only its answer was lost.
        if (APIManager.QueuedRequests.Waiting.Any(record => known.Contains(Envelope.SignatureIn(record.request_message))))
            return later;
        foreach (var file in (string[])[File, FileBefore])
            foreach (var line in SaveLoadManager.LoadFile(file, RequestQueue.Folder).Split('\n', StringSplitOptions.RemoveEmptyEntries).Reverse())
            {
                // A damaged line costs what is in it, and no more.
                if (MorvaneGame.App.Secrets.Read(line)?.Split(' ', 2) is not [var signature, var message])
                    continue;
                if (known.Contains(signature))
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
