using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Profiles;

/// <summary>Responds with the profiles of real and simulated players.</summary>
internal static class Profile
{
    /// <summary>Responds with the profile of the requested player, by default that of the requesting player.</summary>
    public static void RespondWithProfile(RequestContext context)
    {
        var requestedId = context.GetInt("user_id");
        // Count the view before looking for the profile: the game also counts profiles of players who have deleted their account in the meantime.
        if (requestedId > 0 && requestedId != context.Player.id)
            Objectives.AddProgress(context, E_ObjectiveType.view_a_profile);
        if (context.World.People.Contains(requestedId, context.Now))
        {
            RespondWithSimulatedProfile(context, requestedId);
            return;
        }
        var player = requestedId == 0 ? context.Player : context.World.FindPlayer(requestedId);
        if (player is not null)
            RespondWithRealProfile(context, player);
    }

    private static void RespondWithRealProfile(RequestContext context, Player player)
    {
        var diary = player.diary;
        var levels = context.Database.Progress.GetHighestWonLevel(player.id);
        AddCommonFields(context, player.id, ClubRepository.FindPlayerClub(context.World, player), context.World.IsOnline(player.id));
        context.Add("tilesets", player.tilesets).Add("avatars", player.avatars).Add("stats", new Stats(
            club_members_helped: diary.helps,
            wisdom: player.wallet.wisdom,
            levels_completed: levels,
            games_played: Math.Max(diary.games, levels),
            playing_since: Period.ToSeconds(context.Now - diary.began),
            daily_challenges_completed: diary.challenges,
            trophies_won: diary.trophies.Count,
            diary.trophies,
            crowns: player.season.GetPastCrownNames(EventCalendar.GetSeason(context.Now))));
    }

    private static void RespondWithSimulatedProfile(RequestContext context, int playerId)
    {
        var person = context.World.People[playerId];
        var now = context.Now;
        var levels = person.CountWonLevels(now);
        var trophies = person.Profile.GetTrophies(now).ToList();
        List<int> boughtAvatars = person.Avatar >= SimulatedPlayer.FirstPremiumAvatarNumber ? [person.Avatar] : [];
        AddCommonFields(context, playerId, FindClub(context, playerId), person.IsPlaying(now));
        context.Add("tilesets", person.Profile.TilesetIds.ToList()).Add("avatars", boughtAvatars).Add("stats", new Stats(
            club_members_helped: person.CountHelpGiven(now),
            wisdom: person.GetWisdom(now),
            levels_completed: levels,
            games_played: levels + levels / 6,
            playing_since: Period.ToSeconds(now - person.ActiveFrom),
            daily_challenges_completed: person.Profile.CountWonDailyChallenges(now),
            trophies_won: trophies.Count,
            trophies,
            crowns: [.. person.Profile.GetPastCrownNames(now)]));
    }

    /// <summary>
    /// Finds the club of a simulated player. If they are in the requesting player's club, returns that one. Otherwise, returns their original club,
    /// unless they have left it. Clubs that other players have founded aren't searched.
    /// </summary>
    private static Club? FindClub(RequestContext context, int playerId)
    {
        var ownClub = ClubRepository.FindPlayerClub(context);
        if (HasMember(ownClub))
            return ownClub;
        var simulatedClub = context.World.People.FindClub(playerId);
        if (simulatedClub is null)
            return null;
        var originalClub = ClubRepository.Find(context.World, simulatedClub.Id);
        return HasMember(originalClub) ? originalClub : null;

        bool HasMember(Club? club) => club?.FindMember(playerId, context.Now) is not null;
    }

    /// <summary>Adds the part of the profile that is the same for real and simulated players.</summary>
    private static void AddCommonFields(RequestContext context, int id, Club? club, bool isOnline)
    {
        var profile = PublicProfile.Create(context.World, id, context.Player);
        context.Add("username", profile.Name).Add("country", profile.CountryCode).Add("avatar", profile.Avatar).Add("crown_level", profile.CrownLevel)
            .Add("club_name", club?.name ?? "").Add("club_id", club?.id ?? 0)
            .Add("club_color", club?.color ?? 0).Add("club_icon", club?.icon ?? 0).Add("online", isOnline ? 1 : 0);
    }

    /// <param name="playing_since">Seconds since the player's first session.</param>
    private sealed record Stats(int club_members_helped, int wisdom, int levels_completed, int games_played, int playing_since,
        int daily_challenges_completed, int trophies_won, List<string> trophies, List<string> crowns);
}
