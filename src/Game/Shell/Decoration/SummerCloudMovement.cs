namespace Morvane.Game;

/// <summary>A cloud that drifts to the left and reappears on the right.</summary>
public sealed class SummerCloudMovement : Behaviour, IUpdate
{
    /// <summary>Speed in units per second.</summary>
    public required float speed { get; init; }
    public float minxPos { get; set; }
    public float maxPos { get; set; }

    private float _pendingDistance;

    public void Update(float seconds)
    {
        var position = Object.LocalPosition;
        _pendingDistance += speed * seconds;
        if (position.X <= minxPos || _pendingDistance < Garden.GetMinAnimationDistance(App))
            return;
        var x = position.X - _pendingDistance;
        _pendingDistance = 0;
        Object.LocalPosition = position with { X = x <= minxPos ? maxPos : x };
    }
}
