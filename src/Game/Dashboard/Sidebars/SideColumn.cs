using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// Base class of the two columns with up to three buttons beside the dashboard and the final result. If the selection of buttons changes, all
/// buttons disappear first, and then return at their new positions.
/// </summary>
public abstract class SideColumn : Sidebar
{
    public const float BUTTON_Y_OFFSET = 299;

    private const float ButtonsLeave = 0.3f;

    private List<DashboardButtonController>? _previousButtonControllersDisplayed;
    private bool _waitsForTutorial;

    /// <summary>Buttons to show, from top to bottom.</summary>
    protected List<DashboardButtonController> Displayed { get; private set; } = [];

    /// <summary>All buttons that this column can show.</summary>
    protected abstract IEnumerable<DashboardButtonController> Buttons { get; }

    /// <summary>Selects the buttons to show, from top to bottom.</summary>
    protected abstract IEnumerable<DashboardButtonController> Choose(E_CurrentGameState state);

    /// <summary>Vertical position of a button, for a column with the given number of buttons.</summary>
    public static float HeightOf(int place, int count) => (count - 1) * BUTTON_Y_OFFSET / 2 - place * BUTTON_Y_OFFSET;

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(ScreensManager.OnCurrentScreenClosed, _ =>
        {
            if (_waitsForTutorial)
                ButtonControllersDisplayedListChanged();
        });
    }

    /// <summary>Selects the buttons again. During a tutorial this is postponed, because the tutorial may point at one of them.</summary>
    public void ButtonControllersDisplayedListChanged()
    {
        _waitsForTutorial = ScreensManager.Instance is { currentScreenName: E_ScreenName.Tutorial };
        if (!_waitsForTutorial)
            UpdateUIElements(GameManager.PreviousGameState, GameManager.CurrentGameState);
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        if (current is not (dashboard or game_result_final))
        {
            Hide(Buttons);
            yield break;
        }
        var changed = SetDashboardButtons(current);
        Hide(changed ? Buttons : Buttons.Except(Displayed));
        if (previous == game)
            yield return Wait.Seconds(BoardLeaves);
        else if (changed)
            yield return Wait.Seconds(ButtonsLeave);
        ShowButtons();
    }

    private static void Hide(IEnumerable<DashboardButtonController> buttons)
    {
        foreach (var button in buttons)
            button.ShowButton(false, 0, true, false);
    }

    /// <returns>Whether the selection has changed. False for the first selection.</returns>
    protected bool SetDashboardButtons(E_CurrentGameState state)
    {
        Displayed = [.. Choose(state)];
        var changed = _previousButtonControllersDisplayed is { } previous && !previous.SequenceEqual(Displayed);
        _previousButtonControllersDisplayed = Displayed;
        return changed;
    }

    private void ShowButtons()
    {
        for (var i = 0; i < Displayed.Count; i++)
            Displayed[i].ShowButton(true, HeightOf(i, Displayed.Count), true, false);
    }
}
