/*
 * Checks where purchased items fly to while a level is being played or has just been lost. The
 * constructor brings the game into level 20, and ShowPurchase fills the shop module's list of
 * purchased items, starts the flight and returns the targets of the icons in use. The tests then
 * examine these targets: their names, visibility or sorting order.
 */
using Morvane.Rules;

namespace Morvane.Game.Tests.Monetization;

public sealed class PurchasedItemsTests : IDisposable
{
    private readonly Pilot _pilot = TestGame.Start();

    public PurchasedItemsTests() => _pilot.Execute("level 20", "wait for playing 5", "wait 1");

    public void Dispose() => _pilot.Dispose();

    /// <summary>Lets one item of each type fly to its destination, as after a purchase.</summary>
    /// <returns>The destinations.</returns>
    private List<SceneObject> ShowPurchase(params E_RewardType[] types)
    {
        var shop = APIManager.ShopApiModule;
        foreach (var type in types)
            shop.purchasedItemsList.Add(new() { itemType = type, amount = 1 });
        shop.FlyingPurchasedItemsList();
        // Long enough for the icons to have started and short enough for them to be still in use;
        // once they return to the pool, their targets could no longer be read here.
        _pilot.Wait(0.5f);
        return [.. MasterCanvasManager.Instance!.flyingItemsManager.flyingItemsPool.UsedObjects.Select(static icon => icon.Target!)];
    }

    [Fact]
    public void Boosters_that_are_bought_during_a_level_fly_to_their_buttons()
    {
        var destinations = ShowPurchase(E_RewardType.undo, E_RewardType.shuffle);
        Assert.Equal(["undo", "shuffle"], destinations.Select(static button => button.Name));
    }

    [Fact]
    public void Thunderbolts_that_are_bought_during_a_level_fly_to_a_counter_that_disappears_again()
    {
        _pilot.Execute("give thunder 1");
        var icon = Assert.Single(ShowPurchase(E_RewardType.thunder));
        Assert.Same(MainGameUIController.Instance!.Object.Find("Thunders")!.Find("thunder"), icon);
        Assert.True(icon.ActiveInTree);
        _pilot.Wait(3);
        Assert.False(icon.ActiveInTree);
    }

    [Fact]
    public void Coins_that_are_bought_after_a_loss_fly_to_a_balance_in_front_of_the_open_window()
    {
        _pilot.Execute("lose", "wait 4");
        var balance = Assert.Single(ShowPurchase(E_RewardType.coin));
        // The balance must be drawn in front of the window that opened after the loss, or the
        // coins would fly to something hidden. The order is that of the SortingGroup found among
        // the parents.
        Assert.True(GetSortingOrder(balance) > GetSortingOrder(ScreensManager.Instance!.CurrentScreen!.Object));

        static int GetSortingOrder(SceneObject element) => element.GetBehaviourInParents<SortingGroup>()!.SortingOrder;
    }
}
