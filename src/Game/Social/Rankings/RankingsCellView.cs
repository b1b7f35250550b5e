using Morvane.Engine;
using Side = Morvane.Engine.Side;

namespace Morvane.Game;

/// <summary>A player in the rankings by wisdom.</summary>
public sealed class RankingsCellView : RankingRow<RankingsItem>
{
    private WisdomBadge _wisdom = null!;

    protected override void Build() => _wisdom = Card.AddWisdomBadge().At(1162 - 26 - 300, 29, 300, 85);

    public override void Show(RankingsItem item)
    {
        ShowPlayer(item.position, item.is_self, item.username, item.avatar, item.user_id, item.crown_level);
        _wisdom.Show(item.wisdom, item.is_self);
        Name.At(NameX, 0, Rect.Width - NameX - _wisdom.Rect.Width - 50, 142);
    }
}
