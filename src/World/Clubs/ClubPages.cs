using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Responds with lists of clubs, and with the details of one club.</summary>
internal static class ClubPages
{
    private const int Suggested = 20, MostFound = 50;

    /// <summary>
    /// How many clubs with a single real member are listed before simulated ones. The number is small, as somebody could found many such clubs and
    /// push all others off the list.
    /// </summary>
    private const int LonelyOnes = 3;

    /// <summary>Clubs without a visit for this long aren't suggested, as nobody is likely to answer.</summary>
    private static readonly TimeSpan _lively = TimeSpan.FromDays(10);

    /// <summary>
    /// Suggests clubs that the player may join. Real ones in the player's language come first, preferably with several real members, then simulated
    /// ones whose members play at similar times. Half of the places are for established clubs, which nobody can fake with many new accounts.
    /// </summary>
    public static void List(Call call)
    {
        var (world, player, now, home) = (call.World, call.Player, call.Now, ClubBook.HomeOf(call.Player));
        // Don't use player.club: that club may have removed the player.
        var own = ClubBook.Of(call)?.id;
        var shared = Real(Company.Established).Take(Suggested / 2).Union(Real(Company.Shared)).ToList();
        var lonely = Real(Company.Lonely);
        // A simulated club is stored once a real player has joined or applied. Show its stored data, but keep its place in the list.
        var simulated = world.People.Clubs.OrderByDescending(club => club.Home.Language == home.Language)
            .ThenBy(club => Math.Abs(club.Home.Minutes - home.Minutes)).ThenByDescending(club => club.MembersAt(now, world.People).Count)
            .Select(club => world.Store.CardOfClub(club.Id) ?? CardOf(world, club))
            .Where(club => club.Wisdom <= player.wallet.wisdom && club.Members < ClubChoices.MostMembers && MayEnter(club));
        var list = shared.Take(Suggested - LonelyOnes).Concat(lonely.Take(LonelyOnes)).Concat(shared.Skip(Suggested - LonelyOnes))
            .Concat(simulated).Concat(lonely.Skip(LonelyOnes)).DistinctBy(static club => club.Id).Take(Suggested).ToList();
        // If there is still room, add clubs in other languages, as friends may speak different ones.
        Tell(call, list.Count == Suggested ? list : list.UnionBy(Real(Company.Any), static club => club.Id).Take(Suggested));

        List<ClubCard> Real(Company company) =>
        [
            .. world.Store.ClubsWithRoom(company, ClubBook.FirstReal, (int)home.Language, player.wallet.wisdom, ClubChoices.MostMembers,
                now - _lively, 2 * Suggested).Where(MayEnter),
        ];

        bool MayEnter(ClubCard club) => club.Id != own && ClubRequests.ShutOutFor(world, player, club.Id) == 0;
    }

    public static void Search(Call call)
    {
        var (world, part) = (call.World, Texts.Folded(Texts.Cleaned(call["club_name"], ClubChoices.LongestName)));
        var simulated = Simulated(world).Where(club => club.FoldedName.Contains(part, StringComparison.Ordinal))
            .OrderByDescending(club => club.FoldedName == part).Take(MostFound);
        Tell(call, world.Store.FindClubs(part, MostFound).Concat(simulated.Select(club => CardOf(world, club)))
            .OrderByDescending(club => Texts.Folded(club.Name) == part).Take(MostFound));
    }

    /// <summary>Simulated clubs that aren't stored, as no real player has joined or applied.</summary>
    private static IEnumerable<SimulatedClub> Simulated(GameWorld world)
    {
        var real = world.Store.RealClubs(world.People.Clubs.Count);
        return world.People.Clubs.Where(club => !real.Contains(club.Id));
    }

    private static ClubCard CardOf(GameWorld world, SimulatedClub club) => new(club.Id, club.Rules.Name, club.Rules.Color, club.Rules.Icon,
        club.Rules.WisdomRequired, club.Rules.ByRequest, club.MembersAt(world.Now, world.People).Count);

    private static void Tell(Call call, IEnumerable<ClubCard> clubs) => call.Tell("clubs", clubs.Select(club => new Row(
        club.Id, club.Name, club.Color, club.Icon, club.ByRequest ? ClubRules.ByRequestWord : ClubRules.AnyoneWord, club.Members,
        call.Player.applications.Contains(club.Id) ? 1 : 0, club.Wisdom)).ToList());

    private sealed record Row(int club_id, string club_name, int club_color, int club_icon, string join_type, int member_count,
        int pending, int wisdom_required);

    public static void Show(Call call)
    {
        if (ClubBook.Find(call.World, call.Int("club_id")) is not { } club)
        {
            call.Refuse(Errors.ClubNotFound);
            return;
        }
        var (leader, shutOut) = (club.Leader(call.Now), ClubRequests.ShutOutFor(call.World, call.Player, club.id));
        var members = club.At(call.Now).Select(member =>
        {
            var face = Face.Of(call.World, member.player, call.Player);
            return new MemberRow(face.Name, face.Id, face.Avatar, "", member == leader ? "leader" : "member",
                face.Id == call.Player.id ? 1 : 0, HelpsThisWeek(call, member), Wisdom(call, member), face.CrownLevel);
        }).OrderByDescending(member => member.wisdom).ToList();
        call.Tell("club_name", club.name).Tell("club_description", club.description)
            .Tell("club_color", club.color).Tell("club_icon", club.icon)
            .Tell("join_type", club.Rules.JoinType).Tell("auto_leave", club.autoLeave).Tell("wisdom_required", club.wisdomRequired)
            .Tell("club_wisdom", members.Sum(member => member.wisdom)).Tell("helps", members.Sum(member => member.helps))
            .Tell("kicked_recently", shutOut > 0 ? 1 : 0).Tell("kicked_wait", shutOut)
            .Tell("member_count", members.Count).Tell("members", members);
    }

    private sealed record MemberRow(string username, int user_id, int avatar, string avatar_url, string role, int self, int helps,
        int wisdom, int crown_level);

    private static int Wisdom(Call call, Club.Member member) => member.real
        ? call.World.LookOf(member.player)?.Wisdom ?? 0
        : call.World.People[member.player].Wisdom(call.Now);

    private static int HelpsThisWeek(Call call, Club.Member member)
    {
        if (member.real)
            return member.HelpsThisWeek(call.Now);
        var person = call.World.People[member.player];
        return person.Helps(call.Now) - person.Helps(Calendar.Monday(call.Now));
    }
}
