using Morvane.Rules;
using Morvane.World.People;
using Morvane.World.Storage;

namespace Morvane.World.Clubs;

/// <summary>Responds with lists of clubs, and with the details of one club.</summary>
internal static class ClubDirectory
{
    private const int SuggestionCount = 20, MaxSearchResults = 50;

    /// <summary>
    /// How many clubs with a single real member are listed before simulated clubs. The number is small, otherwise somebody could found many such
    /// clubs, and push all others off the list.
    /// </summary>
    private const int MaxSingleMemberClubs = 3;

    /// <summary>Real clubs without a visit for this long aren't suggested, as nobody is likely to respond there.</summary>
    private static readonly TimeSpan _maxInactivity = TimeSpan.FromDays(10);

    /// <summary>
    /// Responds with clubs that the player can join. Clubs with real members in the player's language come first, then simulated clubs whose members
    /// play at similar times. Half of the list is reserved for established clubs, which nobody can fake with many new accounts.
    /// </summary>
    public static void SuggestClubs(RequestContext context)
    {
        var world = context.World;
        var player = context.Player;
        var home = ClubRepository.GetHomeCountry(player);
        // Don't use player.club: that club may have removed the player.
        var ownClubId = ClubRepository.FindPlayerClub(context)?.id;

        var establishedClubs = FindRealClubs(ClubCategory.Established).Take(SuggestionCount / 2);
        var sharedClubs = establishedClubs.Union(FindRealClubs(ClubCategory.Shared)).ToList();
        var singleMemberClubs = FindRealClubs(ClubCategory.SingleMember);
        var simulatedClubs = GetSimulatedClubsNear(world, home)
            .Where(club => club.Wisdom <= player.wallet.wisdom && club.MemberCount < ClubChoices.MaxMembers && CanJoin(club));
        // Reserve a few places for clubs with a single member, even if there are enough shared clubs to fill the list. More of these clubs are only
        // added if the shared and simulated clubs don't fill the list.
        var suggestions = sharedClubs.Take(SuggestionCount - MaxSingleMemberClubs)
            .Concat(singleMemberClubs.Take(MaxSingleMemberClubs))
            .Concat(sharedClubs.Skip(SuggestionCount - MaxSingleMemberClubs))
            .Concat(simulatedClubs)
            .Concat(singleMemberClubs.Skip(MaxSingleMemberClubs))
            .DistinctBy(static club => club.Id).Take(SuggestionCount).ToList();
        // If there is still room, add clubs in other languages, as the player may have friends there.
        if (suggestions.Count < SuggestionCount)
            suggestions = [.. suggestions.UnionBy(FindRealClubs(ClubCategory.Any), static club => club.Id).Take(SuggestionCount)];
        AddClubsToResponse(context, suggestions);

        List<ClubSummary> FindRealClubs(ClubCategory category)
        {
            var clubs = world.Database.Clubs.FindJoinable(
                category, home.Language, player.wallet.wisdom, visitedSince: context.Now - _maxInactivity, maxCount: 2 * SuggestionCount);
            return clubs.FindAll(CanJoin);
        }

        bool CanJoin(ClubSummary club) => club.Id != ownClubId && ClubRequests.GetSecondsUntilRejoin(world, player, club.Id) == 0;
    }

    /// <summary>All simulated clubs: first those in the country's language, of these the ones whose members play at similar times, then the largest.</summary>
    private static IEnumerable<ClubSummary> GetSimulatedClubsNear(GameWorld world, Country home)
    {
        var sortedClubs = world.People.Clubs
            .OrderByDescending(club => club.Home.Language == home.Language)
            .ThenBy(club => Math.Abs(club.Home.UtcOffsetMinutes - home.UtcOffsetMinutes))
            .ThenByDescending(club => club.GetMembers(world.Now).Count);
        // Simulated clubs are stored once a real player has joined or applied. Show the stored data of such a club, but keep its place in the list.
        return sortedClubs.Select(club => world.Database.Clubs.FindSummary(club.Id) ?? CreateSummary(world, club));
    }

