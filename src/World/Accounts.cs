using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Morvane.World.Clubs;
using Morvane.World.People;

namespace Morvane.World;

/// <summary>Registration, login and deletion of accounts.</summary>
internal static class Accounts
{
    /// <summary>Id of the first real player. The ids of simulated players start at <see cref="SimulatedPlayer.FirstId"/>.</summary>
    public const int FirstPlayerId = 100001;

    /// <summary>
    /// How long a new player can switch to an earlier account that was found for the same device. The time starts again at each login, as players
    /// need some time to decide, and may have to reconnect afterwards.
    /// </summary>
    private static readonly TimeSpan _accountOfferLifetime = TimeSpan.FromDays(1);

    public static void Register(RequestContext context)
    {
        var (device, store) = (GetDeviceDigest(context), context.Store);
        var foundAccountId = device is null ? 0 : store.FindPlayerByDevice(device);
        var token = CreateToken();
        var player = new Player
        {
            id = store.GetUnusedPlayerId(FirstPlayerId), diary = new() { began = context.Now },
            settings = PlayerSettings.CreateDefault(TextCleaner.Clean(context["language"], 2)),
        };
        store.AddPlayer(player, ComputeDigest(token), device, context.Now);
        context.Add("user_id", $"{player.id}").Add("access_token", token);
        AddAccountData(context, foundAccountId);
        if (foundAccountId != 0)
        {
            // A device id is weak proof of ownership. So offer a temporary token, and keep the account's own token valid until the temporary one is
            // used.
            var offeredToken = CreateToken();
            store.SaveAccountOffer(foundAccountId, ComputeDigest(offeredToken), context.Now + _accountOfferLifetime);
            var name = PublicProfile.Create(context.World, foundAccountId, viewer: context.World.FindPlayer(foundAccountId)!).Name;
            context.Add("recoverable_account", new RecoverableAccount($"{foundAccountId}", offeredToken, name, store.GetHighestWonLevel(foundAccountId) + 1));
        }
    }

    /// <summary>Adds data that the game needs when it switches to an account, and that the response to "user_reload" doesn't contain.</summary>
    /// <param name="accountId">Id of the account; 0 if there is none.</param>
    internal static void AddAccountData(RequestContext context, int accountId) =>
        context.Add("ab_tests", TestGroups.GetGroups(context.World.FindPlayer(accountId))).Add("daily_challenges", context.Store.GetWonDailyChallenges(accountId));

    private sealed record RecoverableAccount(string user_id, string access_token, string username, int max_level);

    /// <summary>
    /// Logs the player in if their access token is valid. The built-in server also adds unknown players, as it must have lost its file.
    /// </summary>
    /// <returns>
    /// False if the player is unknown, or the token was never valid: the connection is then closed. True for a valid or a revoked token. If the token
    /// was revoked, <see cref="LogIn"/> responds with an authentication_failure, which makes the game delete all of its data.
    /// </returns>
    public static bool TryLogIn(GameWorld world, Session session, Envelope request)
    {
        if (!int.TryParse(request["user_id"], out var id) || id <= 0)
            return false;
        world.LogOut(session);
        var (store, token) = (world.Store, ComputeDigest(request["access_token"]));
        if (store.FindTokens(id) is not { } tokens)
        {
            if (!world.Settings.IsBuiltInServer)
                return store.IsTokenRevoked(id, token);
            store.AddPlayer(new Player { id = id, diary = new() { began = world.Now }, settings = PlayerSettings.CreateDefault("") }, token, null, world.Now);
        }
        else if (tokens.OfferedToken == token && world.Now >= tokens.OfferExpiryTime && tokens.LastLoginTime > tokens.OfferExpiryTime - _accountOfferLifetime)
            // The temporary token has expired, and the account was used after this token was offered. Treat it as revoked, so that the game registers
            // a new player, who is offered the account again.
            return true;
        else if (tokens.OfferedToken == token)
            store.ReplaceToken(id, token);
        else if (tokens.Token != token)
            return store.IsTokenRevoked(id, token);
        store.SetWebPageKey(id, ComputeDigest(request["access_token"].Split('-')[^1]));
        world.LogIn(session, id);
        return true;
    }

