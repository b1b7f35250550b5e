using Morvane.Rules;

namespace Morvane.World.Clubs;

/// <summary>Handles requests to found, join, lead and leave clubs.</summary>
internal static class ClubRequests
{
    private const int MostApplications = 10;

    /// <summary>
    /// Maximum number of clubs that a player can found, join or apply to per day. Otherwise, a script could flood clubs with chat entries.
    /// </summary>
    private const int MostEntries = 30;

    /// <summary>Time that the leader has to answer an application. After that, a newer application can replace it if there are too many.</summary>
    private static readonly TimeSpan _timeToAnswer = TimeSpan.FromDays(3);

    /// <summary>
    /// Players who withdraw an application and apply again within this time keep their place in the queue. Otherwise, applications that are renewed
    /// again and again could never be replaced, and would block the queue.
    /// </summary>
    private static readonly TimeSpan _placeIsKept = TimeSpan.FromDays(14);

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _day = TimeSpan.FromDays(1);

    /// <summary>
    /// Seconds until a club lets a kicked player return. The time is shorter without simulated players, as the members are probably friends.
    /// </summary>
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
            // The game still shows its player as the club's leader. This error makes it reload the data.
            call.Refuse(Errors.ClubNotFound);
            return;
        }
        club.Change(rules, call.Now);
        ClubBook.Save(call.World, club);
    }

    /// <summary>The player's club if they lead it, otherwise null.</summary>
    private static Club? Led(Call call) => ClubBook.Of(call) is { } club && club.IsLedBy(call.Player.id, call.Now) ? club : null;

    /// <summary>Reads the settings of a club from the request. Null if the name is missing.</summary>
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

    /// <summary>Makes the player a member of a club, or an applicant if the leader decides on new members.</summary>
    public static void Join(Call call)
    {
        var (world, player, now) = (call.World, call.Player, call.Now);
        if (ClubBook.Find(world, call.Int("club_id")) is not { } club || ShutOutFor(world, player, club.id) > 0 || !club.MayJoin(player, now)
            || club.MustBeAsked(now) && now - club.FirstOfTooMany(player.id)?.Place < _timeToAnswer || !MayEnter(call))
        {
            // The game would take any response but an error as success.
            call.Refuse(Errors.ClubNotFound);
            return;
        }
        Objectives.Count(call, E_ObjectiveType.join_a_club);
        // The join type may have changed since the player has opened the list of clubs.
        call.Tell("club_id", club.id).Tell("join_type", club.Rules.JoinType);
        if (club.MustBeAsked(now))
        {
            player.applications.Remove(club.id);
            // If the player has too many applications, withdraw the oldest one.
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
            // If the join type is "by_request", the game only shows that the player has applied. So notify this player as well that they have
            // joined.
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

    /// <summary>Called when the account is deleted: removes the player's applications, messages and membership.</summary>
    public static void Forget(GameWorld world, Player player)
    {
        foreach (var asked in player.applications.ToList())
            Withdraw(world, player, asked);
        // Also delete the messages that the player has written in earlier clubs.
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

    /// <summary>Rejects an application. The player can apply again.</summary>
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
    /// Checks whether simulated leaders have accepted any of the player's applications by now. The player joins the club that accepted first.
    /// </summary>
    public static void HearLeaders(GameWorld world, Player player)
    {
        var asked = (from number in player.applications
                     let club = ClubBook.Find(world, number)
                     where club is not null
                     from application in club.applications
                     where application.player == player.id
                     select (club, accepted: club.AnswerTo(application, world.People, world.Now))).ToList();
        // Only keep applications that the clubs still know. A deserted club may have been deleted, and its id given to another.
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

    /// <summary>Makes an applicant a member, and notifies them.</summary>
    /// <param name="at">
    /// When the leader accepted the application. The player is a member from then on, even if they return only later, e.g. during a tournament.
    /// </param>
    private static void Admit(GameWorld world, Player player, Club club, DateTime at)
    {
        Leave(world, player);
        world.News.Tell(club, club.Join(player.id, world.People, at), and: player.id);
        Enter(world, player, club);
    }

    /// <summary>Sets the player's club, and withdraws their other applications.</summary>
    private static void Enter(GameWorld world, Player player, Club club)
    {
        player.club = club.id;
        world.News.Listen(player.id, club);
        ClubBook.Save(world, club);
        foreach (var asked in player.applications.ToList())
            Withdraw(world, player, asked);
    }
}
