namespace Morvane.Game;

/// <summary>Result of a daily challenge. Shows the medal that the player has won, and a button that returns to the calendar.</summary>
public sealed class DailyChallengeResult : ResultScreen
{
    private const string MedalSwingTweenId = "EarnedMedalRotation";

    /// <summary>Maximum angle of the swinging medal to either side, in degrees.</summary>
    private const float MaxSwingAngle = 8;

    /// <summary>The medal drops by <see cref="MedalDropHeight"/> to its final position at <see cref="MedalY"/>, just below the top bar.</summary>
    private const float MedalWidth = 620, MedalY = 212, MedalDropHeight = 1100;

    private UIRect _medal = null!;
    private Particles _medalSparkles = null!;
    private float _finalMedalY;

    private Label _dailyChallengeDateLabel = null!;

    /// <summary>The date, with a line below it.</summary>
    private UIRect _dateRect = null!;

    private UIRect _proceedButton = null!;
    private Particles _gatheringSparks = null!, _sparkExplosion = null!, _starExplosion = null!;

    protected override bool DidReplayLevel => DailyChallenges.DidReplayLevel;

    protected override void OnCreated()
    {
        BuildBackground(raysY: 600, paperY: 1250, paperHeight: 700);
        BuildMedal();
        BuildTitle(1100, 1000, 220);
        BuildDate();
        BuildWisdomCounter(1548, scale: 0.86f);
        BuildProceedButton();
    }

    private void BuildMedal()
    {
        _medal = ContentRect.AddPicture(Picture.daily_medal).Rect;
        _medal.Pivot = new(0.5f, 1);
        _medal.At(621 - MedalWidth / 2, MedalY, MedalWidth, 1.25f * MedalWidth);
        _finalMedalY = _medal.AnchoredPosition.Y;
        _medalSparkles = _medal.AddEffect(Emissions.Twinkle);
    }

    private void BuildDate()
    {
        _dailyChallengeDateLabel = ContentRect.AddLabel("", Theme.StyleHeading).AutoFit(40, 64).At(186, 1390, 870, 90);
        _dailyChallengeDateLabel.Color = Color.FromHex("#6B4E92");
        _dateRect = _dailyChallengeDateLabel.Rect;
        _dateRect.AddBox(Color.FromHex("#EBD6B4"), 2).At(0, 122, 870, 4);
    }

    private void BuildProceedButton()
    {
        // The effects aren't part of the button, because it is still invisibly small while the sparks gather.
        var container = ContentRect.AddRect("Proceed").At(221, 2130, 800, 218);
        _proceedButton = container.AddButton(Theme.Jade, Text("continue_upper"), ProceedOnDailyChallengeResultButton, fontSize: 100)
            .Fill().Named("ProceedButton").Rect;
        _gatheringSparks = container.AddEffect(Emissions.GatheringSparks);
        _sparkExplosion = container.AddEffect(Emissions.SparkExplosion);
        _starExplosion = container.AddEffect(Emissions.Explosion);
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InitResultScreenElements();
        yield return Wait.NextFrame;
        PlayMusic();
        ShowHeader(delay: 0.4f);
        _medal.MoveAnchoredYTo(_finalMedalY, 0.8f).SetEase(Ease.OutBounce).SetTarget(this);
        StartMedalSwing();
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
        if (TryShowPiggyBank())
            yield return Wait.Seconds(0.4f);
        _gatheringSparks.Play();
        yield return Wait.Seconds(0.5f);
        ShowProceedButton();
        UnlockButtons();
        yield return Wait.Seconds(0.4f);
        EnterFinalResultState();
    }

    protected override void InitResultScreenElements()
    {
        App.Tweens.Kill(MedalSwingTweenId);
        InitHeader(showsWisdomIcon: true);
        TitleLabel.Text = Text("challenge_completed_upper");
        _dailyChallengeDateLabel.Text = DailyChallenges.CurrentDateLocalized;
        _medal.AnchoredPosition = _medal.AnchoredPosition with { Y = _finalMedalY + MedalDropHeight };
        _medal.LocalRotation = -MaxSwingAngle;
        _medal.LocalScale = new(1);
        _dateRect.LocalScale = default;
        _proceedButton.LocalScale = default;
        IsButtonShown = false;
    }

    private void StartMedalSwing()
    {
        _medal.RotateTo(MaxSwingAngle, 2).SetEase(Ease.InOutSine).SetLoops(-1, LoopMode.YoYo).SetId(MedalSwingTweenId);
        _medalSparkles.Play();
    }

    private void ShowProceedButton()
    {
        IsButtonShown = true;
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_up_on_button);
        _proceedButton.ScaleTo(1, 0.25f).SetEase(Ease.OutBack).SetTarget(this);
        _sparkExplosion.Play();
        _starExplosion.Play();
    }

    public override void InstantShowResultScreen()
    {
        ShowProceedButton();
        _dateRect.LocalScale = new(1);
        ShowHeaderImmediately();
        _medal.AnchoredPosition = _medal.AnchoredPosition with { Y = _finalMedalY };
        _medal.LocalScale = new(1);
        App.Tweens.Kill(MedalSwingTweenId);
        StartMedalSwing();
        GoldenTilesAnimation.InstantTriggerGoldenTiles();
        EnterFinalResultState();
    }

    /// <summary>Returns to the calendar. Called by the button below the result, and by the back key.</summary>
    public void ProceedOnDailyChallengeResultButton()
    {
        App.Tweens.Kill(MedalSwingTweenId);
        Places.Enter(E_CurrentGameState.daily_challenge_calendar);
    }
}
