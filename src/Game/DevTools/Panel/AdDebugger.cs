namespace Morvane.Game.DevTools;

/// <summary>Developer screen with the state of all ad placements, and buttons to show an ad.</summary>
public sealed class AdDebugger(IReadOnlyList<AdSlotHandle> adSlots) : DeveloperScreen("AD PLACES"), IUpdate
{
    private const float RowHeight = 120;

    private readonly List<Label> _stateLabels = [];

    protected override void BuildContent(UIRect page)
    {
        var panel = AddContentPanel(page, adSlots.Count * RowHeight + 440);
        for (var i = 0; i < adSlots.Count; i++)
        {
            var row = panel.Rect.AddRect($"{adSlots[i].Type}{adSlots[i].Id}").At(0, 24 + i * RowHeight, 1182, RowHeight);
            row.AddLabel($"{adSlots[i].Type} {adSlots[i].Id}", Theme.StyleText).At(48, 34);
            _stateLabels.Add(row.AddLabel("", Theme.StyleText).At(480, 34, 654, 60).With(label => label.Align = Align.Right));
            AddDivider(row);
        }
        var buttonY = adSlots.Count * RowHeight + 60;
        panel.AddRowButton(Theme.Blue, "SHOW ONE BETWEEN LEVELS", static () => AdsMediatorManager.Instance.ShowInterstitialAd(null, "debugger"))
            .At(48, buttonY, 1086, 150);
        panel.AddRowButton(Theme.Blue, "SHOW ONE FOR A REWARD", static () => AdsMediatorManager.Instance.ShowRewardedAd(null, null, "debugger"))
            .At(48, buttonY + 176, 1086, 150);
    }

    public override void ShowScreen(bool open)
    {
        App.RemoveBackHandler(CloseScreen);
        if (open)
            App.AddBackHandler(CloseScreen);
        base.ShowScreen(open);
    }

    public override void CloseScreen() => ShowScreen(false);

    public void Update(float seconds)
    {
        if (!isScreenOpen)
            return;
        for (var i = 0; i < adSlots.Count; i++)
            _stateLabels[i].Text = adSlots[i] switch
            {
                { Active: true } => "shown",
                { State: AdState.Ready, CMPFloor: var price } => $"ready, ${price:0.00} for a thousand",
                { State: AdState.Loading } => "loading",
                { RetryWaiting: true } => "no ad, will retry",
                _ => "empty",
            };
    }
}
