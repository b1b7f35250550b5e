namespace Morvane.Game;

/// <summary>
/// Shows a tutorial over the current screen. The screen is dimmed, except for the explained element, which is drawn on top. The
/// tutorial ends when the player presses this element, the button in the speech bubble, or Escape, or when they go to another screen.
/// </summary>
public sealed class TutorialScreenController : ScreenBase
{
    /// <summary>Seconds until the speech bubble appears. The screen has been dimmed by then.</summary>
    private const float DimDuration = 0.3f;

    /// <summary>Seconds for which all buttons are disabled when a tutorial begins.</summary>
    private const float ButtonLockDuration = 0.5f;

    private TutorialBubble _bubble = null!;
    private WelcomeGift? _gift;
    private UIRect _page = null!;
    private TaskSlot _showTutorialTask = null!;

    /// <summary>The open tutorial, or the one to show when this screen opens next, with the element to explain. Null if there is no tutorial.</summary>
    private (Tutorial Tutorial, UIRect? ExplainedElement)? _current;

    /// <summary>Null until the speech bubble appears.</summary>
    private ElementHighlight? _highlight;

    /// <summary>
    /// List that contains the explained element. Disabled during the tutorial, so that the element can't be scrolled away from the speech bubble.
    /// </summary>
    private ScrollView? _list;

    /// <summary>True if the player has pressed the explained element or changed the screen. <see cref="Tutorial.Dismissed"/> isn't called then.</summary>
    private bool _endedWithoutDismissal;

    /// <summary>Id of the current tutorial, or 0 if there is none.</summary>
    public int tutorialId => _current?.Tutorial.Id ?? 0;

    /// <summary>The element that the current tutorial explains. Null if there is no tutorial, or if it only opens the <see cref="WelcomeGift"/>.</summary>
    public UIRect? ExplainedElement => _current?.ExplainedElement;

    protected override void Build(UIRect page)
    {
        _page = page;
        _showTutorialTask = new TaskSlot(App);
        // Give the bubble a page of its own, because the main page shrinks towards its centre when it closes. The bubble should shrink in place.
        _bubble = ((UICanvas)Object).AddPage("Bubble").Add(new TutorialBubble(CloseScreen));
    }

    /// <summary>Sets the tutorial and the explained element for the next time this screen opens.</summary>
    internal void SetTutorial(Tutorial tutorial, UIRect? element) => _current = (tutorial, element);

    internal void UpdatePosition() => _bubble.UpdatePosition();

    public override void ShowScreen(bool open)
    {
        if (open == isScreenOpen || _current is not (var tutorial, var element))
            return;
        Log.Debug($"{open} ID: {tutorialId}");
        _bubble.Hide();
        if (open)
            BeginTutorial(tutorial, element);
        base.ShowScreen(open);
        if (!open)
            EndTutorial(tutorial);
    }

    protected override void OnClosed() => _gift?.Object.Active = false;

    private void BeginTutorial(Tutorial tutorial, UIRect? element)
    {
        Listen(GameManager.GameStateChanged, OnGameStateChanged);
        ButtonLock.HoldFor(ButtonLockDuration, "tutorial");
        tutorial.VisibilityChanged?.Invoke(true);
        _endedWithoutDismissal = false;
        _list = element?.GetBehaviourInParents<ScrollView>();
        _list?.Enabled = false;
        _gift?.Object.Active = false;
        if (tutorial.OpensWelcomeGift)
        {
            _gift ??= _page.AddRect("WelcomeGift").Fill().Add(new WelcomeGift(CloseScreen));
            _gift.Open();
        }
        else
            _showTutorialTask.Run(() => C_ShowTutorial(tutorial, element), owner: Object);
    }

    private IEnumerator<Wait> C_ShowTutorial(Tutorial tutorial, UIRect? element)
    {
        yield return Wait.Seconds(DimDuration);
        if (!element.IsAlive())
        {
            CloseScreen();
            yield break;
        }
        _highlight = new ElementHighlight(element, onPressed: CloseWithoutDismissal);
        _bubble.Show(tutorial, element);
        // Close the tutorial if the element disappears, because the player can't press it any more.
        yield return Wait.Until(() => !element.IsAlive() || !element.ActiveInTree);
        CloseScreen();
    }

    private void OnGameStateChanged(E_CurrentGameState previous, E_CurrentGameState current) => CloseWithoutDismissal();

    /// <summary>
    /// Closes the tutorial when the player has pressed the explained element or gone elsewhere. Doesn't use <see
    /// cref="ScreenBase.CloseScreen"/>: if another screen has already opened, that method would close the wrong one.
    /// </summary>
    private void CloseWithoutDismissal()
    {
        _endedWithoutDismissal = true;
        ScreensManager.Instance?.Close(E_ScreenName.Tutorial);
    }

    private void EndTutorial(Tutorial tutorial)
    {
        GameManager.GameStateChanged.Remove(OnGameStateChanged);
        _showTutorialTask.Kill();
        _highlight?.Remove();
        _highlight = null;
        _list?.Enabled = true;
        _current = null;
        if (tutorial.OpensWelcomeGift)
            _gift?.Collect();
        tutorial.VisibilityChanged?.Invoke(false);
        if (!_endedWithoutDismissal && tutorial.Dismissed is { } onDismissed)
            App.Tasks.RunDelayed(SCREEN_ANIM_TIME, onDismissed, Object);
    }

    /// <summary>Draws an element above the dimmed screen, and reports when the player presses one of its buttons.</summary>
    private sealed class ElementHighlight
    {
        private readonly UIElementHighlighter _highlighter;
        private readonly List<Button> _buttons;
        private readonly Action _onPressed;

        public ElementHighlight(UIRect element, Action onPressed)
        {
            _highlighter = element.GetBehaviour<UIElementHighlighter>() ?? element.Add<UIElementHighlighter>();
            _highlighter.HighlightElement();
            _buttons = element.GetBehavioursInTree<Button>();
            _onPressed = onPressed;
            _buttons.ForEach(button => button.Tapped += onPressed);
        }

        public void Remove()
        {
            _buttons.ForEach(button => button.Tapped -= _onPressed);
            if (_highlighter.IsAlive())
                _highlighter.ResetHighlight();
        }
    }
}
