namespace Morvane.Game;

/// <summary>Base class of buttons in the side columns. The column sets the vertical position of a button.</summary>
public abstract class DashboardButtonController : Behaviour
{
    public UIElementAnimation uIElementAnimation { get; private set; } = null!;

    protected static bool LogsEnabled => GameManager.Instance is { enableSidebarButtonsDebugs: true };

    protected override void OnCreated()
    {
        Rect.Sized(170, 170);
        Build();
        uIElementAnimation = Rect.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Adds the visuals of the button.</summary>
    protected abstract void Build();

    /// <summary>Whether to show the button now.</summary>
    /// <param name="state">Current game state. Side buttons are only visible on the dashboard and beside the final result of a level.</param>
    public virtual bool ShouldBeShown(E_CurrentGameState state) => true;

    /// <summary>Updates the content of the button.</summary>
    public abstract void SetButton();

    /// <summary>Stops the button's animations. Called before the button is hidden.</summary>
    public virtual void StopAnimations() { }

    /// <summary>Shows or hides the button with an animation.</summary>
    /// <param name="yPos">Vertical position in the column. Ignored if the button is already visible.</param>
    /// <param name="setButton">Whether to update the content of the button when it is shown.</param>
    public virtual void ShowButton(bool show, float yPos = 0, bool setButton = true)
    {
        if (LogsEnabled)
            Log.Debug($"{show} {Object.Name}, yPos {yPos}, set {setButton}");
        // IsShown alone isn't enough: it stays true if the object is deactivated.
        var isShown = uIElementAnimation.IsShown && Object.ActiveInTree;
        if (show)
        {
            // Activate the button before SetButton, which may start an animation. On an inactive button, the animation would end at once.
            if (!isShown)
                Appear(yPos);
            if (setButton)
                SetButton();
        }
        else if (isShown)
        {
            StopAnimations();
            uIElementAnimation.Show(false);
        }
        else if (!uIElementAnimation.IsDisappearing)
            Object.Active = false;
    }

    private void Appear(float y)
    {
        Object.Active = true;
        SetAnchorYPosition(y);
        uIElementAnimation.Show(true);
    }

    private void SetAnchorYPosition(float y)
    {
        if (LogsEnabled)
            Log.Debug($"{y}");
        Rect.AnchoredPosition = Rect.AnchoredPosition with { Y = y };
    }
}
