using Morvane.Rules;

namespace Morvane.Game;

/// <summary>Formats the amounts of rewards, and shows rewards flying to the player's balance.</summary>
public static class Rewards
{
    /// <summary>Text for the amount of a reward, e.g. "x 15".</summary>
    public static string FormatAmount(E_RewardType reward, int amount) => FormatAmount(PlayerInventorySO.GetDisplayableAmount(reward, amount));

    public static string FormatAmount(int displayedAmount) =>
        Text("number_counting_format", ("num", Notation.SpacedNumber(displayedAmount)));

    /// <summary>
    /// Shows a reward flying to its counter, which appears for some seconds. A reward without a counter flies to the player's portrait
    /// or, where the portrait can't be shown, to the lower edge of the window.
    /// </summary>
    public static void ShowFlyingReward(E_RewardType reward, int amount, SceneObject source)
    {
        if (MasterCanvasManager.Instance is not { } canvas || SidebarsManager.Instance is not { } sidebars)
            return;
        var destination = ShowRewardDestination(reward, canvas, sidebars);
        canvas.ShowFlyingItems(reward, PlayerInventorySO.GetDisplayableAmount(reward, amount), source, destination);
    }

    /// <summary>Shows a reward flying to the player's balance. When coins or zen silver arrive there, also updates the displayed balance.</summary>
    public static void AnimateRewardAndUpdateBalance(E_RewardType reward, int amount, SceneObject source)
    {
        ShowFlyingReward(reward, amount, source);
        UpdateBalanceAfter(PlayerInventorySO.RewardFlightSeconds, reward);
    }

    /// <summary>Updates the displayed balance of coins or zen silver after a delay. Does nothing for other rewards.</summary>
    internal static void UpdateBalanceAfter(float seconds, E_RewardType reward)
    {
        if (reward == E_RewardType.coin)
            Inventory.RunDelayedCoinsUpdate(seconds);
        else if (reward == E_RewardType.zen_silver)
            MorvaneGame.App.Tasks.RunDelayed(seconds, () => PlayerInventorySO.PlayerZenSilverUpdated.Raise());
    }

    /// <summary>Shows the counter or portrait to which a reward flies, and returns it.</summary>
    /// <param name="counterSeconds">For how long a counter is visible.</param>
    /// <param name="portraitSeconds">For how long the portrait is visible.</param>
    internal static SceneObject? ShowRewardDestination(E_RewardType reward, MasterCanvasManager canvas, SidebarsManager sidebars,
        float counterSeconds = 2, float portraitSeconds = 1.5f)
    {
        if (reward == E_RewardType.coin)
        {
            sidebars.sidebarTopBarController.ShowShopButtonTimed(counterSeconds);
            return canvas.coinsIconRectTransform;
        }
        if (reward == E_RewardType.zen_silver)
        {
            sidebars.sidebarTopBarController.ShowZenSilverBalanceTimed(counterSeconds);
            return sidebars.sidebarTopBarController.zenCoinsAnimationElement.Object;
        }
        // On the screen of the zen event, the level button replaces the portrait, so the reward flies to the lower edge of the window.
        if (GameManager.CurrentGameState == E_CurrentGameState.zenEvent)
            return canvas.fallbackRewardTarget;
        sidebars.sidebarBottomGroupController.ShowAvatarTimed(portraitSeconds);
        return canvas.InventoryTargetTransform;
    }
}
