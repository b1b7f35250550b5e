namespace Morvane.Game;

/// <summary>Adds UI elements for players, clubs and rankings to a page.</summary>
public static class People
{
    /// <summary>
    /// Adds a player's portrait, with a crown if the player has won one this season: <c>row.AddPortrait(108).Centred(208, 72).SetAvatar(isSelf,
    /// avatar, userId, "", crownLevel)</c>.
    /// </summary>
    public static ProfileAvatarSetter AddPortrait(this IRect parent, float size, bool givesWay = true) =>
        parent.Rect.AddRect("Portrait").Sized(size, size).Add(new ProfileAvatarSetter(size, givesWay));

    /// <param name="onBusyGround">Whether to add a white rim, so that the emblem stands out from a detailed background.</param>
    public static Emblem AddEmblem(this IRect parent, float size, bool onBusyGround = false) =>
        parent.Rect.AddRect("Emblem").Sized(size, size).Add(new Emblem(size, onBusyGround));

    public static Flag AddFlag(this IRect parent, float width) => parent.Rect.AddRect("Flag").Sized(width, width * 2 / 3).Add<Flag>();

    public static WisdomBadge AddWisdomBadge(this IRect parent, float margin = 160, float size = 46, float height = 85) =>
        parent.Rect.AddRect("Wisdom").Sized(margin, height).Add(new WisdomBadge(margin, size));

    /// <summary>
    /// Adds a ranking that extends from <paramref name="y"/> to the bottom of a page: <c>sheet.AddRankingList&lt;Player, PlayerRow&gt;(190)</c>. The
    /// class for its rows is derived from <see cref="RankedRow{TItem}"/>.
    /// </summary>
    /// <param name="foot">Height of the strip at the bottom that repeats the player's own row.</param>
    public static RankingList<TItem, TRow> AddRankingList<TItem, TRow>(this UIRect page, float y, float foot = 172) where TRow : ListRow<TItem>, new()
    {
        const float margin = 40, row = 148, gap = 10;
        var items = new List<TItem>();
        var list = page.AddList<TItem, TRow>(items, row, gap).Fill(new Edges(margin, y, margin, 0));
        (list.Before, list.After, list.Fade) = (4, 30, 30);
        return list.Object.Add(new RankingList<TItem, TRow>(list, items, list.AddPinnedRow<TItem, TRow>(foot)));
    }

    /// <summary>Adds a message that there is no connection, with a retry button.</summary>
    public static UIRect AddOffline(this UIRect page, float y, Action again)
    {
        var offline = page.AddRect("Offline").Fill();
        offline.AddLabel(Text("dialog_no_internet_connection"), Look.Text).With(static label => label.Size = 50).Even().Centred(621, y, 900);
        offline.AddRoundButton(Picture.replay_white, again, 90, Look.Jade).Centred(621, y + 220).Named("RetryButton");
        return offline;
    }

    /// <summary>Adds a list of club members that extends from <paramref name="y"/> to the bottom of a page.</summary>
    public static ClubMembers AddClubMembers(this UIRect page, float y) => new(page.AddRankingList<RankedMember, ClubMemberCellview>(y, 168));
}
