using Morvane.Base;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Loads and saves clubs. Simulated clubs are only stored once a real player has joined or applied.</summary>
internal static class ClubBook
{
    /// <summary>Lowest id of clubs that real players have founded. Simulated clubs have lower ids.</summary>
    public const int FirstReal = 1001;

    /// <summary>Loads a club, or computes it if it is simulated. Null if no club has this id.</summary>
    public static Club? Find(GameWorld world, int id)
    {
        if (world.Store.StateOfClub(id) is not { } state)
            return id >= 1 && id <= world.People.Clubs.Count ? Club.Of(world.People.Clubs[id - 1], world.People, world.Now) : null;
        var club = Json.Read<Club>(state);
        club.PassOver(world.Rested);
        club.Correct(world.People, world.Now);
        return club;
    }

    /// <summary>The player's club; null if they aren't a member of any.</summary>
    public static Club? Of(Call call) => Of(call.World, call.Player);
    public static Club? Of(GameWorld world, Player player) =>
        player.club > 0 && Find(world, player.club) is { } club && club.Find(player.id, world.Now) is not null ? club : null;

    /// <summary>Country whose simulated players join the player's club: the player's own, or the largest one with their language.</summary>
    public static Country HomeOf(Player player)
    {
        var language = Words.Language(player.Language);
        return Country.Find(player.Country) is { Crowd: > 0 } country && country.Language == language ? country : Country.WhereSpoken(language);
    }

    public static void Save(GameWorld world, Club club)
    {
        var (now, language) = (world.Now, Country.Find(club.home)!.Language);
        club.Forget(now, ClubChat.History(world));
        club.rested = world.Rested;
        var there = club.At(now).ToList();
        world.Store.SaveClub(new(club.id, club.name, club.color, club.icon, club.wisdomRequired, club.byRequest, there.Count), (int)language,
            there.Count(member => member.real), club.IsEstablished(now), club.NextChange(now), now, Json.Write(club));
        world.News.Changed(club);
    }

    /// <summary>Saves changes that happened without a visit, e.g. simulated members who joined or left.</summary>
    public static void Count(GameWorld world, Club club)
    {
        club.Forget(world.Now, ClubChat.History(world));
        world.Store.CountClub(club.id, club.At(world.Now).Count(), club.IsEstablished(world.Now), club.NextChange(world.Now), Json.Write(club));
    }
}
