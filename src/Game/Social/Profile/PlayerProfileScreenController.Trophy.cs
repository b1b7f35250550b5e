namespace Morvane.Game;

// Animation of a newly won trophy, which flies to its place on the shelf.
public sealed partial class PlayerProfileScreenController
{
    private TaskSlot _trophyWonAnimation = null!;
    private Image _flyingTrophy = null!;
    private Veil _dark = null!;

    private void BuildTrophy(UIRect page)
    {
        _trophyWonAnimation = new TaskSlot(App);
        var dark = page.AddRect("Dark").Fill(new Edges(-2000, -200));
        _dark = dark.Add(new Veil());
        _flyingTrophy = page.AddPicture(Picture.trophy_1).Sized(430, 538).Named("FlyingTrophy");
        _dark.Object.Active = _flyingTrophy.Object.Active = false;
    }

    private void ShowTrophy()
    {
        SelectTab(E_PlayerProfileTab.Awards);
        _trophyWonAnimation.Run(C_DailyChallengeTrophyWonAnimation, Busy.Drop, Object);
    }

    private void StopTrophy()
    {
        _dark.Object.Active = _flyingTrophy.Object.Active = false;
        if (!_trophyWonAnimation.Running)
            return;
        // The player has left during the animation. Don't repeat it next time, when the trophy is already on its shelf.
        _trophyWonAnimation.Kill();
        App.Tweens.Kill("TrophyAnimation");
        Profile.showTrophyearnedOnPlayerProfileScreen = false;
    }

    private IEnumerator<Wait> C_DailyChallengeTrophyWonAnimation()
    {
        var month = DailyChallenges.CompletedMonth;
        _trophies.DisplayYear(month.Year);
        _flyingTrophy.Centred().Sized(430, 538).Show(DailyChallengeScreenController.TrophyOf(month.Month));
        _dark.Object.Active = _flyingTrophy.Object.Active = true;
        _dark.Color = _dark.Color.WithAlpha(0.7f);
        yield return Wait.Frame;
        if (_trophies.FindTrophy(month) is { } target)
        {
            target.Grey = true;
            yield return Wait.Seconds(0.3f);
            VfxGeneralPruposeController.Instance?.TriggerAttractorParticles(target.Rect);
            yield return Wait.Seconds(0.3f);
            var size = target.Rect.Size * target.Object.Scale / _flyingTrophy.Object.Scale;
            _dark.FadeTo(0, 0.8f).Id("TrophyAnimation");
            _flyingTrophy.Object.MoveTo(target.Rect.WorldBounds.Centre, 0.6f).Ease(Ease.InBack).Id("TrophyAnimation");
            yield return Wait.For(_flyingTrophy.Rect.SizeTo(size, 0.6f).Ease(Ease.InBack).Id("TrophyAnimation"));
            VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(target.Rect);
            yield return Wait.For(_flyingTrophy.Object.ScaleTo(1.2f, 0.15f).Loops(2, Loop.YoYo).Id("TrophyAnimation"));
            target.Grey = false;
        }
        _dark.Object.Active = _flyingTrophy.Object.Active = false;
        Profile.showTrophyearnedOnPlayerProfileScreen = false;
        GiveButtonsBack();
    }
}
