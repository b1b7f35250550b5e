using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The numbers that identify avatars. They are the same for all players.</summary>
public static class Avatars
{
    // Avatars from 1 to LastFreeAvatarNumber are free. The next ones, up to LastPremiumAvatarNumber, are for sale.
    public const int LastFreeAvatarNumber = Prices.LastFreeAvatarNumber, LastPremiumAvatarNumber = Prices.LastPremiumAvatarNumber;

    /// <summary>Avatars from this number on are won in events. Their pictures are downloaded, as they aren't included in the game.</summary>
    public const int FirstWonAvatarNumber = 1001;

    /// <summary>Numbers of the avatars won in events, in ascending order.</summary>
    public static IEnumerable<int> WonAvatarNumbers => PremiumAvatars.OwnedAvatarNumbers.Where(avatar => avatar >= FirstWonAvatarNumber).Order();

    /// <summary>Loads the picture of an avatar that was won in an event.</summary>
    public static void LoadWonAvatar(int number, Action<Sprite> onSuccess) =>
        URLSpritesDatabase.Instance.GetSpriteAsync($"portrait_{number}", $"RoadmapPortraitEvents/Portraits/portrait_{number}.png", onSuccess, null, 100);
}
