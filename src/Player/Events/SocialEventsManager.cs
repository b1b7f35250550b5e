using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Events that the dashboard can show. The club tournament has no value of its own, as it is shown together with the players' tournament.
/// </summary>
public enum E_SocialEvent { none, zenEvent, goldenTileTournament }

/// <summary>Decides which event the dashboard shows: a tournament, otherwise the zen event. Exists until the program ends.</summary>
public sealed class SocialEventsManager : Behaviour
{
    /// <summary>Seconds to wait after the end of an event. Other events that end at the same time have then ended, too.</summary>
    private const float Settled = 5;

    private readonly List<E_SocialEvent> _displayed = [];
    private TaskSlot _asking = null!;

    /// <summary>Value of <see cref="Unlocked"/> at the last update.</summary>
    private (bool, bool) _unlocked;

    public static SocialEventsManager Instance { get; private set; } = null!;

    /// <summary>Raised after each update, even if nothing has changed.</summary>
    public static Signal SocialEventsToDisplayChanged { get; } = new();

    public List<E_SocialEvent> SocialEventsDisplayed => [.. _displayed];

    private static (bool, bool) Unlocked => (ZenEvent.PlayerUnlockedEvent, Tournaments.PlayerUnlockedTournament);

    protected override void OnCreated()
    {
        Instance = this;
        _asking = new TaskSlot(App);
        Hear(ZenEventSO.EventFinished, AskForNextEvents);
        Hear(GoldenTileTournamentSO.TournamentFinished, AskForNextEvents);
        Hear(GoldenTileTournamentSO.PlayerParticipationCompleted, AskForNextEvents);
        Hear(APIManager.UserReloadReceived, UserReloadReceived);
        Hear(GameManager.GameHasFinishedLoading, UpdateSocialEventsToDisplay);
        Hear(ZenEventSO.EventStarted, UpdateSocialEventsToDisplay);
        Hear(ZenEventSO.EventFinished, UpdateSocialEventsToDisplay);
        Hear(GoldenTileTournamentSO.TournamentStarted, UpdateSocialEventsToDisplay);
        Hear(GoldenTileTournamentSO.TournamentFinished, UpdateSocialEventsToDisplay);
        Hear(URLSpritesDatabase.SeasonDownloaded, UpdateSocialEventsToDisplay);
        Hear(GameManager.GameStateChanged, LookForUnlocked);
    }

    /// <summary>Shows an event that the last level has unlocked, without waiting for a restart.</summary>
    private void LookForUnlocked(E_CurrentGameState last, E_CurrentGameState now)
    {
        if (now == E_CurrentGameState.dashboard && _unlocked != Unlocked)
            UpdateSocialEventsToDisplay();
    }

    /// <summary>Requests the dates of the next events. Only the server knows them, and the game may run for weeks without a new login.</summary>
    private void AskForNextEvents() => _asking.Run(C_AskForNextEvents, bound: Object);

    private static IEnumerator<Wait> C_AskForNextEvents()
    {
        yield return Wait.Seconds(Settled);
        yield return Wait.Until(static () => GameManager.CurrentGameState == E_CurrentGameState.dashboard);
        if (APIManager.IsConnected)
            APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }

    private void UserReloadReceived(JsonData answer) => UpdateSocialEventsToDisplay();

    public bool IsEventDisplaying(E_SocialEvent socialEvent) => _displayed.Contains(socialEvent);

    public void UpdateSocialEventsToDisplay()
    {
        _displayed.Clear();
        _unlocked = Unlocked;
        var candidates = new List<(DateTime Start, E_SocialEvent Event)>();
        if (ZenEvent.EventShouldBeDisplayed)
            candidates.Add((ZenEvent.EventStartDate, E_SocialEvent.zenEvent));
        if (Tournaments.GoldenTournamentShouldBeDisplayed || Tournaments.ClubTournamentShouldBeDisplayed)
            candidates.Add((GoldenTileTournament.TournamentStartDate, E_SocialEvent.goldenTileTournament));
        foreach (var candidate in candidates.OrderBy(candidate => candidate.Start))
            AddSocialEventToQueue(candidate.Event);
        Log.Debug($"[SocialEventsManager][FillSocialEventsDisplayed] Social events displayed: {string.Join(", ", _displayed)}");
        SocialEventsToDisplayChanged.Raise();
    }

    private void AddSocialEventToQueue(E_SocialEvent socialEvent)
    {
        if (IsEventDisplaying(E_SocialEvent.goldenTileTournament))
        {
            Log.Debug($"Golden Tile Tournament is displaying, cannot add {socialEvent} to the queue");
            return;
        }
        if (socialEvent == E_SocialEvent.goldenTileTournament)
            _displayed.Clear();
        _displayed.Add(socialEvent);
        Log.Debug($"Added {socialEvent} to the queue");
    }
}
