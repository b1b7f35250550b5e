namespace Morvane.Game;

/// <summary>
/// Base class of screens and windows. While a screen is closed, only its page is inactive: the tasks of the screen continue, and it still receives
/// signals.
/// </summary>
public abstract class ScreenBase : Behaviour
{
    public const float SCREEN_ANIM_TIME = 0.2f;
    private const float WindowUnderlayOpacity = 0.7f;

    /// <summary>Seconds until a newly opened screen accepts input. Earlier presses were meant for the screen below.</summary>
    internal const float InputDelay = 0.3f;

    /// <summary>
    /// Seconds until a screen that opened automatically accepts input. Longer than <see cref="InputDelay"/>, because the player may be about to press
    /// something else.
    /// </summary>
    private const float InputDelayAfterAutoOpening = 0.8f;

    /// <summary>Seconds after which a screen opens even if some of its pictures aren't loaded.</summary>
    private const float PictureLoadTimeoutSeconds = 2;

    /// <summary>
    /// Default timeout of <see cref="LockButtons"/>, in seconds. Without it, an unexpected server error could leave the player on a screen with
    /// blocked buttons.
    /// </summary>
    private const float DefaultButtonLockSeconds = 10;

    private UIRect _page = null!;
    private CloseScreenHelperController _screenCloser = null!;
    private TaskSlot _transition = null!, _delayedClose = null!;
    private ButtonLockHold _buttonLockHold = null!;

    private bool _wasOpenedAutomatically;

    /// <summary>All open screens, including those without a name, such as message boxes and the purchase window.</summary>
    public static IEnumerable<ScreenBase> OpenScreens => MorvaneGame.App.Scenes.All
        .SelectMany(static scene => scene.Root.GetBehavioursInTree<ScreenBase>()).Where(static screen => screen.isScreenOpen);

    public E_ScreenType screenType { get; internal set; } = E_ScreenType.AboveUI;

    /// <summary>Name of the screen. None for screens that are opened directly, not by name.</summary>
    public E_ScreenName cachedScreenName { get; internal set; }

    /// <summary>True as soon as the screen begins to open, until it begins to close.</summary>
    public bool isScreenOpen { get; private set; }

    /// <summary>True from a call of <see cref="CloseIn"/> until the screen closes.</summary>
    internal bool IsAboutToClose => _delayedClose.IsRunning;

    /// <summary>Layer behind the page that dims or hides everything below the screen.</summary>
    public Visual? darkUnderlayImage { get; private set; }

    /// <summary>Gradient that tints the garden behind a full page. Not used for windows, which have a dark overlay behind them.</summary>
    protected virtual Gradient BackgroundTint => Backdrop.Dusk;

    /// <summary>Opacity of <see cref="darkUnderlayImage"/>. 1 hides everything below the screen.</summary>
    protected virtual float UnderlayOpacity => IsFullPage ? 1 : WindowUnderlayOpacity;

    private bool IsFullPage => screenType is E_ScreenType.BehindUI or E_ScreenType.BehindFull;

    protected sealed override void OnCreated()
    {
        _transition = new TaskSlot(App);
        _delayedClose = new TaskSlot(App);
        _buttonLockHold = new ButtonLockHold(GetType().Name, this);
        _screenCloser = Object.Add<CloseScreenHelperController>();
        AddUnderlay();
        _page = ((UICanvas)Object).AddPage("Panel");
        _page.Active = false;
        Build(_page);
        Listen(GameManager.GameRestarting, CompleteClosing);
        // Without a connection, the screen won't receive the response that it is waiting for: unblock its buttons.
        Listen(APIManager.NoInternetPopupRequested, UnlockButtons);
    }

    private void AddUnderlay()
    {
        darkUnderlayImage = BuildUnderlay(Rect);
        if (darkUnderlayImage is null)
            return;
        darkUnderlayImage.ReceivesInput = true;
        darkUnderlayImage.Color = darkUnderlayImage.Color.WithAlpha(0);
        darkUnderlayImage.Object.Active = false;
    }

    /// <summary>Creates the layer behind the page: the tinted garden for full pages, or a dark overlay for windows.</summary>
    protected virtual Visual? BuildUnderlay(UIRect canvas)
    {
        Visual underlay = IsFullPage ? new Backdrop(BackgroundTint) : new DimmingOverlay();
        return canvas.AddRect("Underlay").Fill().Add(underlay);
    }

    /// <summary>Adds all content to the page. Called once, before the screen opens for the first time.</summary>
    protected abstract void Build(UIRect page);

    /// <summary>
    /// Called when the game restarts, which stops all animations. A screen that was just closing has to be deactivated here, otherwise its invisible
    /// underlay would block all input.
    /// </summary>
    private void CompleteClosing()
    {
        if (!isScreenOpen)
            ActivateScreen(false);
    }

    protected override void OnDisabled() => KillTransition();

