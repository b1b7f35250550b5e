using Morvane.Rules;

namespace Morvane.World.Clubs;

/// <summary>Founding, joining, leading and leaving clubs.</summary>
internal static class ClubRequests
{
    private const int MostApplications = 10;

    /// <summary>In a day. Each is written into the book of the club, and most into its chat.</summary>
    private const int MostEntries = 30;

    /// <summary>So much time a leader has for each who asks, however many come after him.</summary>
    private static readonly TimeSpan _timeToAnswer = TimeSpan.FromDays(3);

    /// <summary>Who takes his application back and asks anew within this time keeps his place: nobody holds a line closed by that.</summary>
    private static readonly TimeSpan _placeIsKept = TimeSpan.FromDays(14);

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _day = TimeSpan.FromDays(1);

    /// <summary>Seconds until a club that has put the player out lets him in again. Friends make it up sooner.</summary>
    public static int ShutOutFor(GameWorld world, Player player, int club) =>
        Period.Seconds(player.kickedFrom.GetValueOrDefault($"{club}") + (world.Settings.People ? _week : _day) - world.Now);

    public static void Create(Call call)
    {
        if (Read(call) is not { } rules || !MayEnter(call))
        {
            call.Refuse(Errors.ClubNotFound);
            return;
        }
        Leave(call);
        var (world, player) = (call.World, call.Player);
        var number = world.Store.NextClub(ClubBook.FirstReal);
        var club = Club.Found(number, rules, ClubBook.HomeOf(player), player.id, world.People, call.Now);
        Enter(world, player, club);
        Objectives.Count(call, E_ObjectiveType.join_a_club);
        call.Tell("club_id", club.id);
    }

    public static void Edit(Call call)
    {
        if (Led(call) is not { } club || Read(call) is not { } rules)
        {
            // He led it until now, as his game believes: so it asks how things are.
            call.Refuse(Errors.ClubNotFound);
            return;
        }
        club.Change(rules, call.Now);
        ClubBook.Save(call.World, club);
    }

    /// <summary>The player's club, if he leads it: only then his word counts there.</summary>
    private static Club? Led(Call call) => ClubBook.Of(call) is { } club && club.IsLedBy(call.Player.id, call.Now) ? club : null;

    /// <summary>What a leader may set. None without a name.</summary>
    private static ClubRules? Read(Call call)
    {
        var autoLeave = call.Int("auto_leave");
        return Texts.Cleaned(call["club_name"], ClubChoices.LongestName) is not { Length: > 0 } name ? null : new(
            name,
            Texts.Cleaned(call["club_description"], ClubChoices.LongestDescription),
            Math.Clamp(call.Int("club_color"), 0, ClubChoices.Colors - 1),
            Math.Clamp(call.Int("club_icon"), 0, ClubChoices.Signs - 1),
            Math.Clamp(call.Int("wisdom_required"), 0, ClubChoices.Wisdom[^1]),
            call["join_type"] == ClubRules.ByRequestWord,
            ClubChoices.AutoLeaveDays.Contains(autoLeave) ? autoLeave : 7);
    }

    private static bool MayEnter(Call call) => call.Player.clubs.Allow("", DateOnly.FromDateTime(call.Now), MostEntries);

    /// <summary>Joins at once, or asks to where the leader wants to be asked.</summary>
    public static void Join(Call call)
    {
        var (world, player, now) = (call.World, call.Player, call.Now);
        if (ClubBook.Find(world, call.Int("club_id")) is not { } club || ShutOutFor(world, player, club.id) > 0 || !club.MayJoin(player, now)
            || club.MustBeAsked(now) && now - club.FirstOfTooMany(player.id)?.Place < _timeToAnswer || !MayEnter(call))
        {
            // Any answer would tell the game that it worked.
            call.Refuse(Errors.ClubNotFound);
            return;
        }
        Objectives.Count(call, E_ObjectiveType.join_a_club);
        // The leader may have changed it since the player looked.
        call.Tell("club_id", club.id).Tell("join_type", club.Rules.JoinType);
        if (club.MustBeAsked(now))
        {
            player.applications.Remove(club.id);
            // Who asks everywhere no longer waits for those whom he asked first.
            if (player.applications.Count >= MostApplications)
                Withdraw(world, player, player.applications[0]);
            if (club.FirstOfTooMany(player.id) is { } first)
                Refuse(world, club, first);
            Forget(player.askedFirst, now - _placeIsKept);
            player.askedFirst.TryAdd($"{club.id}", now);
            club.Apply(player.id, world.People, player.askedFirst[$"{club.id}"], now);
            world.News.Tell(club, new Entry("", Entry.Applies, player.id, now));
            player.applications.Add(club.id);
            ClubBook.Save(world, club);
            HearLeaders(world, player);
        }
        else
        {
            Leave(call);
            // His game takes any answer of a club that wants to be asked for a "wait": it has to hear more.
            world.News.Tell(club, club.Join(player.id, world.People, now), except: club.byRequest ? 0 : player.id);
            Enter(world, player, club);
        }
    }

