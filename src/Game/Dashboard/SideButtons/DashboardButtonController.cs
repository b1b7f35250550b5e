namespace Morvane.Game;

/// <summary>A button of the columns at the sides. Its column decides how high it stands.</summary>
public abstract class DashboardButtonController : Behaviour
{
    private TaskSlot _disabling = null!;

    public UIElementAnimation uIElementAnimation { get; private set; } = null!;

    protected static bool LogsEnabled => GameManager.Instance is { enableSidebarButtonsDebugs: true };

    protected override void OnCreated()
    {
        _disabling = new TaskSlot(App);
        Rect.Sized(170, 170);
        Build();
        uIElementAnimation = Rect.AddAnimation(E_ElementAppearAnimationType.popUp);
    }

    /// <summary>Puts the face of the button on its rectangle.</summary>
    protected abstract void Build();

    /// <summary>Whether it has something for the player, at home or beside the final result.</summary>
    public virtual bool IsDue(E_CurrentGameState state) => true;

    /// <summary>Brings its content up to date.</summary>
    public abstract void SetButton();

    /// <summary>It is about to go.</summary>
    public virtual void StopAnimations() { }

    /// <summary>A button that is there already stays where it is.</summary>
    public virtual void ShowButton(bool show, float yPos, bool setButton, bool p_disableAfterHide)
    {
        if (LogsEnabled)
            Log.Debug($"{show} {Object.Name}, yPos {yPos}, set {setButton}");
        _disabling.Kill();
        // One whose object sleeps is not to be seen, whatever was asked for last.
        var isShown = uIElementAnimation.IsShown && Object.ActiveInTree;
        if (show)
        {
            if (setButton)
                SetButton();
            if (isShown)
                return;
            Object.Active = true;
            SetAnchorYPosition(yPos);
            uIElementAnimation.Show(true);
        }
        else if (!isShown)
            Object.Active = false;
        else
        {
            StopAnimations();
            uIElementAnimation.Show(false);
            if (p_disableAfterHide)
                _disabling.Run(C_Disable);
        }
    }

    private IEnumerator<Wait> C_Disable()
    {
        yield return Wait.Seconds(uIElementAnimation.animationDuration);
        Object.Active = false;
    }

    public void SetAnchorYPosition(float y)
    {
        if (LogsEnabled)
            Log.Debug($"{y}");
        Rect.AnchoredPosition = Rect.AnchoredPosition with { Y = y };
    }
}
