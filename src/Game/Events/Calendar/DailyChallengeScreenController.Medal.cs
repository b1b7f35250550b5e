using System.Numerics;

namespace Morvane.Game;

// Animation after a won challenge: its medal, a star, flies to the day in the calendar. If this completes the month, the player wins a trophy.
public sealed partial class DailyChallengeScreenController
{
    private static readonly Vector2 InitialMedalSize = new(217, 229), FinalMedalSize = new(138, 146);

    private UIRect _medal = null!, _dayGlow = null!;
    private Image _medalImage = null!;
    private UIRect? _newlyWonDayCell;
    private TaskSlot _medalTask = null!;

    private void AddMedal(UIRect page)
    {
        _dayGlow = page.AddPicture(Picture.medal_glow).Sized(150, 150).Rect;
        _medal = page.AddRect("Medal").Sized(InitialMedalSize.X, InitialMedalSize.Y);
        _medalImage = _medal.AddPicture(Picture.day_star).Fill().With(star => star.KeepsAspectRatio = true);
        _medal.Active = _dayGlow.Active = false;
    }

    private void ShowMedal()
    {
        _medal.Active = DailyChallenges.justEarnedMedal;
        if (!_medal.Active)
            return;
        // Place the medal above the play button, which is also pinned to the bottom.
        _medal.Sized(InitialMedalSize.X, InitialMedalSize.Y).Centred(621, 2062).Pin(Side.Bottom);
        _medalImage.FadeTo(1, 0.5f).From(0);
    }

    private IEnumerator<Wait> C_ShowMedalEarnedAnimation(bool triggerTrophyPopup)
    {
        var audio = AudioManager.Instance;
        var target = _newlyWonDayCell!;
        audio?.PlaySound(E_AudioClipType.sfx_daily_challenge_medal_won);
        _dayGlow.LocalScale = default;
        _dayGlow.LocalRotation = 0;
        _dayGlow.Active = true;
        yield return Wait.Seconds(0.4f);
        _medal.MoveAnchoredYTo(15, 0.4f).SetRelative().SetEase(Ease.OutBack).SetId("EarnedMedalAnimation");
        yield return Wait.Seconds(0.4f);
        // Don't read the day's position earlier: it changes while the screen is still growing.
        _dayGlow.Position = target.Position;
        yield return Wait.For(App.Tweens.CreateSequence().SetId("EarnedMedalAnimation")
            .Insert(0, _medal.MoveTo(target.Position, 0.7f).SetEase(Ease.InOutCubic))
            .Insert(0, _medal.SizeTo(FinalMedalSize, 0.4f))
            .InsertCallback(0.7f, () => audio?.PlaySound(E_AudioClipType.sfx_medal_won_twinkle))
            .Insert(0.6f, _dayGlow.ScaleTo(2.5f, 0.25f).SetLoops(2, LoopMode.YoYo))
            .Insert(0.6f, _dayGlow.RotateTo(90, 0.5f).SetRelative()));
        _dayGlow.Active = false;
        SelectMonth(DailyChallenges.medalEarnedDate);
        DailyChallenges.justEarnedMedal = false;
        // Draw the month while the flag below is still set. This keeps the new trophy grey until its own animation.
        InitScreen();
        DailyChallenges.shouldTriggerMonthTrophyAwardPopup = false;
        if (triggerTrophyPopup)
        {
            yield return Wait.Seconds(0.3f);
            TriggerCompletedMonTrophy();
        }
        UnlockButtons();
    }

    public void TriggerCompletedMonTrophy()
    {
        DailyChallenges.CompletedMonth = _currentDisplayingMonth;
        Listen(DailyChallengeTrophyWonScreen.OnTrophyAnimationEarned, CurrentMonthTrophyEarnedAnimation);
        ScreensManager.Instance?.ShowScreen(E_ScreenName.DailyChallengeTrophyWon);
    }

    /// <summary>Replaces the month's grey trophy with the coloured one, behind the window that presents the won trophy.</summary>
    public void CurrentMonthTrophyEarnedAnimation()
    {
        DailyChallengeTrophyWonScreen.OnTrophyAnimationEarned.Remove(CurrentMonthTrophyEarnedAnimation);
        App.Tweens.CreateSequence().SetId("CurrentMonthTrophyEarnedAnimation")
            .Insert(0.3f, _monthTrophy.Object.ScaleTo(0, 0.3f))
            .InsertCallback(0.6f, () => SetTrophyWon(true))
            .Insert(0.6f, _monthTrophy.Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBack));
    }
}
