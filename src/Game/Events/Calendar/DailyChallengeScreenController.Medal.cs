using System.Numerics;

namespace Morvane.Game;

// Animation after a won challenge: its medal, a star, flies to the day in the calendar. If this completes the month, the player wins a trophy.
public sealed partial class DailyChallengeScreenController
{
    private const string MedalAnimationId = "EarnedMedalAnimation", TrophyAnimationId = "CurrentMonthTrophyEarnedAnimation";

    private static readonly Vector2 InitialMedalSize = new(217, 229), FinalMedalSize = new(138, 146);

    private UIRect _medal = null!;
    private Image _medalImage = null!;
    private TaskSlot _medalTask = null!;

    /// <summary>Glow behind the medal when it arrives at its day.</summary>
    private UIRect _dayGlow = null!;

    /// <summary>Day to which the medal flies.</summary>
    private UIRect? _newlyWonDayCell;

    private void AddMedal(UIRect page)
    {
        _dayGlow = page.AddPicture(Picture.medal_glow).Sized(150, 150).Rect;
        _medal = page.AddRect("Medal").Sized(InitialMedalSize.X, InitialMedalSize.Y);
        _medalImage = _medal.AddPicture(Picture.day_star).Fill();
        _medalImage.KeepsAspectRatio = true;
        _medal.Active = false;
        _dayGlow.Active = false;
    }

    /// <summary>Shows the medal above the play button, if the player has just won it.</summary>
    private void ShowMedal()
    {
        _medal.Active = DailyChallenges.justEarnedMedal;
        if (!_medal.Active)
            return;
        // Pin the medal to the bottom, like the play button.
        _medal.Sized(InitialMedalSize.X, InitialMedalSize.Y).Centred(621, 2062).Pin(Side.Bottom);
        _medalImage.FadeTo(1, 0.5f).From(0);
    }

    private IEnumerator<Wait> C_ShowMedalEarnedAnimation(bool triggerTrophyPopup)
    {
        // The glow is still visible if the player left while it was shining.
        _dayGlow.Active = false;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_daily_challenge_medal_won);
        yield return Wait.Seconds(0.4f);
        _medal.MoveAnchoredYTo(15, 0.4f).SetRelative().SetEase(Ease.OutBack).SetId(MedalAnimationId);
        yield return Wait.Seconds(0.4f);
        yield return Wait.For(MoveMedalToDay());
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

    private Tween MoveMedalToDay()
    {
        // Don't read the day's position earlier: it changes while the screen is still growing.
        var target = _newlyWonDayCell!.Position;
        _dayGlow.Position = target;
        _dayGlow.LocalScale = default;
        _dayGlow.LocalRotation = 0;
        _dayGlow.Active = true;
        return App.Tweens.CreateSequence().SetId(MedalAnimationId)
            .Insert(0, _medal.MoveTo(target, 0.7f).SetEase(Ease.InOutCubic))
            .Insert(0, _medal.SizeTo(FinalMedalSize, 0.4f))
            .Insert(0.6f, _dayGlow.ScaleTo(2.5f, 0.25f).SetLoops(2, LoopMode.YoYo))
            .Insert(0.6f, _dayGlow.RotateTo(90, 0.5f).SetRelative())
            .InsertCallback(0.7f, static () => AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_medal_won_twinkle));
    }

    /// <summary>Opens the window that presents the trophy of the displayed month.</summary>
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
        App.Tweens.CreateSequence().SetId(TrophyAnimationId)
            .Insert(0.3f, _monthTrophy.Object.ScaleTo(0, 0.3f))
            .InsertCallback(0.6f, () => SetTrophyWon(true))
            .Insert(0.6f, _monthTrophy.Object.ScaleTo(1, 0.5f).SetEase(Ease.OutBack));
    }
}
