using Morvane.World.Clubs;
using Morvane.World.Profiles;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>All that a game can ask for. Each feature adds its requests here, beside their kin.</summary>
internal static class Requests
{
    /// <summary>Things that happened to the player. His game sends them until they are answered, so an answer may be asked for twice.</summary>
    private static readonly Dictionary<string, Action<Call>> _told = new()
    {
        ["recoverable_account_used"] = Accounts.LeaveForFoundAccount,
        ["account_connect"] = Identities.Connect,
        ["account_recover"] = Identities.Recover,
        ["account_disconnect"] = Identities.Disconnect,
        ["settings_update"] = PlayerSettings.Update,
        ["ab_test"] = TestGroups.Note,

        ["level_start"] = Progress.Start,
        ["level_complete"] = Progress.Complete,
        ["level_feedback"] = Progress.Rate,
        ["golden_match"] = Progress.GoldenMatch,

        ["zen_event_claim"] = ZenEvents.Claim,
        ["club_leave"] = ClubRequests.Leave,
        ["club_accept"] = ClubRequests.Accept,
        ["club_reject"] = ClubRequests.Reject,
        ["club_chat"] = ClubChat.Say,
        ["club_help_request"] = ClubChat.AskForHelp,
        ["club_help"] = ClubChat.Help,
        ["club_help_collect"] = ClubChat.Collect,

        ["booster_use"] = Ledger.UseBooster,
        ["level_revive"] = Ledger.Revive,

        ["daily_gift"] = Ledger.DailyGift,
        ["holiday_season_gift"] = Ledger.HolidayGift,
        ["announcement_collect"] = Announcements.Collect,
        ["objectives_collect"] = Objectives.Collect,
        ["friend_joined"] = Friends.Join,
        ["friend_reward_claim"] = Friends.Claim,

        ["claim_thunder"] = Ledger.ClaimThunder,
        ["free_coins"] = Ledger.FreeCoins,
        ["claim_level_coins"] = Ledger.LevelCoins,
        ["iap_purchase"] = Shop.Buy,
        ["ingame_purchase"] = Ledger.Buy,
    };

    /// <summary>Questions: what is to be shown now.</summary>
    private static readonly Dictionary<string, Action<Call>> _asked = new()
    {
        ["hello"] = _ => { },
        ["user_reload"] = Reload.Answer,
        ["objectives"] = Objectives.Tell,
        ["shop_items"] = Shop.Tell,
        ["golden_tournament"] = GoldenTournament.Rankings,
        ["golden_tournament_result"] = GoldenTournament.Result,
        ["club_tournament"] = ClubTournament.Rankings,
        ["club_tournament_result"] = ClubTournament.Result,
        ["zen_event"] = ZenEvents.Show,
        ["club_create"] = ClubRequests.Create,
        ["club_edit"] = ClubRequests.Edit,
        ["club_list"] = ClubPages.List,
        ["club_search"] = ClubPages.Search,
        ["club_profile"] = ClubPages.Show,
        ["club_join"] = ClubRequests.Join,
        ["club_cancel"] = ClubRequests.Cancel,
        ["club_kick"] = ClubRequests.Kick,
        ["club_chats"] = ClubChat.Show,
        ["player_profile"] = Profile.Show,
        ["leaderboards"] = Leaderboards.Show,
    };

    public static IEnumerable<string> All => _told.Keys.Concat(_asked.Keys);

    /// <returns>None if the visit is to end.</returns>
    public static string? Answer(GameWorld world, Visit visit, Envelope request, HomeCopy? home)
    {
        if (request.Request == "user_register")
            return visit.MayRegister() ? Answer(world, visit, request, Accounts.Register) : null;
        if (request.Request == "user_auth")
        {
            var mayEnter = false;
            return world.Do(() => mayEnter = Accounts.MayEnter(world, visit, request)) && mayEnter ? Answer(world, visit, request, Accounts.LogIn) : null;
        }
        if (visit.Player == 0)
            return null;
        if (_asked.TryGetValue(request.Request, out var question))
            return Answer(world, visit, request, question, home);
        if (visit.Replays && world.Store.AnswerTo(visit.Player, request.Signature) is { } before)
            return before;
        // A request without an answer would be sent again at each login, so also one that nobody knows gets one.
        return Answer(world, visit, request, call =>
        {
            _told.GetValueOrDefault(request.Request)?.Invoke(call);
            world.Store.NoteAnswer(call.Player.id, request.Signature, call.Player.logins, call.Answer);
        }, home);
    }

    private static string Answer(GameWorld world, Visit visit, Envelope request, Action<Call> work, HomeCopy? home = null)
    {
        var call = new Call(world, visit, request, home);
        return world.Do(() => work(call)) ? call.Answer : new Call(world, visit, request, null).Answer;
    }
}
