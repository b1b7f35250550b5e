using Morvane.World.Clubs;
using Morvane.World.Profiles;
using Morvane.World.Rankings;
using Morvane.World.Tournaments;
using Morvane.World.ZenEvent;

namespace Morvane.World;

/// <summary>Passes each request to its handler. Add new requests to one of the two tables, next to related ones.</summary>
internal static class RequestRouter
{
    /// <summary>
    /// Requests that report what the player has done. The game repeats them until it gets a response, so the server must not process them twice.
    /// </summary>
    private static readonly Dictionary<string, Action<RequestContext>> _actionReportHandlers = new()
    {
        ["recoverable_account_used"] = Accounts.SwitchToFoundAccount,
        ["account_keep"] = Accounts.CancelDeletion,
        ["account_connect"] = Identities.LinkIdentity,
        ["account_disconnect"] = Identities.UnlinkIdentity,
        ["settings_update"] = PlayerSettings.Update,
        ["ab_test"] = TestGroups.SaveGroup,

        ["level_start"] = Progress.StartLevel,
        ["level_complete"] = Progress.HandleWin,
        ["level_feedback"] = Progress.SaveLevelFeedback,
        ["golden_match"] = Progress.CreditGoldenMatch,

        ["zen_event_claim"] = ZenEvents.ClaimReward,
        ["club_leave"] = ClubRequests.Leave,
        ["club_accept"] = ClubRequests.AcceptApplication,
        ["club_reject"] = ClubRequests.RejectApplication,
        ["club_chat"] = ClubChat.PostMessage,
        ["club_help_request"] = ClubChat.RequestHelp,
        ["club_help"] = ClubChat.HelpMember,
        ["club_help_collect"] = ClubChat.CollectHelpReward,

        ["booster_use"] = Ledger.UseBooster,
        ["level_revive"] = Ledger.PayForRevive,

        ["daily_gift"] = Ledger.ClaimDailyGift,
        ["holiday_season_gift"] = Ledger.ClaimHolidayGift,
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
        // The response contains an access token, which must not be stored. So this request isn't in _actionReportHandlers, whose responses are stored.
        ["account_recover"] = Identities.RecoverAccount,
        ["user_reload"] = PlayerDataReload.Respond,
        ["objectives"] = Objectives.AddToResponse,
        ["shop_items"] = Shop.AddToResponse,
        ["golden_tournament"] = GoldenTournament.RespondWithRankings,
        ["golden_tournament_result"] = GoldenTournament.RespondWithResults,
        ["club_tournament"] = ClubTournament.RespondWithRankings,
        ["club_tournament_result"] = ClubTournament.RespondWithResults,
        ["zen_event"] = ZenEvents.RespondWithProgress,
        ["club_create"] = ClubRequests.Create,
        ["club_edit"] = ClubRequests.Edit,
        ["club_list"] = ClubDirectory.SuggestClubs,
        ["club_search"] = ClubDirectory.SearchClubs,
        ["club_profile"] = ClubDirectory.RespondWithClub,
        ["club_join"] = ClubRequests.Join,
        ["club_cancel"] = ClubRequests.CancelApplication,
        ["club_kick"] = ClubRequests.Kick,
        ["club_chats"] = ClubChat.RespondWithChat,
        ["player_profile"] = Profile.RespondWithProfile,
        ["leaderboards"] = Leaderboards.RespondWithRankings,
    };

    public static IEnumerable<string> RequestNames => _actionReportHandlers.Keys.Concat(_queryHandlers.Keys);

    /// <summary>Whether the request reports something that the player has done, such as winning a level.</summary>
    public static bool IsActionReport(string requestName) => _actionReportHandlers.ContainsKey(requestName);

    /// <returns>The response; null to close the connection.</returns>
    public static string? ProcessAndGetResponse(GameWorld world, Session session, Envelope request, PlayerSaveData? saveData)
    {
        if (request.RequestName == "user_register")
            return session.TryUseRegistrationQuota() ? ProcessAndGetResponse(world, session, request, Accounts.Register) : null;
        if (request.RequestName == "user_auth")
        {
            var isLoggedIn = false;
            if (world.RunTransaction(() => isLoggedIn = Accounts.TryLogIn(world, session, request)) is not null)
                return null;
            session.IsPlayerUnknown = !isLoggedIn;
            return isLoggedIn ? ProcessAndGetResponse(world, session, request, Accounts.LogIn) : null;
        }
        if (session.PlayerId == 0)
            return null;
        if (_actionReportHandlers.TryGetValue(request.RequestName, out var handler))
            return ProcessAndGetResponse(world, session, request, context => ProcessOnce(context, handler), saveData);
        // Also respond to unknown requests. Otherwise, the game would repeat them after each login.
        return ProcessAndGetResponse(world, session, request, _queryHandlers.GetValueOrDefault(request.RequestName, static _ => { }), saveData);
    }

    private static void ProcessOnce(RequestContext context, Action<RequestContext> handle)
    {
        var database = context.Database;
        var session = context.Session;
        var now = context.Now;
        var playerId = context.Player.id;
        var signature = context.Signature;
        session.HasSentReports = true;
        if (session.IsReplaying && database.FindResponse(playerId, signature, now) is { } storedResponse)
        {
            context.UseStoredResponse(storedResponse);
            return;
        }
        handle(context);
        // The request has deleted the account, so the game can't repeat it, and the response needn't be stored.
        if (session.PlayerId == 0)
            return;
        database.SaveResponse(playerId, signature, context.HasEmptyResponse ? null : context.Response, now);
        context.RecordAsLastRequest(isReplayed: session.IsReplaying);
        if (++session.StoredResponseCount % 1000 == 0)
            database.DeleteSurplusResponses(playerId);
        if (session.IsReplaying || (now - session.LastResponseCleanupTime).Duration() < TimeSpan.FromMinutes(1))
            return;
        session.LastResponseCleanupTime = now;
        database.DeleteDeliveredResponses(playerId, now);
    }

    private static string? ProcessAndGetResponse(
        GameWorld world, Session session, Envelope request, Action<RequestContext> handle, PlayerSaveData? saveData = null)
    {
        var context = new RequestContext(world, session, request, saveData);
        if (world.RunTransaction(() => handle(context)) is not { } error)
            return context.Response;
        // Without a response, the game repeats the request. If the request keeps failing, send an empty response, so that the game stops repeating
        // it.
        return world.HasFailedTooOften(IsActionReport(request.RequestName) ? request.Signature : $"{session.PlayerId} {request.RequestName}", error)
            ? new RequestContext(world, session, request, null).Response : null;
    }
}
