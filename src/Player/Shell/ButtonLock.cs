using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Disables all buttons of the game while there is at least one <see cref="ButtonLockHold"/>, e.g. <c>using var hold = ButtonLock.Hold("win")</c>. Nobody
/// can end the hold of another owner.
/// </summary>
public sealed class ButtonLock : Behaviour, IUpdate
{
    /// <summary>A hold that lasts longer than this was probably never released. The next button press that it blocks is logged.</summary>
    private const float SuspiciousHoldSeconds = 5;

    private static ButtonLock _instance = null!;

    private readonly List<ButtonLockHold> _holds = [];
    private bool _hasLoggedIgnoredPress;

    /// <summary>Raised with true when the buttons are enabled, and with false when they are disabled.</summary>
    public static Signal<bool> ButtonsEnabledChanged { get; } = new();

    /// <summary>True while the buttons are enabled.</summary>
    public static bool IsOpen => _instance._holds.Count == 0;

    /// <summary>True while the buttons are disabled until the server responds.</summary>
    public static bool IsWaitingForServer => _instance._holds.Exists(static hold => hold.IsForServer);

    protected override void OnCreated()
    {
        _instance = this;
        // End all holds, as the restart destroys many of their owners, which could no longer end them.
        Listen(GameManager.GameRestarting, () => EndHolds(static _ => true));
    }

    /// <summary>Disables all buttons until the hold is disposed. With <c>using</c>, the hold also ends if the task that owns it is killed.</summary>
    /// <param name="owner">Name of the owner, for the log.</param>
    /// <param name="boundTo">The hold ends when this behaviour is destroyed, if not before.</param>
    /// <param name="isForServer">Whether the buttons are disabled until the server responds.</param>
    public static ButtonLockHold Hold(string owner, Behaviour? boundTo = null, bool isForServer = false)
    {
        var hold = new ButtonLockHold(owner, boundTo, isForServer);
        hold.Acquire();
        return hold;
    }

    /// <summary>Disables all buttons for some seconds.</summary>
    public static void HoldFor(float seconds, string owner) => new ButtonLockHold(owner).Acquire(seconds);

    /// <summary>
    /// Called when a button press was ignored. If a hold is suspiciously old, logs all current holds, but only once until the buttons are enabled again.
    /// </summary>
    public static void LogIgnoredPress()
    {
        if (_instance._hasLoggedIgnoredPress)
            return;
        var holds = _instance._holds;
        var oldHold = holds.Find(static hold => hold.AgeSeconds > SuspiciousHoldSeconds);
        if (oldHold is null)
            return;
        _instance._hasLoggedIgnoredPress = true;
        var owners = string.Join(", ", holds.Select(static hold => hold.Owner));
        Log.Breadcrumb($"[ButtonLock] A press was ignored. Buttons are disabled by {owners}, for {oldHold.AgeSeconds:0} s");
    }

    void IUpdate.Update(float seconds) => EndHolds(static hold => hold.HasExpired);

    internal static bool Contains(ButtonLockHold hold) => _instance._holds.Contains(hold);

    internal static void Add(ButtonLockHold hold)
    {
        if (_instance._holds.Contains(hold))
            return;
        _instance._holds.Add(hold);
        if (_instance._holds.Count == 1)
            ButtonsEnabledChanged.Raise(false);
    }

    internal static void Remove(ButtonLockHold hold) => _instance.EndHolds(held => held == hold);

    private void EndHolds(Predicate<ButtonLockHold> predicate)
    {
        var endedCount = _holds.RemoveAll(predicate);
        if (endedCount == 0 || _holds.Count > 0)
            return;
        _hasLoggedIgnoredPress = false;
        ButtonsEnabledChanged.Raise(true);
    }
}
