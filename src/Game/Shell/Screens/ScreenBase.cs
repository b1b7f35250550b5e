namespace Morvane.Game;

/// <summary>
/// A screen or a window: builds itself on a page, and opens and closes. Closed, its page sleeps, but the screen itself stays
/// awake: its tasks go on, and it hears events.
/// </summary>
public abstract class ScreenBase : Behaviour
{
    public const float SCREEN_ANIM_TIME = 0.2f;
    private const float Dimmed = 0.7f;

    /// <summary>Seconds until an opened screen can be used: who presses sooner has not seen it yet, and means what was there before.</summary>
    internal const float Glance = 0.3f;

    /// <summary>The same for one that nobody has asked for: a hand that is on its way to what lies below stops later than the eye sees.</summary>
    private const float Surprise = 0.8f;

    /// <summary>Seconds after which it opens also without all of its pictures.</summary>
    private const float Patience = 2;

    /// <summary>Seconds after which the player can leave again, whatever it still waits for: a server may refuse what nobody thought it would.</summary>
    private const float LongestHold = 10;

    private UIRect _panel = null!;
    private CloseScreenHelperController _closer = null!;
    private TaskSlot _transition = null!, _closing = null!;
    private GateHold _hold = null!;

    private bool _cameByItself;

    public E_ScreenType screenType { get; internal set; } = E_ScreenType.AboveUI;

    /// <summary>None for those that are opened by their owner.</summary>
    public E_ScreenName cachedScreenName { get; internal set; }

    /// <summary>From the moment it begins to open until it begins to close.</summary>
    public bool isScreenOpen { get; private set; }

    /// <summary>Also those that their owner has opened, such as a question or the till.</summary>
    public static IEnumerable<ScreenBase> AllOpen => MorvaneGame.App.Scenes.All
        .SelectMany(static scene => scene.Root.GetAll<ScreenBase>()).Where(static screen => screen.isScreenOpen);

    /// <summary>What lies between this screen and all below it.</summary>
    public Visual? darkUnderlayImage { get; private set; }

    /// <summary>Puts everything on the page, once, before the screen is opened for the first time.</summary>
    protected abstract void Build(UIRect page);

    /// <summary>In which light the garden lies below a place of its own.</summary>
    protected virtual Gradient Ground => Backdrop.Dusk;

    /// <summary>What lies below the page: the garden, and below a window a veil.</summary>
    protected virtual Visual? BuildUnderlay(UIRect canvas) =>
        canvas.AddRect("Underlay").Fill().Add<Visual>(IsPlace ? new Backdrop(Ground) : new Veil());

    /// <summary>How much of what lies below the ground hides: 1 is all.</summary>
    protected virtual float Cover => IsPlace ? 1 : Dimmed;

    private bool IsPlace => screenType is E_ScreenType.BehindUI or E_ScreenType.BehindFull;

    protected sealed override void OnCreated()
    {
        (_transition, _closing) = (new TaskSlot(App), new TaskSlot(App));
        _hold = new GateHold(GetType().Name, this);
        _closer = Object.Add<CloseScreenHelperController>();
        darkUnderlayImage = BuildUnderlay(Rect);
        darkUnderlayImage?.With(underlay =>
            (underlay.TakesTouch, underlay.Color, underlay.Object.Active) = (true, underlay.Color.WithAlpha(0), false));
        _panel = ((UICanvas)Object).AddPage("Panel");
        _panel.Active = false;
        Build(_panel);
        Hear(GameManager.GameRestarting, EndClosing);
        // What it waits for won't come.
        Hear(APIManager.NoInternetPopupWanted, GiveButtonsBack);
    }

    /// <summary>A restart of the game ends all movements, but not every screen: what was about to go must not stay as an unseen veil.</summary>
    private void EndClosing()
    {
        if (!isScreenOpen)
            ActivateScreen(false);
    }

    protected override void OnDisabled() => KillTransition();

