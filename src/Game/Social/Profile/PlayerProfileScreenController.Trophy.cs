/*
 * Flies a large picture of the won trophy from the centre of a dimmed page to its place among the
 * awards. BuildTrophyAnimation has to run first, as it creates the task, the overlay and the
 * picture that the other methods use. PlayTrophyAnimation opens the awards and starts the
 * coroutine, which clears the profile's flag and unlocks the buttons at its end.
 * StopTrophyAnimation cuts it short.
 */
namespace Morvane.Game;

// Animation of a newly won trophy, which flies to its place on the shelf.
public sealed partial class PlayerProfileScreenController
{
    private const string TrophyAnimationId = "TrophyAnimation";

    private TaskSlot _trophyAnimationTask = null!;
    private Image _flyingTrophy = null!;
    private DimmingOverlay _dimmingOverlay = null!;

    private void BuildTrophyAnimation(UIRect page)
    {
        _trophyAnimationTask = new TaskSlot(App);
        // Cover the whole window, even if it is wider than the page.
        _dimmingOverlay = page.AddRect("Dark").Fill(new Edges(-2000, -200)).Add(new DimmingOverlay());
        _flyingTrophy = page.AddPicture(Picture.trophy_1).Sized(430, 538).Named("FlyingTrophy");
        SetTrophyAnimationVisible(false);
    }

    private void SetTrophyAnimationVisible(bool isVisible)
    {
        _dimmingOverlay.Object.Active = isVisible;
        _flyingTrophy.Object.Active = isVisible;
    }

    private void PlayTrophyAnimation()
    {
        SelectTab(E_PlayerProfileTab.Awards);
        _trophyAnimationTask.Run(C_DailyChallengeTrophyWonAnimation, OverlapMode.Drop, Object);
    }

    private void StopTrophyAnimation()
    {
        // The flag below is only cleared if the animation was running. If the player leaves before
        // it has started, the flag stays set and the trophy can still be presented later.
        SetTrophyAnimationVisible(false);
        if (!_trophyAnimationTask.IsRunning)
            return;
        // The player has left the screen during the animation. Don't play it again on the next visit.
        _trophyAnimationTask.Kill();
        // The tweens are separate from the coroutine, so killing the task isn't enough. Their
        // common id stops them together.
        App.Tweens.Kill(TrophyAnimationId);
        Profile.showTrophyearnedOnPlayerProfileScreen = false;
    }

    private IEnumerator<Wait> C_DailyChallengeTrophyWonAnimation()
    {
        var month = DailyChallenges.CompletedMonth;
        _awardsController.DisplayYear(month.Year);
        // Restores the position and size that an earlier flight has changed.
        _flyingTrophy.Centred().Sized(430, 538).Show(DailyChallengeScreenController.GetTrophyPicture(month.Month));
        SetTrophyAnimationVisible(true);
        _dimmingOverlay.Color = _dimmingOverlay.Color.WithAlpha(0.7f);
        yield return Wait.NextFrame;
        var target = _awardsController.ScrollToTrophy(month);
        if (target is not null)
        {
            target.IsGrey = true;
            yield return Wait.Seconds(0.3f);
            VfxGeneralPruposeController.Instance?.TriggerAttractorParticles(target.Rect);
            yield return Wait.Seconds(0.3f);
            // Converts the target's scaled size to the flying picture's own scale. A target 200
            // wide at scale 1.5 gives 300 if the picture has scale 1.
            var size = target.Rect.Size * target.Object.Scale / _flyingTrophy.Object.Scale;
            _dimmingOverlay.FadeTo(0, 0.8f).SetId(TrophyAnimationId);
            _flyingTrophy.Object.MoveTo(target.Rect.WorldBounds.Centre, 0.6f).SetEase(Ease.InBack).SetId(TrophyAnimationId);
            // The move takes the same 0.6 s, so one wait covers both. The overlay's 0.8 s fade
            // ends during the 0.3 s pulse that follows.
            yield return Wait.For(_flyingTrophy.Rect.SizeTo(size, 0.6f).SetEase(Ease.InBack).SetId(TrophyAnimationId));
            VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(target.Rect);
            yield return Wait.For(_flyingTrophy.Object.ScaleTo(1.2f, 0.15f).SetLoops(2, LoopMode.YoYo).SetId(TrophyAnimationId));
            target.IsGrey = false;
        }
        SetTrophyAnimationVisible(false);
        // Also reached when no target was found, so that the buttons don't stay locked.
        Profile.showTrophyearnedOnPlayerProfileScreen = false;
        UnlockButtons();
    }
}
