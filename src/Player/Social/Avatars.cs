using Morvane.Engine;
using Morvane.Rules;

namespace Morvane.Player;

/// <summary>The numbers that identify avatars. They are the same for all players.</summary>
public static class Avatars
{
    /// <summary>Avatars up to this number are free. The next ones, up to <see cref="LastPremiumAvatarNumber"/>, are for sale.</summary>
    public const int LastFreeAvatarNumber = Prices.LastFreeAvatarNumber, LastPremiumAvatarNumber = Prices.LastPremiumAvatarNumber;

    /// <summary>Avatars from this number on are won in events. Their pictures are downloaded, as they aren't included in the game.</summary>
    public const int FirstWonAvatarNumber = 1001;

    /// <summary>Numbers of the avatars that every player can use.</summary>
    public static IEnumerable<int> FreeAvatarNumbers => Enumerable.Range(1, LastFreeAvatarNumber);

    /// <summary>Numbers of the avatars that are for sale.</summary>
    public static IEnumerable<int> PremiumAvatarNumbers => Enumerable.Range(LastFreeAvatarNumber + 1, LastPremiumAvatarNumber - LastFreeAvatarNumber);

    /// <summary>Numbers of the avatars that the player has won in events, in ascending order.</summary>
    public static IEnumerable<int> WonAvatarNumbers => PremiumAvatars.OwnedAvatarNumbers.Where(avatar => avatar >= FirstWonAvatarNumber).Order();

    /// <summary>Loads the picture of an avatar that was won in an event.</summary>
    public static void LoadWonAvatar(int number, Action<Sprite> onSuccess) =>
        URLSpritesDatabase.Instance.GetSpriteAsync($"portrait_{number}", $"RoadmapPortraitEvents/Portraits/portrait_{number}.png", onSuccess, null, 100);
}
