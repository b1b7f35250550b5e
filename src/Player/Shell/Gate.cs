using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Disables all buttons of the game as long as there is a <see cref="GateHold"/>, e.g. <c>using var hold = Gate.Hold("win")</c>. Owners can only end
/// their own holds.
/// </summary>
public sealed class Gate : Behaviour, IUpdate
{
    /// <summary>Seconds after which a hold was probably forgotten, so that ignored button presses are logged.</summary>
    private const float Suspicious = 5;

    private static Gate _gate = null!;

    private readonly List<GateHold> _holds = [];
    private bool _told;

    /// <summary>Raised with true when the buttons get enabled, otherwise with false.</summary>
    public static Signal<bool> Changed { get; } = new();

    public static bool IsOpen => _gate._holds.Count == 0;

    protected override void OnCreated()
    {
        _gate = this;
        // The restart destroys the owners of the holds, so nothing else would end them.
        Hear(GameManager.GameRestarting, () => End(static _ => true));
    }

    /// <summary>Disables all buttons until the hold is disposed. With <c>using</c>, the hold also ends if the task that owns it is killed.</summary>
    /// <param name="who">Name of the owner, for the log.</param>
    /// <param name="with">The hold ends when this behaviour is destroyed, if not before.</param>
    public static GateHold Hold(string who, Behaviour? with = null)
    {
        var hold = new GateHold(who, with);
        hold.Take();
        return hold;
    }

    /// <summary>Disables all buttons for some seconds.</summary>
    public static void HoldFor(float seconds, string who) => new GateHold(who).Take(seconds);

    /// <summary>Called when a button press was ignored. Writes one log entry if a hold has lasted suspiciously long.</summary>
    public static void Refuse()
    {
        if (_gate._told || _gate._holds.Find(static hold => hold.Age > Suspicious) is not { } old)
            return;
        _gate._told = true;
        Log.Breadcrumb("[Gate] A press was ignored. Buttons are disabled by "
            + $"{string.Join(", ", _gate._holds.Select(static hold => hold.Who))}, for {old.Age:0} s");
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