    /// <summary>Opens or closes it, whatever else is open. Screens with a name are opened by the <see cref="ScreensManager"/>.</summary>
    public virtual void ShowScreen(bool open)
    {
        // Its buttons may be there already, with another question.
        if (open)
            App.Pointer.Renew(Object);
        if (open == isScreenOpen)
            return;
        Log.Debug($"{(open ? "Open" : "Close")} {cachedScreenName}. PrevState: " +
            $"{GameManager.PreviousGameState}, CurrentState: {GameManager.CurrentGameState}");
        KillTransition();
        _closing.Kill();
        isScreenOpen = open;
        if (!open)
            GiveButtonsBack();
        _transition.Run(open ? C_Open : C_Close);
        OnShown(open);
    }

    /// <summary>It has nothing to show yet, or moves by itself: no button can be used until it gives them back, or closes.</summary>
    /// <param name="atMost">Seconds.</param>
    protected void TakeButtons(float atMost = LongestHold) => _hold.Take(atMost);

    protected void GiveButtonsBack() => _hold.Dispose();

    /// <summary>Once for each opening and each closing, as soon as it has begun.</summary>
    protected virtual void OnShown(bool open) { }

    /// <summary>It has closed to its end. Whatever is cleared away sooner, the player sees going.</summary>
    protected virtual void OnGone() { }

    /// <summary>What its cross does, and whatever else on it ends it.</summary>
    public virtual void CloseScreen() => _closer.CloseCurrentScreen();

    /// <summary>Ends it after what is still to be seen on it; who presses again doesn't put that off. If it is closed before, nothing else is.</summary>
    protected void CloseIn(float seconds) => _closing.Run(() => C_CloseIn(seconds), Busy.Drop, Object);

    private IEnumerator<Wait> C_CloseIn(float seconds)
    {
        yield return Wait.Seconds(seconds);
        yield return Wait.Until(() => ScreensManager.Instance?.CurrentScreen == this);
        CloseScreen();
    }

    private IEnumerator<Wait> C_Open()
    {
        _panel.LocalScale = default;
        ActivateScreen(true);
        _cameByItself = false;
        var (group, opened) = (Object.Get<CanvasGroup>()!, App.Clock.Seconds);
        group.Interactable = false;
        darkUnderlayImage?.FadeTo(Cover, SCREEN_ANIM_TIME);
        var (pictures, late) = (Object.GetAll<ShownPicture>(), App.Clock.Seconds + Patience);
        yield return Wait.Until(() => pictures.TrueForAll(static picture => picture.Ready || !picture.Running) || App.Clock.Seconds > late);
        if (_cameByItself)
            // Only now is there anything to be seen.
            opened = App.Clock.Seconds;
        yield return Wait.For(_panel.ScaleTo(1, SCREEN_ANIM_TIME).Ease(Ease.OutBack));
        yield return Wait.Until(() => App.Clock.Seconds - opened >= (_cameByItself ? Surprise : Glance));
        // Who has pressed sooner, and lets go only now, has not meant it either. Nor has who clicks twice.
        App.Pointer.Disregard(Object);
        if (_cameByItself)
            App.Pointer.Renew(Object);
        group.Interactable = true;
    }

    /// <summary>To be told as soon as it has opened.</summary>
    internal void CameByItself() => _cameByItself = true;

    private IEnumerator<Wait> C_Close()
    {
        // A double click that has led on from here would lead there once more.
        Object.Get<CanvasGroup>()!.Interactable = false;
        darkUnderlayImage?.FadeTo(0, SCREEN_ANIM_TIME);
        yield return Wait.For(_panel.ScaleTo(0, SCREEN_ANIM_TIME));
        ActivateScreen(false);
        OnGone();
    }

    private void ActivateScreen(bool state)
    {
        darkUnderlayImage?.Object.Active = state;
        _panel.Active = state;
    }

    private void KillTransition()
    {
        _transition.Kill();
        App.Tweens.Kill(_panel);
        if (darkUnderlayImage is not null)
            App.Tweens.Kill(darkUnderlayImage);
    }
}
