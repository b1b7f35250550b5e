using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// Full-screen ad for another game by the same developer. The ad pauses the game, so it measures the time itself and has no animations.
/// </summary>
public sealed class FullScreenAd(HouseAd ad, bool isRewarded) : Behaviour
{
    /// <summary>Seconds until the player can close an interstitial.</summary>
    public const float MinSeconds = 3;

    /// <summary>Seconds until an interstitial closes by itself.</summary>
    public const float MaxDuration = 12;

    /// <summary>Seconds until a rewarded ad grants its reward and closes.</summary>
    public const float SecondsUntilReward = 5;

    private float _elapsedTime;

    /// <summary>True from <see cref="ShowAd"/> until the ad closes. The game is paused during that time.</summary>
    private bool _isShowing;
    private Label _countdown = null!;
    private UIRect _closeConfirmation = null!;
    private Button _closeButton = null!;
    private CanvasGroup _canvasGroup = null!;

    /// <summary>Raised when the ad closes. The argument is true if the player has earned the reward.</summary>
    public event Action<bool>? Closed;

    /// <summary>True once all pictures have loaded.</summary>
    public bool Ready => Object.GetBehavioursInTree<PictureLoader>().TrueForAll(static loader => loader.Ready);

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
        // Position 0 is the poster itself. It comes last, so that it is in front of its copies.
        foreach (var position in (ReadOnlySpan<int>)[-3, 3, -2, 2, -1, 1, 0])
        {
            var picture = posterRect.AddPicture(poster).At(position * (poster.Width - 2), 0);
            var isMirrored = position % 2 != 0;
            picture.Rect.LocalScale = new Vector2(isMirrored ? -1 : 1, 1);
            picture.Color = position == 0 ? Color.White : new Color(0.5f, 0.5f, 0.5f);
        }
        posterRect.Pivot = new Vector2(0.5f, 0);
        posterRect.At(0, 0).Pin(Side.Bottom);
        posterRect.AddWindowLayout(() => posterRect.LocalScale = new Vector2(MathF.Max(1, App.Camera.CanvasSize.Y / poster.Height)));
    }

    private void AddOutline(Label label) => label.With(ad.StyleLabel);

    private void BuildCloseConfirmation(UIRect page)
    {
        _closeConfirmation = page.AddPicture(Picture.plate).Sized(1000, 580).Centred().Rect;
        _closeConfirmation.AddDarkTextPanel(Text("ad_card_leave")).At(36, 36, 928, 282);
        _closeConfirmation.AddButton(Theme.Lavender, Text("yes_upper"), () => FinishAd(hasEarnedReward: false)).At(70, 352, 410, 162).Named("LeaveAd");
        _closeConfirmation.AddButton(Theme.Jade, Text("no_upper"), () => _closeConfirmation.Active = false).At(520, 352, 410, 162);
        _closeConfirmation.Active = false;
    }

    protected override void OnDestroyed() => ResumeGame();

    /// <summary>Shows the ad and pauses the game.</summary>
    public void ShowAd()
    {
        _isShowing = true;
        App.Paused = true;
        _canvasGroup.Alpha = 1;
        App.UpdatingWhilePaused += Advance;
        App.AddBackHandler(HandleCloseRequest);
        UpdateCountdown();
    }

    private void ResumeGame()
    {
        if (!_isShowing)
            return;
        _isShowing = false;
        App.Paused = false;
        App.UpdatingWhilePaused -= Advance;
        App.RemoveBackHandler(HandleCloseRequest);
    }

    private void Advance(float seconds)
    {
        if (_closeConfirmation.Active)
            return;
        _elapsedTime += seconds;
        UpdateCountdown();
        var duration = isRewarded ? SecondsUntilReward : MaxDuration;
        if (_elapsedTime >= duration)
            FinishAd(hasEarnedReward: isRewarded);
    }

    /// <summary>Shows the seconds until the reward, or until the player can close the ad. Also makes the close button visible when it can be used.</summary>
    private void UpdateCountdown()
    {
        var secondsLeft = (isRewarded ? SecondsUntilReward : MinSeconds) - _elapsedTime;
        var textKey = isRewarded ? "ad_card_reward" : "ad_card_closes";
        _countdown.Text = secondsLeft > 0 ? Text(textKey, ("num", $"{MathF.Ceiling(secondsLeft):0}")) : "";
        // Rewarded ads have the button from the start, but the player has to confirm that they want to lose the reward.
        var canClose = isRewarded || secondsLeft <= 0;
        if (canClose && _isShowing)
            _closeButton.Object.Active = true;
    }

    private void HandleCloseRequest()
    {
        if (_closeConfirmation.Active)
            _closeConfirmation.Active = false;
        else if (isRewarded)
            _closeConfirmation.Active = true;
        else if (_elapsedTime >= MinSeconds)
            FinishAd(hasEarnedReward: false);
    }

    private void FinishAd(bool hasEarnedReward)
    {
        if (!_isShowing)
            return;
        ResumeGame();
        Closed?.Invoke(hasEarnedReward);
    }
}
