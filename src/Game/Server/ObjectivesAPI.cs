namespace Morvane.Game;

/// <summary>Asks the server for the objectives, and tells it which were claimed.</summary>
public sealed class ObjectivesAPI : APIModule
{
    public void ObjectiveCollect(E_ObjectiveType objective, int part, E_ObjectiveTemporality temporality, int week) { }
}
