using Morvane.Rules;

namespace Morvane.Game;

/// <summary>How rewards are written, and how they are seen to arrive. They are in the wallet by then.</summary>
public static class Rewards
{
    /// <summary>As the player reads it: "x 15".</summary>
    public static string Count(E_RewardType reward, int amount) => Count(PlayerInventorySO.GetDisplayableAmount(reward, amount));

    public static string Count(int shown) =>
        Text("number_counting_format", ("num", Notation.SpacedNumber(shown)));

    /// <summary>Lets it fly to where it is kept, which shows itself for that.</summary>
    public static void Fly(E_RewardType reward, int amount, SceneObject from)
    {
        if (MasterCanvasManager.Instance is { } canvas && SidebarsManager.Instance is { } bars)
            canvas.ShowFlyingItems(reward, PlayerInventorySO.GetDisplayableAmount(reward, amount), from, ShowPlace(reward, canvas, bars));
    }

    /// <summary>The same for one whose balance still waits.</summary>
    public static void FlyAndCount(E_RewardType reward, int amount, SceneObject from)
    {
        Fly(reward, amount, from);
        if (reward == E_RewardType.coin)
            Inventory.RunDelayedCoinsUpdate();
        else if (reward == E_RewardType.zen_silver)
            MorvaneGame.App.Tasks.Call(PlayerInventorySO.FlightTime, () => PlayerInventorySO.PlayerZenSilverUpdated.Raise());
    }

    private static SceneObject? ShowPlace(E_RewardType reward, MasterCanvasManager canvas, SidebarsManager bars)
    {
        switch (reward)
        {
            case E_RewardType.coin:
                bars.sidebarTopBarController.ShowShopButtonTimed(2);
                return canvas.coinsIconRectTransform;
            case E_RewardType.zen_silver:
                bars.sidebarTopBarController.ShowZenSilverBalanceTimed(2);
                return bars.sidebarTopBarController.zenCoinsAnimationElement.Object;
            // There the next level stands where the portrait would come.
            case var _ when GameManager.CurrentGameState == E_CurrentGameState.zenEvent:
                return canvas.noProfileRectTransform;
            default:
                bars.sidebarBottomGroupController.ShowAvatarTimed(1.5f);
                return canvas.InventoryTargetTransform;
        }
    }
}
