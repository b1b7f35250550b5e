using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The numbers that identify avatars. They are the same for all players.</summary>
public static class Avatars
{
    // The numbers of free avatars start at 1. The avatars for sale come next, and end with LastPremiumAvatar.
    public const int LastFreeAvatar = Prices.LastFreeAvatarId, LastPremiumAvatar = Prices.LastAvatarForSaleId;

    /// <summary>Number of the first avatar that players win in an event. The pictures of these avatars aren't included in the game.</summary>
    public const int FirstPortraitNumber = 1001;

    /// <summary>Numbers of the avatars won in events, in ascending order.</summary>
    public static IEnumerable<int> WonAvatarNumbers => PremiumAvatars.OwnedAvatarNumbers.Where(avatar => avatar >= FirstPortraitNumber).Order();

    /// <summary>Loads the picture of an avatar that was won in an event.</summary>
    public static void LoadPortrait(int number, Action<Sprite> onSuccess) =>
        URLSpritesDatabase.Instance.GetSpriteAsync($"portrait_{number}", $"RoadmapPortraitEvents/Portraits/portrait_{number}.png", onSuccess, null, 100);
}
