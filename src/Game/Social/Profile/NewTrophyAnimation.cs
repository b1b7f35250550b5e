namespace Morvane.Game;

/// <summary>Presents a newly won daily challenge trophy in front of the page, and lets it fly to its place on the shelf.</summary>
internal sealed class NewTrophyAnimation
{
    private const string TweenId = "TrophyAnimation";
    private const float TrophyWidth = 430, TrophyHeight = 538;

    private readonly App _app;
    private readonly PlayerProfileAwardsController _shelves;
    private readonly DimmingOverlay _dimmingOverlay;
    private readonly Image _flyingTrophy;

    public NewTrophyAnimation(UIRect page, PlayerProfileAwardsController shelves)
    {
        _app = page.App;
        _shelves = shelves;
        // Cover the whole window, even if it is wider than the page.
        _dimmingOverlay = page.AddRect("Dark").Fill(new Edges(-2000, -200)).Add(new DimmingOverlay());
        _flyingTrophy = page.AddPicture(Picture.trophy_1).Sized(TrophyWidth, TrophyHeight).Named("FlyingTrophy");
        SetVisible(false);
    }

    private void SetVisible(bool isVisible)
    {
        _dimmingOverlay.Object.Active = isVisible;
        _flyingTrophy.Object.Active = isVisible;
    }

    /// <summary>Hides the trophy, also in the middle of the animation. The caller must stop <see cref="C_Play"/> itself.</summary>
    public void Hide()
    {
        SetVisible(false);
        _app.Tweens.Kill(TweenId);
    }

    /// <summary>Plays the animation. The shelves must be visible.</summary>
    /// <param name="month">Month of the trophy.</param>
    public IEnumerator<Wait> C_Play(DateTime month)
    {
        _shelves.DisplayYear(month.Year);
        _flyingTrophy.Centred().Sized(TrophyWidth, TrophyHeight).Show(DailyChallengeScreenController.GetTrophyPicture(month.Month));
        SetVisible(true);
        _dimmingOverlay.Color = _dimmingOverlay.Color.WithAlpha(0.7f);
        yield return Wait.NextFrame;
        if (_shelves.ScrollToTrophy(month) is { } target)
            yield return Wait.For(C_FlyTo(target));
        SetVisible(false);
    }

    /// <param name="target">The trophy on the shelf. It is grey until the flying trophy arrives.</param>
    private IEnumerator<Wait> C_FlyTo(Image target)
    {
        target.IsGrey = true;
        yield return Wait.Seconds(0.3f);
        VfxGeneralPruposeController.Instance?.TriggerAttractorParticles(target.Rect);
        yield return Wait.Seconds(0.3f);
        var size = target.Rect.Size * target.Object.Scale / _flyingTrophy.Object.Scale;
        _dimmingOverlay.FadeTo(0, 0.8f).SetId(TweenId);
        _flyingTrophy.Object.MoveTo(target.Rect.WorldBounds.Centre, 0.6f).SetEase(Ease.InBack).SetId(TweenId);
        yield return Wait.For(_flyingTrophy.Rect.SizeTo(size, 0.6f).SetEase(Ease.InBack).SetId(TweenId));
        VfxGeneralPruposeController.Instance?.TriggerExplosionParticles(target.Rect);
        yield return Wait.For(_flyingTrophy.Object.ScaleTo(1.2f, 0.15f).SetLoops(2, LoopMode.YoYo).SetId(TweenId));
        target.IsGrey = false;
    }
}
