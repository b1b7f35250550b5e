using Morvane.Base;
using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Requests the objectives, and reports which were claimed.</summary>
public sealed class ObjectivesAPI : APIModule
{
    private const string CollectRequest = "objectives_collect";

    public ObjectivesAPI()
    {
        RegisterReceiver(CollectRequest, _ => APIManager.Trace("[ObjectivesAPI][ObjectivesCollectCallback] The server has confirmed the claim"));
    }

    /// <summary>The objectives whose rewards the player has claimed, but whose claims the server hasn't confirmed yet.</summary>
    internal static IEnumerable<(E_ObjectiveType Objective, int Part, int Week)> UnconfirmedClaims => APIManager.GetQueued(CollectRequest)
        .Select(static claim => (ObjectiveNames.GetAllTimeObjectiveName(claim["objective"].Text), claim["part"].Int, claim["week"].Int));

    /// <summary>Raised when the objectives are updated.</summary>
    public static Signal ObjectivesReceived { get; } = new();

    /// <summary>Raised if the request for the objectives fails, but the game has its own copy of them.</summary>
    public static Signal ObjectivesFailedToReceive { get; } = new();

    /// <summary>Raised if the request for the objectives fails after an account recovery. The game then has no objectives to show.</summary>
    public static Signal ForcedObjectivesFailed { get; } = new();

    public void GetObjectives()
    {
        InternetRequiredRequest("objectives", OnReceived, noInternetCallback: OnNoResponse,
            openNoInternetConnectionPopUp: Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover);

        static void OnReceived(JsonData response)
        {
            Objectives.UpdateObjectivesData(response);
            ObjectivesReceived.Raise();
        }

        static void OnNoResponse()
        {
            if (Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover)
                ForcedObjectivesFailed.Raise();
            else
                ObjectivesFailedToReceive.Raise();
        }
    }

    /// <summary>Reports that the player has claimed the reward for a part of an objective.</summary>
    /// <param name="week">Week of a weekly objective. Ignored for other objectives.</param>
    public void ObjectiveCollect(E_ObjectiveType objective, int part, E_ObjectiveTemporality temporality, int week)
    {
        var parameters = new OrderedDictionary<string, string?>
        {
            ["objective"] = ObjectiveNames.GetObjectiveServerName(objective),
            ["part"] = $"{part}",
            ["type"] = $"{temporality}",
        };
        if (temporality == E_ObjectiveTemporality.weekly)
            parameters["week"] = $"{week}";
        APIManager.QueueRequestAndSend(CollectRequest, parameters);
    }
}
