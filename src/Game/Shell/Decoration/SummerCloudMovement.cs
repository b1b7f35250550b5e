namespace Morvane.Game;

/// <summary>A cloud that drifts to the left, and reappears on the right.</summary>
public sealed class SummerCloudMovement : Behaviour, IUpdate
{
    /// <summary>Speed in units per second.</summary>
    public required float speed { get; init; }
    public float minxPos { get; set; }
    public float maxPos { get; set; }

    private float _way;

    public void Update(float seconds)
    {
        var place = Object.LocalPosition;
        _way += speed * seconds;
        if (place.X <= minxPos || _way < Garden.LeastStep(App))
            return;
        var x = place.X - _way;
        _way = 0;
        Object.LocalPosition = place with { X = x <= minxPos ? maxPos : x };
    }
}
