using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Profiles;

/// <summary>Responds with the profiles of real and simulated players.</summary>
internal static class Profile
{
    public static void Show(Call call)
    {
        var asked = call.Int("user_id");
        if (asked > 0 && asked != call.Player.id)
            Objectives.Count(call, E_ObjectiveType.view_a_profile);
        if (call.World.People.Has(asked, call.Now))
            ShowSimulated(call, asked);
        else if ((asked == 0 ? call.Player : call.World.Player(asked)) is { } player)
            ShowReal(call, player);
    }

    private static void ShowReal(Call call, Player player)
    {
        var (diary, levels) = (player.diary, call.Store.LastWin(player.id));
        Tell(call, player.id, ClubBook.Of(call.World, player), call.World.IsOnline(player.id));
        call.Tell("tilesets", player.tilesets).Tell("avatars", player.avatars).Tell("stats", new Stats(
            diary.helps, player.wallet.wisdom, levels, Math.Max(diary.games, levels), Period.Seconds(call.Now - diary.began),
            diary.challenges, diary.trophies.Count, diary.trophies, player.season.CrownsBefore(Calendar.Season(call.Now))));
    }

    private static void ShowSimulated(Call call, int number)
    {
        var person = call.World.People[number];
        var now = call.Now;
        var (levels, trophies) = (person.Levels(now), person.Trophies(now).ToList());
        Tell(call, number, ClubOf(call, number), person.Plays(now));
        List<int> avatars = person.Avatar >= Person.FirstFinerAvatar ? [person.Avatar] : [];
        call.Tell("tilesets", person.Tilesets.ToList()).Tell("avatars", avatars)
            .Tell("stats", new Stats(person.Helps(now), person.Wisdom(now), levels, levels + levels / 6,
                Period.Seconds(now - person.Began), person.DailyChallenges(now), trophies.Count, trophies, [.. person.CrownsWon(now)]));
    }

    /// <summary>The club of a simulated player. They may have left their original club, or have joined that of the requesting player.</summary>
    private static Club? ClubOf(Call call, int number)
    {
        bool IsThere(Club? club) => club?.Find(number, call.Now) is not null;
        if (ClubBook.Of(call) is var own && IsThere(own))
            return own;
        return call.World.People.ClubOf(number) is { Id: var id } && ClubBook.Find(call.World, id) is var club && IsThere(club) ? club : null;
    }

    private static void Tell(Call call, int id, Club? club, bool isOnline)
    {
        var face = Face.Of(call.World, id, call.Player);
        call.Tell("username", face.Name).Tell("country", face.Country).Tell("avatar", face.Avatar).Tell("crown_level", face.CrownLevel)
            .Tell("club_name", club?.name ?? "").Tell("club_id", club?.id ?? 0)
            .Tell("club_color", club?.color ?? 0).Tell("club_icon", club?.icon ?? 0).Tell("online", isOnline ? 1 : 0);
    }

    private sealed record Stats(int club_members_helped, int wisdom, int levels_completed, int games_played, int playing_since,
        int daily_challenges_completed, int trophies_won, List<string> trophies, List<string> crowns);
}
