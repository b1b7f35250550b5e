using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// Base class of the button columns on both sides of the window, which are visible on the dashboard and beside the final result of a level. When the
/// selection of buttons changes, all buttons disappear first, and then the new selection appears.
/// </summary>
public abstract class SideColumn : Sidebar
{
    /// <summary>Vertical distance between the centres of two buttons.</summary>
    public const float BUTTON_Y_OFFSET = 299;

    private const float ButtonHideAnimationSeconds = 0.3f;

    /// <summary>Null before the first update.</summary>
    private List<DashboardButtonController>? _buttonControllersDisplayed;

    /// <summary>Time when all buttons have disappeared after the last change of the selection. Until then, none may move to its new place.</summary>
    private double _timeWhenHidden;

    /// <summary>Whether an update is postponed until the current tutorial ends.</summary>
    private bool _isWaitingForTutorial;

    /// <summary>Buttons to show, from top to bottom.</summary>
    protected List<DashboardButtonController> DisplayedButtons => _buttonControllersDisplayed ?? [];

    /// <summary>All buttons that this column can show.</summary>
    protected abstract IEnumerable<DashboardButtonController> Buttons { get; }

    /// <summary>Selects the buttons to show, from top to bottom.</summary>
    protected abstract IEnumerable<DashboardButtonController> SelectButtons(E_CurrentGameState state);

    /// <summary>Returns the vertical position of a button in a column of <paramref name="count"/> buttons.</summary>
    public static float GetButtonY(int index, int count) => (count - 1) * BUTTON_Y_OFFSET / 2 - index * BUTTON_Y_OFFSET;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Listen(ScreensManager.OnCurrentScreenClosed, _ => UpdateAfterTutorial());
    }

    private void UpdateAfterTutorial()
    {
        if (_isWaitingForTutorial)
            ButtonControllersDisplayedListChanged();
    }

    /// <summary>
    /// Checks which buttons should be visible, and updates the column. During a tutorial, the update is postponed until the tutorial ends, because the
    /// tutorial may point at one of the buttons.
    /// </summary>
    public void ButtonControllersDisplayedListChanged()
    {
        _isWaitingForTutorial = ScreensManager.Instance is { currentScreenName: E_ScreenName.Tutorial };
        if (!_isWaitingForTutorial)
            UpdateUIElements(GameManager.PreviousGameState, GameManager.CurrentGameState);
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current is not (dashboard or game_result_final))
        {
            HideButtons(Buttons);
            yield break;
        }
        var hasChanged = SetDashboardButtons(current);
        // If the selection has changed, also hide the buttons that remain, because they may move.
        HideButtons(hasChanged ? Buttons : Buttons.Except(DisplayedButtons));
        if (hasChanged)
            _timeWhenHidden = App.Clock.ElapsedSeconds + ButtonHideAnimationSeconds;
        if (previous == game)
            yield return Wait.Seconds(BoardHideDuration);
        // This can be the rest of the time that an earlier update was waiting for.
        else if (_timeWhenHidden > App.Clock.ElapsedSeconds)
            yield return Wait.Seconds((float)(_timeWhenHidden - App.Clock.ElapsedSeconds));
        ShowButtons();
    }

    private static void HideButtons(IEnumerable<DashboardButtonController> buttons)
    {
        foreach (var button in buttons)
            button.ShowButton(false);
    }

    /// <summary>Updates <see cref="DisplayedButtons"/>.</summary>
    /// <returns>Whether the list has changed. False for the first call.</returns>
    protected bool SetDashboardButtons(E_CurrentGameState state)
    {
        var previousButtons = _buttonControllersDisplayed;
        _buttonControllersDisplayed = [.. SelectButtons(state)];
        return previousButtons is not null && !previousButtons.SequenceEqual(_buttonControllersDisplayed);
    }

    private void ShowButtons()
    {
        for (var i = 0; i < DisplayedButtons.Count; i++)
            DisplayedButtons[i].ShowButton(true, GetButtonY(i, DisplayedButtons.Count));
    }
}
