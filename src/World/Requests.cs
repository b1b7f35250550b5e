using Morvane.World.Clubs;
using Morvane.World.Profiles;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>All requests of the game. Each feature adds its own, next to related ones.</summary>
internal static class Requests
{
    /// <summary>
    /// Requests that report what the player has done. The game repeats them until it gets a response, so the server must not process them twice.
    /// </summary>
    private static readonly Dictionary<string, Action<Call>> _told = new()
    {
        ["recoverable_account_used"] = Accounts.LeaveForFoundAccount,
        ["account_keep"] = Accounts.Keep,
        ["account_connect"] = Identities.Connect,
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

    /// <summary>Requests whose result the game shows at once, mostly queries. If the game repeats one, it is processed again.</summary>
    private static readonly Dictionary<string, Action<Call>> _asked = new()
    {
        ["hello"] = _ => { },
        // Not in _told, as responses to those requests are stored. This response contains an access token, which must not be stored.
        ["account_recover"] = Identities.Recover,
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
    public static bool IsTold(string request) => _told.ContainsKey(request);

    /// <returns>The response; null to close the connection.</returns>
    public static string? Answer(GameWorld world, Visit visit, Envelope request, HomeCopy? home)
    {
        if (request.Request == "user_register")
            return visit.MayRegister() ? Answer(world, visit, request, Accounts.Register) : null;
        if (request.Request == "user_auth")
        {
            var mayEnter = false;
            if (world.Do(() => mayEnter = Accounts.MayEnter(world, visit, request)) is not null)
                return null;
            visit.IsUnknown = !mayEnter;
            return mayEnter ? Answer(world, visit, request, Accounts.LogIn) : null;
        }
        if (visit.Player == 0)
            return null;
        if (_told.TryGetValue(request.Request, out var told))
            return Answer(world, visit, request, call => DoOnce(call, told), home);
        // Respond to unknown requests as well. Otherwise, the game would repeat them after each login.
        return Answer(world, visit, request, _asked.GetValueOrDefault(request.Request, static _ => { }), home);
    }

    private static void DoOnce(Call call, Action<Call> work)
    {
        var (store, visit, now, player, signature) = (call.Store, call.Visit, call.Now, call.Player.id, call.Signature);
        visit.HasTold = true;
        if (visit.Replays && store.AnswerTo(player, signature, now) is { } before)
        {
            call.Repeat(before);
            return;
        }
        work(call);
        // This request has deleted the account, so the game can't repeat it.
        if (visit.Player == 0)
            return;
        store.NoteAnswer(player, signature, call.IsPlain ? null : call.Answer, now);
        call.NoteAsLast(isNew: !visit.Replays);
        if (++visit.Noted % 1000 == 0)
            store.ForgetTooMany(player);
        if (visit.Replays || (now - visit.Tidied).Duration() < TimeSpan.FromMinutes(1))
            return;
        visit.Tidied = now;
        store.ForgetArrived(player, now);
    }

    private static string? Answer(GameWorld world, Visit visit, Envelope request, Action<Call> work, HomeCopy? home = null)
    {
        var call = new Call(world, visit, request, home);
        if (world.Do(() => work(call)) is not { } error)
            return call.Answer;
        // Without a response, the game repeats the request.
        return world.GivesUp(IsTold(request.Request) ? request.Signature : $"{visit.Player} {request.Request}", error)
            ? new Call(world, visit, request, null).Answer : null;
    }
}
