using Morvane.Rules;

namespace Morvane.World.Clubs;

/// <summary>Handles a club's chat, and help between its members.</summary>
internal static class ClubChat
{
    public const int LinesShown = 60;
    private const int MostLinesAMinute = 15;

    private static readonly TimeSpan _lately = TimeSpan.FromDays(3), _betweenRequests = TimeSpan.FromSeconds(ClubHelp.Wait);

    /// <summary>
    /// How long chat entries can be read. The time is longer without simulated players, as a few friends may come only once a week.
    /// </summary>
    public static TimeSpan History(GameWorld world) => world.Settings.People ? _lately : TimeSpan.FromDays(30);

    /// <summary>
    /// Time from which on the player can read the chat. For new members, that is shortly before they joined, as earlier messages weren't meant for
    /// them. Members who return within a week don't count as new.
    /// </summary>
    private static DateTime ReadableSince(GameWorld world, Club club, int player)
    {
        var (kept, known) = (world.Now - History(world), club.members.Where(member => member.player == player).Min(static member => member.joined) - _lately);
        return kept > known ? kept : known;
    }

    public static void Show(Call call)
    {
        var (world, player, now) = (call.World, call.Player, call.Now);
        if (ClubBook.Of(call) is not { } club)
            return;
        player.readClub = now;
        // Skip entries of players who have deleted their accounts, as their names are unknown.
        var lines = club.Read(player.id, world.People, ReadableSince(world, club, player.id), now)
            .Where(entry => world.People.Has(entry.Player, now) || world.LookOf(entry.Player) is not null).TakeLast(LinesShown);
        var applicants = club.IsLedBy(player.id, now) ? club.Waiting(now) : [];
        call.Tell("member_count", club.At(now).Count()).Tell("online_count", club.At(now).Count(member => IsThere(world, member)))
            .Tell("chats", lines.Select(entry => Message.Of(world, entry, player)).ToList())
            .Tell("pending", applicants.Select(application => Applicant.Of(world, application.player, player)).ToList())
            .Tell("help_request_wait", Period.Seconds(player.askedForHelp + _betweenRequests - now));
    }

    private static bool IsThere(GameWorld world, Club.Member member) =>
        member.real ? world.IsOnline(member.player) : world.People[member.player].Plays(world.Now);

    public static void Say(Call call)
    {
        var (player, now) = (call.Player, call.Now);
        if (ClubBook.Of(call) is not { } club || Texts.Cleaned(call["text"], 200) is not { Length: > 0 } text
            || club.notes.Count(note => note.player == player.id && now - note.at < TimeSpan.FromMinutes(1)) >= MostLinesAMinute)
            return;
        call.World.News.Tell(club, club.Say(player.id, text, now));
        call.Store.NoteSpoken(player.id, club.id);
        ClubBook.Save(call.World, club);
        Objectives.Count(call, E_ObjectiveType.lets_chat);
    }

    public static void AskForHelp(Call call)
    {
        var (player, now) = (call.Player, call.Now);
        if (ClubBook.Of(call) is not { } club || now - player.askedForHelp < _betweenRequests)
            return;
        player.askedForHelp = now;
        Objectives.Count(call, E_ObjectiveType.request_help);
        call.World.News.Tell(club, club.Ask(player.id, call.World.People, now));
        ClubBook.Save(call.World, club);
    }

    /// <summary>Each member can help once each time that a request is posted, until it is complete.</summary>
    public static void Help(Call call)
    {
        var (player, now) = (call.Player, call.Now);
        if (ClubBook.Of(call) is not { } club
            || club.HelpOut(player.id, call.Int("user_id"), call.World.People, now) is not { } request)
            call.Refuse(Errors.HelpNotFound);
        else if (request.Received >= ClubHelp.Needed)
            call.Refuse(Errors.HelpIsFull);
        else
        {
            club.Find(player.id, now)!.CountHelp(now);
            call.World.News.Tell(club, request with { At = now, Received = request.Received + 1, IsProgress = true });
            ClubBook.Save(call.World, club);
            player.diary.helps++;
            Objectives.Count(call, E_ObjectiveType.help_club_members);
            player.wallet.Give(E_RewardType.coin, CoinsFor.Help);
        }
    }

    public static void Collect(Call call)
    {
        if (ClubBook.Of(call) is not { } club || !club.Collect(call.Player.id, call.World.People, call.Now))
            return;
        ClubBook.Save(call.World, club);
        call.Player.wallet.Give(E_RewardType.coin, CoinsFor.HelpRequest);
    }

    /// <summary>Adds the player's club to the response, and whether anything has happened there since the player last opened the chat.</summary>
    public static void Tell(Call call)
    {
        var (world, player, now) = (call.World, call.Player, call.Now);
        ClubRequests.HearLeaders(world, player);
        var club = ClubBook.Of(call);
        if (club is not null)
        {
            Visit(world, club, player.id);
            world.News.Listen(player.id, club);
        }
        var isLeader = club?.IsLedBy(player.id, now) ?? false;
        call.Tell("club_id", club?.id ?? 0).Tell("club_name", club?.name ?? "")
            .Tell("club_color", club?.color ?? 0).Tell("club_icon", club?.icon ?? 0)
            .Tell("club_role", club is null ? "none" : isLeader ? "leader" : "member")
            .Tell("new_club_activity", club is not null && HasNews(call, club) ? 1 : 0);
    }

    private static bool HasNews(Call call, Club club)
    {
        var (player, now, unread) = (call.Player, call.Now, ReadableSince(call.World, club, call.Player.id));
        if (player.readClub > unread)
            unread = player.readClub;
        return club.Read(player.id, call.World.People, unread, now).Exists(entry => entry.Player != player.id)
            || club.IsLedBy(player.id, now) && club.Waiting(now).Any(application => application.asked > unread);
    }

    /// <summary>Records the player's visit, and removes members who have been absent for too long.</summary>
    public static void Visit(GameWorld world, Club club, int player)
    {
        var now = world.Now;
        if (club.Find(player, now) is not { } member || !club.NoteVisit(member, now))
            return;
        club.PartWithMissing(now);
        ClubBook.Save(world, club);
    }
}
