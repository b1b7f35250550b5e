namespace Morvane.Game;

/// <summary>Row for a player in the rankings by wisdom.</summary>
public sealed class RankingsCellView : RankedPlayerRow<RankingsItem>
{
    private WisdomBadge _wisdomBadge = null!;

    protected override void Build()
    {
        _wisdomBadge = Card.AddWisdomBadge().At(836, 29, 300);
        // Keep the right edge in place when the badge is resized.
        _wisdomBadge.Rect.ResizePivot = new(1);
    }

    public override void Show(RankingsItem item)
    {
        ShowPlayer(item.position, item.is_self, item.username, item.avatar, item.user_id, item.crown_level);
        _wisdomBadge.Show(item.wisdom, item.is_self);
        NameLabel.At(NameX, 0, Rect.Width - NameX - _wisdomBadge.Rect.Width - 50, 142);
    }

    protected override void OpenProfile()
    {
        // The tutorial has asked the player to tap this row to choose a name, so also open the screen for editing the name.
        if (IsSelf && ScreensManager.Instance is { currentScreenName: E_ScreenName.Tutorial })
            Profile.mustOpenEditProfile = true;
        // Save the scroll position for when the player returns.
        Leaderboards.NormalizedScrollerPosition = (float)List.Progress;
        base.OpenProfile();
    }
}
