using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// An endless strip of clouds that moves to the left. It consists of two images. An image that has left the view is moved to the right end of the
/// other.
/// </summary>
public sealed class WinterCloudsMovements(UIRect cloud1RectTransform, UIRect cloud2RectTransform) : Behaviour, IUpdate
{
    private UIRect _rightCloud = cloud2RectTransform, _leftCloud = cloud1RectTransform;

    /// <summary>Speed in units per second.</summary>
    public required float speed { get; init; }

    public void Update(float seconds)
    {
        var distance = new Vector2(speed * seconds, 0);
        _rightCloud.AnchoredPosition -= distance;
        _leftCloud.AnchoredPosition -= distance;
        if (_rightCloud.AnchoredPosition.X >= 0)
            return;
        _leftCloud.AnchoredPosition = _leftCloud.AnchoredPosition with { X = _rightCloud.AnchoredPosition.X + _rightCloud.Width };
        (_rightCloud, _leftCloud) = (_leftCloud, _rightCloud);
    }
}
