using System.Numerics;

namespace Morvane.Game;

/// <summary>
/// An endless strip of clouds that moves to the left. It consists of two images. When one has left the view, it is moved to the right end of the
/// other.
/// </summary>
public sealed class WinterCloudsMovements(UIRect cloud1RectTransform, UIRect cloud2RectTransform) : Behaviour, IUpdate
{
    private UIRect _watched = cloud2RectTransform, _other = cloud1RectTransform;

    /// <summary>Speed in units per second.</summary>
    public required float speed { get; init; }

    public void Update(float seconds)
    {
        var way = new Vector2(speed * seconds, 0);
        _watched.AnchoredPosition -= way;
        _other.AnchoredPosition -= way;
        if (_watched.AnchoredPosition.X >= 0)
            return;
        _other.AnchoredPosition = _other.AnchoredPosition with { X = _watched.AnchoredPosition.X + _watched.Width };
        (_watched, _other) = (_other, _watched);
    }
}
