namespace Morvane.Game;

/// <summary>The left column: buttons of the live events, in the order of <see cref="SocialEventsManager"/>.</summary>
public sealed partial class SidebarMiddleLeftController : SideColumn
{
    private readonly Dictionary<E_SocialEvent, DashboardButtonController> _buttons = [];

    protected override IEnumerable<DashboardButtonController> Buttons => _buttons.Values;

    public IReadOnlyList<DashboardButtonController> CurrentMiddleLeftButtons => DisplayedButtons;

    /// <summary>Buttons of the golden tile tournament and the club tournament. Null if this column has none.</summary>
    public ITournamentButtons? TournamentButtons => _buttons.Values.OfType<ITournamentButtons>().FirstOrDefault();

    /// <summary>Adds the button of an event. Events without a button aren't shown.</summary>
    public void AddButton(E_SocialEvent socialEvent, DashboardButtonController button) =>
        _buttons[socialEvent] = Rect.AddRect($"{socialEvent}").Add(button);

    /// <summary>Returns the button of an event. Null while the event isn't displayed.</summary>
    public UIRect? GetButton(E_SocialEvent socialEvent) =>
        _buttons.TryGetValue(socialEvent, out var button) && DisplayedButtons.Contains(button) ? button.Rect : null;

    protected override IEnumerable<DashboardButtonController> SelectButtons(E_CurrentGameState state) =>
        SocialEventsManager.Instance.SocialEventsDisplayed.Where(_buttons.ContainsKey).Select(socialEvent => _buttons[socialEvent]);

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(SocialEventsManager.SocialEventsToDisplayChanged, ButtonControllersDisplayedListChanged);
    }

    /// <summary>
    /// Updates the buttons, and then starts a tutorial if one is due. The tutorial about a new event must come before the next level, otherwise the golden
    /// tiles of that level wouldn't count.
    /// </summary>
    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        yield return Wait.For(base.C_UpdateUIElements(previous, current));
        if (current == E_CurrentGameState.dashboard)
            Tutorials.CheckForDashboardButtonTutorial();
    }
}
