using Morvane.World.Tournaments;

namespace Morvane.World.People;

/// <summary>The data about a real player that lists and chats show.</summary>
internal sealed record PlayerSummary(string Name, string Language, int Avatar, string Country, SeasonRecord Season, int Wisdom)
{
    public static PlayerSummary Create(Player player) =>
        new(player.Name, player.Language, player.Avatar, player.Country, player.season, player.wallet.wisdom);
}
