using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

// What the server says: answers to requests, and pushes.
public sealed partial class APIManager
{
    /// <summary>All stores have taken the server's data.</summary>
    public static event Action<Data>? UserReloadReceived;

    public static void MessageReceivedHandler(string message)
    {
        if (!Data.TryParse(message, out var answer) || answer["response"].Text is not { Length: > 0 } response)
            return;
        FirebaseManager.CrashlyticsLog($"[APIManager][MessageReceivedHandler] response: {response} request_id {answer["request_id"].Text}");
        DequeueRequest(answer["request_id"].Int);
        if (response == UserReload)
            Instance.App.Tasks.Run(UserReloadCallback(answer));
        else if (response == Hello)
            InternetCheckerCallback(answer);
        else
            Array.Find(Instance._modules, module => module.HasReceiver(response))?.SetResponse(answer);
    }

    /// <summary>One module a frame, so that none of them holds up the game.</summary>
    private static IEnumerator<Wait> UserReloadCallback(Data answer)
    {
        FirebaseManager.CrashlyticsCustomKey("player_location", answer["country"].Text);
        foreach (var module in Instance._modules.Where(module => module.HasReceiver(UserReload)))
        {
            module.SetResponse(answer);
            yield return Wait.Frame;
        }
        playerUpdated = true;
        yield return Wait.Frame;
        UserReloadReceived?.Invoke(answer);
    }
}
