namespace Morvane.Game;

/// <summary>Adds UI elements for players, clubs and rankings to a page.</summary>
public static class SocialExtensions
{
    /// <summary>
    /// Adds a player's portrait, with a crown if the player has won one this season. Example:
    /// <c>row.AddPortrait(108).Centred(208, 72).SetAvatar(isSelf, avatar, crownLevel)</c>.
    /// </summary>
    public static ProfileAvatarSetter AddPortrait(this IRect parent, float size, bool makesRoomForCrown = true) =>
        parent.Rect.AddRect("Portrait").Sized(size, size).Add(new ProfileAvatarSetter(size, makesRoomForCrown));

    /// <param name="hasRim">Whether to add a white rim, so that the emblem stands out from a detailed background.</param>
    public static Emblem AddEmblem(this IRect parent, float size, bool hasRim = false) =>
        parent.Rect.AddRect("Emblem").Sized(size, size).Add(new Emblem(size, hasRim));

    public static Flag AddFlag(this IRect parent, float width) => parent.Rect.AddRect("Flag").Sized(width, width * 2 / 3).Add<Flag>();

    public static WisdomBadge AddWisdomBadge(this IRect parent, float padding = 160, float fontSize = 46, float height = 85) =>
        parent.Rect.AddRect("Wisdom").Sized(padding, height).Add(new WisdomBadge(padding, fontSize));

    /// <summary>
    /// Adds a ranking that extends from <paramref name="y"/> to the bottom of a page. Example: <c>sheet.AddRankingList&lt;Player, PlayerRow&gt;(190)</c>.
    /// Row classes derive from <see cref="RankedRow{TItem}"/>.
    /// </summary>
    /// <param name="pinnedRowHeight">Height of the strip at the bottom that repeats the player's own row.</param>
    public static RankingList<TItem, TRow> AddRankingList<TItem, TRow>(this UIRect page, float y, float pinnedRowHeight = 172)
        where TRow : ListRow<TItem>, new()
    {
        const float margin = 40, rowHeight = 148, rowSpacing = 10;
        var items = new List<TItem>();
        var list = page.AddList<TItem, TRow>(items, rowHeight, rowSpacing).Fill(new Edges(margin, y, margin, 0));
        list.SpaceBefore = 4;
        list.SpaceAfter = 30;
        list.FadeLength = 30;
        var pinnedRow = list.AddPinnedRow<TItem, TRow>(pinnedRowHeight);
        return list.Object.Add(new RankingList<TItem, TRow>(list, items, pinnedRow));
    }

    /// <summary>Adds an offline message with a retry button.</summary>
    public static UIRect AddOfflineMessage(this UIRect page, float y, Action retry)
    {
        var offline = page.AddRect("Offline").Fill();
        var message = offline.AddLabel(Text("dialog_no_internet_connection"), Theme.StyleText);
        message.FontSize = 50;
        message.BalanceLines().Centred(621, y, 900);
        offline.AddRoundButton(Picture.replay_white, retry, 90, Theme.Jade).Centred(621, y + 220).Named("RetryButton");
        return offline;
    }

    /// <summary>Adds a list of club members that extends from <paramref name="y"/> to the bottom of a page.</summary>
    public static ClubMemberList AddClubMemberList(this UIRect page, float y) => new(page.AddRankingList<RankedMember, ClubMemberCellview>(y, 168));
}
