using System.Numerics;

namespace Morvane.Game;

/// <summary>An endless strip of clouds to the left, made of two that take turns: the one that has left follows the other.</summary>
public sealed class WinterCloudsMovements(UIRect cloud1RectTransform, UIRect cloud2RectTransform) : Behaviour, IUpdate
{
    private UIRect _watched = cloud2RectTransform, _other = cloud1RectTransform;

    /// <summary>Units in a second.</summary>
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
