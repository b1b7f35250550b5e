using Morvane.Rules;
using Morvane.World.Tournaments;

namespace Morvane.World.Clubs;

/// <summary>Handles requests to found, join, lead and leave clubs.</summary>
internal static class ClubRequests
{
    /// <summary>
    /// Maximum number of clubs that a player can found, join or apply to per day. Without a limit, a script could flood clubs with chat entries.
    /// </summary>
    private const int MaxJoinsPerDay = 30;

    private static readonly TimeSpan _week = TimeSpan.FromDays(7), _day = TimeSpan.FromDays(1);

    /// <summary>
    /// Seconds until a club lets a kicked player return; 0 if the player can join. The time is shorter without simulated players, as the members are
    /// probably friends.
    /// </summary>
    public static int GetSecondsUntilRejoin(GameWorld world, Player player, int clubId)
    {
        var kickTime = player.kickedFrom.GetValueOrDefault($"{clubId}");
        var waitingTime = world.Settings.HasSimulatedPlayers ? _week : _day;
        return Period.ToSeconds(kickTime + waitingTime - world.Now);
    }

    /// <summary>Founds a club. The player leaves their previous one.</summary>
    public static void Create(RequestContext context)
    {
        var world = context.World;
        var player = context.Player;
        var rules = ReadRules(context);
        if (rules is null || !TryUseJoinQuota(context))
        {
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        ClubMembership.Leave(world, player);
        var club = new Club
        {
            id = world.Database.Clubs.GetUnusedId(),
            home = ClubRepository.GetHomeCountry(player).Code,
            Rules = rules,
            members = [new ClubMember { player = player.id, real = true, leads = true, joined = context.Now, seen = context.Now }],
        };
        new SimulatedMemberPlanner(club, world.People).PlanFirstMembers(context.Now);
        ClubMembership.Enter(world, player, club);
        Objectives.AddProgress(context, E_ObjectiveType.join_a_club);
        context.Add("club_id", club.id);
    }

    /// <summary>Changes the settings of the club that the player leads.</summary>
    public static void Edit(RequestContext context)
    {
        var club = ClubRepository.FindClubLedByPlayer(context);
        var rules = ReadRules(context);
        if (club is null || rules is null)
        {
            // Unless the name is missing, the game's data is outdated, as the game still treats the player as the leader. This error makes it request
            // the data again.
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        club.ChangeRules(rules, context.Now);
        ClubRepository.Save(context.World, club);
    }

    /// <summary>Reads the settings of a club from the request. Null if the name is missing.</summary>
    private static ClubRules? ReadRules(RequestContext context)
    {
        var name = TextCleaner.Clean(context["club_name"], ClubChoices.MaxNameLength);
        if (name.Length == 0)
            return null;
        var autoLeaveDays = context.GetInt("auto_leave");
        if (!ClubChoices.InactiveDaysBeforeRemoval.Contains(autoLeaveDays))
            autoLeaveDays = 7;
        return new(
            name,
            TextCleaner.Clean(context["club_description"], ClubChoices.MaxDescriptionLength),
            Color: Math.Clamp(context.GetInt("club_color"), 0, ClubChoices.EmblemColorCount - 1),
            Icon: Math.Clamp(context.GetInt("club_icon"), 0, ClubChoices.EmblemIconCount - 1),
            WisdomRequired: Math.Clamp(context.GetInt("wisdom_required"), 0, ClubChoices.WisdomRequirements[^1]),
            RequiresApplication: context["join_type"] == ClubRules.JoinTypeByRequest,
            autoLeaveDays);
    }

    /// <summary>Counts an attempt to found, join or apply to a club. Returns false if the daily limit is reached.</summary>
    private static bool TryUseJoinQuota(RequestContext context) => context.Player.clubs.TryCountAction("", DateOnly.FromDateTime(context.Now), MaxJoinsPerDay);

    /// <summary>Makes the player a member of a club, or an applicant if the leader has to accept new members.</summary>
    public static void Join(RequestContext context)
    {
        var club = ClubRepository.Find(context.World, context.GetInt("club_id"));
        if (club is null || !CanJoin(context, club) || !TryUseJoinQuota(context))
        {
            // Respond with an error, as the game would treat any other response as a success.
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        Objectives.AddProgress(context, E_ObjectiveType.join_a_club);
        var mustApply = club.RequiresApplication(context.Now);
        // Tells the game whether the player has joined or only applied. The join type may have changed since the player opened the list of clubs, and a
        // deserted club accepts everybody at once.
        context.Add("club_id", club.id).Add("join_type", mustApply ? ClubRules.JoinTypeByRequest : ClubRules.JoinTypeAnyone);
        if (mustApply)
            ClubApplications.Apply(context, club);
        else
            JoinImmediately(context, club);
    }

    /// <summary>Whether the player can join the club or apply to it.</summary>
    private static bool CanJoin(RequestContext context, Club club)
    {
        var player = context.Player;
        if (GetSecondsUntilRejoin(context.World, player, club.id) > 0 || !club.CanBeJoinedBy(player, context.Now))
            return false;
        return !club.RequiresApplication(context.Now) || ClubApplications.HasRoom(club, player.id, context.Now);
    }

    private static void JoinImmediately(RequestContext context, Club club)
    {
        var player = context.Player;
        ClubMembership.Leave(context.World, player);
        var entry = club.AddRealMember(player.id, context.World.People, context.Now);
        context.World.ClubNotifier.Notify(club, entry, excludedPlayerId: player.id);
        ClubMembership.Enter(context.World, player, club);
    }

    public static void Leave(RequestContext context) => ClubMembership.Leave(context.World, context.Player);

    /// <summary>Removes another member from the club that the player leads.</summary>
    public static void Kick(RequestContext context)
    {
        var club = ClubRepository.FindClubLedByPlayer(context);
        if (club is null)
        {
            context.Refuse(Errors.ClubNotFound);
            return;
        }
        var member = club.FindMember(context.GetInt("user_id"), context.Now);
        if (member is not null && member.player != context.Player.id)
            Kick(context.World, club, member);
    }

    private static void Kick(GameWorld world, Club club, ClubMember member)
    {
        var entry = club.RemoveMember(member, ChatEntryKind.Kicked, world.Now);
        world.ClubNotifier.Notify(club, entry, additionalPlayerId: member.player);
        ClubRepository.Save(world, club);
        var kickedPlayer = member.real ? world.FindPlayer(member.player) : null;
        if (kickedPlayer is null)
            return;
        kickedPlayer.club = 0;
        ClubTournament.EndParticipation(world, kickedPlayer);
        ClubMembership.RemoveOldEntries(kickedPlayer.kickedFrom, world.Now - _week);
        kickedPlayer.kickedFrom[$"{club.id}"] = world.Now;
    }
}
