using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>
/// A column of up to three buttons at a side, at home and beside the final result. When others are due, the old ones go first and
/// all come anew at their heights.
/// </summary>
public abstract class SideColumn : Sidebar
{
    public const float BUTTON_Y_OFFSET = 299;

    private const float ButtonsLeave = 0.3f;

    private List<DashboardButtonController>? _previousButtonControllersDisplayed;
    private bool _waitsForTutorial;

    /// <summary>From top to bottom.</summary>
    protected List<DashboardButtonController> Displayed { get; private set; } = [];

    /// <summary>All that can stand here.</summary>
    protected abstract IEnumerable<DashboardButtonController> Buttons { get; }

    /// <summary>Those that are due, from top to bottom.</summary>
    protected abstract IEnumerable<DashboardButtonController> Choose(E_CurrentGameState state);

    /// <summary>The height of the button at a place among so many.</summary>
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

    /// <summary>Looks again who is due, where the player is now. What a tutorial points at stays until that is over.</summary>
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

    /// <returns>Whether others are due than last time. The first ones are nothing new.</returns>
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
