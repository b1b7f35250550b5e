using Morvane.Engine;

namespace Morvane.Game.Tests;

public sealed class AdsTests : IDisposable
{
    private readonly List<string> _told = [];
    private readonly Pilot _pilot = Play.Part(page => page.App.Scenes.Active!.AddMasterCanvas());

    private static AdsMediatorManager Ads => AdsMediatorManager.Instance;

    public void Dispose() => _pilot.Dispose();

    private void Show(bool force = false) => Ads.ShowRewardedAd(() => _told.Add("closed"), () => _told.Add("reward"), "Revive", force);

    [Fact]
    public void An_ad_pays_when_it_has_run()
    {
        Show();
        Assert.Equal(["closed"], _told);
        Ads.StartManager();
        _told.Clear();

        Show();
        _pilot.Wait(4.5f);
        Assert.Equal((true, false), (Ads.IsAdBeingShown, MasterCanvasManager.Instance!.IsInteractable));
        Assert.Empty(_told);
        _pilot.Wait(1);
        Assert.Equal(["reward", "closed"], _told);
        _pilot.Wait(1);
        Assert.Equal((false, true), (Ads.IsAdBeingShown, MasterCanvasManager.Instance!.IsInteractable));
    }

    [Fact]
    public void Without_an_ad_the_game_goes_on_at_once()
    {
        Ads.StartManager();
        Assert.False(Ads.IsInterstitialAdAvailable);
        Ads.ShowInterstitialAd(() => _told.Add("next"), "");
        Show(force: true);
        Assert.Equal(["next", "reward", "closed"], _told);
    }

    [Fact]
    public void A_restart_of_the_game_ends_the_ad_without_a_reward()
    {
        Ads.StartManager();
        Show();
        _pilot.Wait(2);
        GameManager.Instance.RestartGame();
        Show();
        _pilot.Wait(7);
        Assert.Empty(_told);
        Assert.False(Ads.IsAdBeingShown);
        Assert.Null(_pilot.Sight.Find("AdCard"));
    }
}
