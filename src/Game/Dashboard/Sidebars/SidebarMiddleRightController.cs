using Morvane.Engine;
using static Morvane.Player.E_CurrentGameState;

namespace Morvane.Game;

/// <summary>Gifts, and what an ad can be watched for.</summary>
public sealed class SidebarMiddleRightController : SideColumn
{
    /// <summary>Seconds that a player waits for an ad.</summary>
    private const int Patience = 10;

    private TaskSlot _updateAdsButtonHandle = null!;

    public BoltsForAdButtonController boltsForAdButtonController { get; private set; } = null!;
    public CoinsForAdButtonController coinsForAdButtonController { get; private set; } = null!;

    protected override IEnumerable<DashboardButtonController> Buttons => [boltsForAdButtonController, coinsForAdButtonController];

    public IReadOnlyList<DashboardButtonController> CurrentMiddleRightButtons => Displayed;

    protected override void OnCreated()
    {
        base.OnCreated();
        _updateAdsButtonHandle = new TaskSlot(App);
        boltsForAdButtonController = Rect.AddRect("BoltsForAd").Add(new BoltsForAdButtonController(this));
        coinsForAdButtonController = Rect.AddRect("CoinsForAd").Add(new CoinsForAdButtonController(this));
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        Hear(APIManager.OnGameGotConnected, ButtonControllersDisplayedListChanged);
        Hear(APIManager.OnGameGotDisconnected, ButtonControllersDisplayedListChanged);
    }

    protected override IEnumerable<DashboardButtonController> Choose(E_CurrentGameState state)
    {
        if (boltsForAdButtonController.BoltsForAdButtonShouldBeShown())
            yield return boltsForAdButtonController;
        else if (state == game_result_final && coinsForAdButtonController.CoinsForAdButtonShouldBeShown())
            yield return coinsForAdButtonController;
    }

    protected override IEnumerator<Wait> C_UpdateUIElements(E_CurrentGameState previous, E_CurrentGameState current)
    {
        _updateAdsButtonHandle.Kill();
        yield return Wait.For(base.C_UpdateUIElements(previous, current));
        if (current == dashboard)
            Tutorials.CheckForDashboardButtonTutorial();
    }

    /// <summary>Shows an ad as soon as there is one.</summary>
    /// <param name="loadingIcon">Turns until the wait is over, however it ends.</param>
    public void WaitForRewardedAd(UIRect loadingIcon, Action reward) => _updateAdsButtonHandle.Run(() => C_Wait(loadingIcon, reward), bound: Object);

    private static IEnumerator<Wait> C_Wait(UIRect loadingIcon, Action reward)
    {
        var ads = AdsMediatorManager.Instance;
        loadingIcon.Active = true;
        try
        {
            yield return Wait.Frame;
            for (var second = 0; second < Patience && !ads.IsRewardedAdAvailable; second++)
                yield return Wait.Seconds(1);
        }
        finally
        {
            loadingIcon.Active = false;
        }
        if (ads.IsRewardedAdAvailable)
            ads.ShowRewardedAd(null, reward, "");
        else
            PopUpsManager.Instance?.ShowSimpleDialog(E_SimpleDialogType.no_ad_available);
    }
}
