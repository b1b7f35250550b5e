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
    /// Lifetime of the token with which a new player can switch to an earlier account on the same device. Each login extends it, as players need time
    /// to decide, and may have to reconnect before they switch.
    /// </summary>
    private static readonly TimeSpan _temporaryTokenLifetime = TimeSpan.FromDays(1);

    public static void Register(RequestContext context)
    {
        var device = GetDeviceIdDigest(context);
        var database = context.Database;
        var foundAccountId = device is null ? 0 : database.FindPlayerIdByDevice(device);
        var token = CreateToken();
        var player = new Player
        {
            id = database.GetUnusedPlayerId(FirstPlayerId), diary = new() { began = context.Now },
            settings = PlayerSettings.CreateDefault(TextCleaner.Clean(context["language"], 2)),
        };
        database.AddPlayer(player, ComputeDigest(token), device, context.Now);
        context.Add("user_id", $"{player.id}").Add("access_token", token);
        AddAccountDataToResponse(context, foundAccountId);
        if (foundAccountId != 0)
        {
            // A device id is weak proof of ownership. So offer a temporary token, and keep the account's own token valid until the temporary one is
            // used.
            var temporaryToken = CreateToken();
            database.SaveTemporaryToken(foundAccountId, ComputeDigest(temporaryToken), context.Now + _temporaryTokenLifetime);
            var name = PublicProfile.Create(context.World, foundAccountId, viewer: context.World.FindPlayer(foundAccountId)!).Name;
            context.Add("recoverable_account",
                new RecoverableAccount($"{foundAccountId}", temporaryToken, name, database.GetHighestWonLevel(foundAccountId) + 1));
        }
    }

    /// <summary>Adds data that the game needs when it switches to an account, and that the response to "user_reload" doesn't contain.</summary>
    /// <param name="accountId">Id of the account; 0 if there is none.</param>
    internal static void AddAccountDataToResponse(RequestContext context, int accountId) =>
        context.Add("ab_tests", TestGroups.GetGroups(context.World.FindPlayer(accountId)))
            .Add("daily_challenges", context.Database.GetWonDailyChallenges(accountId));

    private sealed record RecoverableAccount(string user_id, string access_token, string username, int max_level);

    /// <summary>
    /// Logs the player in if their access token is valid. The built-in server also registers players whom it doesn't know, as it may have lost its data
    /// file.
    /// </summary>
    /// <returns>
    /// True if the token is valid, or was revoked. For a revoked token, <see cref="LogIn"/> responds with an authentication_failure, which makes the
    /// game delete all of its data. False if the player is unknown, or the token was never valid. The connection is then closed.
    /// </returns>
    public static bool TryLogIn(GameWorld world, Session session, Envelope request)
    {
        if (!int.TryParse(request["user_id"], out var id) || id <= 0)
            return false;
        world.LogOut(session);
        var database = world.Database;
        var token = ComputeDigest(request["access_token"]);
        if (database.FindTokens(id) is not { } tokens)
        {
            if (!world.Settings.IsBuiltInServer)
                return database.IsTokenRevoked(id, token);
            database.AddPlayer(new Player { id = id, diary = new() { began = world.Now }, settings = PlayerSettings.CreateDefault("") },
                token, null, world.Now);
        }
        else if (tokens.TemporaryToken == token && world.Now >= tokens.TemporaryTokenExpiryTime
            && tokens.LastLoginTime > tokens.TemporaryTokenExpiryTime - _temporaryTokenLifetime)
            // This temporary token has expired, and its account was used after the token was issued. Treat the token as revoked: return true without
            // a login. The game then registers a new player, who gets a new token for the account.
            return true;
        else if (tokens.TemporaryToken == token)
            database.ReplaceToken(id, token);
        else if (tokens.Token != token)
            return database.IsTokenRevoked(id, token);
        database.SetWebAccessKey(id, ComputeDigest(request["access_token"].Split('-')[^1]));
        world.LogIn(session, id);
        return true;
    }

    public static void LogIn(RequestContext context)
    {
        var settings = context.World.Settings;
        if (context.Session.PlayerId == 0)
            // The token was revoked. Tell the game whether the player can recover the account with their Apple or Google account.
            context.Add("elsewhere", context.Database.HasLinkedIdentity(context.GetInt("user_id")) ? 1 : 0).Refuse(Errors.AuthenticationFailure);
        else if (IsOlderVersion(context["app_version"], settings.MinGameVersion))
            context.Refuse(Errors.AppNeedsUpdate);
        else
        {
            context.Database.DeleteSurplusResponses(context.Player.id);
            context.Database.SaveLoginTime(context.Player.id, context.Now);
            // If an earlier account was offered to this player, extend the offer at each login.
            context.Database.ExtendTemporaryTokens(context.Player.id, context.Now + _temporaryTokenLifetime);
            // Older versions of the game don't send a device id.
            if (GetDeviceIdDigest(context) is { } device)
                context.Database.MovePlayerToDevice(context.Player.id, device, context.Player.diary.began);
            // A difference of 26 hours or more isn't due to time zones, but to a wrong clock. Ignore it.
            context.Session.ClockOffset = context.RequestTime - context.Now is { TotalHours: > -26 and < 26 } clockOffset ? clockOffset : TimeSpan.Zero;
            context.Add("update_available", IsOlderVersion(context["app_version"], settings.LatestGameVersion) ? 1 : 0)
                .Add("cmp", settings.AsksForConsent ? 1 : 0).Add("cmp_personalized", settings.AsksForConsent ? 1 : 0)
                .Add("anrtool", settings.EnablesCrashDetection ? 1 : 0).Add("simulated_people", settings.HasSimulatedPlayers ? 1 : 0)
                .Add("sign_in", context.World.IdentityTokens.CanIssueTokens && !context.Session.IsRemote ? 1 : 0);
            if (!settings.IsBuiltInServer)
                context.Add("last_told", context.Player.lastTold);
            if (context.Database.FindDeletionTime(context.Player.id) is { } deletionTime)
                context.Add("deletion_planned", deletionTime.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture));
        }
    }

    /// <summary>Cancels the planned deletion of the account.</summary>
    public static void CancelDeletion(RequestContext context) => context.Database.CancelDeletion(context.Player.id);

    /// <summary>Deletes the player's new account, because they continue with the earlier account that was found for the same device.</summary>
    public static void SwitchToFoundAccount(RequestContext context)
    {
        // The game will log in to the earlier account with a temporary token. Extend the token first, as it may have expired.
        context.Database.ExtendTemporaryTokens(context.Player.id, context.Now + _temporaryTokenLifetime);
        Delete(context.World, context.Player.id);
        context.World.LogOut(context.Session);
    }

    internal static void Delete(GameWorld world, int id)
    {
        if (world.FindPlayer(id) is { } player)
            ClubRequests.RemoveClubData(world, player);
        Friends.RemovePlayer(world, id);
        world.Database.DeletePlayer(id);
    }

    /// <summary>Replaces all access tokens of an account by a new one, and assigns the account to the requesting player's device.</summary>
    public static string ReplaceToken(RequestContext context, int playerId)
    {
        var token = CreateToken();
        context.Database.ReplaceToken(playerId, ComputeDigest(token));
        // If the player returns to the previous device, its game repeats all unanswered requests. Keep the responses, so that these requests aren't
        // processed twice.
        context.Database.ExtendResponseLifetime(playerId, context.Now);
        context.Database.MovePlayerToDeviceOf(playerId, context.Player.id);
        return token;
    }

    private static bool IsOlderVersion(string version, string otherVersion) =>
        Version.TryParse(otherVersion, out var limit) && Version.TryParse(version, out var own) && own < limit;

    /// <summary>
    /// Digest of the device id in the request. Null unless the id consists of 32 hexadecimal digits, as other ids may be easy to guess.
    /// </summary>
    private static string? GetDeviceIdDigest(RequestContext context) =>
        context["device_id"] is { Length: 32 } id && id.All(char.IsAsciiHexDigit) ? ComputeDigest(id) : null;

    /// <summary>
    /// Creates an access token of three parts. The last part alone gives access to the player's web pages, but not to the account.
    /// </summary>
    private static string CreateToken() => string.Join('-', Enumerable.Range(0, 3).Select(_ => RandomNumberGenerator.GetHexString(32, lowercase: true)));
    internal static string ComputeDigest(string secret) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
