using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Requests the objectives, and reports which were claimed.</summary>
public sealed class ObjectivesAPI : APIModule
{
    public ObjectivesAPI()
    {
        RegisterReceiver("objectives_collect", _ => APIManager.Trace("[ObjectivesAPI][ObjectivesCollectCallback] The server has confirmed the claim"));
    }

    /// <summary>Raised when the objectives are updated.</summary>
    public static Signal ObjectivesReceived { get; } = new();

    /// <summary>Raised if the request for the objectives fails, but the game has its own copy of them.</summary>
    public static Signal ObjectivesFailedToReceive { get; } = new();

    /// <summary>Raised if the request for the objectives fails after an account recovery. The game then has no objectives to show.</summary>
    public static Signal ForcedObjectivesFailed { get; } = new();

    public void GetObjectives() => InternetRequiredRequest("objectives", response =>
    {
        Objectives.UpdateObjectivesData(response);
        ObjectivesReceived.Raise();
    }, noInternetCallback: () =>
    {
        if (Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover)
            ForcedObjectivesFailed.Raise();
        else
            ObjectivesFailedToReceive.Raise();
    }, openNoInternetConnectionPopUp: Objectives.ForcePlayerToGetObjectivesAfterAnAccountRecover);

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
        APIManager.QueueRequestAndSend("objectives_collect", parameters);
    }
}
