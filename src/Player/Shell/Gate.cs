using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// The gate of all buttons: open as long as nobody holds it. Whoever needs a moment for himself holds it, and can end nothing but his own
/// hold: <c>using var hold = Gate.Hold("win")</c>.
/// </summary>
public sealed class Gate : Behaviour, IUpdate
{
    /// <summary>Seconds after which a press that is refused is worth a line in the log.</summary>
    private const float Suspicious = 5;

    private static Gate _gate = null!;

    private readonly List<GateHold> _holds = [];
    private bool _told;

    /// <summary>Whether it is open now.</summary>
    public static Signal<bool> Changed { get; } = new();

    public static bool IsOpen => _gate._holds.Count == 0;

    protected override void OnCreated()
    {
        _gate = this;
        // Whoever held it is gone.
        Hear(GameManager.GameRestarting, () => End(static _ => true));
    }

    /// <summary>Closes it until the hold is disposed of, in a task by its <c>using</c>.</summary>
    /// <param name="who">For the log.</param>
    /// <param name="with">It ends with this one at the latest.</param>
    public static GateHold Hold(string who, Behaviour? with = null)
    {
        var hold = new GateHold(who, with);
        hold.Take();
        return hold;
    }

    /// <summary>Closes it for some seconds.</summary>
    public static void HoldFor(float seconds, string who) => new GateHold(who).Take(seconds);

    /// <summary>Somebody has pressed a button in vain. Short moments are no news.</summary>
    public static void Refuse()
    {
        if (_gate._told || _gate._holds.Find(static hold => hold.Age > Suspicious) is not { } old)
            return;
        _gate._told = true;
        Log.Breadcrumb($"[Gate] A press is refused. Held by {string.Join(", ", _gate._holds.Select(static hold => hold.Who))}, for {old.Age:0} s");
    }

    void IUpdate.Update(float seconds) => End(static hold => hold.IsOver);

    internal static void Add(GateHold hold)
    {
        if (_gate._holds.Contains(hold))
            return;
        _gate._holds.Add(hold);
        if (_gate._holds.Count == 1)
            Changed.Raise(false);
    }

    internal static void Remove(GateHold hold) => _gate.End(held => held == hold);

    private void End(Predicate<GateHold> which)
    {
        if (_holds.RemoveAll(which) == 0 || _holds.Count > 0)
            return;
        _told = false;
        Changed.Raise(true);
    }
}
