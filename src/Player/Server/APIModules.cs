using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Distributes the server's messages to the modules, each of which handles those of one feature.</summary>
internal sealed class APIModules(App app)
{
    /// <summary>
    /// Each response is passed to the first module that handles it. Only the player's data is passed to all modules that handle it, in this order.
    /// </summary>
    private readonly APIModule[] _modules =
    [
        new PlayerInventoryAPI(), new PlayerSettingsAPI(), new PlayerProgressAPI(), new ShopAPIModule(), new InviteFriendsAPI(),
        new FirebaseEventsAPI(), new ABTestsAPI(), new AccountConnectAPI(), new AdsAPIModule(), new PlayerProfileAPI(),
        new LeaderboardsAPI(), new ClubsAPI(), new ClubChatAPI(), new AdIdsAPI(), new TournamentsAPI(),
        new ZenEventAPI(), new ObjectivesAPI(), new LevelReviveAPI(), new AnnouncementsAPI(), new RandomRewardAPI(),
    ];

    public T Get<T>() where T : APIModule => _modules.OfType<T>().Single();

    /// <summary>Passes a response or push message to the first module that handles it. Does nothing if there is none.</summary>
    public void PassToFirst(JsonData message)
    {
        var name = message["response"].Text;
        var module = Array.Find(_modules, module => module.HasReceiver(name));
        if (module is not null)
            Pass(message, module);
    }

    /// <summary>Passes the player's data to all modules that handle it. Only one runs per frame, as all of them together would take too long.</summary>
    public IEnumerator<Wait> PassPlayerData(JsonData response)
    {
        foreach (var module in _modules.Where(static module => module.HasReceiver(APIManager.UserReload)))
        {
            Pass(response, module);
            yield return Wait.NextFrame;
        }
    }

    /// <summary>Passes a message to a module. An exception in the module must not stop the other modules or the queue of requests.</summary>
    private void Pass(JsonData message, APIModule module)
    {
        try
        {
            module.SetResponse(message);
        }
        catch (Exception error)
        {
            app.ReportError(error);
        }
    }

    /// <summary>Called when the connection is closed, as no more responses will arrive.</summary>
    public void ClearImmediateReceivers()
    {
        foreach (var module in _modules)
            module.ClearImmediateReceivers();
    }
}
