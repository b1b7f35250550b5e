using System.Globalization;
using Morvane.Rules;
using Morvane.World.People;

namespace Morvane.World.Clubs;

/// <summary>Finding, founding, joining and leading clubs.</summary>
internal static class ClubRequests
{
    private const int Suggested = 20, MostFound = 50, MostApplications = 10;

    private static readonly string[] _joinTypes = ["anyone", "by_request"];

    public static void Create(Call call)
    {
        if (Read(call) is not { } rules)
            return;
        Leave(call);
        var (world, player) = (call.World, call.Player);
        var club = Club.Found(world.Store.NextClub(ClubBook.FirstReal), rules, HomeOf(player), player.id, world.People, call.Now);
        Enter(call.World, player, club);
        Objectives.Count(call, E_ObjectiveType.join_a_club);
        call.Tell("club_id", club.id);
    }

    public static void Edit(Call call)
    {
        if (ClubBook.Of(call) is not { } club || !club.IsLedBy(call.Player.id, call.Now) || Read(call) is not { } rules)
            return;
        club.Change(rules, call.Now);
        ClubBook.Save(call.World, club);
    }

    /// <summary>What a leader may set. None without a name.</summary>
    private static ClubRules? Read(Call call) => Texts.Cleaned(call["club_name"], 30) is not { Length: > 0 } name ? null : new(name,
        Texts.Cleaned(call["club_description"], 150), Math.Clamp(call.Int("club_color"), 0, ClubRules.Colors - 1),
        Math.Clamp(call.Int("club_icon"), 0, ClubRules.Icons - 1), Math.Clamp(call.Int("wisdom_required"), 0, ClubRules.WisdomChoices[^1]),
        call["join_type"] == _joinTypes[1], ClubRules.AutoLeaveChoices.Contains(call.Int("auto_leave")) ? call.Int("auto_leave") : 7);

    /// <summary>Where a player's neighbours live.</summary>
    private static Country HomeOf(Player player)
    {
        var language = Words.Language(player.Language);
        return Country.Find(player.country) is { Crowd: > 0 } country && country.Language == language ? country : Country.All.First(one => one.Language == language);
    }

    /// <summary>Clubs that the player may join: those of his language and his hours first, and real ones before simulated ones.</summary>
    public static void List(Call call)
    {
        var (world, player, now, home) = (call.World, call.Player, call.Now, HomeOf(call.Player));
        var real = world.Store.ClubsWithRoom((int)home.Language, ClubRules.MostMembers, 2 * Suggested);
        var known = world.Store.RealClubs(world.People.Clubs.Count);
        var simulated = world.People.Clubs.Where(club => !known.Contains(club.Id)).OrderByDescending(club => club.Home.Language == home.Language)
            .ThenBy(club => Math.Abs(club.Home.Minutes - home.Minutes)).ThenByDescending(club => club.Members.Count).Select(club => club.Id);
        call.Tell("clubs", real.Concat(simulated).Select(id => ClubBook.Find(world, id)!).Where(club => club.wisdomRequired <= player.wallet.wisdom
            && !club.IsFull(now) && !club.KickedRecently(player.id, now) && club.Find(player.id, now) is null).Take(Suggested).Select(club => Found(call, club)).ToList());
    }

    public static void Search(Call call)
    {
        var (world, part) = (call.World, Texts.Cleaned(call["club_name"], 30));
        var known = world.Store.RealClubs(world.People.Clubs.Count);
        var simulated = world.People.Clubs.Where(club => !known.Contains(club.Id) && club.Rules.Name.Contains(part, StringComparison.OrdinalIgnoreCase)).Select(club => club.Id);
        call.Tell("clubs", world.Store.FindClubs(part, MostFound).Concat(simulated).Take(MostFound).Select(id => Found(call, ClubBook.Find(world, id)!)).ToList());
    }

    private sealed record Row(int club_id, string club_name, int club_color, int club_icon, string join_type, int member_count, int pending, int wisdom_required);

    private static Row Found(Call call, Club club) => new(club.id, club.name, club.color, club.icon, _joinTypes[club.byRequest ? 1 : 0], club.At(call.Now).Count(),
        club.applications.Exists(application => application.player == call.Player.id) ? 1 : 0, club.wisdomRequired);

    public static void Show(Call call)
    {
        var now = call.Now;
        if (ClubBook.Find(call.World, call.Int("club_id")) is not { } club)
        {
            call.Refuse("club_not_found");
            return;
        }
        var leader = club.Leader(now);
        var members = club.At(now).Select(member =>
        {
            var face = Face.Of(call.World, member.player, call.Player);
            return new MemberRow(face.Name, member.player, face.Avatar, "", member == leader ? "leader" : "member", member.player == call.Player.id ? 1 : 0,
                HelpsThisWeek(call, member), Wisdom(call, member), face.CrownLevel);
        }).OrderByDescending(member => member.wisdom).ToList();
        call.Tell("club_name", club.name).Tell("club_description", club.description).Tell("club_color", club.color).Tell("club_icon", club.icon)
            .Tell("join_type", _joinTypes[club.byRequest ? 1 : 0]).Tell("auto_leave", club.autoLeave).Tell("member_count", members.Count)
            .Tell("wisdom_required", club.wisdomRequired).Tell("club_wisdom", members.Sum(member => member.wisdom)).Tell("helps", members.Sum(member => member.helps))
            .Tell("kicked_recently", club.KickedRecently(call.Player.id, now) ? 1 : 0).Tell("members", members);
    }

