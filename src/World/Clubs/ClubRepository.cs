using Morvane.Base;
using Morvane.World.People;
using Morvane.World.Storage;

namespace Morvane.World.Clubs;

/// <summary>Loads and saves clubs. A simulated club is only stored once a real player has joined or applied.</summary>
internal static class ClubRepository
{
    /// <summary>Lowest id of clubs that real players have founded. Simulated clubs have lower ids.</summary>
    public const int FirstRealClubId = 1001;

    /// <summary>
    /// Loads a club, and updates it to the current time. A simulated club that isn't stored yet is computed. Null if no club has this id.
    /// </summary>
    /// <remarks>Each call returns a new copy. So save a changed club before calling a method that may load it again.</remarks>
    public static Club? Find(GameWorld world, int id)
    {
        var state = world.Database.Clubs.FindState(id);
        if (state is null)
        {
            var simulatedClubs = world.People.Clubs;
            var isSimulated = id >= 1 && id <= simulatedClubs.Count;
            return isSimulated ? simulatedClubs[id - 1].CreateStoredClub(world.Now) : null;
        }
        var club = Json.Read<Club>(state);
        // Skip this on the built-in server: its downtime starts at 0 again after a restart, so the times of the last visits would be moved back.
        if (!world.Settings.IsBuiltInServer)
            ClubVisits.ExcludeDowntimeFromAbsence(club, world.DowntimeSeconds);
        ClubMaintenance.BringUpToDate(club, world.People, world.Now);
        return club;
    }

    /// <summary>The player's club; null if they aren't a member of any.</summary>
    public static Club? FindPlayerClub(RequestContext context) => FindPlayerClub(context.World, context.Player);

    /// <inheritdoc cref="FindPlayerClub(RequestContext)"/>
    public static Club? FindPlayerClub(GameWorld world, Player player)
    {
        if (player.club == 0)
            return null;
        var club = Find(world, player.club);
        // The club may have removed the player.
        var isMember = club?.FindMember(player.id, world.Now) is not null;
        return isMember ? club : null;
    }

    /// <summary>The club that the player leads; null if they don't lead any.</summary>
    public static Club? FindClubLedByPlayer(RequestContext context)
    {
        var club = FindPlayerClub(context);
        var isLeader = club?.IsLedBy(context.Player.id, context.Now) == true;
        return isLeader ? club : null;
    }

    /// <summary>
    /// Country whose simulated players join the player's club: the player's own country if it has simulated players who speak their language, otherwise
    /// the large country of that language with the closest time zone, so that the members also play in the player's evening.
    /// </summary>
    public static Country GetHomeCountry(Player player)
    {
        var language = LocalizedTexts.ParseLanguage(player.LanguageCode);
        var country = Country.Find(player.CountryCode) ?? Country.GetLargestByLanguage(language);
        if (country.PlayerCount > 0 && country.Language == language)
            return country;
        return Country.All.Where(other => other.IsLarge && other.Language == language)
            .OrderBy(other => Math.Abs(other.UtcOffsetMinutes - country.UtcOffsetMinutes)).First();
    }

    /// <summary>Saves a club after a real player has changed or visited it, and notifies online members of the change.</summary>
    public static void Save(GameWorld world, Club club)
    {
        var now = world.Now;
        var language = Country.Find(club.home)!.Language;
        ClubMaintenance.RemoveOutdatedData(club, now, ClubChat.GetHistoryLength(world));
        club.rested = world.DowntimeSeconds;
        var members = club.GetMembers(now).ToList();
        var realMemberCount = members.Count(member => member.real);
        var summary = new ClubSummary(club.id, club.name, club.color, club.icon, club.wisdomRequired, club.byRequest, members.Count);
        world.Database.Clubs.Save(
            summary, language, realMemberCount, club.IsEstablished(now), recountTime: club.GetNextUpdateTime(now), now, clubJson: Json.Write(club));
        world.ClubNotifier.HandleClubChange(club);
    }

    /// <summary>
    /// Saves changes that don't come from a visit, e.g. simulated members who joined or left. <see cref="Save"/> would record a visit, and deserted
    /// clubs would stay in the list of suggestions.
    /// </summary>
    public static void SaveWithoutRecordingVisit(GameWorld world, Club club)
    {
        var now = world.Now;
        ClubMaintenance.RemoveOutdatedData(club, now, ClubChat.GetHistoryLength(world));
        var memberCount = club.GetMembers(now).Count();
        world.Database.Clubs.SaveWithoutVisit(
            club.id, memberCount, club.IsEstablished(now), recountTime: club.GetNextUpdateTime(now), clubJson: Json.Write(club));
    }
}
