using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The numbers that identify avatars. They are the same for all players.</summary>
public static class Avatars
{
    // The numbers of free avatars start at 1. The avatars for sale come next, and end with LastPremiumAvatar.
    public const int LastFreeAvatar = Prices.LastFreeAvatar, LastPremiumAvatar = Prices.LastAvatarForSale;

    /// <summary>Number of the first avatar that players win in an event. The pictures of these avatars aren't included in the game.</summary>
    public const int FirstPortrait = 1001;

    /// <summary>Numbers of the avatars won in events, in ascending order.</summary>
    public static IEnumerable<int> WonAvatars => PremiumAvatars.OwnedAvatars.Where(avatar => avatar >= FirstPortrait).Order();

    /// <summary>Loads the picture of an avatar that was won in an event.</summary>
    public static void GetPortrait(int avatar, Action<Sprite> onSuccess) =>
        URLSpritesDatabase.Instance.GetSpriteAsync($"portrait_{avatar}", $"RoadmapPortraitEvents/Portraits/portrait_{avatar}.png", onSuccess, null, 100);
}