    /// <summary>Responds with clubs whose names contain the text in the request. Clubs with exactly this name come first.</summary>
    public static void SearchClubs(RequestContext context)
    {
        var world = context.World;
        var searchText = TextCleaner.NormalizeForSearch(TextCleaner.Clean(context["club_name"], ClubChoices.MaxNameLength));
        var storedClubs = world.Database.Clubs.FindByName(searchText, MaxSearchResults);
        var simulatedClubs = GetUnstoredClubs(world).Where(club => club.NormalizedName.Contains(searchText, StringComparison.Ordinal))
            .OrderByDescending(club => club.NormalizedName == searchText).Take(MaxSearchResults)
            .Select(club => CreateSummary(world, club));
        var clubs = storedClubs.Concat(simulatedClubs)
            .OrderByDescending(club => TextCleaner.NormalizeForSearch(club.Name) == searchText).Take(MaxSearchResults);
        AddClubsToResponse(context, clubs);
    }

    /// <summary>Simulated clubs that aren't stored, as no real player has joined or applied yet.</summary>
    private static IEnumerable<SimulatedClub> GetUnstoredClubs(GameWorld world)
    {
        var storedIds = world.Database.Clubs.GetStoredIds(world.People.Clubs.Count);
        return world.People.Clubs.Where(club => !storedIds.Contains(club.Id));
    }

    private static ClubSummary CreateSummary(GameWorld world, SimulatedClub club) => new(club.Id, club.Rules.Name, club.Rules.Color, club.Rules.Icon,
        club.Rules.WisdomRequired, club.Rules.RequiresApplication, club.GetMembers(world.Now).Count);

    private static void AddClubsToResponse(RequestContext context, IEnumerable<ClubSummary> clubs)
    {
        var rows = clubs.Select(club =>
        {
            var joinType = club.RequiresApplication ? ClubRules.JoinTypeByRequest : ClubRules.JoinTypeAnyone;
            var hasApplied = context.Player.applications.Contains(club.Id);
            return new ClubRow(club.Id, club.Name, club.Color, club.Icon, joinType, club.MemberCount, hasApplied ? 1 : 0, club.Wisdom);
        });
        context.Add("clubs", rows.ToList());
    }

    private sealed record ClubRow(int club_id, string club_name, int club_color, int club_icon, string join_type, int member_count,
        int pending, int wisdom_required);

    /// <summary>Responds with the details and the members of a club.</summary>
    public static void RespondWithClub(RequestContext context)
    {
        var club = ClubRepository.Find(context.World, context.GetInt("club_id"));
        if (club is null)
        {
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        var leader = club.FindLeader(context.Now);
        var members = club.GetMembers(context.Now).Select(member => CreateMemberRow(context, member, isLeader: member == leader))
            .OrderByDescending(row => row.wisdom).ToList();
        var secondsUntilRejoin = ClubRequests.GetSecondsUntilRejoin(context.World, context.Player, club.id);
        context.Add("club_name", club.name).Add("club_description", club.description)
            .Add("club_color", club.color).Add("club_icon", club.icon)
            .Add("join_type", club.Rules.JoinType).Add("auto_leave", club.autoLeave).Add("wisdom_required", club.wisdomRequired)
            .Add("club_wisdom", members.Sum(row => row.wisdom)).Add("helps", members.Sum(row => row.helps))
            .Add("kicked_recently", secondsUntilRejoin > 0 ? 1 : 0).Add("kicked_wait", secondsUntilRejoin)
            .Add("member_count", members.Count).Add("members", members);
    }

    /// <param name="helps">How many times the member has helped others this week.</param>
    private sealed record MemberRow(string username, int user_id, int avatar, string avatar_url, string role, int self, int helps,
        int wisdom, int crown_level);

    private static MemberRow CreateMemberRow(RequestContext context, ClubMember member, bool isLeader)
    {
        var profile = PublicProfile.Create(context.World, member.player, context.Player);
        return new(profile.Name, profile.Id, profile.Avatar, avatar_url: "", role: isLeader ? "leader" : "member",
            self: profile.Id == context.Player.id ? 1 : 0, GetHelpCountThisWeek(context, member), GetWisdom(context, member), profile.CrownLevel);
    }

    private static int GetWisdom(RequestContext context, ClubMember member) => member.real
        ? context.World.FindPlayerSummary(member.player)?.Wisdom ?? 0
        : context.World.People[member.player].GetWisdom(context.Now);

    private static int GetHelpCountThisWeek(RequestContext context, ClubMember member)
    {
        if (member.real)
            return member.GetHelpCountThisWeek(context.Now);
        var person = context.World.People[member.player];
        return person.CountHelpGiven(context.Now) - person.CountHelpGiven(EventCalendar.GetWeekStart(context.Now));
    }
}
