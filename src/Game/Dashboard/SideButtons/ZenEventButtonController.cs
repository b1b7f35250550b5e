namespace Morvane.Game;

/// <summary>Side button that opens the zen event. Its label shows the time left, or that the event is new or has results.</summary>
public sealed class ZenEventButtonController(Action tapped) : DashboardButtonController
{
    /// <summary>Label with the time left or the status of the event.</summary>
    private Label _ribbonLabel = null!;
    private UIRect _giftIcon = null!;
    private TaskSlot _giftBounceTask = null!;

    /// <summary>Whether to show the time left. Pending rewards hide it, unless they are from the current week.</summary>
    private static bool ShowsTimeLeft => ZenEvent is { IsActive: true, PlayerIsParticipating: true }
        && (!ZenEvent.HasPendingRewards || ZenEvent.CurrentWeekAndYear == ZenEvent.CompletedWeekAndYear);

    protected override void Build()
    {
        _giftBounceTask = new TaskSlot(App);
        _ribbonLabel = Rect.AddSideButtonContent(Picture.zen_flower, tapped);
        _giftIcon = Rect.AddPicture(Picture.gift, 80).Centred(144, 26).Rect;
    }

    protected override void OnEnabled()
    {
        Listen(SocialEventsManager.SocialEventsToDisplayChanged, SetButton);
        Listen(ZenEventSO.EventTimerTick, UpdateZenButtonWithTimer);
    }

    protected override void OnDisabled() => StopAnimations();

    public override void SetButton()
    {
        _giftIcon.Active = ZenEvent.HasPendingRewards;
        UpdateZenButtonWithTimer();
        if (ZenEvent.HasPendingRewards)
            _giftBounceTask.Run(GiftBounce, OverlapMode.Drop, Object);
        else
            StopAnimations();
    }

    private void UpdateZenButtonWithTimer()
    {
        var isNew = !ShowsTimeLeft && !ZenEvent.HasPendingRewards;
        if (ShowsTimeLeft)
            _ribbonLabel.Text = LocalTime.FormatTimeLeft(ZenEvent.EventEndDate);
        else
            _ribbonLabel.Text = Text(isNew ? "new_upper" : "results_upper");
        // Mark a new event with the same colour as a new tournament.
        _ribbonLabel.Object.Parent!.GetBehaviour<Image>()!.Color = isNew ? Theme.Coral : Theme.Violet;
    }

    public override void StopAnimations() => _giftBounceTask.Kill();

    private IEnumerator<Wait> GiftBounce()
    {
        while (true)
        {
            yield return Wait.Seconds(App.Random.Range(3, 6));
            _giftIcon.PunchScale(0.3f, 1, vibrato: 4).SetId("GiftBounce");
        }
    }
}