    private sealed record MemberRow(string username, int user_id, int avatar, string avatar_url, string role, int self, int helps, int wisdom, int crown_level);

    private static int Wisdom(Call call, Club.Member member) => member.real
        ? (member.player == call.Player.id ? call.Player : call.World.Player(member.player))?.wallet.wisdom ?? 0
        : call.World.People[member.player].Wisdom(call.Now);

    private static int HelpsThisWeek(Call call, Club.Member member)
    {
        if (member.real)
            return member.HelpsThisWeek(call.Now);
        ref readonly var person = ref call.World.People[member.player];
        return person.Helps(call.Now) - person.Helps(Calendar.Monday(call.Now));
    }

    /// <summary>Joins at once, or asks to where the leader wants to be asked.</summary>
    public static void Join(Call call)
    {
        var (player, now) = (call.Player, call.Now);
        if (ClubBook.Find(call.World, call.Int("club_id")) is not { } club)
            call.Refuse("club_not_found");
        else if (!club.KickedRecently(player.id, now) && !club.IsFull(now) && club.wisdomRequired <= player.wallet.wisdom && club.Find(player.id, now) is null)
        {
            call.Tell("club_id", club.id);
            Objectives.Count(call, E_ObjectiveType.join_a_club);
            if (!club.byRequest)
            {
                Leave(call);
                call.World.News.Tell(club, club.Join(player.id, call.World.People, now), except: player.id);
                Enter(call.World, player, club);
            }
            else if (player.applications.Count < MostApplications)
            {
                club.Apply(player.id, call.World.People, now);
                player.applications.Add(club.id);
                ClubBook.Save(call.World, club);
                HearLeaders(call.World, player);
            }
        }
    }

    public static void Cancel(Call call) => Withdraw(call.World, call.Player, call.Int("club_id"));

    private static void Withdraw(GameWorld world, Player player, int club)
    {
        if (player.applications.Remove(club) && ClubBook.Find(world, club) is { } asked && asked.applications.RemoveAll(one => one.player == player.id) > 0)
            ClubBook.Save(world, asked);
    }

    public static void Leave(Call call)
    {
        if (ClubBook.Of(call) is { } club)
        {
            call.World.News.Tell(club, club.Leave(club.Find(call.Player.id, call.Now)!, "leave", call.Now), except: call.Player.id);
            ClubBook.Save(call.World, club);
        }
        call.Player.club = 0;
    }

    /// <summary>Only the leader's word counts, and only for his own club.</summary>
    public static void Kick(Call call)
    {
        var (player, now, kicked) = (call.Player, call.Now, call.Int("user_id"));
        if (ClubBook.Of(call) is not { } club || !club.IsLedBy(player.id, now) || kicked == player.id || club.Find(kicked, now) is not { } member)
            return;
        call.World.News.Tell(club, club.Leave(member, "kick", now), and: kicked);
        ClubBook.Save(call.World, club);
        if (member.real && call.World.Player(kicked) is { } other)
            other.club = 0;
    }

    public static void Accept(Call call) => Decide(call, (club, application) =>
    {
        if (club.IsFull(call.Now))
            return;
        if (!application.real)
            call.World.News.Tell(club, club.Admit(application, call.Now));
        else if (call.World.Player(application.player) is { } player && ClubBook.Of(call.World, player) is null)
            Admit(call.World, player, club);
        else
            club.applications.Remove(application);
    });

    public static void Reject(Call call) => Decide(call, (club, application) => club.applications.Remove(application));

    private static void Decide(Call call, Action<Club, Club.Application> decide)
    {
        if (ClubBook.Of(call) is not { } club || !club.IsLedBy(call.Player.id, call.Now))
            return;
        if (club.Waiting(call.Now).FirstOrDefault(application => application.player == call.Int("user_id")) is not { } application)
        {
            call.Refuse("request_not_found");
            return;
        }
        decide(club, application);
        ClubBook.Save(call.World, club);
    }

    /// <summary>Simulated leaders may have thought about the player's applications. He gets into the first club that says yes.</summary>
    public static void HearLeaders(GameWorld world, Player player)
    {
        foreach (var (club, application) in player.applications.Select(asked => ClubBook.Find(world, asked)).OfType<Club>()
            .SelectMany(club => club.applications.Where(one => one.player == player.id), (club, application) => (club, application)).OrderBy(one => one.application.accepted).ToList())
            if (application.accepted > world.Now)
                world.News.Expect(player.id, application.accepted);
            else if (!club.IsFull(world.Now))
            {
                Admit(world, player, club);
                return;
            }
    }

    /// <summary>An applicant becomes a member, and hears of it at once.</summary>
    private static void Admit(GameWorld world, Player player, Club club)
    {
        world.News.Tell(club, club.Join(player.id, world.People, world.Now), and: player.id);
        Enter(world, player, club);
    }

    /// <summary>He no longer asks elsewhere.</summary>
    private static void Enter(GameWorld world, Player player, Club club)
    {
        player.club = club.id;
        world.News.Listen(player.id, club);
        ClubBook.Save(world, club);
        foreach (var asked in player.applications.ToList())
            Withdraw(world, player, asked);
        player.applications.Clear();
    }
}
