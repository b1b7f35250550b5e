using System.Globalization;

namespace Morvane.Game;

/// <summary>Shows how many levels the player has won in a row. So far, only <see cref="DevTools.EffectsDemo"/> uses it.</summary>
public sealed class Streak : Behaviour
{
    private Label _streakNumber = null!;

    protected override void OnCreated()
    {
        Rect.AddLabel(Text("streak_upper"), Theme.StyleFootnote).Centred(100, 104);
        _streakNumber = Rect.AddLabel("").Centred(100, 40);
        _streakNumber.FontSize = 84;
        _streakNumber.Weight = FontWeight.Black;
        _streakNumber.Color = Color.White;
        _streakNumber.Outline = new Outline(Theme.Ink, 6);
    }

    protected override void OnEnabled()
    {
        Listen(PlayerProgressSO.StreakChanged, UpdateStreakText);
        ShowStreak(Progress.GetStreak());
    }

    private void UpdateStreakText(int streak)
    {
        _streakNumber.Object.PunchScale(0.2f, 0.5f, vibrato: 1, elasticity: 0.5f);
        App.Tasks.RunDelayed(0.1f, () => ShowStreak(streak), Object);
    }

    private void ShowStreak(int streak) => _streakNumber.Text = streak.ToString(CultureInfo.InvariantCulture);
}
