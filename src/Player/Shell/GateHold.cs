using Morvane.Engine;

namespace Morvane.Player;

/// <summary>A reason to disable all buttons, see <see cref="Gate"/>. It can be reused. After two calls of Take, one Dispose is enough.</summary>
/// <param name="who">Name of the owner, for the log.</param>
/// <param name="with">The hold ends when this behaviour is destroyed, if not before.</param>
public sealed class GateHold(string who, Behaviour? with = null) : IDisposable
{
    private double _since, _until;

    internal string Who => who;
    internal double Age => MorvaneGame.App.Clock.Seconds - _since;
    internal bool IsOver => MorvaneGame.App.Clock.Seconds >= _until || with is { Destroyed: true };

    /// <param name="seconds">Time until the hold ends by itself. Each call starts it again.</param>
    public void Take(float seconds = float.PositiveInfinity)
    {
        _since = MorvaneGame.App.Clock.Seconds;
        _until = _since + seconds;
        Gate.Add(this);
    }

    public void Dispose() => Gate.Remove(this);
}
