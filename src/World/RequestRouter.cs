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
    /// After this many failures, the server responds to a request anyway. Before that, it sends no response, so that the game repeats the request.
    /// </summary>
    private const int MaxFailuresPerRequest = 3;

    /// <summary>
    /// Requests that report what the player has done. The game repeats them until it gets a response, so the server must not process them twice.
    /// </summary>
    private static readonly Dictionary<string, Action<RequestContext>> _actionReportHandlers = new()
    {
        ["recoverable_account_used"] = Accounts.SwitchToFoundAccount,
        ["account_keep"] = AccountDeletion.Cancel,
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
        ["club_accept"] = ClubApplications.Accept,
        ["club_reject"] = ClubApplications.Reject,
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
        ["iap_purchase"] = Purchases.Credit,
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
        ["club_cancel"] = ClubApplications.Cancel,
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
            return Register(world, session, request);
        if (request.RequestName == "user_auth")
            return LogIn(world, session, request);
        if (session.PlayerId == 0)
            return null;
        if (_actionReportHandlers.TryGetValue(request.RequestName, out var handleReport))
            return RunHandler(world, session, request, context => ProcessOnce(context, handleReport), saveData);
        // Also respond to unknown requests. Otherwise, the game would repeat them after each login.
        var handleQuery = _queryHandlers.GetValueOrDefault(request.RequestName, static _ => { });
        return RunHandler(world, session, request, handleQuery, saveData);
    }

    private static string? Register(GameWorld world, Session session, Envelope request) =>
        session.TryUseRegistrationQuota() ? RunHandler(world, session, request, Accounts.Register) : null;

    private static string? LogIn(GameWorld world, Session session, Envelope request)
    {
        var result = LoginResult.Unknown;
        var error = world.RunTransaction(() => result = Accounts.LogIn(world, session, request));
        if (error is not null)
            return null;
        session.IsPlayerUnknown = result == LoginResult.Unknown;
        return session.IsPlayerUnknown ? null : RunHandler(world, session, request, context => Accounts.RespondToLogin(context, result));
    }

    /// <summary>Runs a handler as a transaction.</summary>
    /// <returns>The response; null if the request has failed, so that the game repeats it.</returns>
    private static string? RunHandler(
        GameWorld world, Session session, Envelope request, Action<RequestContext> handle, PlayerSaveData? saveData = null)
    {
        var context = new RequestContext(world, session, request, saveData);
        var error = world.RunTransaction(() => handle(context));
        if (error is null)
            return context.Response;
        // The data file may be writable again when the game repeats the request.
        if (GameWorld.IsDataFileError(error))
            return null;
        var requestKey = IsActionReport(request.RequestName) ? request.Signature : $"{session.PlayerId} {request.RequestName}";
        if (world.CountFailure(requestKey) < MaxFailuresPerRequest)
            return null;
        // The game would repeat the request for ever, and none of its later requests would be processed. An empty response prevents that.
        return new RequestContext(world, session, request, saveData: null).Response;
    }

    /// <summary>Processes a report. If the game repeats a report because it got no response, sends the stored response instead.</summary>
    private static void ProcessOnce(RequestContext context, Action<RequestContext> handle)
    {
        var session = context.Session;
        var playerId = context.Player.id;
        session.HasSentReports = true;
        if (session.IsReplaying)
        {
            var storedResponse = context.Database.Responses.FindAndMarkAsSent(playerId, context.Signature, context.Now);
            if (storedResponse is not null)
            {
                context.UseStoredResponse(storedResponse);
                return;
            }
        }

        handle(context);

        // If the request has deleted the account, the game can't repeat it, so the response needn't be stored.
        var isAccountDeleted = session.PlayerId == 0;
        if (isAccountDeleted)
            return;
        context.Database.Responses.Save(playerId, context.Signature, context.HasEmptyResponse ? null : context.Response, context.Now);
        context.RecordAsLastRequest(isReplayed: session.IsReplaying);
        session.StoredResponseCount++;
        DeleteOldResponses(context, playerId);
    }

    private static void DeleteOldResponses(RequestContext context, int playerId)
    {
        var session = context.Session;
        if (session.StoredResponseCount % 1000 == 0)
            context.Database.Responses.DeleteSurplus(playerId);
        // While the game repeats its stored requests, it may still need old responses.
        if (session.IsReplaying)
            return;
        // The difference is negative if the clock was set back.
        var timeSinceLastCleanup = (context.Now - session.LastResponseCleanupTime).Duration();
        if (timeSinceLastCleanup < TimeSpan.FromMinutes(1))
            return;
        session.LastResponseCleanupTime = context.Now;
        context.Database.Responses.DeleteDelivered(playerId, context.Now);
    }
}
