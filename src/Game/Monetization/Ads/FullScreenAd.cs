namespace Morvane.Game;

/// <summary>
/// Full-screen ad for another game by the same developer. The ad pauses the game, so it measures the time itself and has no animations.
/// </summary>
public sealed class FullScreenAd(HouseAd ad, bool isRewarded) : Behaviour
{
    // Seconds until the player can close an interstitial.
    public const float MinSeconds = 3,
        // Seconds until an interstitial closes by itself.
        MaxDuration = 12;

    /// <summary>Seconds until a rewarded ad grants its reward and closes.</summary>
    public const float SecondsUntilReward = 5;

    private float _elapsedTime;
    private bool _isShowing;
    private Label _countdown = null!;
    private UIRect _closeConfirmation = null!;
    private Button _closeButton = null!;
    private CanvasGroup _canvasGroup = null!;

    /// <summary>Raised when the ad closes. The argument is true if the player has earned the reward.</summary>
    public event Action<bool>? Closed;

    /// <summary>True once all pictures have loaded.</summary>
    public bool Ready => Object.GetBehavioursInTree<PictureLoader>().TrueForAll(static picture => picture.Ready);

    protected override void OnCreated()
    {
        // Invisible until the pictures have loaded, but already blocks input to the game.
        _canvasGroup = Object.Add(new CanvasGroup());
        _canvasGroup.Alpha = 0;
        Rect.AddBox(Color.Black).Fill().ReceivesInput = true;
        var page = ((UICanvas)Object).AddPage("Panel");
        AddPoster(page, Picture.Find($"poster_{ad.Game}")!);
        page.AddPill(Text("ad_card_desc"), isDark: true).Centred(621, 130).Pin(Side.Top);
        page.AddLabel(Text($"{ad.Game}_capital"), Theme.StyleTitle).Centred(621, 2110, 1100, 190).AutoFit(90, 170).With(AddOutline).Pin(Side.Bottom);
        page.AddLabel(Text($"{ad.Game}_desc"), Theme.StyleText).With(label => label.FontSize = 52).WrapEvenly(1000)
            .Centred(621, 2290).With(AddOutline).Pin(Side.Bottom);
        _countdown = page.AddLabel("", Theme.StyleText).Centred(621, 2480, 980, 70).AutoFit(32, 46).With(AddOutline).Pin(Side.Bottom);
        _closeButton = page.AddCloseButton(HandleCloseRequest).Centred(1130, 130).Pin(Side.Top);
        _closeButton.Object.Active = false;
        BuildCloseConfirmation(page);
        UpdateCountdown();
    }

    /// <summary>
    /// Adds the poster. In wide windows, mirrored copies on both sides fill the space beside it. In very tall windows, the poster is enlarged.
    /// </summary>
    private void AddPoster(UIRect page, Picture poster)
    {
        var posterRect = page.AddRect("Land").At(0, 0, poster.Width, poster.Height).Pin(Side.Bottom);
        foreach (var place in (ReadOnlySpan<int>)[-3, 3, -2, 2, -1, 1, 0])
            posterRect.AddPicture(poster).At(place * (poster.Width - 2), 0).With(picture =>
            {
                picture.Rect.LocalScale = new(place % 2 == 0 ? 1 : -1, 1);
                picture.Color = place == 0 ? Color.White : new Color(0.5f, 0.5f, 0.5f);
            });
        posterRect.Pivot = new(0.5f, 0);
        posterRect.At(0, 0).Pin(Side.Bottom);
        posterRect.AddWindowLayout(() => posterRect.LocalScale = new(MathF.Max(1, App.Camera.CanvasSize.Y / poster.Height)));
    }

    private void AddOutline(Label label) => label.With(ad.StyleLabel);

    private void BuildCloseConfirmation(UIRect page)
    {
        _closeConfirmation = page.AddPicture(Picture.plate).Sized(1000, 580).Centred().Rect;
        _closeConfirmation.AddDarkTextPanel(Text("ad_card_leave")).At(36, 36, 928, 282);
        _closeConfirmation.AddButton(Theme.Lavender, Text("yes_upper"), () => FinishAd(false)).At(70, 352, 410, 162).Named("LeaveAd");
        _closeConfirmation.AddButton(Theme.Jade, Text("no_upper"), () => _closeConfirmation.Active = false).At(520, 352, 410, 162);
        _closeConfirmation.Active = false;
    }

    protected override void OnDestroyed() => ResumeGame();

    /// <summary>Shows the ad and pauses the game.</summary>
    public void ShowAd()
    {
        _isShowing = App.Paused = true;
        _canvasGroup.Alpha = 1;
        App.UpdatingWhilePaused += Advance;
        App.AddBackHandler(HandleCloseRequest);
        UpdateCountdown();
    }

    private void ResumeGame()
    {
        if (!_isShowing)
            return;
        _isShowing = App.Paused = false;
        App.UpdatingWhilePaused -= Advance;
        App.RemoveBackHandler(HandleCloseRequest);
    }

    private void Advance(float seconds)
    {
        if (_closeConfirmation.Active)
            return;
        _elapsedTime += seconds;
        UpdateCountdown();
        if (_elapsedTime >= (isRewarded ? SecondsUntilReward : MaxDuration))
            FinishAd(isRewarded);
    }

    private void UpdateCountdown()
    {
        var left = (isRewarded ? SecondsUntilReward : MinSeconds) - _elapsedTime;
        _countdown.Text = left <= 0 ? "" : Text(isRewarded ? "ad_card_reward" : "ad_card_closes", ("num", $"{MathF.Ceiling(left):0}"));
        if ((isRewarded || left <= 0) && _isShowing && !_closeButton.Object.Active)
            _closeButton.Object.Active = true;
    }

    private void HandleCloseRequest()
    {
        if (_closeConfirmation.Active)
            _closeConfirmation.Active = false;
        else if (isRewarded)
            _closeConfirmation.Active = true;
        else if (_elapsedTime >= MinSeconds)
            FinishAd(false);
    }

    private void FinishAd(bool hasEarnedReward)
    {
        if (!_isShowing)
            return;
        ResumeGame();
        Closed?.Invoke(hasEarnedReward);
    }
}
