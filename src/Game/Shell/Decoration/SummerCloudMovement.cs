namespace Morvane.Game;

/// <summary>A cloud that drifts to the left, and comes again from the right.</summary>
public sealed class SummerCloudMovement : Behaviour, IUpdate
{
    /// <summary>Units in a second.</summary>
    public required float speed { get; init; }
    public float minxPos { get; set; }
    public float maxPos { get; set; }

    public void Update(float seconds)
    {
        var place = Object.LocalPosition;
        if (place.X <= minxPos)
            return;
        var x = place.X - speed * seconds;
        Object.LocalPosition = place with { X = x <= minxPos ? maxPos : x };
    }
}
