using Morvane.Engine;

namespace Morvane.Player;

/// <summary>Notifies the player of new rewards and results while another window is in use.</summary>
public sealed class Notifications : Behaviour
{
    /// <summary>Keys of notifications that were already sent, or whose news the player could see in the game. Null while the game loads.</summary>
    private string[]? _known;

    private static IEnumerable<string> Waiting
    {
        get
        {
            if (DailyReward.IsDailyRewardReady)
                yield return "notification_daily_gift";
            if (IsOver(GoldenTileTournament))
                yield return "notification_golden_tournament";
            if (IsOver(ClubTournament))
                yield return "notification_club_tournament";
        }
    }

    protected override void OnEnabled()
    {
        Hear(GameManager.GameHasFinishedLoading, () => _known = [.. Waiting]);
        Hear(GameManager.GameRestarting, () => _known = null);
        Hear(GameManager.TimerTicked, Look);
        App.Away += Look;
    }

    protected override void OnDisabled() => App.Away -= Look;

    /// <summary>Whether a tournament has ended. Also compares the end with the clock, as the game's timers don't run in the background.</summary>
    private static bool IsOver(Tournament tournament) => tournament.HasPendingRewards
        || tournament.PlayerIsParticipating && tournament.End <= LocalTime.Now;

    private void Look()
    {
        if (_known is null)
            return;
        string[] waiting = [.. Waiting];
        if (!App.IsWatched && Settings.pushNotifications)
            foreach (var news in waiting.Except(_known))
                FirebaseManager.Instance?.PushMessages.Deliver(Text("morvane_capital"), Text(news));
        _known = waiting;
    }
}