    public static void LogIn(RequestContext context)
    {
        var settings = context.World.Settings;
        if (context.Session.PlayerId == 0)
            // The token was revoked. Tell the game whether the player can recover the account with their Apple or Google account.
            context.Add("elsewhere", context.Store.HasLinkedIdentity(context.GetInt("user_id")) ? 1 : 0).Refuse(Errors.AuthenticationFailure);
        else if (IsOlderVersion(context["app_version"], settings.MinGameVersion))
            context.Refuse(Errors.AppNeedsUpdate);
        else
        {
            context.Store.DeleteSurplusResponses(context.Player.id);
            context.Store.SaveLoginTime(context.Player.id, context.Now);
            // If an earlier account was offered to this player, extend the offer at each login.
            context.Store.ExtendAccountOffer(context.Player.id, context.Now + _accountOfferLifetime);
            // Older versions of the game don't send a device id.
            if (GetDeviceDigest(context) is { } device)
                context.Store.MoveToDevice(context.Player.id, device, context.Player.diary.began);
            // A difference of 26 hours or more isn't due to time zones, but to a wrong clock. Ignore it.
            context.Session.ClockOffset = context.RequestTime - context.Now is { TotalHours: > -26 and < 26 } clockOffset ? clockOffset : TimeSpan.Zero;
            context.Add("update_available", IsOlderVersion(context["app_version"], settings.LatestGameVersion) ? 1 : 0)
                .Add("cmp", settings.AsksForConsent ? 1 : 0).Add("cmp_personalized", settings.AsksForConsent ? 1 : 0)
                .Add("anrtool", settings.EnablesCrashDetection ? 1 : 0).Add("simulated_people", settings.HasSimulatedPlayers ? 1 : 0)
                .Add("sign_in", context.World.IdentityTokens.CanIssueTokens && !context.Session.IsRemote ? 1 : 0);
            if (!settings.IsBuiltInServer)
                context.Add("last_told", context.Player.lastTold);
            if (context.Store.FindDeletionTime(context.Player.id) is { } deletionTime)
                context.Add("deletion_planned", deletionTime.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture));
        }
    }

    /// <summary>Cancels the planned deletion of the account.</summary>
    public static void CancelDeletion(RequestContext context) => context.Store.CancelDeletion(context.Player.id);

    /// <summary>Deletes the player's new account, because they continue with the earlier account that was found for the same device.</summary>
    public static void SwitchToFoundAccount(RequestContext context)
    {
        // The temporary token of the earlier account may have expired in the meantime. Extend it, as the game is about to log in with this token.
        context.Store.ExtendAccountOffer(context.Player.id, context.Now + _accountOfferLifetime);
        Delete(context.World, context.Player.id);
        context.World.LogOut(context.Session);
    }

    internal static void Delete(GameWorld world, int id)
    {
        if (world.FindPlayer(id) is { } player)
            ClubRequests.RemoveClubData(world, player);
        Friends.RemovePlayer(world, id);
        world.Store.DeletePlayer(id);
    }

    /// <summary>Replaces all access tokens of an account by a new one, and assigns the account to the requesting player's device.</summary>
    public static string ReplaceToken(RequestContext context, int playerId)
    {
        var token = CreateToken();
        context.Store.ReplaceToken(playerId, ComputeDigest(token));
        // If the player returns to the previous device, its game repeats all unanswered requests. Keep the responses, so that these requests aren't
        // processed twice.
        context.Store.ExtendResponseLifetime(playerId, context.Now);
        context.Store.MoveToDeviceOf(playerId, context.Player.id);
        return token;
    }

    private static bool IsOlderVersion(string version, string minVersion) =>
        Version.TryParse(minVersion, out var limit) && Version.TryParse(version, out var own) && own < limit;

    /// <summary>
    /// Digest of the device id in the request. Null unless the id consists of 32 hexadecimal digits, as other ids may be easy to guess.
    /// </summary>
    private static string? GetDeviceDigest(RequestContext context) =>
        context["device_id"] is { Length: 32 } id && id.All(char.IsAsciiHexDigit) ? ComputeDigest(id) : null;

    /// <summary>
    /// Creates an access token of three parts. The last part alone gives access to the player's web pages, but not to the account.
    /// </summary>
    private static string CreateToken() => string.Join('-', Enumerable.Range(0, 3).Select(_ => RandomNumberGenerator.GetHexString(32, lowercase: true)));
    internal static string ComputeDigest(string secret) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
