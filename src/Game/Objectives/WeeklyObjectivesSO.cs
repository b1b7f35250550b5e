using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The player's objectives: ladders for all time, and those of the week.</summary>
public sealed partial class WeeklyObjectivesSO
{
    public IEnumerator<Wait> LoadObjectivesData() { yield break; }
    public void DeleteAllData() { }
    public void AccountRecovered() { }
    public bool ForcePlayerToGetObjectivesAfterAnAccountRecover { get; set; }
}
