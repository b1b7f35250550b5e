using Morvane.World.Clubs;
using Morvane.World.Profiles;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Passes each request to its handler. Each feature adds its requests here, next to related ones.</summary>
internal static class RequestRouter
{
    /// <summary>
    /// Requests that report what the player has done. The game repeats them until it gets a response, so the server must not process them twice.
    /// </summary>
    private static readonly Dictionary<string, Action<RequestContext>> _reportHandlers = new()
    {
        ["recoverable_account_used"] = Accounts.SwitchToFoundAccount,
        ["account_keep"] = Accounts.CancelDeletion,
        ["account_connect"] = Identities.Connect,
        ["account_disconnect"] = Identities.Disconnect,
        ["settings_update"] = PlayerSettings.Update,
        ["ab_test"] = TestGroups.SaveGroup,

        ["level_start"] = Progress.StartLevel,
        ["level_complete"] = Progress.HandleWin,
        ["level_feedback"] = Progress.RateLevel,
        ["golden_match"] = Progress.GoldenMatch,

        ["zen_event_claim"] = ZenEvents.ClaimReward,
        ["club_leave"] = ClubRequests.Leave,
        ["club_accept"] = ClubRequests.AcceptApplication,
        ["club_reject"] = ClubRequests.RejectApplication,
        ["club_chat"] = ClubChat.PostMessage,
        ["club_help_request"] = ClubChat.RequestHelp,
        ["club_help"] = ClubChat.Help,
        ["club_help_collect"] = ClubChat.CollectHelpReward,

        ["booster_use"] = Ledger.UseBooster,
        ["level_revive"] = Ledger.Revive,

        ["daily_gift"] = Ledger.ClaimDailyGift,
        ["holiday_season_gift"] = Ledger.HolidayGift,
        ["announcement_collect"] = Announcements.CollectGift,
        ["objectives_collect"] = Objectives.CollectReward,
        ["friend_joined"] = Friends.AcceptInvitation,
        ["friend_reward_claim"] = Friends.ClaimReward,

        ["claim_thunder"] = Ledger.ClaimThunder,
        ["free_coins"] = Ledger.ClaimShopAdCoins,
        ["claim_level_coins"] = Ledger.ClaimLevelAdCoins,
        ["iap_purchase"] = Shop.CreditPurchase,
        ["ingame_purchase"] = Ledger.BuyWithZenSilver,
    };

    /// <summary>
    /// Requests whose result the game shows immediately, mostly queries. If the game repeats such a request, it is processed again.
    /// </summary>
    private static readonly Dictionary<string, Action<RequestContext>> _queryHandlers = new()
    {
        ["hello"] = _ => { },
        // Not in _reportHandlers, as the responses to those requests are stored. The response to this one contains an access token.
        ["account_recover"] = Identities.RecoverAccount,
        ["user_reload"] = PlayerDataReload.Respond,
        ["objectives"] = Objectives.AddToResponse,
        ["shop_items"] = Shop.AddToResponse,
        ["golden_tournament"] = GoldenTournament.Rankings,
        ["golden_tournament_result"] = GoldenTournament.RespondWithResults,
        ["club_tournament"] = ClubTournament.Rankings,
        ["club_tournament_result"] = ClubTournament.RespondWithResults,
        ["zen_event"] = ZenEvents.Show,
        ["club_create"] = ClubRequests.Create,
        ["club_edit"] = ClubRequests.Edit,
        ["club_list"] = ClubDirectory.SuggestClubs,
        ["club_search"] = ClubDirectory.SearchClubs,
        ["club_profile"] = ClubDirectory.Show,
        ["club_join"] = ClubRequests.Join,
        ["club_cancel"] = ClubRequests.CancelApplication,
        ["club_kick"] = ClubRequests.Kick,
        ["club_chats"] = ClubChat.Show,
        ["player_profile"] = Profile.Show,
        ["leaderboards"] = Leaderboards.Show,
    };

    public static IEnumerable<string> RequestNames => _reportHandlers.Keys.Concat(_queryHandlers.Keys);
    public static bool IsActionReport(string requestName) => _reportHandlers.ContainsKey(requestName);

    /// <returns>The response; null to close the connection.</returns>
    public static string? Process(GameWorld world, Session session, Envelope request, PlayerSaveData? saveData)
    {
        if (request.Request == "user_register")
            return session.TryCountRegistration() ? Process(world, session, request, Accounts.Register) : null;
        if (request.Request == "user_auth")
        {
            var isLoggedIn = false;
            if (world.RunTransaction(() => isLoggedIn = Accounts.TryLogIn(world, session, request)) is not null)
                return null;
            session.IsPlayerUnknown = !isLoggedIn;
            return isLoggedIn ? Process(world, session, request, Accounts.LogIn) : null;
        }
        if (session.PlayerId == 0)
            return null;
        if (_reportHandlers.TryGetValue(request.Request, out var handler))
            return Process(world, session, request, context => ProcessOnce(context, handler), saveData);
        // Also respond to unknown requests. Otherwise, the game would repeat them after each login.
        return Process(world, session, request, _queryHandlers.GetValueOrDefault(request.Request, static _ => { }), saveData);
    }

    private static void ProcessOnce(RequestContext context, Action<RequestContext> handle)
    {
        var (store, session, now, playerId, signature) = (context.Store, context.Session, context.Now, context.Player.id, context.Signature);
        session.HasSentReports = true;
        if (session.IsReplaying && store.FindResponse(playerId, signature, now) is { } storedResponse)
        {
            context.UseStoredResponse(storedResponse);
            return;
        }
        handle(context);
        // The request has deleted the account, so the game can't repeat it.
        if (session.PlayerId == 0)
            return;
        store.SaveResponse(playerId, signature, context.HasEmptyResponse ? null : context.Response, now);
        context.RecordAsLastRequest(isNew: !session.IsReplaying);
        if (++session.StoredResponseCount % 1000 == 0)
            store.DeleteSurplusResponses(playerId);
        if (session.IsReplaying || (now - session.LastCleanupTime).Duration() < TimeSpan.FromMinutes(1))
            return;
        session.LastCleanupTime = now;
        store.DeleteDeliveredResponses(playerId, now);
    }

    private static string? Process(GameWorld world, Session session, Envelope request, Action<RequestContext> handle, PlayerSaveData? saveData = null)
    {
        var context = new RequestContext(world, session, request, saveData);
        if (world.RunTransaction(() => handle(context)) is not { } error)
            return context.Response;
        // Without a response, the game repeats the request. If it always fails, send an empty response to end that.
        return world.HasFailedTooOften(IsActionReport(request.Request) ? request.Signature : $"{session.PlayerId} {request.Request}", error)
            ? new RequestContext(world, session, request, null).Response : null;
    }
}
