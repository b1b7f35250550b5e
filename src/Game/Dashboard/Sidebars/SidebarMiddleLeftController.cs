namespace Morvane.Game;

/// <summary>The live events, in the order in which they are to be displayed.</summary>
public sealed partial class SidebarMiddleLeftController : SideColumn
{
    private readonly Dictionary<E_SocialEvent, DashboardButtonController> _buttons = [];

    protected override IEnumerable<DashboardButtonController> Buttons => _buttons.Values;

    public IReadOnlyList<DashboardButtonController> CurrentMiddleLeftButtons => Displayed;

    /// <summary>None while there are no tournaments.</summary>
    public ITournamentButtons? TournamentButtons => _buttons.Values.OfType<ITournamentButtons>().FirstOrDefault();

    /// <summary>An event can only be seen here once it has a button.</summary>
    public void Add(E_SocialEvent socialEvent, DashboardButtonController button) =>
        _buttons[socialEvent] = Rect.AddRect($"{socialEvent}").Add(button);

    /// <summary>None while the event is not displayed.</summary>
    public UIRect? ButtonOf(E_SocialEvent socialEvent) =>
        _buttons.TryGetValue(socialEvent, out var button) && Displayed.Contains(button) ? button.Rect : null;

    protected override IEnumerable<DashboardButtonController> Choose(E_CurrentGameState state) =>
        SocialEventsManager.Instance.SocialEventsDisplayed.Where(_buttons.ContainsKey).Select(socialEvent => _buttons[socialEvent]);

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(SocialEventsManager.SocialEventsToDisplayChanged, ButtonControllersDisplayedListChanged);
    }

    /// <summary>An event may come while the player is at home. Golden tiles count only for who knows what they are for.</summary>
    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        yield return Wait.For(base.C_UpdateUIElements(previous, current));
        if (current == E_CurrentGameState.dashboard)
            Tutorials.CheckForDashboardButtonTutorial();
    }
}
