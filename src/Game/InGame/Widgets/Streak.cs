using System.Globalization;

namespace Morvane.Game;

/// <summary>Shows the player's current streak, which ends when a level is lost.</summary>
public sealed class Streak : Behaviour
{
    private const string StreakAnim = "StreakAnim";

    private Label _streakNumber = null!;

    protected override void OnCreated()
    {
        Rect.AddLabel(Text("streak_upper"), Look.Note).Centred(100, 104);
        _streakNumber = Rect.AddLabel("").With(label => (label.Size, label.Weight, label.Color) = (84, Weight.Black, Color.White)).Centred(100, 40);
        _streakNumber.Outline = new Outline(Look.Ink, 6);
    }

    protected override void OnEnabled()
    {
        Hear(PlayerProgressSO.StreakChanged, UpdateStreakText);
        Write(Progress.GetStreak());
    }

    private void UpdateStreakText(int streak)
    {
        App.Tweens.Kill(StreakAnim, complete: true);
        _streakNumber.Object.PunchScale(0.2f, 0.5f, vibrato: 1, elasticity: 0.5f).Id(StreakAnim);
        App.Tasks.Call(0.1f, () => Write(streak), Object);
    }

    private void Write(int streak) => _streakNumber.Text = streak.ToString(CultureInfo.InvariantCulture);
}
