namespace Morvane.Game.DevTools;

/// <summary>Developer screen that lists the state of all ad placements, and has buttons to show an ad.</summary>
public sealed class AdDebugger(IReadOnlyList<AdSlotHandle> places) : DeveloperScreen("AD PLACES"), IUpdate
{
    private const float RowHeight = 120;

    private readonly List<Label> _states = [];

    protected override void BuildPaper(UIRect page)
    {
        var paper = AddPaper(page, places.Count * RowHeight + 440);
        for (var i = 0; i < places.Count; i++)
        {
            var row = paper.Rect.AddRect($"{places[i].Type}{places[i].Id}").At(0, 24 + i * RowHeight, 1182, RowHeight);
            row.AddLabel($"{places[i].Type} {places[i].Id}", Look.Text).At(48, 34);
            _states.Add(row.AddLabel("", Look.Text).At(480, 34, 654, 60).With(label => label.Align = Align.Right));
            AddRule(row);
        }
        var below = places.Count * RowHeight + 60;
        paper.AddSlab(Look.Blue, "SHOW ONE BETWEEN LEVELS", static () => AdsMediatorManager.Instance.ShowInterstitialAd(null, "debugger"))
            .At(48, below, 1086, 150);
        paper.AddSlab(Look.Blue, "SHOW ONE FOR A REWARD", static () => AdsMediatorManager.Instance.ShowRewardedAd(null, null, "debugger"))
            .At(48, below + 176, 1086, 150);
    }

    public override void ShowScreen(bool open)
    {
        App.LeaveBack(CloseScreen);
        if (open)
            App.TakeBack(CloseScreen);
        base.ShowScreen(open);
    }

    public override void CloseScreen() => ShowScreen(false);

    public void Update(float seconds)
    {
        if (!isScreenOpen)
            return;
        for (var i = 0; i < places.Count; i++)
            _states[i].Text = places[i] switch
            {
                { Active: true } => "shown",
                { State: AdState.Ready, CMPFloor: var price } => $"ready, ${price:0.00} for a thousand",
                { State: AdState.Loading } => "loading",
                { RetryWaiting: true } => "had none, tries again",
                _ => "empty",
            };
    }
}
