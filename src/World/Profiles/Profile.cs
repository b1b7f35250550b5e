using System.Globalization;
using Morvane.Rules;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World.Profiles;

/// <summary>What players see of each other and of themselves.</summary>
internal static class Profile
{
    public static void Show(Call call)
    {
        var asked = call.Int("user_id");
        if (asked > 0 && asked != call.Player.id)
            Objectives.Count(call, E_ObjectiveType.view_a_profile);
        if (call.World.People.Has(asked))
            ShowSimulated(call, asked);
        else if (asked == 0 || asked == call.Player.id)
            ShowReal(call, call.Player);
        else if (call.World.Player(asked) is { } other)
            ShowReal(call, other);
    }

    private static void ShowReal(Call call, Player player)
    {
        var (now, diary) = (call.Now, player.diary);
        Show(call, player.id, ClubBook.Of(call.World, player)?.Rules, player.club, call.World.IsOnline(player.id), new(diary.helps, player.wallet.wisdom,
            call.Store.LastWin(player.id), Math.Max(diary.games, call.Store.LastWin(player.id)), (int)(now - diary.began).TotalSeconds, diary.challenges, diary.trophies.Count,
            diary.trophies, player.season.crowns), player.tilesets, player.avatars);
    }

    private static void ShowSimulated(Call call, int number)
    {
        var (person, now) = (call.World.People[number], call.Now);
        var (levels, trophies) = (person.Levels(now), person.Trophies(now).ToList());
        // He may have come to the player's own club, or left it.
        var own = ClubBook.Of(call);
        var club = own?.Find(number, now) is not null ? own : call.World.People.ClubOf(number) is { } simulated && simulated.Id != own?.id ? ClubBook.Find(call.World, simulated.Id) : null;
        Show(call, number, club?.Rules, club?.id ?? 0, person.Plays(now), new(person.Helps(now), person.Wisdom(now), levels, levels + levels / 6,
            (int)(now - person.Began).TotalSeconds, person.DailyChallenges(now), trophies.Count, trophies, [.. person.CrownsWon(now)]),
            [.. person.Tilesets], person.Avatar >= Person.FirstFinerAvatar ? [person.Avatar] : []);
    }

    private static void Show(Call call, int id, ClubRules? club, int clubId, bool online, Stats stats, List<int> tilesets, List<int> avatars)
    {
        var face = Face.Of(call.World, id, call.Player);
        call.Tell("username", face.Name).Tell("country", face.Country).Tell("avatar", face.Avatar).Tell("crown_level", face.CrownLevel)
            .Tell("club_name", club?.Name ?? "").Tell("club_id", club is null ? 0 : clubId).Tell("club_color", club?.Color ?? 0).Tell("club_icon", club?.Icon ?? 0)
            .Tell("online", online ? 1 : 0).Tell("stats", stats).Tell("tilesets", tilesets).Tell("avatars", avatars);
    }

    private sealed record Stats(int club_members_helped, int wisdom, int levels_completed, int games_played, int playing_since, int daily_challenges_completed,
        int trophies_won, List<string> trophies, List<string> crowns);
}
