using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Disables all buttons from <see cref="Acquire"/> to <see cref="Dispose"/>, see <see cref="ButtonLock"/>. Can be acquired again afterwards. Repeated calls
/// of <see cref="Acquire"/> need only one <see cref="Dispose"/>.
/// </summary>
/// <param name="owner">Name of the owner, for the log.</param>
/// <param name="boundTo">The hold ends when this behaviour is destroyed, if not before.</param>
/// <param name="isForServer">Whether the buttons are disabled until the server responds.</param>
public sealed class ButtonLockHold(string owner, Behaviour? boundTo = null, bool isForServer = false) : IDisposable
{
    private double _startTime, _endTime;

    /// <summary>Whether this hold disables the buttons now.</summary>
    public bool IsActive => ButtonLock.Contains(this);

    internal string Owner => owner;
    internal bool IsForServer => isForServer;
    internal double AgeSeconds => MorvaneGame.App.Clock.ElapsedSeconds - _startTime;
    internal bool HasExpired => MorvaneGame.App.Clock.ElapsedSeconds >= _endTime || boundTo is { IsDestroyed: true };

    /// <param name="seconds">Seconds after which the hold ends by itself, if <see cref="Dispose"/> isn't called before. Each call restarts this time.</param>
    public void Acquire(float seconds = float.PositiveInfinity)
    {
        _startTime = MorvaneGame.App.Clock.ElapsedSeconds;
        _endTime = _startTime + seconds;
        ButtonLock.Add(this);
    }

    public void Dispose() => ButtonLock.Remove(this);
}
