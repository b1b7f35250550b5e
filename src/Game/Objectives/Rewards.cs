using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Formats the amounts of rewards, and shows credited rewards flying to the player's balance.</summary>
public static class Rewards
{
    /// <summary>Text for the amount of a reward, e.g. "x 15".</summary>
    public static string Count(E_RewardType reward, int amount) => Count(PlayerInventorySO.GetDisplayableAmount(reward, amount));

    public static string Count(int shown) =>
        Text("number_counting_format", ("num", Notation.SpacedNumber(shown)));

    /// <summary>
    /// Shows a reward flying to its counter or, if it has none, to the player's portrait. The counter or portrait appears for a moment.
    /// </summary>
    public static void Fly(E_RewardType reward, int amount, SceneObject from)
    {
        if (MasterCanvasManager.Instance is { } canvas && SidebarsManager.Instance is { } bars)
            canvas.ShowFlyingItems(reward, PlayerInventorySO.GetDisplayableAmount(reward, amount), from, ShowPlace(reward, canvas, bars));
    }

    /// <summary>Like <see cref="Fly"/>, but then updates the displayed balance, too.</summary>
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
            // On the screen of the zen event, the button for the next level replaces the portrait.
            case var _ when GameManager.CurrentGameState == E_CurrentGameState.zenEvent:
                return canvas.noProfileRectTransform;
            default:
                bars.sidebarBottomGroupController.ShowAvatarTimed(1.5f);
                return canvas.InventoryTargetTransform;
        }
    }
}