    public static void Cancel(Call call) => Withdraw(call.World, call.Player, call.Int("club_id"));

    private static void Withdraw(GameWorld world, Player player, int club)
    {
        if (player.applications.Remove(club) && ClubBook.Find(world, club) is { } asked
            && asked.applications.RemoveAll(application => application.player == player.id) > 0)
            ClubBook.Save(world, asked);
    }

    public static void Leave(Call call) => Leave(call.World, call.Player);

    private static void Leave(GameWorld world, Player player)
    {
        if (ClubBook.Of(world, player) is { } club)
        {
            world.News.Tell(club, club.Leave(club.Find(player.id, world.Now)!, "leave", world.Now), except: player.id);
            ClubBook.Save(world, club);
        }
        player.club = 0;
    }

    /// <summary>His account ends, and with it what he has said and asked for.</summary>
    public static void Forget(GameWorld world, Player player)
    {
        foreach (var asked in player.applications.ToList())
            Withdraw(world, player, asked);
        // He may have spoken in others before this one.
        foreach (var number in world.Store.ClubsThatQuote(player.id))
            if (ClubBook.Find(world, number) is { } club && club.notes.RemoveAll(note => note.player == player.id && note.text.Length > 0) > 0)
                ClubBook.Count(world, club);
        Leave(world, player);
    }

    public static void Kick(Call call)
    {
        var (world, kicked) = (call.World, call.Int("user_id"));
        if (Led(call) is not { } club)
            call.Refuse(Errors.ClubNotFound);
        else if (kicked != call.Player.id && club.Find(kicked, call.Now) is { } member)
            Kick(world, club, member);
    }

    private static void Kick(GameWorld world, Club club, Club.Member member)
    {
        world.News.Tell(club, club.Leave(member, "kick", world.Now), and: member.player);
        ClubBook.Save(world, club);
        if (!member.real || world.Player(member.player) is not { } other)
            return;
        other.club = 0;
        Forget(other.kickedFrom, world.Now - _week);
        other.kickedFrom[$"{club.id}"] = world.Now;
    }

    private static void Forget(Dictionary<string, DateTime> clubs, DateTime before)
    {
        foreach (var (club, _) in clubs.Where(one => one.Value < before).ToList())
            clubs.Remove(club);
    }

    public static void Accept(Call call) => Decide(call, (club, application) =>
    {
        var world = call.World;
        if (club.IsFull(call.Now))
            return;
        if (!application.real)
            world.News.Tell(club, club.Admit(application, call.Now));
        else if (world.Player(application.player) is { } player && ClubBook.Of(world, player) is null)
            Admit(world, player, club, world.Now);
        else
            Refuse(world, club, application);
    });

    public static void Reject(Call call) => Decide(call, (club, application) => Refuse(call.World, club, application));

    /// <summary>He may ask again, here or elsewhere.</summary>
    private static void Refuse(GameWorld world, Club club, Club.Application application)
    {
        club.applications.Remove(application);
        if (application.real)
            world.Player(application.player)?.applications.Remove(club.id);
    }

    private static void Decide(Call call, Action<Club, Club.Application> decide)
    {
        if (Led(call) is not { } club)
            return;
        if (club.Waiting(call.Now).FirstOrDefault(application => application.player == call.Int("user_id")) is not { } application)
        {
            call.Refuse(Errors.RequestNotFound);
            return;
        }
        decide(club, application);
        ClubBook.Save(call.World, club);
    }

    /// <summary>
    /// Simulated leaders may have thought about the player's applications. He gets into the first club that says yes.
    /// </summary>
    public static void HearLeaders(GameWorld world, Player player)
    {
        var asked = (from number in player.applications
                     let club = ClubBook.Find(world, number)
                     where club is not null
                     from application in club.applications
                     where application.player == player.id
                     select (club, accepted: club.AnswerTo(application, world.People, world.Now))).ToList();
        // A club that all have left may be gone, and its number another's.
        player.applications = asked.ConvertAll(one => one.club.id);
        foreach (var (club, accepted) in asked.OrderBy(one => one.accepted))
            if (accepted > world.Now)
                world.News.Expect(player.id, accepted);
            else if (!club.IsFull(world.Now))
            {
                Admit(world, player, club, accepted);
                return;
            }
    }

    /// <summary>An applicant becomes a member, and hears of it at once.</summary>
    /// <param name="at">When the leader said yes: before a tournament, say, though the player comes back during it.</param>
    private static void Admit(GameWorld world, Player player, Club club, DateTime at)
    {
        Leave(world, player);
        world.News.Tell(club, club.Join(player.id, world.People, at), and: player.id);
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
    }
}
