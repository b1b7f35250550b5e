using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The numbers that identify avatars. They are the same for all players.</summary>
public static class Avatars
{
    /// <summary>Highest number of a free avatar, and of one for sale.</summary>
    public const int LastFreeAvatar = Prices.LastFreeAvatar, LastPremiumAvatar = Prices.LastAvatarForSale;

    /// <summary>From this number on, avatars are won in events. Their pictures aren't included in the game.</summary>
    public const int FirstPortrait = 1001;

    /// <summary>Numbers of the avatars won in events, in ascending order.</summary>
    public static IEnumerable<int> WonAvatars => PremiumAvatars.OwnedAvatars.Where(avatar => avatar >= FirstPortrait).Order();

    public static void GetPortrait(int avatar, Action<Sprite> onSuccess) =>
        URLSpritesDatabase.Instance.GetSpriteAsync($"portrait_{avatar}", $"RoadmapPortraitEvents/Portraits/portrait_{avatar}.png", onSuccess, null, 100);
}
