using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>Portraits go by numbers, the same for all players.</summary>
public static class Avatars
{
    /// <summary>Up to here they are free, from the next on they are bought.</summary>
    public const int LastFree = Prices.LastFreeAvatar, LastPremium = Prices.LastAvatarForSale;

    /// <summary>From here on they were won in events, and their pictures don't come with the game.</summary>
    public const int FirstPortrait = 1001;

    /// <summary>Those that the player has won, by their numbers.</summary>
    public static IEnumerable<int> Won => PremiumAvatars.Owned.Where(avatar => avatar >= FirstPortrait).Order();

    public static void GetPortrait(int avatar, Action<Sprite> success) =>
        URLSpritesDatabase.Instance.GetSpriteAsync($"portrait_{avatar}", $"RoadmapPortraitEvents/Portraits/portrait_{avatar}.png", success, null, 100);
}