    /// <summary>
    /// Opens or closes only this screen. If the screen has a name, use the <see cref="ScreensManager"/> instead, which also updates the other
    /// screens.
    /// </summary>
    public virtual void ShowScreen(bool open)
    {
        // Ignore the second click of a double click. If the screen was already open, the first click may have changed what its buttons do.
        if (open)
            App.Pointer.IgnoreSecondClickOn(Object);
        if (open == isScreenOpen)
            return;
        Log.Debug($"{(open ? "Open" : "Close")} {cachedScreenName}. PrevState: " +
            $"{GameManager.PreviousGameState}, CurrentState: {GameManager.CurrentGameState}");
        KillTransition();
        _delayedClose.Kill();
        isScreenOpen = open;
        if (!open)
        {
            UnlockButtons();
            _wasOpenedAutomatically = false;
        }
        _transition.Run(open ? C_Open : C_Close);
        OnVisibilityChanged(open);
    }

    private void KillTransition()
    {
        _transition.Kill();
        App.Tweens.Kill(_page);
        if (darkUnderlayImage is not null)
            App.Tweens.Kill(darkUnderlayImage);
    }

    private IEnumerator<Wait> C_Open()
    {
        _page.LocalScale = default;
        ActivateScreen(true);
        var canvasGroup = Object.GetBehaviour<CanvasGroup>()!;
        canvasGroup.Interactable = false;
        var inputDelayStart = App.Clock.ElapsedSeconds;
        darkUnderlayImage?.FadeTo(UnderlayOpacity, SCREEN_ANIM_TIME);
        yield return Wait.For(WaitForPictures());
        if (_wasOpenedAutomatically)
            // Start the input delay now, because the screen was invisible until its pictures were loaded.
            inputDelayStart = App.Clock.ElapsedSeconds;
        yield return Wait.For(_page.ScaleTo(1, SCREEN_ANIM_TIME).SetEase(Ease.OutBack));
        var inputDelay = _wasOpenedAutomatically ? InputDelayAfterAutoOpening : InputDelay;
        yield return Wait.Until(() => App.Clock.ElapsedSeconds - inputDelayStart >= inputDelay);
        // Cancel a press that began before the screen accepted input. If the screen opened automatically, also ignore the second click of a
        // double click.
        App.Pointer.CancelPressOn(Object);
        if (_wasOpenedAutomatically)
            App.Pointer.IgnoreSecondClickOn(Object);
        canvasGroup.Interactable = true;
    }

    private IEnumerator<Wait> WaitForPictures()
    {
        var pictures = Object.GetBehavioursInTree<PictureLoader>();
        var deadline = App.Clock.ElapsedSeconds + PictureLoadTimeoutSeconds;
        yield return Wait.Until(() => pictures.TrueForAll(static picture => picture.Ready || !picture.IsActiveAndEnabled)
            || App.Clock.ElapsedSeconds > deadline);
    }

    /// <summary>Marks the screen as opened automatically, until it closes. Call this directly after opening it.</summary>
    internal void MarkAsOpenedAutomatically() => _wasOpenedAutomatically = true;

    private IEnumerator<Wait> C_Close()
    {
        // Disable the buttons, so that the second click of a double click doesn't press one again.
        Object.GetBehaviour<CanvasGroup>()!.Interactable = false;
        darkUnderlayImage?.FadeTo(0, SCREEN_ANIM_TIME);
        yield return Wait.For(_page.ScaleTo(0, SCREEN_ANIM_TIME));
        ActivateScreen(false);
        OnClosed();
    }

    private void ActivateScreen(bool isActive)
    {
        darkUnderlayImage?.Object.Active = isActive;
        _page.Active = isActive;
    }

    /// <summary>Called when the screen begins to open or close.</summary>
    protected virtual void OnVisibilityChanged(bool open) { }

    /// <summary>
    /// Called after the closing animation. Clear the content here, otherwise the player would see it disappear. Not called if the screen opens again during
    /// the animation, so the opening screen has to replace old content, too.
    /// </summary>
    protected virtual void OnClosed() { }

    /// <summary>
    /// Closes the screen. Called by its close button and all other elements that close it. By default, only works for screens with a name.
    /// </summary>
    public virtual void CloseScreen() => _screenCloser.CloseCurrentScreen();

    /// <summary>
    /// Closes the screen after a delay, so that the player can see its last animation. If another window covers the screen by then, waits until the screen
    /// is on top again. If a full page such as the shop hides the screen earlier, closes it immediately. Further calls don't extend the delay. If the screen
    /// is closed earlier, the delayed closing is cancelled.
    /// </summary>
    protected void CloseIn(float seconds) => _delayedClose.Run(() => C_CloseIn(seconds), OverlapMode.Drop, Object);

    private IEnumerator<Wait> C_CloseIn(float seconds)
    {
        yield return Wait.Seconds(seconds);
        yield return Wait.Until(() => ScreensManager.Instance?.CurrentScreen == this);
        CloseScreen();
    }

    /// <summary>
    /// Blocks all buttons, for example during an animation. They are unblocked by <see cref="UnlockButtons"/>, or when the screen closes.
    /// </summary>
    /// <param name="timeout">Seconds after which the buttons are unblocked in any case.</param>
    protected void LockButtons(float timeout = DefaultButtonLockSeconds) => _buttonLockHold.Acquire(timeout);

    protected void UnlockButtons() => _buttonLockHold.Dispose();
}
