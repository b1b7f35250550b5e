using Morvane.Engine;

namespace Morvane.Player;

/// <summary>A reason to disable all buttons, see <see cref="ButtonLock"/>. It can be reused. After two calls of Acquire, one Dispose is enough.</summary>
/// <param name="owner">Name of the owner, for the log.</param>
/// <param name="boundTo">The hold ends when this behaviour is destroyed, if not before.</param>
public sealed class ButtonLockHold(string owner, Behaviour? boundTo = null) : IDisposable
{
    private double _startTime, _endTime;

    internal string Owner => owner;
    internal double Age => MorvaneGame.App.Clock.ElapsedSeconds - _startTime;
    internal bool HasExpired => MorvaneGame.App.Clock.ElapsedSeconds >= _endTime || boundTo is { IsDestroyed: true };

    /// <param name="seconds">Seconds until the hold ends by itself. Each call restarts this time.</param>
    public void Acquire(float seconds = float.PositiveInfinity)
    {
        _startTime = MorvaneGame.App.Clock.ElapsedSeconds;
        _endTime = _startTime + seconds;
        ButtonLock.Add(this);
    }

    public void Dispose() => ButtonLock.Remove(this);
}
