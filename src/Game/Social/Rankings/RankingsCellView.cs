namespace Morvane.Game;

/// <summary>A player in the rankings by wisdom.</summary>
public sealed class RankingsCellView : RankingRow<RankingsItem>
{
    private WisdomBadge _wisdom = null!;

    protected override void Build()
    {
        _wisdom = Card.AddWisdomBadge().At(836, 29, 300);
        // It grows to the left.
        _wisdom.Rect.Grip = new(1);
    }

    public override void Show(RankingsItem item)
    {
        ShowPlayer(item.position, item.is_self, item.username, item.avatar, item.user_id, item.crown_level);
        _wisdom.Show(item.wisdom, item.is_self);
        Name.At(NameX, 0, Rect.Width - NameX - _wisdom.Rect.Width - 50, 142);
    }

    protected override void Open()
    {
        // Who presses it because he was told to choose a name needs no other button for that.
        if (IsSelf && ScreensManager.Instance is { currentScreenName: E_ScreenName.Tutorial })
            Profile.mustOpenEditProfile = true;
        // The list stands where it stood when he comes back.
        Leaderboards.NormalizedScrollerPosition = (float)List.Progress;
        base.Open();
    }
}
