using Morvane.Rules;

namespace Morvane.Game;

public enum FlyingItemAnimationType
{
    /// <summary>The icon jumps aside first, then flies to the target. The target is enlarged for a moment when the icon arrives.</summary>
    Default,

    /// <summary>The icon flies to the target in a curve. Callers aren't notified when the icon arrives.</summary>
    UpperCurve,
}

/// <summary>Shows rewards as icons that fly from where they were won to their counter or button.</summary>
public sealed class FlyingItemsManager : Behaviour
{
    /// <summary>Maximum number of icons per reward. More would only cover each other.</summary>
    private const int MaxIcons = 8;

    public FlyingItemPool flyingItemsPool { get; private set; } = null!;

    protected override void OnCreated() =>
        flyingItemsPool = Object.Add(new FlyingItemPool(sceneObject => sceneObject.Add(new FlyingItemController(this))));

    /// <param name="delayBetweenIcons">Extra seconds between two icons, which always appear at least one frame apart.</param>
    /// <param name="onIconArrived">Called once for each icon that reaches the target. Not called for flights that end early.</param>
    public void ShowFlyingItems(E_RewardType rewardType, int amount, SceneObject? source, SceneObject? target,
        float delayBetweenIcons, FlyingItemAnimationType animationType, float delayBeforeStart, Action? onIconArrived)
    {
        if (!source.IsAlive())
            return;
        var startPosition = source.Position;
        Run(C_SendIcons(), GetFlightTaskTag(target));

        IEnumerator<Wait> C_SendIcons()
        {
            if (delayBeforeStart > 0)
                yield return Wait.Seconds(delayBeforeStart);
            var iconCount = Math.Clamp(amount, 1, MaxIcons);
            var wasTargetVisible = false;
            for (var i = 0; i < iconCount; i++)
            {
                yield return Wait.NextFrame;
                var isTargetVisible = FlyingItemController.IsVisible(target);
                // The window with the target was closed: stop sending icons.
                if (wasTargetVisible && !isTargetVisible)
                    yield break;
                wasTargetVisible = isTargetVisible;
                flyingItemsPool.GetObject().AnimateFlyingItem(startPosition, target, rewardType, animationType, onIconArrived);
                yield return Wait.Seconds(delayBetweenIcons);
            }
        }
    }

    private static string GetFlightTaskTag(SceneObject? target) => $"FlyingTo_{target?.Id}";

    /// <summary>Ends all flights to a target immediately. Used when the player skips the animation.</summary>
    public void EndFlightsTo(SceneObject target)
    {
        App.Tasks.Kill(GetFlightTaskTag(target));
        foreach (var item in flyingItemsPool.UsedObjects.FindAll(item => item.Target == target))
            item.EndFlight();
    }
}
