using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using Morvane.World.People;
using Morvane.World.Storage;

namespace Morvane.World;

internal enum LoginResult
{
    LoggedIn,

    /// <summary>The access token was valid once. The response then makes the game delete all of its data.</summary>
    TokenRevoked,

    /// <summary>The player is unknown, or the access token was never valid. The connection is closed.</summary>
    Unknown,
}

/// <summary>Registers players and logs them in.</summary>
internal static class Accounts
{
    /// <summary>Id of the first real player. The ids of simulated players start at <see cref="SimulatedPlayer.FirstId"/>.</summary>
    public const int FirstPlayerId = 100001;

    /// <summary>
    /// Lifetime of the token with which a new player can switch to an earlier account on the same device. Each login extends it, as players need time
    /// to decide, and may have to reconnect before they switch.
    /// </summary>
    private static readonly TimeSpan _temporaryTokenLifetime = TimeSpan.FromDays(1);

    /// <summary>Registers a new player. If an earlier account was used on the same device, the player can also continue with that one.</summary>
    public static void Register(RequestContext context)
    {
        var device = GetDeviceIdDigest(context);
        var database = context.Database;
        var foundAccountId = device is null ? 0 : database.Accounts.FindIdByDevice(device);
        var token = CreateToken();
        var player = CreatePlayer(database.Accounts.GetUnusedId(), TextCleaner.Clean(context["language"], maxLength: 2), context.Now);
        database.Accounts.Add(player, ComputeDigest(token), device, context.Now);
        context.Add("user_id", $"{player.id}").Add("access_token", token);
        AddAccountDataToResponse(context, foundAccountId);
        if (foundAccountId != 0)
            OfferFoundAccount(context, foundAccountId);
    }

    private static Player CreatePlayer(int id, string language, DateTime now) => new()
    {
        id = id,
        diary = new() { began = now },
        settings = PlayerSettings.CreateDefault(language),
    };

    /// <summary>Offers a new player to continue with an earlier account that was used on the same device.</summary>
    private static void OfferFoundAccount(RequestContext context, int accountId)
    {
        // A device id is weak proof of ownership. So offer a temporary token, and keep the account's own token valid until the temporary one is used.
        var temporaryToken = CreateToken();
        context.Database.Accounts.SaveTemporaryToken(accountId, ComputeDigest(temporaryToken), context.Now + _temporaryTokenLifetime);
        var owner = context.World.FindPlayer(accountId)!;
        var profile = PublicProfile.Create(context.World, accountId, viewer: owner);
        var currentLevel = context.Database.Progress.GetHighestWonLevel(accountId) + 1;
        context.Add("recoverable_account", new RecoverableAccount($"{accountId}", temporaryToken, profile.Name, currentLevel, profile.Avatar));
    }

    private sealed record RecoverableAccount(string user_id, string access_token, string username, int max_level, int avatar);

    /// <summary>Adds data that the game needs when it switches to an account, and that the response to "user_reload" doesn't contain.</summary>
    /// <param name="accountId">Id of the account; 0 if there is none.</param>
    internal static void AddAccountDataToResponse(RequestContext context, int accountId) =>
        context.Add("ab_tests", TestGroups.GetGroups(context.World.FindPlayer(accountId)))
            .Add("daily_challenges", context.Database.Progress.GetWonDailyChallenges(accountId));

    /// <summary>
    /// Logs the player in if their access token is valid. The built-in server also registers players whom it doesn't know, as it may have lost its data
    /// file.
    /// </summary>
    public static LoginResult LogIn(GameWorld world, Session session, Envelope request)
    {
        if (!int.TryParse(request["user_id"], out var id) || id <= 0)
            return LoginResult.Unknown;
        world.LogOut(session);
        var database = world.Database;
        var accessToken = request["access_token"];
        var digest = ComputeDigest(accessToken);
        var tokens = database.Accounts.FindTokens(id);
        if (tokens is null)
        {
            if (!world.Settings.IsBuiltInServer)
                return GetResultForInvalidToken(database, id, digest);
            database.Accounts.Add(CreatePlayer(id, language: "", world.Now), digest, deviceDigest: null, world.Now);
        }
        else if (tokens.TemporaryTokenDigest == digest)
        {
            // Treat an outdated token as revoked. The game then registers a new player, who gets a new token for the account.
            if (IsTemporaryTokenOutdated(tokens, world.Now))
                return LoginResult.TokenRevoked;
            database.Accounts.ReplaceToken(id, digest);
        }
        else if (tokens.TokenDigest != digest)
            return GetResultForInvalidToken(database, id, digest);

        var webAccessKey = accessToken.Split('-')[^1];
        database.Accounts.SetWebAccessKey(id, ComputeDigest(webAccessKey));
        world.LogIn(session, id);
        return LoginResult.LoggedIn;
    }

    private static LoginResult GetResultForInvalidToken(Database database, int playerId, string tokenDigest) =>
        database.Accounts.IsTokenRevoked(playerId, tokenDigest) ? LoginResult.TokenRevoked : LoginResult.Unknown;

