using Morvane.Base;
using Morvane.Engine;

namespace Morvane.Player;

/// <summary>
/// Events that the dashboard can show. The club tournament has no value of its own, as it is shown together with the golden tile tournament.
/// </summary>
public enum E_SocialEvent { none, zenEvent, goldenTileTournament }

/// <summary>Decides which event the dashboard shows: a tournament if there is one to show, otherwise the zen event. Exists until the program ends.</summary>
public sealed class SocialEventsManager : Behaviour
{
    /// <summary>
    /// Seconds to wait after an event ends before requesting the next ones. By then, other events that end at the same time have ended, too.
    /// </summary>
    private const float EventEndDelaySeconds = 5;

    /// <summary>
    /// Minutes after which the dashboard requests the positions in the tournaments again. Other players collect golden tiles, too, and the dashboard may stay
    /// open for days.
    /// </summary>
    private const int MaxPositionAgeMinutes = 30;

    private readonly List<E_SocialEvent> _displayedEvents = [];
    private TaskSlot _requestEventsTask = null!;

    /// <summary>Time in UTC when the positions in the tournaments were last received or requested.</summary>
    private DateTime _lastPositionUpdate;

    /// <summary>Whether the zen event and the tournaments were unlocked when the displayed events were last updated.</summary>
    private (bool ZenEvent, bool Tournaments) _wereEventsUnlocked;

    public static SocialEventsManager Instance { get; private set; } = null!;

    /// <summary>Raised after each update of the displayed events, even if nothing has changed.</summary>
    public static Signal SocialEventsToDisplayChanged { get; } = new();

    /// <summary>Contains the event that the dashboard shows, if any. Never contains two events, as a tournament replaces the zen event.</summary>
    public List<E_SocialEvent> SocialEventsDisplayed => [.. _displayedEvents];

    private static (bool ZenEvent, bool Tournaments) AreEventsUnlocked => (ZenEvent.PlayerUnlockedEvent, Tournaments.PlayerUnlockedTournament);

    protected override void OnCreated()
    {
        Instance = this;
        _requestEventsTask = new TaskSlot(App);
        Listen(ZenEventSO.EventFinished, RequestNextEvents);
        Listen(GoldenTileTournamentSO.TournamentFinished, RequestNextEvents);
        Listen(GoldenTileTournamentSO.PlayerParticipationCompleted, RequestNextEvents);
        Listen(APIManager.UserReloadReceived, UserReloadReceived);
        Listen(GameManager.GameHasFinishedLoading, UpdateSocialEventsToDisplay);
        Listen(ZenEventSO.EventStarted, UpdateSocialEventsToDisplay);
        Listen(ZenEventSO.EventFinished, UpdateSocialEventsToDisplay);
        Listen(GoldenTileTournamentSO.TournamentStarted, UpdateSocialEventsToDisplay);
        Listen(GoldenTileTournamentSO.TournamentFinished, UpdateSocialEventsToDisplay);
        Listen(URLSpritesDatabase.SeasonSpritesDownloaded, UpdateSocialEventsToDisplay);
        Listen(GameManager.GameStateChanged, ShowUnlockedEvents);
        Listen(GameManager.TimerTicked, UpdateOldPositions);
    }

    /// <summary>Shows an event that the last level has unlocked, without waiting for a restart.</summary>
    private void ShowUnlockedEvents(E_CurrentGameState previousState, E_CurrentGameState newState)
    {
        if (newState == E_CurrentGameState.dashboard && _wereEventsUnlocked != AreEventsUnlocked)
            UpdateSocialEventsToDisplay();
    }

    /// <summary>Requests the dates of the next events and holidays. Only the server knows them, and the game may run for weeks without a new login.</summary>
    internal void RequestNextEvents() => _requestEventsTask.Run(C_RequestNextEvents, owner: Object);

    private static IEnumerator<Wait> C_RequestNextEvents()
    {
        yield return Wait.Seconds(EventEndDelaySeconds);
        yield return Wait.Until(static () => GameManager.CurrentGameState == E_CurrentGameState.dashboard);
        if (APIManager.IsConnected)
            APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }

    private void UserReloadReceived(JsonData response)
    {
        _lastPositionUpdate = App.Clock.UtcNow;
        UpdateSocialEventsToDisplay();
    }

    /// <summary>Requests the player's data if the dashboard shows positions that are too old.</summary>
    private void UpdateOldPositions()
    {
        var showsPositions = GameManager.CurrentGameState == E_CurrentGameState.dashboard && IsEventDisplaying(E_SocialEvent.goldenTileTournament)
            && (GoldenTileTournament.PlayerIsParticipating || ClubTournament.PlayerIsParticipating);
        // The age is negative if the computer's clock was set back. The positions may then be too old as well.
        var age = App.Clock.UtcNow - _lastPositionUpdate;
        if (!showsPositions || Math.Abs(age.TotalMinutes) < MaxPositionAgeMinutes)
            return;
        // Without a connection, the next login brings the positions.
        _lastPositionUpdate = App.Clock.UtcNow;
        if (APIManager.IsConnected)
            APIManager.RequestUserReloadIfItIsNotInTheQueue();
    }

    public bool IsEventDisplaying(E_SocialEvent socialEvent) => _displayedEvents.Contains(socialEvent);

    public void UpdateSocialEventsToDisplay()
    {
        _displayedEvents.Clear();
        _wereEventsUnlocked = AreEventsUnlocked;
        var candidates = new List<(DateTime Start, E_SocialEvent Event)>();
        if (ZenEvent.EventShouldBeDisplayed)
            candidates.Add((ZenEvent.EventStartDate, E_SocialEvent.zenEvent));
        if (Tournaments.GoldenTournamentShouldBeDisplayed || Tournaments.ClubTournamentShouldBeDisplayed)
            candidates.Add((GoldenTileTournament.TournamentStartDate, E_SocialEvent.goldenTileTournament));
        foreach (var candidate in candidates.OrderBy(candidate => candidate.Start))
            AddSocialEventToQueue(candidate.Event);
        Log.Debug($"[SocialEventsManager][FillSocialEventsDisplayed] Social events displayed: {string.Join(", ", _displayedEvents)}");
        SocialEventsToDisplayChanged.Raise();
    }

    /// <summary>Adds an event to the displayed ones. A tournament replaces all others.</summary>
    private void AddSocialEventToQueue(E_SocialEvent socialEvent)
    {
        if (IsEventDisplaying(E_SocialEvent.goldenTileTournament))
        {
            Log.Debug($"Golden Tile Tournament is displaying, cannot add {socialEvent} to the queue");
            return;
        }
        if (socialEvent == E_SocialEvent.goldenTileTournament)
            _displayedEvents.Clear();
        _displayedEvents.Add(socialEvent);
        Log.Debug($"Added {socialEvent} to the queue");
    }
}
