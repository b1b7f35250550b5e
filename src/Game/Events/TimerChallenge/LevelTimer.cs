using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Displays the remaining time above the board, in a level with a time limit. The time stops while the player can't play. When the time is up, the
/// level continues, but the player can't win the extra reward any more.
/// </summary>
public sealed class LevelTimer : Behaviour, IUpdate
{
    public const float Width = 560, Height = 46;

    private const float ClockSize = 80, ClockFlightDuration = 1, HurryThresholdSeconds = 9.5f;
    private const int ClockSortingOrder = 500;

    /// <summary>Shows and hides the bar.</summary>
    private UIElementAnimation _barAnimation = null!;
    private ProgressBar _progressBar = null!;
    private Label _label = null!;
    private Image _glow = null!;

    /// <summary>Clock at the left end of the bar.</summary>
    private UIRect _clock = null!;

    /// <summary>Draws the clock above all screens. Null unless the clock still has to fly, or is flying, from the screen with the offer to the bar.</summary>
    private SortingGroup? _clockSortingGroup;

    /// <summary>Exact remaining time. The level only stores whole seconds.</summary>
    private float _remainingSeconds;

    private static LevelStructure Level => Gameplay.currentLevel;

    /// <summary>
    /// Whether the time is running. Also checks that the level isn't over: after a win, <c>Progress</c> refers to the next level, which may have a
    /// time limit, too.
    /// </summary>
    private bool IsCountingDown
    {
        get
        {
            var isPlaying = Gameplay is { Status: E_GameplayStatus.gameplay, Paused: false };
            if (!isPlaying || !Progress.IsCurrentLevelTimerChallenge)
                return false;
            var isScreenOpen = ScreensManager.Instance is { AreAllScreensClosed: false };
            return !isScreenOpen && !AdsMediatorManager.Instance.IsAdBeingShown && !App.IsUnattended;
        }
    }

    /// <summary>Formats a time as minutes and seconds.</summary>
    public static string FormatTime(int seconds) => $"{seconds / 60:00}:{seconds % 60:00}";

    protected override void OnCreated()
    {
        var bar = Rect.AddRect("Bar").Fill();
        _glow = bar.AddBox(Theme.Coral.MainColor.WithAlpha(0), Height).Fill(new Edges(-14));
        _progressBar = bar.AddProgressBar(Picture.filling_coral, 1).Fill();
        _label = bar.AddLabel("", Theme.StyleText).Centred();
        _label.FontSize = 44;
        _label.Weight = FontWeight.Black;
        _label.Color = Color.White;
        _label.Shadow = new Shadow(Theme.Coral.EdgeColor, new(0, -3));
        _barAnimation = bar.AddAnimation(E_ElementAppearAnimationType.popUp);

        // The clock's own position is relative to this container, so it is 0 when the clock has arrived.
        var clockContainer = Rect.AddRect("Clock").Centred(0, Height / 2 - 4, ClockSize, ClockSize);
        _clock = clockContainer.AddPicture(Picture.timer_clock).Sized(ClockSize, ClockSize).Centred().Rect;
        _clock.Active = false;
    }

    /// <summary>
    /// Places the clock exactly over the one on the screen that offers the time limit, so that the clock seems to stay when that screen closes.
    /// </summary>
    public void SetClock(UIRect source)
    {
        _clock.Active = true;
        _clock.LocalScale = new Vector2(source.Width / ClockSize);
        _clock.Position = source.WorldBounds.Centre;
        _clockSortingGroup ??= _clock.Add(new SortingGroup { SortingLayer = "UI", SortingOrder = ClockSortingOrder });
    }

    /// <summary>
    /// Shows or hides the bar with the time. If the player has just accepted the time limit, the clock flies to the bar in a curve.
    /// </summary>
    public void Show(bool show)
    {
        _barAnimation.Show(show);
        _clock.Active = show;
        if (!show)
            return;
        _remainingSeconds = Level.remainingSeconds;
        UpdateTime();
        if (_clockSortingGroup is not null)
            StartClockFlight();
    }

    private void StartClockFlight()
    {
        // Together, the different curves for x and y make the clock fly in an arc.
        _clock.MoveXTo(0, ClockFlightDuration).SetEase(Ease.InCubic).SetTarget(this);
        _clock.MoveYTo(0, ClockFlightDuration).SetEase(Ease.InOutSine).SetTarget(this);
        _clock.ScaleTo(1, ClockFlightDuration).SetEase(Ease.InCubic).SetTarget(this);
        App.Tweens.CreateSequence().SetTarget(this)
            .Append(_clock.RotateTo(30, ClockFlightDuration / 3))
            .Append(_clock.RotateTo(0, ClockFlightDuration * 2 / 3))
            .Append(_clock.PunchRotation(20, 0.5f))
            .OnComplete(EndClockFlight);
    }

    private void EndClockFlight()
    {
        _clockSortingGroup?.Destroy();
        _clockSortingGroup = null;
    }

    public void Update(float seconds)
    {
        if (!IsCountingDown)
            return;
        var previousWholeSeconds = Level.remainingSeconds;
        _remainingSeconds -= seconds;
        Level.remainingSeconds = Math.Max(0, (int)MathF.Ceiling(_remainingSeconds));
        UpdateTime();
        var hasSecondPassed = Level.remainingSeconds != previousWholeSeconds;
        if (_remainingSeconds <= 0)
            EndTimeLimit();
        else if (hasSecondPassed && _remainingSeconds < HurryThresholdSeconds)
            PlayHurryAnimation();
    }

    private void EndTimeLimit()
    {
        Progress.RemoveTimerChallengeFromLevel();
        Level.totalSeconds = 0;
        Show(false);
        // Save that the time is up, otherwise players could win back the lost time by killing the game.
        MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
    }

    private void UpdateTime()
    {
        _progressBar.Progress = Level.totalSeconds == 0 ? 0 : _remainingSeconds / Level.totalSeconds;
        var text = FormatTime(Level.remainingSeconds);
        if (_label.Text != text)
            _label.Text = text;
    }

    private void PlayHurryAnimation()
    {
        const float BeatDuration = 0.375f;
        _label.Object.PunchScale(0.2f, 2 * BeatDuration, vibrato: 1);
        _clock.PunchRotation(10, 2 * BeatDuration);
        App.Tweens.CreateSequence().SetTarget(_glow).Append(_glow.FadeTo(0.7f, BeatDuration)).Append(_glow.FadeTo(0, BeatDuration));
    }
}
