using Morvane.Rules;
using Morvane.World.People;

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
        var now = context.Now;
        var home = ClubRepository.GetHomeCountry(context.Player);
        // Don't use player.club: that club may have removed the player.
        var ownClubId = ClubRepository.FindPlayerClub(context)?.id;
        var sharedClubs = FindRealClubs(ClubCategory.Established).Take(SuggestionCount / 2).Union(FindRealClubs(ClubCategory.Shared)).ToList();
        var singleMemberClubs = FindRealClubs(ClubCategory.SingleMember);
        // Simulated clubs are stored once a real player has joined or applied. Show the stored data of such a club, but keep its place in the list.
        var simulated = world.People.Clubs.OrderByDescending(club => club.Home.Language == home.Language)
            .ThenBy(club => Math.Abs(club.Home.UtcOffsetMinutes - home.UtcOffsetMinutes)).ThenByDescending(club => club.GetMembers(now, world.People).Count)
            .Select(club => world.Database.FindClubSummary(club.Id) ?? CreateSummary(world, club))
            .Where(club => club.Wisdom <= player.wallet.wisdom && club.MemberCount < ClubChoices.MaxMembers && CanJoin(club));
        var list = sharedClubs.Take(SuggestionCount - MaxSingleMemberClubs).Concat(singleMemberClubs.Take(MaxSingleMemberClubs))
            .Concat(sharedClubs.Skip(SuggestionCount - MaxSingleMemberClubs))
            .Concat(simulated).Concat(singleMemberClubs.Skip(MaxSingleMemberClubs)).DistinctBy(static club => club.Id).Take(SuggestionCount).ToList();
        // If there is still room, add clubs in other languages, as the player may have friends there.
        AddClubsToResponse(context, list.Count == SuggestionCount ? list
            : list.UnionBy(FindRealClubs(ClubCategory.Any), static club => club.Id).Take(SuggestionCount));

        List<ClubSummary> FindRealClubs(ClubCategory category) =>
        [
            .. world.Database.FindJoinableClubs(category, ClubRepository.FirstRealClubId, (int)home.Language, player.wallet.wisdom, ClubChoices.MaxMembers,
                now - _maxInactivity, 2 * SuggestionCount).Where(CanJoin),
        ];

        bool CanJoin(ClubSummary club) => club.Id != ownClubId && ClubRequests.GetSecondsUntilRejoin(world, player, club.Id) == 0;
    }

    public static void SearchClubs(RequestContext context)
    {
        var world = context.World;
        var searchText = TextCleaner.NormalizeForSearch(TextCleaner.Clean(context["club_name"], ClubChoices.MaxNameLength));
        var simulated = GetUnstoredClubs(world).Where(club => club.NormalizedName.Contains(searchText, StringComparison.Ordinal))
            .OrderByDescending(club => club.NormalizedName == searchText).Take(MaxSearchResults);
        AddClubsToResponse(context, world.Database.FindClubs(searchText, MaxSearchResults).Concat(simulated.Select(club => CreateSummary(world, club)))
            .OrderByDescending(club => TextCleaner.NormalizeForSearch(club.Name) == searchText).Take(MaxSearchResults));
    }

    /// <summary>Simulated clubs that aren't stored, as no real player has joined or applied yet.</summary>
    private static IEnumerable<SimulatedClub> GetUnstoredClubs(GameWorld world)
    {
        var storedIds = world.Database.GetStoredClubIds(world.People.Clubs.Count);
        return world.People.Clubs.Where(club => !storedIds.Contains(club.Id));
    }

    private static ClubSummary CreateSummary(GameWorld world, SimulatedClub club) => new(club.Id, club.Rules.Name, club.Rules.Color, club.Rules.Icon,
        club.Rules.WisdomRequired, club.Rules.RequiresApplication, club.GetMembers(world.Now, world.People).Count);

    private static void AddClubsToResponse(RequestContext context, IEnumerable<ClubSummary> clubs) => context.Add("clubs", clubs.Select(club => new ClubRow(
        club.Id, club.Name, club.Color, club.Icon, club.RequiresApplication ? ClubRules.JoinTypeByRequest : ClubRules.JoinTypeAnyone, club.MemberCount,
        context.Player.applications.Contains(club.Id) ? 1 : 0, club.Wisdom)).ToList());

    private sealed record ClubRow(int club_id, string club_name, int club_color, int club_icon, string join_type, int member_count,
        int pending, int wisdom_required);

    /// <summary>Responds with the details and the members of a club.</summary>
    public static void RespondWithClub(RequestContext context)
    {
        if (ClubRepository.Find(context.World, context.GetInt("club_id")) is not { } club)
        {
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        var leader = club.FindLeader(context.Now);
        var secondsUntilRejoin = ClubRequests.GetSecondsUntilRejoin(context.World, context.Player, club.id);
        var members = club.GetMembers(context.Now).Select(member =>
        {
            var profile = PublicProfile.Create(context.World, member.player, context.Player);
            return new MemberRow(profile.Name, profile.Id, profile.Avatar, "", member == leader ? "leader" : "member",
                profile.Id == context.Player.id ? 1 : 0, GetHelpCountThisWeek(context, member), GetWisdom(context, member), profile.CrownLevel);
        }).OrderByDescending(member => member.wisdom).ToList();
        context.Add("club_name", club.name).Add("club_description", club.description)
            .Add("club_color", club.color).Add("club_icon", club.icon)
            .Add("join_type", club.Rules.JoinType).Add("auto_leave", club.autoLeave).Add("wisdom_required", club.wisdomRequired)
            .Add("club_wisdom", members.Sum(member => member.wisdom)).Add("helps", members.Sum(member => member.helps))
            .Add("kicked_recently", secondsUntilRejoin > 0 ? 1 : 0).Add("kicked_wait", secondsUntilRejoin)
            .Add("member_count", members.Count).Add("members", members);
    }

    private sealed record MemberRow(string username, int user_id, int avatar, string avatar_url, string role, int self, int helps,
        int wisdom, int crown_level);

    private static int GetWisdom(RequestContext context, Club.Member member) => member.real
        ? context.World.FindPlayerSummary(member.player)?.Wisdom ?? 0
        : context.World.People[member.player].GetWisdom(context.Now);

    private static int GetHelpCountThisWeek(RequestContext context, Club.Member member)
    {
        if (member.real)
            return member.GetHelpCountThisWeek(context.Now);
        var person = context.World.People[member.player];
        return person.CountHelpGiven(context.Now) - person.CountHelpGiven(EventCalendar.GetWeekStart(context.Now));
    }
}
