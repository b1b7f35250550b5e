namespace Morvane.Game;

/// <summary>Result of a daily challenge. Shows the medal, and then returns to the calendar.</summary>
public sealed class DailyChallengeResult : ResultScreen
{
    private const string EarnedMedalRotation = "EarnedMedalRotation";

    /// <summary>Maximum angle of the swinging medal to either side, in degrees.</summary>
    private const float Swing = 8;

    /// <summary>Width and position of the medal, which hangs below the buttons of the top bar, and height from which it drops there.</summary>
    private const float MedalWidth = 620, MedalY = 212, DropHeight = 1100;

    private UIRect _medal = null!, _date = null!, _proceed = null!;
    private Label _dailyChallengeDateLabel = null!;
    private Particles _sparks = null!, _attractor = null!, _sparksExplosion = null!, _starsExplosion = null!;
    private float _medalRest;

    protected override bool DidReplayLevel => DailyChallenges.DidReplayLevel;

    protected override void OnCreated()
    {
        BuildGround(sun: 600, paper: 1250, height: 700);
        var medal = Sheet.AddPicture(Picture.daily_medal);
        medal.Rect.Pivot = new(0.5f, 1);
        _medal = medal.At(621 - MedalWidth / 2, MedalY, MedalWidth, 1.25f * MedalWidth).Rect;
        _medalRest = _medal.AnchoredPosition.Y;
        _sparks = _medal.AddEffect(Emissions.Twinkle);
        BuildTitle(1100, 1000, 220);
        _dailyChallengeDateLabel = Sheet.AddLabel("", Look.Heading).With(label => label.Color = Color.Hex("#6B4E92")).AutoFit(40, 64).At(186, 1390, 870, 90);
        _date = _dailyChallengeDateLabel.Rect;
        _date.AddBox(Color.Hex("#EBD6B4"), 2).At(0, 122, 870, 4);
        BuildWisdom(1548, size: 0.86f);
        var proceed = Sheet.AddPebble(Look.Jade, Text("continue_upper"), ProceedOnDailyChallengeResultButton, size: 100)
            .At(221, 2130, 800, 218).Named("ProceedButton");
        _proceed = proceed.Rect;
        _attractor = _proceed.AddEffect(Emissions.Attractor);
        _sparksExplosion = _proceed.AddEffect(Emissions.SparksExplosion);
        _starsExplosion = _proceed.AddEffect(Emissions.Explosion);
    }

    public override IEnumerator<Wait> C_RunResultScreenAnimations()
    {
        InitResultScreenElements();
        yield return Wait.Frame;
        PlayMusic();
        ShowHead(delay: 0.4f);
        _medal.MoveAnchoredYTo(_medalRest, 0.8f).Ease(Ease.OutBounce).On(this);
        StartSwinging();
        yield return Wait.Seconds(0.9f);
        _date.ScaleTo(1, 0.5f).Ease(animationCurve).On(this);
        yield return Wait.Seconds(0.5f);
        _medal.ScaleTo(1.12f, 0.3f).On(this);
        _medal.ScaleTo(1, 0.3f).Delay(0.3f).Ease(Ease.OutCirc).On(this);
        yield return Wait.Seconds(0.5f);
        Wisdom.Appear(animationCurve);
        yield return Wait.Seconds(1);
        Wisdom.Grow(animationCurve);
        yield return Wait.For(GoldenTiles.C_TriggerGoldenTilesAnimation());
        yield return Wait.Seconds(0.4f);
        if (FillPiggyBank())
            yield return Wait.Seconds(0.4f);
        _attractor.Play();
        yield return Wait.Seconds(0.5f);
        ShowProceedButton();
        OpenGate();
        yield return Wait.Seconds(0.4f);
        Finish();
    }

    protected override void InitResultScreenElements()
    {
        App.Tweens.Kill(EarnedMedalRotation);
        InitHead(signOfWisdom: true);
        Title.Text = Text("challenge_completed_upper");
        _dailyChallengeDateLabel.Text = DailyChallenges.CurrentDateLocalized;
        _medal.AnchoredPosition = _medal.AnchoredPosition with { Y = _medalRest + DropHeight };
        (_medal.LocalRotation, _medal.LocalScale) = (-Swing, new(1));
        _date.LocalScale = _proceed.LocalScale = default;
    }

    private void StartSwinging()
    {
        _medal.RotateTo(Swing, 2).Ease(Ease.InOutSine).Loops(-1, Loop.YoYo).Id(EarnedMedalRotation);
        _sparks.Play();
    }

    private void ShowProceedButton()
    {
        AudioManager.Instance?.PlaySound(E_AudioClipType.sfx_level_up_on_button);
        _proceed.ScaleTo(1, 0.25f).Ease(Ease.OutBack).On(this);
        _sparksExplosion.Play();
        _starsExplosion.Play();
    }

    public override void InstantShowResultScreen()
    {
        ShowProceedButton();
        _date.LocalScale = new(1);
        ShowHeadAtOnce();
        (_medal.AnchoredPosition, _medal.LocalScale) = (_medal.AnchoredPosition with { Y = _medalRest }, new(1));
        App.Tweens.Kill(EarnedMedalRotation);
        StartSwinging();
        GoldenTiles.InstantTriggerGoldenTiles();
        Finish();
    }

    public void ProceedOnDailyChallengeResultButton()
    {
        App.Tweens.Kill(EarnedMedalRotation);
        Places.Enter(E_CurrentGameState.daily_challenge_calendar);
    }
}
