namespace Morvane.Game.Tests;

/// <summary>Thanks the player for many days in the garden.</summary>
public sealed class ThankYouScreen : ScreenBase
{
    private Label _days = null!;

    protected override void Build(UIRect page)
    {
        var window = page.AddWindow(Text("congratulations_upper"), 1030, 1000, CloseScreen);
        window.AddPicture(Picture.lotus).Centred(515, 300, 300, 300);
        _days = window.AddLabel("", Theme.StyleTitle).Centred(515, 560);
        window.AddButton(Theme.Jade, Text("claim_upper"), Claim, Picture.coin).At(135, 740, 760, 196);
    }

    public override void ShowScreen(bool open)
    {
        if (open)
            _days.Text = $"{(App.Clock.Now - GameManager.Instance.FirstSessionDateTime).Days + 1}";
        base.ShowScreen(open);
    }

    private void Claim()
    {
        APIManager.QueueRequestAndSend("thank_you");
        CloseScreen();
    }
}
