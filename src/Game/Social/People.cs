namespace Morvane.Game;

/// <summary>All that pages show people by.</summary>
public static class People
{
    /// <summary>
    /// Any player's portrait, with the crown of this season if there is one:
    /// <c>row.AddPortrait(108).Centred(208, 72).SetAvatar(isSelf, avatar, userId, "", crownLevel)</c>.
    /// </summary>
    public static ProfileAvatarSetter AddPortrait(this IRect parent, float size, bool givesWay = true) =>
        parent.Rect.AddRect("Portrait").Sized(size, size).Add(new ProfileAvatarSetter(size, givesWay));

    /// <param name="onBusyGround">It has a rim of paper there.</param>
    public static Emblem AddEmblem(this IRect parent, float size, bool onBusyGround = false) =>
        parent.Rect.AddRect("Emblem").Sized(size, size).Add(new Emblem(size, onBusyGround));

    public static Flag AddFlag(this IRect parent, float width) => parent.Rect.AddRect("Flag").Sized(width, width * 2 / 3).Add<Flag>();

    public static WisdomBadge AddWisdomBadge(this IRect parent, float margin = 160, float size = 46, float height = 85) =>
        parent.Rect.AddRect("Wisdom").Sized(margin, height).Add(new WisdomBadge(margin, size));

    /// <summary>
    /// A ranking from there to the foot of a page: <c>sheet.AddRankingList&lt;Player, PlayerRow&gt;(190)</c>. Its rows are a kind of
    /// <see cref="RankingRow{TItem}"/>.
    /// </summary>
    /// <param name="foot">Height of the player's own row while it is repeated there.</param>
    public static RankingList<TItem, TRow> AddRankingList<TItem, TRow>(this UIRect page, float y, float foot = 172) where TRow : ListRow<TItem>, new()
    {
        const float margin = 40, row = 148, gap = 10;
        var items = new List<TItem>();
        var list = page.AddList<TItem, TRow>(items, row, gap).Fill(new Edges(margin, y, margin, 0));
        (list.Before, list.After, list.Fade) = (4, 30, 30);
        return list.Object.Add(new RankingList<TItem, TRow>(list, items, list.AddPinnedRow<TItem, TRow>(foot)));
    }

    /// <summary>Says why there is nobody, and lets the player ask again.</summary>
    public static UIRect AddOffline(this UIRect page, float y, Action again)
    {
        var offline = page.AddRect("Offline").Fill();
        offline.AddLabel(Text("dialog_no_internet_connection"), Look.Text).With(static label => label.Size = 50).Even().Centred(621, y, 900);
        offline.AddRoundButton(Picture.replay_white, again, 90, Look.Jade).Centred(621, y + 220).Named("RetryButton");
        return offline;
    }

    /// <summary>From there to the foot of a page.</summary>
    public static ClubMembers AddClubMembers(this UIRect page, float y) => new(page.AddRankingList<RankedMember, ClubMemberCellview>(y, 168));
}
