using Morvane.Engine;

namespace Morvane.Player;

/// <summary>One reason for which no button answers. Its owner can take it again and again; taken twice it is still held once.</summary>
/// <param name="who">For the log.</param>
/// <param name="with">It ends with this one at the latest.</param>
public sealed class GateHold(string who, Behaviour? with = null) : IDisposable
{
    private double _since, _until;

    internal string Who => who;
    internal double Age => MorvaneGame.App.Clock.Seconds - _since;
    internal bool IsOver => MorvaneGame.App.Clock.Seconds >= _until || with is { Destroyed: true };

    /// <param name="seconds">It ends by itself after these. A new call says so anew.</param>
    public void Take(float seconds = float.PositiveInfinity)
    {
        _since = MorvaneGame.App.Clock.Seconds;
        _until = _since + seconds;
        Gate.Add(this);
    }

    public void Dispose() => Gate.Remove(this);
}
