using Morvane.Rules;

namespace Morvane.Game;

public enum FlyingItemAnimationType
{
    /// <summary>Bursts out of its place, then flies to the target, which swells when it arrives.</summary>
    Default,

    /// <summary>One flight in a bow. Nobody hears of its end.</summary>
    UpperCurve,
}

/// <summary>Lets pictures of a reward fly from where it was won to where it is kept.</summary>
public sealed class FlyingItemsManager : Behaviour
{
    /// <summary>More would only cover each other.</summary>
    private const int Most = 8;

    public FlyingItemPool flyingItemsPool { get; private set; } = null!;

    protected override void OnCreated() =>
        flyingItemsPool = Object.Add(new FlyingItemPool(place => place.Add(new FlyingItemController(this))));

    /// <param name="delayBetweenIconSpawning">Seconds, besides the one frame that always lies between two.</param>
    /// <param name="finishedFlyCallback">Called for each picture that has arrived.</param>
    public void ShowFlyingItems(E_RewardType rewardType, int amount, SceneObject? initialPosition, SceneObject? targetPosition,
        float delayBetweenIconSpawning, FlyingItemAnimationType animationType, float delayBeforeStart, Action? finishedFlyCallback)
    {
        if (!initialPosition.IsAlive())
            return;
        var from = initialPosition.Position;
        Run(Spawn(), TagOf(targetPosition));

        IEnumerator<Wait> Spawn()
        {
            if (delayBeforeStart > 0)
                yield return Wait.Seconds(delayBeforeStart);
            var wasInSight = false;
            for (var i = Math.Clamp(amount, 1, Most); i > 0; i--)
            {
                yield return Wait.Frame;
                var isInSight = FlyingItemController.IsInSight(targetPosition);
                // The window with the target has closed.
                if (wasInSight && !isInSight)
                    yield break;
                wasInSight = isInSight;
                flyingItemsPool.GetObject().AnimateFlyingItem(from, targetPosition, rewardType, animationType, finishedFlyCallback);
                yield return Wait.Seconds(delayBetweenIconSpawning);
            }
        }
    }

    private static string TagOf(SceneObject? target) => $"FlyingTo_{target?.Id}";

    /// <summary>Nothing more flies there: who is in a hurry sees it arrived.</summary>
    public void EndFlightsTo(SceneObject target)
    {
        App.Tasks.Kill(TagOf(target));
        foreach (var item in flyingItemsPool.UsedObjects.FindAll(item => item.Target == target))
            item.Object.Active = false;
    }
}
