namespace Morvane.Game;

/// <summary>Result of a daily challenge. Shows the medal that the player has won, and a button that returns to the calendar.</summary>
public sealed class DailyChallengeResult : ResultScreen
{
    private const string EarnedMedalRotation = "EarnedMedalRotation";

    /// <summary>Maximum angle of the swinging medal to either side, in degrees.</summary>
    private const float MaxSwingAngle = 8;

    /// <summary>The medal drops by <see cref="DropHeight"/> to its final position at <see cref="MedalY"/>, just below the top bar.</summary>
    private const float MedalWidth = 620, MedalY = 212, DropHeight = 1100;

    private UIRect _medal = null!, _dateRect = null!, _proceedButton = null!;
    private Label _dailyChallengeDateLabel = null!;
    private Particles _sparks = null!, _attractor = null!, _sparksExplosion = null!, _starsExplosion = null!;
    private float _medalRestY;

    protected override bool DidReplayLevel => DailyChallenges.DidReplayLevel;

    protected override void OnCreated()
    {
        BuildBackground(raysY: 600, paperY: 1250, paperHeight: 700);
        var medal = ContentRect.AddPicture(Picture.daily_medal);
        medal.Rect.Pivot = new(0.5f, 1);
        _medal = medal.At(621 - MedalWidth / 2, MedalY, MedalWidth, 1.25f * MedalWidth).Rect;
        _medalRestY = _medal.AnchoredPosition.Y;
        _sparks = _medal.AddEffect(Emissions.Twinkle);
        BuildTitle(1100, 1000, 220);
        _dailyChallengeDateLabel = ContentRect.AddLabel("", Theme.StyleHeading).With(label => label.Color = Color.FromHex("#6B4E92"))
            .AutoFit(40, 64).At(186, 1390, 870, 90);
        _dateRect = _dailyChallengeDateLabel.Rect;
        _dateRect.AddBox(Color.FromHex("#EBD6B4"), 2).At(0, 122, 870, 4);
        BuildWisdom(1548, size: 0.86f);
        var proceed = ContentRect.AddButton(Theme.Jade, Text("continue_upper"), ProceedOnDailyChallengeResultButton, fontSize: 100)
            .At(221, 2130, 800, 218).Named("ProceedButton");
        _proceedButton = proceed.Rect;
        _attractor = _proceedButton.AddEffect(Emissions.Attractor);
        _sparksExplosion = _proceedButton.AddEffect(Emissions.SparksExplosion);
        _starsExplosion = _proceedButton.AddEffect(Emissions.Explosion);
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InitResultScreenElements();
        yield return Wait.NextFrame;
        PlayMusic();
        ShowHeader(delay: 0.4f);
        _medal.MoveAnchoredYTo(_medalRestY, 0.8f).SetEase(Ease.OutBounce).SetTarget(this);
        StartSwinging();
        yield return Wait.Seconds(0.9f);
        _dateRect.ScaleTo(1, 0.5f).SetEase(animationCurve).SetTarget(this);
        yield return Wait.Seconds(0.5f);
        _medal.ScaleTo(1.12f, 0.3f).SetTarget(this);
        _medal.ScaleTo(1, 0.3f).SetDelay(0.3f).SetEase(Ease.OutCirc).SetTarget(this);
        yield return Wait.Seconds(0.5f);
        Wisdom.AnimateIn(animationCurve);
        yield return Wait.Seconds(1);
        Wisdom.AnimateGain(animationCurve);
        yield return Wait.For(GoldenTilesAnimation.C_TriggerGoldenTilesAnimation());
        yield return Wait.Seconds(0.4f);
        if (FillPiggyBank())
            yield return Wait.Seconds(0.4f);
        _attractor.Play();
        yield return Wait.Seconds(0.5f);
        ShowProceedButton();
        UnlockButtons();
        yield return Wait.Seconds(0.4f);
        EnterFinalState();
    }

    protected override void InitResultScreenElements()
    {
        App.Tweens.Kill(EarnedMedalRotation);
        InitHeader(showsWisdomIcon: true);
        Title.Text = Text("challenge_completed_upper");
        _dailyChallengeDateLabel.Text = DailyChallenges.CurrentDateLocalized;
        _medal.AnchoredPosition = _medal.AnchoredPosition with { Y = _medalRestY + DropHeight };
        (_medal.LocalRotation, _medal.LocalScale) = (-MaxSwingAngle, new(1));
        _dateRect.LocalScale = _proceedButton.LocalScale = default;
    }

    private void StartSwinging()
    {
        _medal.RotateTo(MaxSwingAngle, 2).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetId(EarnedMedalRotation);
        _sparks.Play();
    }

    private void ShowProceedButton()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_up_on_button);
        _proceedButton.ScaleTo(1, 0.25f).SetEase(Ease.OutBack).SetTarget(this);
        _sparksExplosion.Play();
        _starsExplosion.Play();
    }

    public override void InstantShowResultScreen()
    {
        ShowProceedButton();
        _dateRect.LocalScale = new(1);
        ShowHeaderImmediately();
        (_medal.AnchoredPosition, _medal.LocalScale) = (_medal.AnchoredPosition with { Y = _medalRestY }, new(1));
        App.Tweens.Kill(EarnedMedalRotation);
        StartSwinging();
        GoldenTilesAnimation.InstantTriggerGoldenTiles();
        EnterFinalState();
    }

    public void ProceedOnDailyChallengeResultButton()
    {
        App.Tweens.Kill(EarnedMedalRotation);
        Places.Enter(E_CurrentGameState.daily_challenge_calendar);
    }
}
