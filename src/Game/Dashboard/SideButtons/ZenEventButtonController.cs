namespace Morvane.Game;

/// <summary>Side button that opens the zen event. Shows the time left, or that there are rewards.</summary>
public sealed class ZenEventButtonController(Action tapped) : DashboardButtonController
{
    private Label _ribbonLabel = null!;
    private UIRect _gift = null!;
    private TaskSlot _idle = null!;

    /// <summary>Whether to show the time left. Pending rewards hide it, unless they are from the current week.</summary>
    private static bool ShowsTime => ZenEvent is { IsActive: true, PlayerIsParticipating: true }
        && (!ZenEvent.HasPendingRewards || ZenEvent.CurrentWeekAndYear == ZenEvent.CompletedWeekAndYear);

    protected override void Build()
    {
        _idle = new TaskSlot(App);
        _ribbonLabel = Rect.AddSideFace(Picture.zen_flower, tapped);
        _gift = Rect.AddPicture(Picture.gift, 80).Centred(144, 26).Rect;
    }

    protected override void OnEnabled()
    {
        Hear(SocialEventsManager.SocialEventsToDisplayChanged, SetButton);
        Hear(ZenEventSO.EventTimerTick, UpdateZenButtonWithTimer);
    }

    protected override void OnDisabled() => StopAnimations();

    public override void SetButton()
    {
        _gift.Active = ZenEvent.HasPendingRewards;
        UpdateZenButtonWithTimer();
        if (ZenEvent.HasPendingRewards)
            _idle.Run(GiftBounce, Busy.Drop, Object);
        else
            StopAnimations();
    }

    private void UpdateZenButtonWithTimer()
    {
        var isNew = !ShowsTime && !ZenEvent.HasPendingRewards;
        _ribbonLabel.Text = ShowsTime ? LocalTime.Countdown(ZenEvent.EventEndDate) : Text(isNew ? "new_upper" : "results_upper");
        // Use the same colours as the tournament buttons.
        _ribbonLabel.Object.Parent!.Get<Image>()!.Color = isNew ? Look.Coral : Look.Violet;
    }

    public override void StopAnimations() => _idle.Kill();

    private IEnumerator<Wait> GiftBounce()
    {
        while (true)
        {
            yield return Wait.Seconds(App.Random.Range(3, 6));
            _gift.PunchScale(0.3f, 1, vibrato: 4).Id("GiftBounce");
        }
    }
}
