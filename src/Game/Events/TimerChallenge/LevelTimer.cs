using System.Numerics;
using Morvane.Rules;

namespace Morvane.Game;

/// <summary>
/// Displays the remaining time above the board, in a level with a time limit. The time stops while the player
/// can't play. When it is up, the level continues, but the player can't win the extra reward any more.
/// </summary>
public sealed class LevelTimer : Behaviour, IUpdate
{
    public const float Width = 560, Height = 46;

    private const float ClockSize = 80, FlightTime = 1, LastSeconds = 9.5f;
    private const int InFrontOfAll = 500;

    private Gauge _fill = null!;
    private Label _label = null!;
    private Image _glow = null!;
    private UIRect _clockPlace = null!, _clock = null!;
    private UIElementAnimation _barContainer = null!;
    private SortingGroup? _flight;
    private float _left;

    private static LevelStructure Level => Gameplay.currentLevel;

    /// <summary>
    /// True while the time runs. The status is checked because <c>Progress</c> refers
    /// to the next level after a win, and that level may have a time limit, too.
    /// </summary>
    private bool Runs => Gameplay is { Status: E_GameplayStatus.gameplay, Paused: false } && Progress.IsCurrentLevelTimerChallenge
        && !App.Unattended && !AdsMediatorManager.Instance.IsAdBeingShown && ScreensManager.Instance is not { AreAllScreensClosed: false };

    /// <summary>Formats a time as minutes and seconds.</summary>
    public static string Write(int seconds) => $"{seconds / 60:00}:{seconds % 60:00}";

    protected override void OnCreated()
    {
        var bar = Rect.AddRect("Bar").Fill();
        _glow = bar.AddBox(Look.Coral.Face.WithAlpha(0), Height).Fill(new Edges(-14));
        _fill = bar.AddGauge(Picture.filling_coral, 1).Fill();
        _label = bar.AddLabel("", Look.Text).With(label => (label.Size, label.Weight, label.Color) = (44, Weight.Black, Color.White)).Centred();
        _label.Shadow = new Shadow(Look.Coral.Edge, new(0, -3));
        _barContainer = bar.AddAnimation(E_ElementAppearAnimationType.popUp);
        _clockPlace = Rect.AddRect("Clock").Centred(0, Height / 2 - 4, ClockSize, ClockSize);
        _clock = _clockPlace.AddPicture(Picture.timer_clock).Sized(ClockSize, ClockSize).Centred().Rect;
        _clock.Active = false;
    }

    /// <summary>
    /// Places the clock exactly over the one on the screen that offers the time limit, so that the clock seems to stay when that screen closes.
    /// </summary>
    public void SetClock(UIRect offered)
    {
        _clock.Active = true;
        _clock.LocalScale = new Vector2(offered.Width / ClockSize);
        _clock.Position = offered.WorldBounds.Centre;
        _flight ??= _clock.Add(new SortingGroup { Layer = "UI", Order = InFrontOfAll });
    }

    /// <summary>
    /// Shows or hides the bar with the time. If the player has just accepted the time limit, the clock flies to the bar in a curve.
    /// </summary>
    public void Show(bool show)
    {
        _barContainer.Show(show);
        if (!show)
        {
            _clock.Active = false;
            return;
        }
        _left = Level.remainingSeconds;
        ShowTime();
        _clock.Active = true;
        if (_flight is null)
            return;
        _clock.MoveXTo(0, FlightTime).Ease(Ease.InCubic).On(this);
        _clock.MoveYTo(0, FlightTime).Ease(Ease.InOutSine).On(this);
        _clock.ScaleTo(1, FlightTime).Ease(Ease.InCubic).On(this);
        App.Tweens.Sequence().On(this).Append(_clock.RotateTo(30, FlightTime / 3)).Append(_clock.RotateTo(0, FlightTime * 2 / 3))
            .Append(_clock.PunchRotation(20, 0.5f)).OnComplete(() =>
            {
                _flight?.Destroy();
                _flight = null;
            });
    }

    public void Update(float seconds)
    {
        if (!Runs)
            return;
        var before = Level.remainingSeconds;
        _left -= seconds;
        Level.remainingSeconds = Math.Max(0, (int)MathF.Ceiling(_left));
        ShowTime();
        if (_left <= 0)
        {
            Progress.RemoveTimerChallengeFromLevel();
            Level.totalSeconds = 0;
            Show(false);
            // Save that the time is up, otherwise players could get it back by killing the game.
            MorvaneBoardManager.Instance?.SaveCurrentGameStatus();
        }
        else if (_left < LastSeconds && Level.remainingSeconds != before)
            Hurry();
    }

    private void ShowTime()
    {
        _fill.Part = Level.totalSeconds == 0 ? 0 : _left / Level.totalSeconds;
        var text = Write(Level.remainingSeconds);
        if (_label.Text != text)
            _label.Text = text;
    }

    private void Hurry()
    {
        const float Beat = 0.375f;
        _label.Object.PunchScale(0.2f, 2 * Beat);
        _clock.PunchRotation(10, 2 * Beat);
        App.Tweens.Sequence().On(_glow).Append(_glow.FadeTo(0.7f, Beat)).Append(_glow.FadeTo(0, Beat));
    }
}
