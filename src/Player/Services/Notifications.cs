using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Notifies the player of new rewards and results while they are using another program.</summary>
public sealed class Notifications : Behaviour
{
    /// <summary>
    /// Text keys of the notifications that were already sent, or that aren't necessary because the player has seen the news in the game. Null while the
    /// game loads.
    /// </summary>
    private string[]? _handledNotificationKeys;

    /// <summary>Text keys of the notifications for all rewards and results that are waiting for the player.</summary>
    private static IEnumerable<string> PendingNotificationKeys
    {
        get
        {
            if (DailyReward.IsDailyRewardReady)
                yield return "notification_daily_gift";
            if (HasEnded(GoldenTileTournament))
                yield return "notification_golden_tournament";
            if (HasEnded(ClubTournament))
                yield return "notification_club_tournament";
        }
    }

    protected override void OnEnabled()
    {
        Listen(GameManager.GameHasFinishedLoading, () => _handledNotificationKeys = [.. PendingNotificationKeys]);
        Listen(GameManager.GameRestarting, () => _handledNotificationKeys = null);
        Listen(GameManager.TimerTicked, SendNewNotifications);
        App.TickingInBackground += SendNewNotifications;
    }

    protected override void OnDisabled() => App.TickingInBackground -= SendNewNotifications;

    /// <summary>Whether a tournament has ended. Also compares its end with the clock, as the game's timers don't run in the background.</summary>
    private static bool HasEnded(Tournament tournament) => tournament.HasPendingRewards
        || tournament.PlayerIsParticipating && tournament.EndDate <= LocalTime.Now;

    private void SendNewNotifications()
    {
        if (_handledNotificationKeys is null)
            return;
        string[] pendingKeys = [.. PendingNotificationKeys];
        if (!App.HasFocus && Settings.pushNotifications)
            foreach (var key in pendingKeys.Except(_handledNotificationKeys))
                FirebaseManager.Instance?.PushNotifications.Deliver(Text("morvane_capital"), Text(key));
        _handledNotificationKeys = pendingKeys;
    }
}