    /// <summary>Whether an account's temporary token has expired, and the account was used after the token was issued.</summary>
    private static bool IsTemporaryTokenOutdated(AccountTokens tokens, DateTime now)
    {
        var expiryTime = tokens.TemporaryTokenExpiryTime;
        var issueTime = expiryTime - _temporaryTokenLifetime;
        return now >= expiryTime && tokens.LastLoginTime > issueTime;
    }

    /// <param name="result"><see cref="LoginResult.LoggedIn"/> or <see cref="LoginResult.TokenRevoked"/>.</param>
    public static void RespondToLogin(RequestContext context, LoginResult result)
    {
        if (result == LoginResult.TokenRevoked)
        {
            var canRecoverAccount = context.Database.Accounts.HasLinkedIdentity(context.GetInt("user_id"));
            context.Add("elsewhere", canRecoverAccount ? 1 : 0);
            context.Refuse(Errors.AuthenticationFailure);
        }
        else if (IsOlderVersion(context["app_version"], context.World.Settings.MinGameVersion))
            context.Refuse(Errors.AppNeedsUpdate);
        else
        {
            RecordLogin(context);
            AddLoginDataToResponse(context);
        }
    }

    private static void RecordLogin(RequestContext context)
    {
        var database = context.Database;
        var player = context.Player;
        database.Responses.DeleteSurplus(player.id);
        database.Accounts.SaveLoginTime(player.id, context.Now);
        // If an earlier account was offered to this player, extend the offer at each login.
        database.Accounts.ExtendTemporaryTokens(player.id, context.Now + _temporaryTokenLifetime);
        // Older versions of the game don't send a device id.
        if (GetDeviceIdDigest(context) is { } device)
            database.Accounts.MoveToDevice(player.id, device, registrationTime: player.diary.began);
        // A difference of 26 hours or more isn't due to time zones, but to a wrong clock. Ignore it.
        var clockOffset = context.RequestTime - context.Now;
        context.Session.ClockOffset = clockOffset is { TotalHours: > -26 and < 26 } ? clockOffset.Value : TimeSpan.Zero;
    }

    private static void AddLoginDataToResponse(RequestContext context)
    {
        var settings = context.World.Settings;
        var canSignInWithName = context.World.CreateIdentityTokens().CanIssueTokens && !context.Session.IsRemote;
        context.Add("update_available", IsOlderVersion(context["app_version"], settings.LatestGameVersion) ? 1 : 0)
            .Add("cmp", settings.AsksForConsent ? 1 : 0)
            .Add("cmp_personalized", settings.AsksForConsent ? 1 : 0)
            .Add("anrtool", settings.EnablesCrashDetection ? 1 : 0)
            .Add("simulated_people", settings.HasSimulatedPlayers ? 1 : 0)
            .Add("sign_in", canSignInWithName ? 1 : 0);
        if (!settings.IsBuiltInServer)
            context.Add("last_told", context.Player.lastTold);
        if (context.Database.PlannedDeletions.FindTime(context.Player.id) is { } deletionTime)
            context.Add("deletion_planned", deletionTime.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture));
    }

    /// <summary>Deletes the player's new account, because they continue with the earlier account that was found for the same device.</summary>
    public static void SwitchToFoundAccount(RequestContext context)
    {
        // The game will log in to the earlier account with a temporary token. Extend the token first, as it may have expired.
        context.Database.Accounts.ExtendTemporaryTokens(context.Player.id, context.Now + _temporaryTokenLifetime);
        AccountDeletion.Delete(context.World, context.Player.id);
        context.World.LogOut(context.Session);
    }

    /// <summary>Replaces all access tokens of an account by a new one, and assigns the account to the requesting player's device.</summary>
    public static string ReplaceToken(RequestContext context, int playerId)
    {
        var token = CreateToken();
        context.Database.Accounts.ReplaceToken(playerId, ComputeDigest(token));
        // If the player returns to the previous device, its game repeats all unanswered requests. Keep the responses, so that these requests aren't
        // processed twice.
        context.Database.Responses.ExtendLifetime(playerId, context.Now);
        context.Database.Accounts.MoveToDeviceOf(playerId, context.Player.id);
        return token;
    }

    /// <summary>Whether the first version is older than the second one. False if one of them is empty or invalid.</summary>
    private static bool IsOlderVersion(string version, string otherVersion) =>
        Version.TryParse(version, out var first) && Version.TryParse(otherVersion, out var second) && first < second;

    /// <summary>
    /// Digest of the device id in the request. Null unless the id consists of 32 hexadecimal digits, as other ids may be easy to guess.
    /// </summary>
    private static string? GetDeviceIdDigest(RequestContext context)
    {
        var deviceId = context["device_id"];
        var isRandomId = deviceId.Length == 32 && deviceId.All(char.IsAsciiHexDigit);
        return isRandomId ? ComputeDigest(deviceId) : null;
    }

    /// <summary>
    /// Creates an access token of three parts. The last part alone gives access to the player's web pages, but not to the account.
    /// </summary>
    private static string CreateToken()
    {
        var parts = Enumerable.Range(0, 3).Select(_ => RandomNumberGenerator.GetHexString(32, lowercase: true));
        return string.Join('-', parts);
    }

    internal static string ComputeDigest(string secret) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));
}
