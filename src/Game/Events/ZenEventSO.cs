using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Game;

/// <summary>The event of the week: won levels climb a ladder of rewards.</summary>
public sealed partial class ZenEventSO
{
    public bool displayingAPastEvent;
    public bool PlayerIsParticipating { get; set; }
    public bool HasPendingRewards { get; set; }
    public string CurrentWeekAndYear => "";
    public string CompletedWeekAndYear { get; set; } = "";
    public void SetServerEventData(Data zenEvent) { }
    public void UpdateZenEventInfo(Data answer) { }
    public IEnumerator<Wait> LoadZenEventData() { yield break; }
    public void DeleteAllData() { }
}
