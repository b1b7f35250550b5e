namespace Morvane.Game;

/// <summary>
/// Shows a tutorial over the current screen. The screen is dimmed, except for the explained element, which is drawn on top. The element is
/// put back when the tutorial ends, no matter how: by a press on the element or the bubble's button, by Escape, or by a change of the screen.
/// </summary>
public sealed class TutorialScreenController : ScreenBase
{
    /// <summary>Seconds until the screen is dimmed, and until the buttons are enabled again.</summary>
    private const float VeilComes = 0.3f, Opening = 0.5f;

    private TutorialBubble _bubble = null!;
    private WelcomeGift? _gift;
    private UIRect _page = null!;
    private TaskSlot _showTutorialTask = null!;
    private Tutorial? _tutorial;
    private UIElementHighlighter? _highlighter;
    private List<Button> _ways = [];
    private bool _thingWasPressed;

    /// <summary>Id of the tutorial on the screen; 0 for none.</summary>
    public int tutorialId => _tutorial?.Id ?? 0;

    /// <summary>The explained element, above the dimmed screen.</summary>
    public UIRect? Lifted { get; private set; }

    protected override void Build(UIRect page)
    {
        (_page, _showTutorialTask) = (page, new TaskSlot(App));
        // Give the bubble a page of its own. The main page shrinks towards its centre when it closes, but the bubble should shrink in place.
        _bubble = ((UICanvas)Object).AddPage("Bubble").Add(new TutorialBubble(CloseScreen));
    }

    /// <summary>Sets the tutorial and the explained element for the next time this screen opens.</summary>
    internal void Prepare(Tutorial tutorial, UIRect? lifted) => (_tutorial, Lifted) = (tutorial, lifted);

    internal void UpdatePosition() => _bubble.UpdatePosition();

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen || _tutorial is not { } tutorial)
            return;
        Log.Debug($"{open} ID: {tutorialId}");
        _bubble.Hide();
        if (open)
            Begin(tutorial);
        base.ShowScreen(open);
        if (!open)
            End(tutorial);
    }

    protected override void OnGone() => _gift?.Object.Active = false;

    private void Begin(Tutorial tutorial)
    {
        Hear(GameManager.GameStateChanged, LeaveWithPlayer);
        Gate.HoldFor(Opening, "tutorial");
        tutorial.Shown?.Invoke(true);
        _thingWasPressed = false;
        _gift?.Object.Active = false;
        if (tutorial.IsWindow)
            (_gift ??= _page.AddRect("WelcomeGift").Fill().Add(new WelcomeGift(CloseScreen))).Open();
        else
            _showTutorialTask.Run(() => C_ShowTutorial(tutorial), bound: Object);
    }

    private IEnumerator<Wait> C_ShowTutorial(Tutorial tutorial)
    {
        yield return Wait.Seconds(VeilComes);
        if (!Lifted.IsAlive())
        {
            CloseScreen();
            yield break;
        }
        _highlighter = Lifted.Get<UIElementHighlighter>() ?? Lifted.Add<UIElementHighlighter>();
        _highlighter.HighlightElement();
        _ways = Lifted.GetAll<Button>();
        _ways.ForEach(way => way.Tapped += LeaveByThing);
        _bubble.Show(tutorial, Lifted);
        // Close the tutorial if the element disappears, because the player couldn't press it any more.
        yield return Wait.Until(() => !Lifted.IsAlive() || !Lifted.ActiveInTree);
        CloseScreen();
    }

    /// <summary>
    /// Closes the tutorial when the player has pressed the explained element. The element may already
    /// have opened another screen, which <see cref="ScreenBase.CloseScreen"/> would close instead.
    /// </summary>
    private void LeaveByThing()
    {
        _thingWasPressed = true;
        ScreensManager.Instance?.Close(E_ScreenName.Tutorial);
    }

    private void LeaveWithPlayer(E_CurrentGameState last, E_CurrentGameState now)
    {
        _thingWasPressed = true;
        ScreensManager.Instance?.Close(E_ScreenName.Tutorial);
    }

    private void End(Tutorial tutorial)
    {
        GameManager.GameStateChanged.Remove(LeaveWithPlayer);
        _showTutorialTask.Kill();
        _ways.ForEach(way => way.Tapped -= LeaveByThing);
        _ways = [];
        if (_highlighter.IsAlive())
            _highlighter.ResetHighlight();
        (_tutorial, Lifted, _highlighter) = (null, null, null);
        if (tutorial.IsWindow)
            _gift?.Collect();
        tutorial.Shown?.Invoke(false);
        if (!_thingWasPressed && tutorial.Left is { } left)
            App.Tasks.Call(SCREEN_ANIM_TIME, left, Object);
    }
}
